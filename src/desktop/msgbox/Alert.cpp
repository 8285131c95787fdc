/*
 * Builds the dialog of an alert from its options: picture and content in the first row, buttons in
 * the second. The constructor runs makeContent and makeButtons first, because underlineLetters and
 * the choice of the default button read the pointers those two set. The dialog decides nothing
 * itself: clicks go out through the buttons' own signals, and Escape goes out as `escaped`, for
 * the owner to act on.
 */
#include "msgbox/Alert.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QLabel>
#include <QShortcutEvent>

#include "appkit/Views.h"
#include "msgbox/MessageBox.h"
#include "msgbox/MessageText.h"
#include "windows/KeyboardLetters.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr int margin = 20;
constexpr int iconSize = 48;
constexpr int widestText = 440;
constexpr int narrowestText = 260;
constexpr auto cancelTitle = "Cancel"_L1;

// Serves for measuring the title as well as for drawing it, so that the width found fits the bold
// text.
QFont titleFont() {
    QFont font = QApplication::font();
    font.setBold(true);
    return font;
}

} // namespace

Alert::Alert(const MessageBoxOptions& options) {
    setWindowTitle(QApplication::applicationDisplayName());
    auto* layout = new QGridLayout(this);
    layout->setContentsMargins(margin, margin, margin, margin);
    layout->setHorizontalSpacing(16);
    layout->setVerticalSpacing(margin);
    layout->setColumnStretch(1, 1); // wide buttons move the text no farther from the picture
    // The window takes the size its layout asks for, and the user can't resize it.
    layout->setSizeConstraint(QLayout::SetFixedSize);
    const QIcon icon = QApplication::windowIcon();
    if (!icon.isNull()) {
        auto* image = new QLabel;
        image->setPixmap(icon.pixmap(QSize(iconSize, iconSize), devicePixelRatio()));
        layout->addWidget(image, 0, 0, Qt::AlignTop);
    }
    layout->addLayout(makeContent(options), 0, 1);
    layout->addWidget(makeButtons(options), 1, 0, 1, 2);
    underlineLetters();

    // The later flag wins: with both flags set and all three buttons there, the other button
    // becomes the default. A flag for a button that is missing changes nothing.
    QPushButton* standard = m_defaultButton;
    if (options.flags & VQMessageBoxFlagAlternateIsDefault && m_alternateButton) standard = m_alternateButton;
    if (options.flags & VQMessageBoxFlagOtherIsDefault && m_otherButton) standard = m_otherButton;
    standard->setDefault(true);
    if (!options.accessoryView) standard->setFocus();
}

QLayout* Alert::makeContent(const MessageBoxOptions& options) {
    auto* content = new QVBoxLayout;
    content->setSpacing(8);
    // One width for title and message, so that both wrap at the same edge. An accessory view that
    // asks for 600 counts as 440, and one that asks for 100 leaves the minimum of 260.
    const int width = std::max(
        {narrowestText, widthOfMessageText(options.title, titleFont(), widestText),
         widthOfMessageText(options.message, font(), widestText),
         options.accessoryView ? std::min(options.accessoryView->sizeHint().width(), widestText) : 0});
    const auto addText = [&](const QString& text, const QFont& font) {
        if (!text.isEmpty()) content->addWidget(makeMessageText(text, font, width), 0, Qt::AlignLeft);
    };
    addText(options.title, titleFont());
    addText(options.message, font());
    if (options.accessoryView) {
        content->addSpacing(4);
        content->addWidget(options.accessoryView);
        options.accessoryView->show();
    }
    if (options.flags & VQMessageBoxFlagSuppressionButton) {
        m_suppressionButton = new QCheckBox(u"Do not show this message again"_s);
        content->addSpacing(4);
        content->addWidget(m_suppressionButton);
    }
    // Takes up the spare height when the picture is taller than the text, which so stays at the
    // top.
    content->addStretch();
    return content;
}

QWidget* Alert::makeButtons(const MessageBoxOptions& options) {
    auto* box = new QDialogButtonBox;
    const auto add = [&](const QString& title, const QString& hint, QDialogButtonBox::ButtonRole role) {
        if (title.isEmpty()) return static_cast<QPushButton*>(nullptr);
        // A button with exactly this title gets the reject role in whichever of the three places
        // it stands, so the button box puts it where the platform expects it.
        const bool isCancel = title == cancelTitle;
        auto* button =
            box->addButton(withPlainAmpersands(title), isCancel ? QDialogButtonBox::RejectRole : role);
        button->setToolTip(plainToolTip(hint));
        button->installEventFilter(this);
        if (isCancel && !m_escapeButton) m_escapeButton = button;
        return button;
    };
    // An empty title becomes "OK", so this button is never null and `buttons()` never empty, on
    // which `last()` below relies.
    m_defaultButton = add(options.defaultButton.isEmpty() ? u"OK"_s : options.defaultButton,
                          options.defaultButtonHint, QDialogButtonBox::AcceptRole);
    m_alternateButton =
        add(options.alternateButton, options.alternateButtonHint, QDialogButtonBox::DestructiveRole);
    m_otherButton = add(options.otherButton, options.otherButtonHint, QDialogButtonBox::DestructiveRole);
    // With "Save" and "Discard" Escape means "Discard"; with a lone "OK" it means that one.
    if (!m_escapeButton) m_escapeButton = buttons().last();
    return box;
}

QList<QPushButton*> Alert::buttons() const {
    QList<QPushButton*> buttons{m_defaultButton, m_alternateButton, m_otherButton};
    buttons.removeAll(nullptr);
    return buttons;
}

// Qt shows a button pressed for a moment when its letter is typed, and the next letters would be lost here.
bool Alert::eventFilter(QObject* object, QEvent* event) {
    auto* const button = qobject_cast<QPushButton*>(object);
    // When several controls share the letter, Qt only moves the focus among them, so that case is
    // left to it.
    if (!button || event->type() != QEvent::Shortcut || static_cast<QShortcutEvent*>(event)->isAmbiguous())
        return QDialog::eventFilter(object, event);
    button->click();
    // The button must not see the event too, or it would be clicked a second time.
    return true;
}

void Alert::underlineLetters() {
    QList<QAbstractButton*> controls;
    for (QPushButton* button : buttons()) controls += button;
    if (m_suppressionButton) controls += m_suppressionButton;
    QStringList titles;
    for (const QAbstractButton* control : controls) titles += control->text();
    // All titles go in together, the check box included, and text i returns to control i, so the
    // result must keep number and order. Setting a text also sets the button's shortcut, which
    // eventFilter then receives.
    titles = withKeyboardLetters(titles);
    for (qsizetype i = 0; i < controls.size(); ++i) controls[i]->setText(titles[i]);
}

} // namespace lorimel
