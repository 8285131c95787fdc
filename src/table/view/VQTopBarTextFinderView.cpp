/*
 * Turns what the user does in the find bar into calls of a delegate, and shows the match count
 * that it is given in return. Typed text is held back for a short wait and then goes out through
 * reportText, while the find and replace buttons send waiting texts first, so that the delegate
 * acts on what the fields show. Options changed by the user go through changeOptions, which stores
 * them before telling the delegate. enableControls derives the placeholder and the state of the
 * buttons from the options, the find text and the count.
 */
#include "view/VQTopBarTextFinderView.h"

#include <QActionGroup>
#include <QCheckBox>
#include <QGridLayout>
#include <QKeyEvent>
#include <QMenu>
#include <QPainter>
#include <QToolButton>

#include "appkit/Menus.h"
#include "appkit/SearchField.h"
#include "appkit/TextFields.h"
#include "appkit/Views.h"
#include "platform/MainQueue.h"
#include "windows/Composition.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr int msUntilTextIsTold = 200;
constexpr int margin = 5, rowGap = 2;
// One key for each field, so that typing in one does not cancel the waiting report of the other.
const QString findTextWaits = u"findText"_s, replaceTextWaits = u"replaceText"_s;

// menuTitle stands in the options menu, name within the placeholder of the search field.
struct SearchTypeRow {
    VQTextFinderSearchType type;
    const char *menuTitle, *name;
};
constexpr SearchTypeRow searchTypes[] = {
    {VQTextFinderSearchTypeStartsWith, "Starts With", "Starts with"},
    {VQTextFinderSearchTypeContains, "Contains", "Contains"},
    {VQTextFinderSearchTypeEndsWith, "Ends With", "Ends with"},
    {VQTextFinderSearchTypeMatches, "Matches", "Matches"},
};

QHBoxLayout* sideBySide(std::initializer_list<QWidget*> widgets) {
    auto* layout = new QHBoxLayout;
    layout->setSpacing(margin);
    layout->setAlignment(Qt::AlignLeft);
    for (QWidget* widget : widgets) layout->addWidget(widget);
    return layout;
}

} // namespace

VQTopBarTextFinderView::VQTopBarTextFinderView(VQTopBarTextFinderDelegate& delegate, QWidget* parent)
    : QWidget(parent),
      m_delegate(delegate),
      m_searchField(new VQNSSearchFieldWithLabel(this)),
      m_replaceField(new QLineEdit(this)),
      m_optionsMenu(new QMenu(this)),
      m_filterCheckBox(new QCheckBox(u"F&ilter"_s, this)),
      m_replaceCheckBox(new QCheckBox(u"Replace"_s, this)),
      m_previousButton(
          makeButton({}, u"Find previous occurrence of the find text"_s, &VQTopBarTextFinderView::previous)),
      m_nextButton(makeButton({}, u"Find next occurrence of the find text"_s, &VQTopBarTextFinderView::next)),
      m_doneButton(makeButton(u"Done"_s, u"Close panel"_s, &VQTopBarTextFinderView::done)),
      m_replaceButton(makeButton(u"Replace"_s,
                                 u"Replace selected text and find the next occurrence of the find text"_s,
                                 &VQTopBarTextFinderView::replaceCurrent)),
      m_replaceAllButton(makeButton(u"All"_s, u"Replace all occurrences of the find text"_s,
                                    &VQTopBarTextFinderView::replaceAll)) {
    m_searchField->setToolTip(u"Text to find."_s);
    m_searchField->setAccessibleName(u"Text to find"_s);
    m_searchField->setRightLabelTooltip(u"Number of occurrences of the find text"_s);
    m_searchField->setSearchMenu(m_optionsMenu, u"Search Options (Alt+Down)"_s);
    m_replaceField->setToolTip(u"Text for replacement"_s);
    m_replaceField->setAccessibleName(u"Text for replacement"_s);
    m_replaceField->setPlaceholderText(u"Text for replacement."_s);
    m_replaceField->setClearButtonEnabled(true);
    m_filterCheckBox->setToolTip(u"Filter content with the find text"_s);
    m_replaceCheckBox->setToolTip(u"Extend panel for replacing the find text"_s);
    // Whoever switches them goes on typing where they were.
    for (QCheckBox* box : {m_filterCheckBox, m_replaceCheckBox}) box->setFocusPolicy(Qt::NoFocus);
    m_previousButton->setArrowType(Qt::LeftArrow);
    m_previousButton->setAccessibleName(u"Previous"_s);
    m_nextButton->setArrowType(Qt::RightArrow);
    m_nextButton->setAccessibleName(u"Next"_s);
    makeOptionsMenu();

    auto* layout = new QGridLayout(this);
    // The bottom margin is one pixel larger, 3 instead of 2, for the line that paintEvent draws
    // there.
    layout->setContentsMargins(margin, rowGap, margin, rowGap + 1);
    layout->setHorizontalSpacing(margin);
    layout->setVerticalSpacing(rowGap);
    layout->setColumnStretch(0, 1);
    layout->addWidget(m_searchField, 0, 0);
    layout->addLayout(sideBySide({m_filterCheckBox, m_previousButton, m_nextButton}), 0, 1);
    layout->addLayout(sideBySide({m_doneButton, m_replaceCheckBox}), 0, 2);
    layout->addWidget(m_replaceField, 1, 0);
    layout->addLayout(sideBySide({m_replaceButton, m_replaceAllButton}), 1, 1);

    // By mouse, keyboard or a screen reader.
    for (QLineEdit* field : {static_cast<QLineEdit*>(m_searchField), m_replaceField}) {
        field->installEventFilter(this);
        // textChanged comes for any change, including those made with setText; setFindText has to
        // allow for that.
        connect(field, &QLineEdit::textChanged, this, [this, field] { textWasTyped(field); });
        // The buttons within a field may have no text, which leaves a screen reader nothing to
        // say.
        for (QToolButton* button : field->findChildren<QToolButton*>())
            if (button->text().isEmpty()) button->setAccessibleName(u"Clear"_s);
    }
    // Works on a copy, because changeOptions needs the old options to pass both states to the
    // delegate.
    connect(m_filterCheckBox, &QCheckBox::toggled, this, [this](bool isOn) {
        VQTextFinderOptions options = m_options;
        options.filterEnabled = isOn;
        changeOptions(options);
    });
    // Only tells the delegate. The second row appears or goes when setReplace is called.
    connect(m_replaceCheckBox, &QCheckBox::toggled, this,
            [this](bool isOn) { m_delegate.topBarTextFinderOnReplaceCheckbox(isOn); });

    updateColors();
    // The check boxes are connected by now, so it is the signal blockers in these setters that
    // keep the delegate from being called during construction.
    setFilter(m_options.filterEnabled);
    setReplace(false);
    enableControls();
}

QToolButton* VQTopBarTextFinderView::makeButton(const QString& text, const QString& tip,
                                                void (VQTopBarTextFinderView::*action)()) {
    auto* button = new QToolButton(this);
    button->setText(text);
    button->setToolTip(tip);
    connect(button, &QToolButton::clicked, this, action);
    return button;
}

// The marks are those of the options at the moment the menu opens; a click changes the options, not a mark.
void VQTopBarTextFinderView::makeOptionsMenu() {
    // isOn reads the current options and change edits a copy of them, so one helper serves both
    // the switch for case and the choice of a search type.
    const auto add = [this](const char* title, auto isOn, auto change) {
        QAction* item = m_optionsMenu->addAction(QLatin1String(title));
        item->setCheckable(true);
        connect(m_optionsMenu, &QMenu::aboutToShow, item, [this, item, isOn] { item->setChecked(isOn()); });
        connect(item, &QAction::triggered, this, [this, change] {
            VQTextFinderOptions options = m_options;
            change(options);
            // Choosing the search type that is already set changes nothing, so it is neither
            // stored nor told.
            if (options != m_options) changeOptions(options);
        });
        return item;
    };
    // The item is the reverse of the option: it is marked while caseSensitiveSearch is false.
    add(
        "Ignore Case", [this] { return !m_options.caseSensitiveSearch; },
        [](VQTextFinderOptions& options) { options.caseSensitiveSearch = !options.caseSensitiveSearch; });
    m_optionsMenu->addSeparator();
    // The group is exclusive by default, so one search type at a time carries the mark.
    auto* types = new QActionGroup(m_optionsMenu);
    for (const SearchTypeRow& row : searchTypes)
        types->addAction(add(
            row.menuTitle, [this, type = row.type] { return m_options.searchType == type; },
            [type = row.type](VQTextFinderOptions& options) { options.searchType = type; }));
}

// ---- What it shows

// By the program, which stores nothing.
void VQTopBarTextFinderView::setFilter(bool isOn) {
    m_options.filterEnabled = isOn;
    // Without the blocker, toggled would run changeOptions, which saves the options and calls the
    // delegate.
    const QSignalBlocker blocker(m_filterCheckBox);
    m_filterCheckBox->setChecked(isOn);
}

bool VQTopBarTextFinderView::replace() const {
    // The check box itself holds the mode; there is no separate field to keep in step.
    return m_replaceCheckBox->isChecked();
}
void VQTopBarTextFinderView::setReplace(bool isOn) {
    // Blocked because the delegate hears of this box through toggled, and would be told of a
    // change that the user did not make.
    const QSignalBlocker blocker(m_replaceCheckBox);
    m_replaceCheckBox->setChecked(isOn);
    for (QWidget* widget : {static_cast<QWidget*>(m_replaceField), static_cast<QWidget*>(m_replaceButton),
                            static_cast<QWidget*>(m_replaceAllButton)})
        widget->setVisible(isOn);
}

QString VQTopBarTextFinderView::findText() const {
    return m_searchField->text();
}
void VQTopBarTextFinderView::setFindText(const QString& text) {
    m_searchField->setText(text);
    // Must follow setText, whose textChanged makes textWasTyped queue a report; cancelling earlier
    // would let that report go out.
    MainQueue::cancel(this, findTextWaits); // its change is not told
    enableControls();
}

QString VQTopBarTextFinderView::rightLabelText() const {
    return m_searchField->rightLabelText();
}
void VQTopBarTextFinderView::setRightLabelText(const QString& text) {
    m_searchField->setRightLabelText(text);
    enableControls();
}
void VQTopBarTextFinderView::setEditableOccurrencesFound(bool areFound) {
    m_editableOccurrencesFound = areFound;
    enableControls();
}

void VQTopBarTextFinderView::enableControls() {
    m_searchField->setPlaceholderText(placeholderString());
    // The count is read back from the label, so it must come as plain digits: "12" turns the
    // buttons on if there is a find text, while "0", an empty label or any text that is no number
    // turns them off.
    const bool hasMatches = !findText().isEmpty() && rightLabelText().toInt() != 0;
    for (QToolButton* button : {m_previousButton, m_nextButton}) button->setEnabled(hasMatches);
    // Matches may all lie in places that cannot be edited; then finding works but replacing does
    // not.
    for (QToolButton* button : {m_replaceButton, m_replaceAllButton})
        button->setEnabled(hasMatches && m_editableOccurrencesFound);
}

QString VQTopBarTextFinderView::placeholderString() const {
    // Stands for a search type without a row in the table. With "Starts with" and case ignored the
    // result is "Text to find. Starts with, case insensitive search."
    const char* name = "Contains";
    for (const SearchTypeRow& row : searchTypes)
        if (row.type == m_options.searchType) name = row.name;
    return "Text to find. "_L1 + QLatin1String(name) +
           (m_options.caseSensitiveSearch ? ", case sensitive search."_L1 : ", case insensitive search."_L1);
}

void VQTopBarTextFinderView::changeEvent(QEvent* event) {
    QWidget::changeEvent(event);
    // updateColors sets the palettes of the fields and not that of the bar, so it does not bring
    // this event about again.
    if (event->type() == QEvent::PaletteChange) updateColors();
}

// Not every desktop with dark windows has a colour for placeholders.
void VQTopBarTextFinderView::updateColors() {
    QColor hint = palette().color(QPalette::Text);
    // Half transparent, so the hint stays weaker than typed text on light and dark backgrounds
    // alike.
    hint.setAlphaF(0.5F);
    // Starts from an empty palette: the fields go on inheriting every colour that is not set here.
    QPalette colors;
    colors.setColor(QPalette::PlaceholderText, hint);
    for (QLineEdit* field : {static_cast<QLineEdit*>(m_searchField), m_replaceField})
        field->setPalette(colors);
}

void VQTopBarTextFinderView::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(0, height() - 1, width(), 1, borderColor(*this));
}

// ---- What it tells

// The options first: a filter that is off now must not hide any row on the way.
void VQTopBarTextFinderView::postInitialNotifications() {
    VQTextFinderOptions options = VQTextFinderOptionsLoad();
    // The filter stays as this bar has it; the other options come from the store.
    options.filterEnabled = m_options.filterEnabled;
    // Called even if nothing differs, since the delegate has to learn the state of a bar that has
    // just been shown.
    changeOptions(options);
    // No sender is given here, whereas typed text names its field, so the delegate can tell the
    // two apart.
    reportText(m_searchField);
    reportText(m_replaceField);
}

void VQTopBarTextFinderView::changeOptions(const VQTextFinderOptions& options) {
    // The new options are in place before the delegate is called, so it already finds them in
    // options().
    const VQTextFinderOptions before = std::exchange(m_options, options);
    VQTextFinderOptionsSave(options);
    m_delegate.topBarTextFinderOnOptions(options, before);
    enableControls();
}

void VQTopBarTextFinderView::textWasTyped(QLineEdit* field) {
    enableControls();
    // Told at once and for the find field alone; the text itself follows after the wait.
    if (field == m_searchField) m_delegate.topBarTextFinderOnTyping();
    const QString& key = field == m_searchField ? findTextWaits : replaceTextWaits;
    // Each change starts the wait anew. Keys pressed at 0, 150 and 300 ms lead to one report, at
    // about 500 ms.
    MainQueue::cancel(this, key);
    MainQueue::after(this, key, msUntilTextIsTold, [this, field] { reportText(field, field); });
}

void VQTopBarTextFinderView::reportText(QLineEdit* field, QWidget* sender) {
    if (field == m_searchField)
        m_delegate.topBarTextFinderOnFindText(field->text(), sender);
    else
        m_delegate.topBarTextFinderOnReplaceText(field->text(), sender);
}

void VQTopBarTextFinderView::reportWaitingTexts() {
    // Comes before the checks below: text that this puts into a field passes through textWasTyped
    // and then waits like any other.
    finishComposing();
    const auto report = [this](const QString& key, QLineEdit* field) {
        // A text that is not waiting has been told already or was set by the program, so it is not
        // repeated.
        if (!MainQueue::isWaiting(this, key)) return;
        // Otherwise the timer would tell the same text a second time.
        MainQueue::cancel(this, key);
        reportText(field, field);
    };
    report(findTextWaits, m_searchField);
    report(replaceTextWaits, m_replaceField);
}

void VQTopBarTextFinderView::previous() {
    // The delegate must know the present find text before it moves, or it would look for the one
    // before.
    reportWaitingTexts();
    m_delegate.topBarTextFinderOnPrevButton();
}
void VQTopBarTextFinderView::next() {
    reportWaitingTexts();
    m_delegate.topBarTextFinderOnNextButton();
}
void VQTopBarTextFinderView::replaceCurrent() {
    reportWaitingTexts();
    m_delegate.topBarTextFinderOnReplaceButton();
}
void VQTopBarTextFinderView::replaceAll() {
    reportWaitingTexts();
    m_delegate.topBarTextFinderOnReplaceAllButton();
}
void VQTopBarTextFinderView::done() {
    // Waiting texts are dropped, not told. The fields keep them, and postInitialNotifications
    // tells them when the bar is shown again.
    MainQueue::cancelAll(this);
    m_delegate.topBarTextFinderOnDoneButton();
}

// ---- Keys

void VQTopBarTextFinderView::makeFirstResponder() {
    m_searchField->setFocus();
    m_searchField->selectAll();
}
void VQTopBarTextFinderView::makeFirstResponderLastControl() {
    // Without the second row the replace field is hidden and cannot take the focus.
    if (!replace()) return makeFirstResponder();
    m_replaceField->setFocus();
    m_replaceField->selectAll();
}

bool VQTopBarTextFinderView::event(QEvent* event) {
    return keepsRowsInPlace(*event) || QWidget::event(event);
}

// Watches both text fields. Returning true keeps an event from the field, as for the context menu,
// which is replaced by the program's own; losing the focus is only noted, by a queued call that
// runs after the focus has moved, and still reaches the field.
bool VQTopBarTextFinderView::eventFilter(QObject* watched, QEvent* event) {
    auto* const field = qobject_cast<QLineEdit*>(watched);
    if (field && event->type() == QEvent::ContextMenu) {
        popUpTextFieldMenu(static_cast<QContextMenuEvent*>(event)->globalPos());
        return true;
    }
    // A click that takes the focus away is meant for what is still to be seen.
    if (field && event->type() == QEvent::FocusOut)
        QMetaObject::invokeMethod(
            this, [this] { m_delegate.topBarTextFinderOnLeftField(); }, Qt::QueuedConnection);
    return field && event->type() == QEvent::KeyPress && handleKey(field, *static_cast<QKeyEvent*>(event));
}

// Returns true for a key that is used up here, and false for one that the field should handle
// itself.
bool VQTopBarTextFinderView::handleKey(QLineEdit* field, const QKeyEvent& event) {
    if (event.modifiers() & Qt::AltModifier) {
        if (field == m_searchField && event.key() == Qt::Key_Down) m_searchField->openSearchMenu();
        // Alt+Up and Alt+Down are used up in both fields, though only Alt+Down in the search field
        // does something. Other Alt keys go on, such as the one for the filter box.
        return event.key() == Qt::Key_Up || event.key() == Qt::Key_Down;
    }
    // The search field is the last one too while the replace row is hidden, so Tab then leaves the
    // bar.
    const bool isLast = field == m_replaceField || !replace();
    // The focus goes either out of the bar, which is left to the delegate, or to the other field.
    // With the Tab reason a QLineEdit selects its whole text on arrival.
    const auto moveTo = [this](bool isOutside, QLineEdit* other) {
        if (isOutside)
            m_delegate.topBarTextFinderOnMovingFocusOut();
        else
            other->setFocus(Qt::TabFocusReason);
        return true;
    };
    switch (event.key()) {
        case Qt::Key_Escape:
            done();
            return true;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            // Used up without effect, so that no parent widget acts on it either.
            return true;
        case Qt::Key_Tab:
        case Qt::Key_Down:
            return moveTo(isLast, m_replaceField);
        case Qt::Key_Backtab:
            return moveTo(field == m_searchField, m_searchField);
        case Qt::Key_Up:
            // In the search field the answer is false, and Up stays with the field.
            return field == m_replaceField && moveTo(false, m_searchField);
        default:
            return false;
    }
}

} // namespace lorimel
