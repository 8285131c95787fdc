/*
 * Starts from the first folder found and climbs until it holds each further one: /music/a and then
 * /music/b/c give /music.
 */
#include "records/CommonFolder.h"

#include "core/Path.h"

std::string VQTagLibRecordsCommonFolder(const VQTagLibRecordArrayController::Records& records) {
    std::string common;
    for (const VQTagLibRecordPtr& record : records) {
        std::string folder = VQPath::GetFolderFromPath(record->path());
        if (folder.empty()) continue;
        if (common.empty()) common = folder;
        // Whole components: /music/ab does not hold /music/abc.
        const auto holds = [&folder](const std::string& outer) {
            // The root needs its own case, as "//" begins no ordinary path.
            return outer == "/" || folder == outer || folder.starts_with(outer + '/');
        };
        while (!holds(common)) common = VQPath::GetFolderFromPath(common);
    }
    return common;
}
