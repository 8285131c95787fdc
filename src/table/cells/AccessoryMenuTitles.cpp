/*
 * Keeps the user's own menu titles as one settings string per menu and falls back to the built-in
 * titles when nothing usable is stored. Reading and writing both pass through the same cleaning,
 * so a stored list and an edited one obey the same rules. The dialog loads the current list into a
 * view, its third button only refills that view, and the settings change when Save is the answer.
 * The candidates for completion are filtered from the titles that the caller hands in.
 */
#include "cells/AccessoryMenuTitles.h"

#include <QMenu>
#include <QPointer>
#include <QSet>
#include <algorithm>
#include <span>

#include "appinfo/UsageEvents.h"
#include "appkit/Menus.h"
#include "cells/VQTagLibTableCellViewTextAccessoryButtonMenuEditListView.h"
#include "files/Settings.h"
#include "matching/Genres.h"
#include "msgbox/MessageBox.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr char domain[] = "VQTagLibTableCellViewTextAccBtnMenu";
// Follows each title in the stored string, the last one too, so that splitting leaves an empty
// piece at the end, which the cleaning drops.
constexpr QChar endOfTitle(1);
constexpr int longestList = 512;

// The functions are called when an entry is chosen, not when the menu opens. Where the title is
// null, so is the function, and it must not be called.
constexpr struct {
    const char* title; // null: a separator
    std::span<const std::string_view> (*names)();
} genreLists[] = {
    {"Discogs Genres", VQGenreTableDiscogsGenres},
    {"Discogs Styles", VQGenreTableDiscogsStyles},
    {nullptr, nullptr},
    {"MusicBrainz Genres", VQGenreTableMusicBrainzGenres},
    {nullptr, nullptr},
    {"ID3v1 Genres", VQGenreTableID3v1Genres},
};

bool isForGenres(const AccessoryRow& accessory) {
    return VQTagLibTableColumn::of(accessory.field).row.kind == ColumnRow::Kind::Genre;
}

using EditList = VQTagLibTableCellViewTextAccessoryButtonMenuEditListView;

void offerGenreLists(QWidget* button, const QPointer<EditList>& view) {
    QMenu* menu = newMenu();
    // `popup` returns at once, so the menu has to delete itself when it closes.
    menu->setAttribute(Qt::WA_DeleteOnClose);
    for (const auto& list : genreLists) {
        if (!list.title) {
            menu->addSeparator();
            continue;
        }
        // The view is the context of the connection: once it is gone, an entry chosen in a menu
        // still open does nothing.
        QObject::connect(menu->addAction(QLatin1String(list.title)), &QAction::triggered, view,
                         [view, names = list.names] {
                             QStringList titles;
                             for (const std::string_view name : names())
                                 titles.append(QString::fromUtf8(name));
                             view->setTitles(titles);
                         });
    }
    menu->popup(button->mapToGlobal(button->rect().bottomLeft()));
}

} // namespace

QStringList cleanAccessoryMenuTitles(const QStringList& titles) {
    QStringList clean;
    QSet<QString> known;
    for (const QString& raw : titles) {
        const QString title = raw.trimmed();
        if (title.isEmpty() || known.contains(title.toCaseFolded())) continue;
        // Only the comparison folds the case; the spelling that came first is kept. From " Rock",
        // "rock" and "" there remains "Rock".
        known.insert(title.toCaseFolded());
        clean.append(title);
        // Counts the titles kept, not those read; what comes after is dropped.
        if (clean.size() == longestList) break;
    }
    return clean;
}

QString accessoryMenuIdentifier(const AccessoryRow& accessory) {
    // The first character is read, so the identifier may be empty but not null. With an empty one
    // the list goes by the field's name.
    return *accessory.menuIdentifier ? QLatin1String(accessory.menuIdentifier) : accessory.field.name();
}

QStringList accessoryMenuTitles(const AccessoryRow& accessory) {
    const std::string stored = VQSettingGetData(domain, accessoryMenuIdentifier(accessory).toStdString());
    // An empty string splits into one empty title, which is cleaned away, so that the defaults
    // come. A list saved empty therefore brings the defaults back, too.
    const QStringList titles = cleanAccessoryMenuTitles(QString::fromStdString(stored).split(endOfTitle));
    return titles.isEmpty() ? accessoryTitles(accessory.titles) : titles;
}

void setAccessoryMenuTitles(const AccessoryRow& accessory, const QStringList& titles) {
    QString stored;
    for (const QString& title : cleanAccessoryMenuTitles(titles)) stored += title + endOfTitle;
    VQSettingSetData(domain, accessoryMenuIdentifier(accessory).toStdString(), stored.toStdString());
}

void editAccessoryMenuTitles(const AccessoryRow& accessory, QWidget* page) {
    VQUsageEventRecordWithSuffix("ae_lr_cell_edit_list", accessory.field.name().toStdString());
    // The callbacks below hold the view weakly, and the answer checks that it still exists before
    // it reads the titles.
    const QPointer<EditList> view = new EditList(accessoryMenuTitles(accessory));

    MessageBoxOptions options;
    options.title = QString::fromLatin1(accessory.editListItem).remove("..."_L1);
    view->setAccessibleName(options.title);
    options.message = u"Edit the list and press Save button when finished."_s;
    options.defaultButton = u"Save"_s;
    options.defaultButtonHint = u"Press this button to finish editing and save the list."_s;
    options.otherButton = u"Cancel"_s;
    options.otherButtonHint = u"Press this button to cancel editing and close the window."_s;
    options.alternateButton = u"Reset List"_s;
    options.alternateButtonHint = u"Press this button to set default content of the list."_s;
    // The row is captured by reference, here and for the answer, so it must outlive the message
    // box.
    options.altButtonAction = [view, &accessory](QPushButton* button) {
        if (isForGenres(accessory))
            offerGenreLists(button, view);
        else
            view->setTitles(accessoryTitles(accessory.titles));
        return false;
    };
    options.flags = VQMessageBoxFlagNoKeyboardNavigation;
    options.accessoryView = view;
    options.initBlock = [view](Alert&, VQKeyboardNavigator*) { view->setFocus(); };
    VQMessageBoxRun(page, options, [view, &accessory](int answer, bool) {
        if (answer == VQAlertResultDefault && view) setAccessoryMenuTitles(accessory, view->titles());
    });
}

QStringList accessoryMenuCandidates(const QString& typed, const QStringList& titles) {
    const QString beginning = typed.trimmed();
    QStringList candidates;
    for (const QString& title : titles)
        if (title.startsWith(beginning, Qt::CaseInsensitive)) candidates.append(title);
    // Only exact doubles go. "Rock" and "rock" both stay, and the stable sort leaves them in the
    // order in which they were given.
    candidates.removeDuplicates();
    std::stable_sort(candidates.begin(), candidates.end(), [](const QString& a, const QString& b) {
        return a.compare(b, Qt::CaseInsensitive) < 0;
    });
    return candidates;
}

} // namespace lorimel
