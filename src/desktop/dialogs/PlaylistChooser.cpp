/*
 * Lets the user pick a playlist from a menu and hands the choice to a callback. choosePlaylist()
 * first counts the playlists to decide how to run load(): quietly or in a job with a box. load()
 * gathers the playlists with songs, sorted by group, and ask() shows them in a ChooserView inside
 * a message box. The view's choose() runs when "Continue" is pressed, stores the choice and
 * returns it, or nothing if its files are missing. Loading holds the library's mutex, which other
 * jobs on the library take as well.
 */
#include "dialogs/PlaylistChooser.h"

#include <QCheckBox>
#include <QComboBox>
#include <QVBoxLayout>

#include "appkit/Views.h"
#include "dialogs/MusicPlayer.h"
#include "files/Settings.h"
#include "msgbox/MessageBox.h"
#include "msgbox/PopoverMessage.h"
#include "msgbox/RunJob.h"
#include "music/MusicPlaylists.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr char settings[] = "VQSetting", lastChoice[] = "LastSelectedMusicPLID",
               overrideChoice[] = "OverrideTunesDatabase";

struct Listed {
    MusicPlaylist playlist;
    bool hasFiles = false;
};
struct Loaded {
    std::vector<Listed> playlists; // those with songs
    QString error;
};

// Takes the place among the groups of the menu.
int groupOf(const MusicPlaylist& playlist) {
    switch (playlist.specialKind) {
        case MusicPlaylist::AllMusic:
            return 0;
        case MusicPlaylist::AllSongs:
            return 1;
        case MusicPlaylist::Own:
            break;
    }
    return playlist.smart ? 2 : 3;
}

Loaded load(VQProcessInterface& job) {
    Loaded loaded;
    // Created unlocked: VQLockWaitWithStatus() does the waiting, and a false answer ends the
    // loading.
    std::unique_lock lock(VQScriptingBridgeiTunesMutex(), std::defer_lock);
    if (!VQLockWaitWithStatus(job, lock)) return loaded;
    const std::string name = VQScriptingBridgeiTunesAppName().toStdString();
    job.messageFormat(Message_Waiting, "Getting playlists from %s...", name.c_str());
    VQScriptingBridgeiTunesSrcLibUserPlaylistEnum(job, [&](const MusicPlaylist& playlist) {
        // Playlists without songs are left out. Those whose files are missing stay in, marked, so
        // that choose() can tell the user why they cannot be used.
        if (MusicLibrary::shared().count(playlist) > 0)
            loaded.playlists.push_back({playlist, MusicLibrary::shared().hasFiles(playlist)});
        return true;
    });
    // Stable, so playlists keep their order within a group. The view relies on each group lying
    // together when it sets separators.
    std::ranges::stable_sort(loaded.playlists, {},
                             [](const Listed& listed) { return groupOf(listed.playlist); });
    // The error keeps ask() from building a view with an empty menu, where choose() would have
    // nothing to read.
    if (loaded.playlists.empty())
        loaded.error = u"Could not find playlists with local files.\nThey belong in your folder “"_s +
                       musicFolder().dirName() + u"”."_s;
    return loaded;
}

// Lists of one name are told apart by their folders, and two in one folder by their kinds.
QStringList titlesOf(const std::vector<Listed>& playlists) {
    // Example for the folder Music with Rock.m3u, Rock.pls and Old/Rock.m3u, all named Rock: the
    // titles become "Rock (Music)", "Rock.pls (Music)" and "Rock (Old)".
    const QDir music = musicFolder();
    QStringList names, titles;
    for (const Listed& listed : playlists) names.append(listed.playlist.name);
    for (const auto& [playlist, hasFiles] : playlists) {
        const QFileInfo file(music.relativeFilePath(QFile::decodeName(playlist.path.c_str())));
        const QString folder = file.path() == u'.' ? music.dirName() : file.path();
        // A playlist without a path has no folder to show, so it keeps its bare name.
        const bool isOnlyOne = names.count(playlist.name) == 1 || playlist.path.empty();
        titles.append(isOnlyOne ? playlist.name : playlist.name + " ("_L1 + folder + u')');
        // Only the later of two equal titles gets its file name; the first stays.
        if (titles.count(titles.last()) > 1) titles.last() = file.fileName() + " ("_L1 + folder + u')';
    }
    return titles;
}

class ChooserView : public QWidget {
  public:
    ChooserView(std::vector<Listed> playlists, bool offersOverride) : m_playlists(std::move(playlists)) {
        auto* layout = new QVBoxLayout(this);
        layout->setContentsMargins({});
        m_menu = makePlaylistMenu();
        m_menu->setObjectName(u"playlistView"_s);
        layout->addWidget(m_menu);
        const QString last = QString::fromStdString(VQSettingGet(settings, lastChoice, ""));
        const QStringList titles = titlesOf(m_playlists);
        for (int at = 0; at < int(m_playlists.size()); ++at) {
            const MusicPlaylist& playlist = m_playlists[at].playlist;
            // `at > 0` guards the look at the entry before; a separator goes wherever the group
            // changes.
            if (at > 0 && groupOf(playlist) != groupOf(m_playlists[at - 1].playlist))
                m_menu->insertSeparator(m_menu->count());
            // Separators take up menu indexes too, so each item carries its position in
            // m_playlists. With one entry in group 0 and two in group 3, the item at menu index 2
            // carries 1.
            m_menu->addItem(shownText(titles[at]), at);
            if (playlist.persistentID.compare(last, Qt::CaseInsensitive) == 0)
                m_menu->setCurrentIndex(m_menu->count() - 1);
        }
        if (!offersOverride) return;
        m_override = new QCheckBox(u"Override the tags in "_s + VQScriptingBridgeiTunesAppName() +
                                   u" with those of the files"_s);
        m_override->setChecked(VQSettingGetBool(settings, overrideChoice, false));
        layout->addWidget(m_override);
    }

    // Nothing when there are no files; then the user is told so.
    std::optional<PlaylistChoice> choose() {
        const Listed& chosen = m_playlists[m_menu->currentData().toInt()];
        // Stored before the files are checked, so a playlist without files is also preselected
        // next time.
        VQSettingSet(settings, lastChoice, chosen.playlist.persistentID.toStdString());
        if (m_override) VQSettingSetBool(settings, overrideChoice, m_override->isChecked());
        if (chosen.hasFiles) return PlaylistChoice{chosen.playlist, m_override && m_override->isChecked()};

        PopoverMessageOptions message;
        message.fromView = m_menu;
        message.fromViewRectEdge = Popover::Edge::Below;
        message.message = u"\nCould not find existing files in this playlist.\n"_s;
        message.defaultButton = u"OK"_s;
        VQPopoverMessageShowWithOptions(message);
        return std::nullopt;
    }

  private:
    // Constant, because the menu refers to its entries by position.
    const std::vector<Listed> m_playlists;
    QComboBox* m_menu;
    QCheckBox* m_override = nullptr;
};

void ask(QWidget* window, const PlaylistQuestion& question, const Outcome<Loaded>& outcome,
         std::function<void(const PlaylistChoice&)> chosen) {
    if (outcome.wasStopped) return;
    // Two sources of errors: load() found nothing to choose from, or the loading itself failed and
    // there is no value.
    if (!outcome.value || !outcome.value->error.isEmpty())
        return showMusicError(window, question.title, outcome.value ? outcome.value->error : outcome.error);

    auto* view = new ChooserView(outcome.value->playlists, question.offersOverride);
    MessageBoxOptions options;
    options.title = question.title;
    options.message = question.message;
    options.defaultButton = u"Continue"_s;
    options.alternateButton = u"Cancel"_s;
    options.accessoryView = view;
    // Shared by the two callbacks: the button fills it from the view, and the closing callback
    // reads it without touching the view.
    const auto choice = std::make_shared<std::optional<PlaylistChoice>>();
    options.defButtonAction = [view, choice](QPushButton*) { return (*choice = view->choose()).has_value(); };
    VQMessageBoxRun(window, options, window, [choice, chosen = std::move(chosen)](int answer, bool) {
        if (answer == VQAlertResultDefault && *choice) chosen(**choice);
    });
}

} // namespace

// The name of a playlist may be longer than the screen is wide.
QComboBox* makePlaylistMenu() {
    constexpr int letters = 40;
    auto* menu = new QComboBox;
    menu->setAccessibleName(u"Playlist"_s);
    // Keeps the width to the letters set below; otherwise the longest title would decide it.
    menu->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    menu->setMinimumContentsLength(letters);
    return menu;
}

void choosePlaylist(QWidget* window, const PlaylistQuestion& question,
                    std::function<void(const PlaylistChoice&)> chosen) {
    const auto next = [window, question, chosen = std::move(chosen)](const Outcome<Loaded>& outcome) {
        ask(window, question, outcome, chosen);
    };
    // A few are there at once, without a box that comes and goes.
    runBehind(
        window, [] { return MusicLibrary::shared().playlists().size(); },
        [window, next](const Outcome<std::size_t>& count) {
            constexpr std::size_t many = 30;
            // With 29 playlists and an idle library load() runs without a box; with 30, a busy
            // library or a failed count, it runs as a job.
            if (!count.value || *count.value >= many || VQScriptingBridgeiTunesIsBusy())
                return runJob(window, window, u"Loading playlists..."_s, load, next);
            runBehind(
                window,
                [] {
                    // load() needs an interface to report to, though no box shows it here.
                    VQProcessInterfaceStd nobody;
                    return load(nobody);
                },
                next);
        });
}

void showMusicError(QWidget* window, const QString& title, const QString& message) {
    const QString name = VQScriptingBridgeiTunesAppName();
    MessageBoxOptions options;
    options.title = title;
    options.message = message;
    options.defaultButton = u"Close"_s;
    options.flags = VQMessageBoxFlagOutcome;
    options.alternateButton = u"Open "_s + name + u"..."_s;
    VQMessageBoxRun(window, options, nullptr, [](int answer, bool) {
        if (answer == VQAlertResultAlternate) openMusicFolder();
    });
}

} // namespace lorimel
