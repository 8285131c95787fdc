/*
 * Runs an edit that takes place in a popover at its cell, for which derived classes supply the
 * view. open() builds that view, shows it and only then calls popoverDidShow(). The edit can end
 * here by dismiss(), by Escape or by the popover closing, and each passes its own reason to end().
 * The popover exists only between open() and close(), and the methods that use it count on that.
 */
#include "cells/VQTagLibTableCellViewPopoverController.h"

#include <QKeyEvent>
#include <QShortcut>

#include "appinfo/UsageEvents.h"
#include "appkit/TextFields.h"
#include "columns/ColumnTable.h"
#include "msgbox/KeyboardNavigator.h"

using namespace Qt::StringLiterals;

namespace lorimel {

VQTagLibTableCellViewPopoverController::VQTagLibTableCellViewPopoverController(Table& table,
                                                                               const VQTagLibRecordPtr& shown,
                                                                               const Cells& cells)
    : CellEdit(table, shown, cells) {}

VQTagLibTableCellViewPopoverController::~VQTagLibTableCellViewPopoverController() {
    // Named with its class, as a virtual call in a destructor does not reach a derived class
    // anyway. After an earlier close() it does nothing.
    VQTagLibTableCellViewPopoverController::close();
}

QString VQTagLibTableCellViewPopoverController::popoverTitle() const {
    QStringList song = {shown()->textForKey(u"artist"_s).trimmed(),
                        shown()->textForKey(u"title"_s).trimmed()};
    // Blank parts go, so that no lone dash is left: a column Genre and a song with only the title
    // "Song" give "Genre: Song".
    song.removeAll(QString());
    const QString column = VQTagLibTableColumn::of(field()).title;
    return song.isEmpty() ? column : column + ": "_L1 + song.join(" - "_L1);
}

QPushButton* VQTagLibTableCellViewPopoverController::makeDoneButton(Qt::KeyboardModifiers heldKeys) {
    auto* done = new QPushButton(u"Done"_s);
    done->setDefault(true);
    connect(done, &QPushButton::clicked, this, [this] { dismiss(); });
    auto* shortcut = new QShortcut(done);
    // Return and the Enter of the keypad are different keys to Qt, so both are set, each with the
    // held keys.
    shortcut->setKeys({heldKeys | Qt::Key_Return, heldKeys | Qt::Key_Enter});
    connect(shortcut, &QShortcut::activated, this, [this] { dismiss(); });
    return done;
}

void VQTagLibTableCellViewPopoverController::moveWithArrows(const QList<QAbstractButton*>& choices,
                                                            const QList<QPushButton*>& buttons) {
    // m_popover is set only once makeView() has returned, so this cannot be called from there;
    // popoverDidShow() is early enough.
    m_keys = std::make_unique<VQKeyboardNavigator>(m_popover);
    m_keys->addCheckboxes(choices);
    m_keys->addButtons(buttons);
    m_keys->run();
}

bool VQTagLibTableCellViewPopoverController::open(QWidget* view, const QRect& cell) {
    m_popover = new Popover(makeView());
    m_popover->setAccessibleName(popoverTitle());
    m_popover->installEventFilter(this);
    connect(m_popover, &Popover::didClose, this, [this] { end(VQEditEnd::FocusLost); });
    m_popover->setAttribute(Qt::WA_ShowWithoutActivating, isComposed()); // the table passes on what it gets
    if (!m_popover->show(view, cell, Popover::Below, true)) {
        // close() cuts the connection made above, so a popover that could not be shown does not
        // report FocusLost; the caller learns of it by the false.
        close();
        return false;
    }
    VQUsageEventRecordWithSuffix("ae_lr_cell_popover", field().name().toStdString());
    m_popover->setAttribute(Qt::WA_KeyboardFocusChange); // so that one sees where the keyboard is
    popoverDidShow();
    return true;
}

// The table has the keyboard again before a box with the progress comes.
void VQTagLibTableCellViewPopoverController::dismiss() {
    m_popover->hide();
    end(VQEditEnd::Return);
}

// It stays where it was opened: jumping about under the user's hands would be worse.
void VQTagLibTableCellViewPopoverController::place(const QRect&) {}

QWidget* VQTagLibTableCellViewPopoverController::keyboard() const {
    return m_popover->focusWidget() ? m_popover->focusWidget() : m_popover;
}

bool VQTagLibTableCellViewPopoverController::eventFilter(QObject*, QEvent* event) {
    const bool isEscape =
        event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape;
    if (isEscape) end(VQEditEnd::Escape);
    // After an Escape the event goes no further, and neither it nor the object is looked at again
    // once end() has run.
    return isEscape || keepsRowsInPlace(*event);
}

void VQTagLibTableCellViewPopoverController::close() {
    if (!m_popover) return;
    // Disconnected first, so that hiding it does not end the edit as FocusLost. It is deleted
    // later because this may run while the popover still handles an event.
    m_popover->disconnect(this);
    m_popover->hide();
    m_popover->deleteLater();
    m_popover = nullptr;
}

} // namespace lorimel
