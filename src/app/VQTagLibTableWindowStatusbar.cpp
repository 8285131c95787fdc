#include "app/VQTagLibTableWindowStatusbar.h"

#include <QHBoxLayout>
#include <QPainter>

#include "app/VQTagLibTableWindowStatusbarField.h"
#include "platform/Clock.h"
#include "records/VQTagLibRecordArrayController.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int smallestHeight = 22;
constexpr int margin = 9, gap = 3;
constexpr int narrowestRowCount = 90;
constexpr double fontScale = 0.9;
constexpr int equalPriorityMs = 200; // so long a message stays before another of its priority

} // namespace

VQTagLibTableWindowStatusbar::VQTagLibTableWindowStatusbar(const VQTagLibRecordArrayController& records,
                                                           QWidget* parent)
    : QWidget(parent),
      m_leftField(new VQTagLibTableWindowStatusbarField(this)),
      m_rightField(new VQTagLibTableWindowStatusbarField(this)) {
    QFont small = font();
    small.setPointSizeF(small.pointSizeF() * fontScale);
    setFont(small);
    setFixedHeight(std::max(smallestHeight, fontMetrics().height() + 6));

    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(margin, 1, margin, 0);
    layout->setSpacing(gap);
    layout->addWidget(m_leftField, 1);
    layout->addWidget(m_rightField);

    m_leftField->setTooltipDefault(u"Status of last operation."_s);
    m_leftField->popoverTitleDefault = u"Last status"_s;
    connect(m_leftField, &VQTagLibTableWindowStatusbarField::clicked, this,
            [this] { m_leftField->showPopoverAndAutoClearText(true, true); });

    m_rightField->setTooltipDefault(u"How many rows have been added or filtered."_s);
    m_rightField->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    m_rightField->setMinimumWidth(narrowestRowCount);
    connect(m_rightField, &VQTagLibTableWindowStatusbarField::clicked, this,
            [this] { m_rightField->showPopoverAndAutoClearText(false, true); });
    connect(&records, &VQTagLibRecordArrayController::changed, this, [this, &records] {
        updateRowCountText(records.unarrangedCount(), records.arrangedCount(), records.isModifiedArranged());
    });
}

void VQTagLibTableWindowStatusbar::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    QColor line = palette().color(QPalette::WindowText);
    line.setAlphaF(0.15F);
    painter.fillRect(0, 0, width(), 1, line);
}

void VQTagLibTableWindowStatusbar::notify(const QVariantMap& info) {
    const QString type = info[u"kVQTagLibTableViewNotifyType"_s].toString();
    const auto text = [&](const QString& key) { return info[key].toString(); };
    const int priority = info[u"kVQTagLibTableViewNotifyPriority"_s].toInt();

    if (type == "kVQTagLibTableViewNotifyTypeMessage"_L1) {
        if (mayShowMessageOfPriority(priority))
            showMessage(text(u"kVQTagLibTableViewNotifyTitle"_s),
                        text(u"kVQTagLibTableViewNotifyShortMessage"_s),
                        text(u"kVQTagLibTableViewNotifyMessage"_s), priority);
    } else if (type == "kVQTagLibTableViewNotifyTypeMessagePriority"_L1) {
        m_leftField->updatePriority = priority;
    } else if (type == "kVQTagLibTableViewNotifyTypeMessagePopup"_L1) {
        m_leftField->showPopoverAndAutoClearText(true, false);
    }
}

// ---- The last operation

bool VQTagLibTableWindowStatusbar::mayShowMessageOfPriority(int priority) const {
    if (m_leftField->stringValue().isEmpty()) return true;
    if (priority != m_leftField->updatePriority) return priority > m_leftField->updatePriority;
    return Clock::monotonicMs() - m_leftField->updateTimestamp > equalPriorityMs;
}

void VQTagLibTableWindowStatusbar::showMessage(const QString& title, const QString& shortMessage,
                                               const QString& message, int priority) {
    m_leftField->popoverTitle = title;
    m_leftField->popoverMessage = message;
    m_leftField->updateTimestamp = Clock::monotonicMs();
    m_leftField->updatePriority = title.isEmpty() ? 0 : priority;
    m_leftField->setStringValue(shortMessage.isEmpty() ? title : title + ": "_L1 + shortMessage);
    m_leftField->setToolTip(u"Status of last operation. Click for more details."_s);
    m_leftField->clearTextDelayed();
}

// ---- The number of rows

void VQTagLibTableWindowStatusbar::updateRowCountText(int all, int arranged, bool hasModified) {
    if (all == 0) {
        m_rightField->clearText();
        m_leftField->clearText();
        return;
    }
    QString text = QString::number(all);
    QString message = u"The table contains %1 row%2."_s.arg(text, all > 1 ? u"s"_s : QString());
    if (arranged != all) {
        text = u"%1 of %2"_s.arg(QString::number(arranged), text);
        message += u'\n';
        if (arranged == 0)
            message += "No rows were found that match to text to find."_L1;
        else
            message += (arranged > 1 ? u"%1 rows were filtered."_s : u"%1 row was filtered."_s).arg(arranged);
    }
    if (hasModified) {
        text += u'*';
        message += "\n* The table has modified cells."_L1;
    }
    m_rightField->popoverMessage = message;
    m_rightField->setStringValue(text);
    m_rightField->updateGeometry();
}
