#include "worklist/WorkList.h"

#include "files/FileInfo.h"
#include "files/FileOperations.h"
#include "files/Url.h"
#include "text/Characters.h"
#include "worklist/PathList.h"
#include "worklist/PlaylistPaths.h"
#include "worklist/WorkList_Private.h"

namespace lorimel {

namespace {

WorkListTitleParser titleParser = nullptr;

// The common folder of the paths and, when asked, of what playlists and shortcuts among them name.
std::string commonFolder(VQProcessInterface& process, const std::vector<std::string>& paths, bool expands) {
    std::string folder;
    for (const std::string& item : paths) {
        if (process.isStopRequested()) return {};
        const std::string path = VQURLToPath(item);
        if (!isURLOfFile(path)) continue;
        VQPathCommonFolder(folder, path);
        if (!expands || !VQFileInfo::IsFile(path)) continue;
        VQPlaylist playlist = expandPath(process, path);
        if (!VQPlaylistResolve(process, playlist, path)) continue;
        const std::string named = commonFolder(process, VQPlaylistLocations(playlist), false);
        if (!named.empty()) VQPathCommonFolder(folder, named);
    }
    return folder;
}

} // namespace

void registerWorkListTitleParser(WorkListTitleParser parser) {
    titleParser = parser;
}

std::string VQCListItem::valueInTitle(std::string_view name) const {
    if (!titleParser || title.empty()) return {};
    for (auto& [key, value] : titleParser(title))
        if (equalsIgnoringCase(key, name)) return value;
    return {};
}

VQCListImpl::~VQCListImpl() {
    if (m_activity) VQProcessUserActivityEnd(&m_activity);
    if (!m_temporaryFolder.empty()) VQFileOperations::RemoveRecursive(m_temporaryFolder);
}

bool VQCListImpl::IsStopRequested() {
    if (!m_isStopped && m_stopCallback && m_stopCallback() && !m_isStopped.exchange(true))
        Send({WorkListEvent::Stopped});
    return m_isStopped;
}

VQCList::VQCList() : m_impl(new VQCListImpl) {}
VQCList::~VQCList() = default;

void VQCList::SetSourceOptions(const VQCListItemOptions& options) {
    const std::lock_guard lock(m_impl->m_mutex);
    m_impl->m_options = options;
}

void VQCList::SetCallback(std::function<bool(const WorkListEvent&)> callback) {
    const std::lock_guard lock(m_impl->m_mutex);
    m_impl->m_callback = std::move(callback);
}

void VQCList::SetStopCallback(std::function<bool()> callback) {
    m_impl->m_stopCallback = std::move(callback);
}

bool VQCList::IsStopRequested() {
    return m_impl->IsStopRequested();
}

std::string VQCList::ProcessPathList(const std::vector<std::string>& paths) {
    VQCListHandleProcessInterface process(*m_impl);
    return commonFolder(process, paths, true);
}

int VQCList::AddItems(std::vector<std::string> paths, unsigned flags) {
    return m_impl->AddItems(std::move(paths), flags);
}

bool VQCList::ProcessItems() {
    const std::lock_guard lock(m_impl->m_mutex);
    return m_impl->ProcessItems();
}

std::string VQCList::GetFolder() {
    const std::lock_guard lock(m_impl->m_mutex);
    return VQFileSystem::FolderExists(m_impl->m_commonFolder) ? m_impl->m_commonFolder : std::string();
}

bool VQCList::EnumerateItemsNotProcessed(const std::function<bool(const VQCListItem&)>& handler) {
    const std::lock_guard lock(m_impl->m_mutex);
    for (const VQCListItem& item : m_impl->m_items)
        if (!handler(item)) break;
    return !m_impl->m_items.empty();
}

} // namespace lorimel
