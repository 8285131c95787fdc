/*
 * Shows the outcome of the last operation on the left, and the row count or a link on the right.
 * The table's signals drive it: reports go through showReport, which weighs their priority against
 * the message on display, and changes of the records renew the count. The priority and time of the
 * current message are kept in the left field, and both the reports and the table's signals about
 * old ones work on them.
 */
#include "app/VQTagLibTableWindowStatusbar.h"

#include <QHBoxLayout>
#include <QPainter>

#include "app/VQTagLibTableWindowStatusbarField.h"
#include "app/VQTagLibTableWindowStatusbarTextFieldLink.h"
#include "appkit/Views.h"
#include "commands/Reports.h"
#include "msgbox/MessageBox.h"
#include "platform/Clock.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr int smallestHeight = 22;
constexpr int margin = 9, gap = 3;
constexpr int narrowestRowCount = 90;
constexpr double fontScale = 0.9;
constexpr int equalPriorityMs = 200; // so long a message stays before another of its priority

} // namespace

VQTagLibTableWindowStatusbar::VQTagLibTableWindowStatusbar(const Table& table, QWidget* parent)
    : QWidget(parent),
      m_leftField(new VQTagLibTableWindowStatusbarField(this)),
      m_rightField(new VQTagLibTableWindowStatusbarField(this)),
      m_linkField(new VQTagLibTableWindowStatusbarTextFieldLink) {
    QFont small = font();
    small.setPointSizeF(small.pointSizeF() * fontScale);
    setFont(small);
    // The height grows with the font but has a lower limit: a font 14 high gives 22, one 20 high
    // gives 26.
    setFixedHeight(std::max(smallestHeight, fontMetrics().height() + 6));

    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(margin, 1, margin, 0);
    layout->setSpacing(gap);
    layout->addWidget(m_leftField, 1);
    layout->addWidget(m_rightField);
    layout->addWidget(m_linkField);

    m_leftField->setTooltipDefault(u"Status of last operation."_s);
    m_leftField->popoverTitleDefault = u"Last status"_s;
    connect(m_leftField, &VQTagLibTableWindowStatusbarField::clicked, this,
            [this] { m_leftField->showPopoverAndAutoClearText(true, true); });

    m_rightField->setTooltipDefault(u"How many rows have been added or filtered."_s);
    m_rightField->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    m_rightField->setMinimumWidth(narrowestRowCount);
    connect(m_rightField, &VQTagLibTableWindowStatusbarField::clicked, this,
            [this] { m_rightField->showPopoverAndAutoClearText(false, true); });
    connect(&table, &Table::report, this, &VQTagLibTableWindowStatusbar::showReport);
    // The text stays, but at priority 0 it gives way at once to a report of any higher priority.
    connect(&table, &Table::reportIsOld, this, [this] { m_leftField->updatePriority = 0; });
    connect(&table, &Table::reportIsOver, m_leftField, &VQTagLibTableWindowStatusbarField::clearText);
    // The records are captured by reference, which holds because they are the sender themselves:
    // once they are gone, no signal can call this.
    connect(&table.records, &VQTagLibRecordArrayController::changed, this, [this, &records = table.records] {
        updateRowCountText(records.unarrangedCount(), records.arrangedCount(), records.isModifiedArranged(),
                           records.hiddenModifiedCount());
        updateLink();
    });
    updateLink();
}

// The link and the row count share one place, so exactly one of them is made visible. A link is
// selected first because isEmpty() depends on the outcome.
void VQTagLibTableWindowStatusbar::updateLink() {
    m_linkField->selectLink();
    const bool showsLink = m_linkField->isSwitchedOn() && !m_linkField->isEmpty();
    m_linkField->setVisible(showsLink);
    m_rightField->setVisible(!showsLink);
}

// The link must not push the last operation away.
void VQTagLibTableWindowStatusbar::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    // In a bar 800 wide the link gets at most 400.
    m_linkField->setMaximumWidth(width() / 2);
}

// Another link waits for the user who comes back.
void VQTagLibTableWindowStatusbar::changeEvent(QEvent* event) {
    QWidget::changeEvent(event);
    if (event->type() == QEvent::ActivationChange && !isActiveWindow()) updateLink();
}

void VQTagLibTableWindowStatusbar::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(0, 0, width(), 1, borderColor(*this));
}

// ---- The last operation

bool VQTagLibTableWindowStatusbar::mayShowMessageOfPriority(int priority) const {
    // An empty field takes any message. Otherwise a higher priority wins at once and a lower one
    // is refused; with equal ones the time decides. While a message of priority 2 stands, one of 1
    // is refused and one of 3 is shown, and another of 2 is refused after 150 ms but shown after
    // 250.
    if (m_leftField->stringValue().isEmpty()) return true;
    if (priority != m_leftField->updatePriority) return priority > m_leftField->updatePriority;
    return Clock::monotonicMs() - m_leftField->updateTimestamp > equalPriorityMs;
}

void VQTagLibTableWindowStatusbar::showReport(const Report& report) {
    if (report.title.isEmpty()) return;
    updateLink();
    // An answer lowers the standing message to 0 first, so that an earlier one of high priority
    // does not hold it back.
    if (report.isAnswer) m_leftField->updatePriority = 0;
    if (mayShowMessageOfPriority(report.priority)) {
        m_leftField->popoverTitle = report.title;
        m_leftField->popoverMessage = report.message;
        // A monotonic clock keeps the waiting time right when the system time is changed.
        m_leftField->updateTimestamp = Clock::monotonicMs();
        m_leftField->updatePriority = report.priority;
        m_leftField->setStringValue(report.summary.isEmpty() ? report.title
                                                             : report.title + ": "_L1 + report.summary);
        m_leftField->setToolTip(u"Status of last operation. Click for more details."_s);
        m_leftField->clearTextDelayed();
    }
    if (report.whereNow() != Report::Bubble) return;
    // If the bubble cannot be shown, a failure still reaches the user in a message box, while a
    // success has to do with the status text.
    const bool isShown = m_leftField->showPopoverAndAutoClearText(true, false);
    if (!isShown && report.isFailure)
        VQMessageBoxOK(window(), report.title, report.message, VQMessageBoxFlagOutcome);
}

// ---- The number of rows

void VQTagLibTableWindowStatusbar::updateRowCountText(int all, int arranged, bool hasModified,
                                                      int hiddenModified) {
    // Without rows there is nothing to count, and the last status goes too.
    if (all == 0) {
        m_rightField->clearText();
        m_leftField->clearText();
        return;
    }
    QString text = QString::number(all);
    QString message = u"The table contains %1 row%2."_s.arg(text, pluralS(all));
    // With 12 rows, 3 of them shown, edits among these and 2 edited rows hidden, the text becomes
    // "3 of 12* (2* hidden)". The first star stands for the shown rows only, so without edits
    // there it would be "3 of 12 (2* hidden)".
    if (arranged != all) {
        text = u"%1 of %2"_s.arg(QString::number(arranged), text);
        message += u'\n';
        // No match gets a sentence of its own instead of a count of 0.
        if (arranged == 0)
            message += "No rows were found that match the text to find."_L1;
        else
            message += (arranged > 1 ? u"%1 rows were filtered."_s : u"%1 row was filtered."_s).arg(arranged);
    }
    if (hasModified) {
        text += u'*';
        message += "\n* The table has modified cells."_L1;
    }
    if (hiddenModified) {
        text += u" (%1* hidden)"_s.arg(hiddenModified);
        message += u'\n' + aboutHiddenEdits(hiddenModified);
    }
    m_rightField->popoverMessage = message;
    m_rightField->setStringValue(text);
    // The field's width depends on its text, so the layout is told to measure it again.
    m_rightField->updateGeometry();
}

} // namespace lorimel
