/*
 * Packs messages of the table into a map of named values and hands it to notifyBlock. Each map
 * carries its type under one common key, by which a receiver can tell a message, a new priority
 * and a popup apart. While no block is set, nothing is sent.
 */
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

namespace {

QVariantMap notification(const QString& type) {
    return {{u"kVQTagLibTableViewNotifyType"_s, type}};
}

} // namespace

void VQTagLibTableView::postMessageWithTitle(const QString& title, const QString& shortMessage,
                                             const QString& message, int priority, unsigned flags) {
    if (!notifyBlock) return;
    QString shown = shortMessage;
    // "Saved 3 files" becomes "saved 3 files" unless the flag keeps the capital; title and long
    // message are never altered. The test for empty text comes first because front() needs a
    // character.
    if (!shown.isEmpty() && !(flags & KeepShortMessageCase)) shown.front() = shown.front().toLower();
    QVariantMap info = notification(u"kVQTagLibTableViewNotifyTypeMessage"_s);
    info[u"kVQTagLibTableViewNotifyTitle"_s] = title;
    info[u"kVQTagLibTableViewNotifyShortMessage"_s] = shown;
    info[u"kVQTagLibTableViewNotifyMessage"_s] = message;
    info[u"kVQTagLibTableViewNotifyPriority"_s] = priority;
    notifyBlock(info);
}

void VQTagLibTableView::postMessagePriority(int priority) {
    if (!notifyBlock) return;
    QVariantMap info = notification(u"kVQTagLibTableViewNotifyTypeMessagePriority"_s);
    info[u"kVQTagLibTableViewNotifyPriority"_s] = priority;
    notifyBlock(info);
}

void VQTagLibTableView::postMessagePopup() {
    if (notifyBlock) notifyBlock(notification(u"kVQTagLibTableViewNotifyTypeMessagePopup"_s));
}
