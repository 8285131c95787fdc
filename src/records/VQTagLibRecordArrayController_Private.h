#pragma once

#include <QHash>
#include <atomic>
#include <mutex>

#include "records/VQTagLibRecordArrayController.h"

// Knows at any time which records are modified, and whether a change of values waits to be announced. The
// records tell it from whatever thread changes them.
class VQTagLibRecordArrayController::Watch final : public VQTagLibRecordOwner,
                                                   public std::enable_shared_from_this<Watch> {
  public:
    explicit Watch(VQTagLibRecordArrayController* controller) : m_controller(controller) {}

    void add(VQTagLibRecord& record);
    void remove(VQTagLibRecord& record);
    bool hasModified() const;
    bool hasModifiedAmong(const QSet<const VQTagLibRecord*>& records) const;

    bool takeWaitingChange() { return m_isWaiting.exchange(false); }

    void valuesChanged() override;
    void isModifiedChanged(VQTagLibRecord& record) override;
    void imageChanged(VQTagLibRecord& record) override;

    // Main thread only.
    std::shared_ptr<VQTagLibTableArtworkCacheInterface> artworkCache;
    void controllerIsGone() { m_controller = nullptr; }

  private:
    VQTagLibRecordArrayController* m_controller;
    mutable std::mutex m_mutex;
    QSet<const VQTagLibRecord*> m_modified;
    std::atomic<bool> m_isWaiting = false;
};

struct VQTagLibRecordArrayController::Private {
    Records all; // in the order of the rows
    bool isFiltered = false;
    QSet<const VQTagLibRecord*> filter;
    Records filtered; // those of `all` that are in the filter, in the same order
    QList<VQTagLibSortDescriptor> sortDescriptors;
    std::shared_ptr<Watch> watch;

    const Records& arranged() const { return isFiltered ? filtered : all; }
    void applyFilter();

    // The row of every arranged record, made when it is first asked for.
    mutable QHash<const VQTagLibRecord*, int> rows;
    mutable bool rowsAreValid = false;
    mutable std::optional<FolderSummary> folderSummary;

    // Calls the arranged rows from the first to the last one that exists.
    template <typename Visit>
    void forEachRow(int fromIndex, int toIndex, Visit visit) const {
        const Records records = arranged();
        for (int row = std::max(0, fromIndex); row <= toIndex && row < records.size(); ++row)
            visit(*records[row]);
    }
};
