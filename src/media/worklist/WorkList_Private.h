#pragma once

#include <sys/types.h>

#include <QtGlobal>
#include <atomic>
#include <deque>
#include <optional>
#include <unordered_map>

#include "jobs/Mutex.h"
#include "jobs/ProcessInterface.h"
#include "jobs/UserActivity.h"
#include "worklist/FolderLists.h"
#include "worklist/Playlist.h"
#include "worklist/WorkList.h"

namespace lorimel {

// A job of the list that nobody watches.
class VQCListHandleProcessInterface : public VQProcessInterfaceStd {
  public:
    explicit VQCListHandleProcessInterface(VQCListImpl& list) : m_list(list) {}
    bool isStopRequested() override;

  protected:
    VQCListImpl& m_list;
};

// Passes on what changes as events of the list.
class WorkListProgress : public VQCListHandleProcessInterface {
  public:
    using VQCListHandleProcessInterface::VQCListHandleProcessInterface;
    void setStatus(std::string_view text) override;
    void setMessage(std::string_view text, int kind) override;
    void setProgress(double fraction) override;
    void beginIndeterminate() override { setIndeterminate(true); }
    void endIndeterminate() override { setIndeterminate(false); }

  private:
    void setStatusName(const std::string& name);
    void setIndeterminate(bool on);

    double m_progress = 0;
    bool m_isIndeterminate = false;
    std::string m_statusName = "default", m_message;
    std::vector<std::string> m_outerStatusNames;
};

// One thing to add, and how the list came to it.
struct WorkListSource {
    std::string path; // or address
    VQProcessInterfaceRange& process;
    const VQPlaylistEntry* entry = nullptr; // that names it
    unsigned itemFlags = 0;
    bool isNamed = false;      // by a playlist or a shortcut: every kind of file counts then
    bool isInFolder = false;   // found somewhere below an opened folder
    mode_t fileType = 0;       // as `fileTypeOfPath` tells it, when that is known already
    std::size_t shownFrom = 0; // what of the path of a folder is shown while it is read
};

struct FoundSheet {
    std::string path;
    bool isInFolder; // then it brings nothing from outside its own one, as a playlist there
};

// While it exists, what the job tells of itself belongs to a step of it.
class WorkListNestedStep {
  public:
    explicit WorkListNestedStep(VQProcessInterface& process) : m_process(process) {
        m_process.setStatus(statusStepBegins);
    }
    ~WorkListNestedStep() { m_process.setStatus(statusStepEnds); }
    WorkListNestedStep(const WorkListNestedStep&) = delete;
    WorkListNestedStep& operator=(const WorkListNestedStep&) = delete;

  private:
    VQProcessInterface& m_process;
};

// What a folder holds or a playlist names: visited one after the other, each with all that it leads to.
struct WorkListPlaces {
    VQProcessInterfaceRange& process; // shared among them
    std::size_t count;
    // The place with this number; nothing when it is left out.
    std::function<std::optional<WorkListSource>(std::size_t, VQProcessInterfaceRange& part)> at;
    std::function<void(bool isAnyVisited)> end = {}; // afterwards
    std::unique_ptr<WorkListNestedStep> step = {};   // ends with them

    std::size_t next = 0;
    bool isAnyVisited = false;
    std::optional<VQProcessInterfaceRange> part = {}; // for the one that is visited
};

class VQCListImpl {
  public:
    ~VQCListImpl();

    bool IsStopRequested();
    bool Send(const WorkListEvent& event) { return !m_callback || m_callback(event); }

    int AddItems(std::vector<std::string> paths, unsigned flags);
    bool ProcessItems();

    // Held while items are added: nothing below takes it.
    VQMutex m_mutex;
    std::deque<VQCListItem> m_items;
    VQCListItemOptions m_options;
    std::function<bool(const WorkListEvent&)> m_callback;
    std::function<bool()> m_stopCallback;
    std::string m_commonFolder;

  private:
    struct Place {
        VQCListItem* item = nullptr;
        unsigned visitedInPass = 0;
    };

    void VisitPlaces();
    void VisitNextOf(WorkListPlaces& places);
    // Adds a file; what leads to more joins the places that are still to visit.
    void ProcessItem(const WorkListSource& source);
    void ProcessFile(const WorkListSource& source);
    void ProcessLink(const WorkListSource& source);
    void ScanFolder(const WorkListSource& source);
    void LoadSourceFile(const WorkListSource& source, bool isShortcut);
    void AddFailures(const WorkListSource& source, const VQPlaylist& playlist, int result);
    void AddFileItem(const WorkListSource& source);
    void AddEntry(const WorkListSource& source, int result = WorkListResult_None);

    bool ProcessCueSheet(const FoundSheet& found, bool& isUnreadable);
    VQCListItem* ItemOf(const std::string& path) const;
    bool IsVisited(const std::string& path) const;

    void AddToCommonFolder(std::string_view folder);
    void ShowFolder(VQProcessInterface& process, std::string_view path);

    std::deque<WorkListPlaces> m_placesToVisit;      // those at the end come first, the others hold them
    std::unordered_map<std::string, Place> m_places; // by path or address
    unsigned m_pass = 0;                             // counts the calls that visit each place once
    std::size_t m_itemsMet = 0;                      // files that were added, or met again
    std::vector<FoundSheet> m_cueSheets;             // still to be read
    std::atomic<bool> m_isStopped = false;
    std::optional<FolderLists> m_folders; // while something is added
    qint64 m_nextFolderShownAt = 0;
    UserActivity m_activity = nullptr;
};

} // namespace lorimel
