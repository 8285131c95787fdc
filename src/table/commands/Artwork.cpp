/*
 * Puts one picture into the songs of the given cells, or saves the picture of one song to a
 * folder. Whether the picture comes from another song, from a given source or from a file just
 * chosen, it is first read by a job and then handed to setArtwork, which makes the change and
 * reports it. A job that yields no picture ends in a report and changes nothing.
 */
#include "commands/Artwork.h"

#include <algorithm>

#include "appinfo/UsageEvents.h"
#include "commands/ChooseFiles.h"
#include "commands/Reports.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "msgbox/RunJob.h"
#include "windows/HeldKeys.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Where the dialogs start; an empty string if the folder of the song does not exist.
std::string folderOf(const VQTagLibRecordPtr& record) {
    const std::string folder = VQPath::GetFolderFromPath(record->path());
    return VQFileSystem::FolderExists(folder) ? folder : std::string();
}

// True only says that the pictures may be equal. A null picture gives false, so removing artwork
// never waits for a comparison.
bool mayHave(const Song& song, const Picture& picture) {
    return !picture.isNull() && song.pictureSize() == picture.size();
}

} // namespace

void setArtwork(Table& table, const Cells& cells, const Picture& picture) {
    // Only those of the same size have to be read for a comparison.
    const auto compared = std::ranges::count_if(
        cells.records, [&](const VQTagLibRecordPtr& record) { return mayHave(record->song(), picture); });
    // If 11 songs have a picture of this size the work is Work::Files, with 10 it is Work::Quick.
    // Songs with other sizes do not count, however many they are.
    table.change(
        u"Artwork"_s, cells,
        [picture](Song& song, int, VQProcessInterface&) {
            if (!mayHave(song, picture) || song.picture() != picture) song.setPicture(picture);
        },
        workToRead(int(compared)),
        [&table, size = picture.size(), count = int(cells.records.size())](const Changed& changed) {
            Q_EMIT table.report(changed.values == 0 ? aboutChangedTags(u"Artwork"_s, changed, false)
                                : count == 1        ? aboutArtwork(size)
                                                    : aboutUpdatedCells(changed));
        });
}

namespace {

void setWhatIsRead(Table& table, const Cells& cells, std::function<Picture()> read) {
    // Shared, so that copies of the callback refer to the same object, which lives until the last
    // of them is gone.
    const auto keys =
        std::make_shared<HeldKeys>(table.page()); // the next may be for the cell with its picture
    runBehind(&table, std::move(read), [&table, cells, keys](const Outcome<Picture>& picture) {
        if (picture.value && !picture.value->isNull())
            setArtwork(table, cells, *picture.value);
        else
            Q_EMIT table.report(aboutMissingArtwork());
    });
}

} // namespace

void spreadArtwork(Table& table, const VQTagLibRecordPtr& shown, const Cells& cells) {
    // The song is copied now, so the job does not depend on the record, which may itself be among
    // the cells.
    setWhatIsRead(table, cells, [song = shown->song()] { return song.picture(); });
}

void loadArtwork(Table& table, const Cells& cells, const PictureSource& source) {
    setWhatIsRead(table, cells, [source] { return source.read(); });
}

void chooseArtwork(Table& table, const VQTagLibRecordPtr& shown, const Cells& cells) {
    const bool replaces = shown->hasImage();
    chooseFile(table.page(),
               {replaces ? u"Replace Artwork"_s : u"Add Artwork"_s,
                replaces ? u"Select image or media file to replace the artwork."_s
                         : u"Select image or media file to add the new artwork."_s,
                folderOf(shown)},
               &table, [&table, cells](const std::vector<std::string>& files) {
                   if (!files.empty()) loadArtwork(table, cells, {.files = files});
               });
}

void exportArtwork(Table& table, const VQTagLibRecordPtr& shown) {
    // Counted before the folder is asked for, so an export given up there counts too.
    VQUsageEventRecord("ae_lr_cell_edit_image_export");
    const auto save = [&table, song = shown->song()](const std::string& folder) {
        // Song and folder are copied into the job, which may outlive this call. A job without a
        // value is reported with an empty path.
        runBehind(
            &table, [=] { return VQNSImageSaveToFolder(song.picture().fileOfType(BitmapJPEG), folder); },
            [&table](const Outcome<std::string>& path) {
                Q_EMIT table.report(aboutExportedArtwork(path.value.value_or(std::string())));
            });
    };
    chooseFolder(
        table.page(),
        {u"Export"_s, u"Select the folder where the artwork should be exported to:"_s, folderOf(shown)},
        &table, save);
}

} // namespace lorimel
