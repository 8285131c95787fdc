/*
 * Builds the extra controls of the export panel and carries their state between the stored
 * settings and an ExportContext. The constructors read the settings; commitEditing() reads the
 * controls, fills its part of the context and stores the same values. Between the two, only the
 * controls hold the choices. The playlist view also turns its chosen format into file extensions
 * and signals when that format changes.
 */
#include "dialogs/ExportOptionViews.h"

#include <QCheckBox>
#include <QComboBox>
#include <QHBoxLayout>
#include <QLabel>
#include <algorithm>

#include "files/Settings.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr char settings[] = "VQTagLibTableViewExport";
constexpr char typeKey[] = "PlaylistType", relativePaths[] = "UseRelativePaths",
               audioDurations[] = "SaveAudioDurations", headers[] = "SaveHeaders";

QCheckBox* makeCheckBox(const QString& title, const char* setting, bool isOnByDefault) {
    auto* box = new QCheckBox(title);
    box->setChecked(VQSettingGetBool(settings, setting, isOnByDefault));
    return box;
}

bool remember(const QCheckBox& box, const char* setting) {
    VQSettingSetBool(settings, setting, box.isChecked());
    return box.isChecked();
}

} // namespace

// Every type but Playlist gets the view with the column titles. The view has no parent yet, so the
// caller must give it one.
ExportOptionsView* ExportOptionsView::make(ExportContext::Type type) {
    if (type == ExportContext::Playlist) return new VQTagLibTableViewExportTagsFileTextViewControllerPlaylist;
    return new VQTagLibTableViewExportTagsFileTextViewControllerFile;
}

// ---- Playlists

VQTagLibTableViewExportTagsFileTextViewControllerPlaylist::
    VQTagLibTableViewExportTagsFileTextViewControllerPlaylist()
    : m_formats(new QComboBox),
      m_relativePaths(makeCheckBox(u"Use relative paths"_s, relativePaths, false)),
      m_durations(makeCheckBox(u"Save durations"_s, audioDurations, true)) {
    m_formats->setObjectName(u"playlistFormat"_s);
    for (const VQPlaylistFormat format : playlistFormats()) // stored by their number
        m_formats->addItem(VQPlaylistExtensionText(format).toUpper());
    // The stored number may not fit the list: with three formats, 7 becomes 2 and -1 becomes 0.
    // The clamp needs at least one format.
    m_formats->setCurrentIndex(std::clamp(VQSettingGetInt(settings, typeKey, 0), 0, m_formats->count() - 1));
    m_relativePaths->setToolTip(
        u"Songs beside the playlist and in folders below it are found again when all of them move together."_s);
    m_durations->setToolTip(u"Players show how long the songs are without reading them."_s);
    // Connected after the choice is restored, so filling the menu sends no signal; the caller has
    // to ask for the first extensions itself.
    connect(m_formats, &QComboBox::currentIndexChanged, this, &ExportOptionsView::allowedExtensionsChanged);

    auto* title = new QLabel(u"Format:"_s);
    title->setBuddy(m_formats);
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    for (QWidget* view : std::initializer_list<QWidget*>{title, m_formats, m_relativePaths, m_durations})
        layout->addWidget(view);
    layout->addStretch();
}

VQPlaylistFormat VQTagLibTableViewExportTagsFileTextViewControllerPlaylist::playlistType() const {
    // The menu holds the formats in the order of playlistFormats(), so its index is theirs.
    // Sorting the menu or adding a separator would break this.
    return playlistFormats()[std::size_t(m_formats->currentIndex())];
}

QStringList VQTagLibTableViewExportTagsFileTextViewControllerPlaylist::allowedExtensions() const {
    QStringList extensions;
    // The first character is cut off: ".m3u" becomes "m3u".
    for (const std::string& extension : VQPlaylistExtensions(playlistType()))
        extensions += QString::fromStdString(extension).mid(1);
    return extensions;
}

void VQTagLibTableViewExportTagsFileTextViewControllerPlaylist::commitEditing(ExportContext& context) const {
    // The index is stored, not the format, so another order in playlistFormats() would give old
    // settings a new meaning.
    VQSettingSetInt(settings, typeKey, m_formats->currentIndex());
    context.playlistFormat = playlistType();
    context.useRelativePaths = remember(*m_relativePaths, relativePaths);
    context.saveDurations = remember(*m_durations, audioDurations);
}

// ---- CSV and text files

VQTagLibTableViewExportTagsFileTextViewControllerFile::VQTagLibTableViewExportTagsFileTextViewControllerFile()
    : m_headers(makeCheckBox(u"Save column titles in the first row"_s, headers, true)) {
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_headers);
}

void VQTagLibTableViewExportTagsFileTextViewControllerFile::commitEditing(ExportContext& context) const {
    context.saveHeaders = remember(*m_headers, headers);
}

} // namespace lorimel
