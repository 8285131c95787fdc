/*
 * Registers the tags of the music library and an observer that shows a message box when the
 * library reports its database damaged.
 */
#include "dialogs/MusicStart.h"

#include "msgbox/MessageBox.h"
#include "music/MusicLibrary.h"
#include "music/MusicTagSource.h"
#include "platform/NotificationCentre.h"

using namespace Qt::StringLiterals;

namespace lorimel {

void startMusic() {
    registerMusicTags();
    NotificationCentre::add(QString::fromLatin1(kMusicLibraryDamaged), nullptr, [](const auto& notification) {
        const QString text =
            u"The database of the music library was damaged. It begins anew with the songs that you export "
            "or reload.\nThe damaged file is kept as "_s;
        // The place of the kept file comes with the notification, under `path`.
        VQMessageBoxClose(nullptr, u"Music"_s, text + notification.info.value(u"path"_s).toString() + u'.');
    });
}

} // namespace lorimel
