/*
 * The public face of the list: VQCList forwards to VQCListImpl and takes its mutex where the
 * implementation does not do so itself. Callbacks and handlers run while that mutex is held, so
 * they must not call back into the list.
 */
#include "worklist/WorkList.h"

#include "files/FileInfo.h"
#include "worklist/WorkList_Private.h"

namespace lorimel {

VQCListImpl::~VQCListImpl() {
    if (m_activity) VQProcessUserActivityEnd(&m_activity);
}

bool VQCListImpl::IsStopRequested() {
    // The exchange lets one caller alone send Stopped, even when several threads see the request
    // at once. Afterwards the callback is no longer asked.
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

int VQCList::AddItems(std::vector<std::string> paths, unsigned flags) {
    // Not locked here: the implementation first waits for its turn and takes the mutex after that.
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
    // True even if the handler ended the loop early.
    return !m_impl->m_items.empty();
}

} // namespace lorimel
