#pragma once

#include <atomic>
#include <mutex>

#include "records/RecordContent.h"

struct VQTagLibRecord::Private {
    std::mutex fileMutex; // held for a whole load or save; taken before the other
    mutable std::mutex mutex;
    VQTagLibRecordContent content;
    std::atomic<bool> isModified = false;
    std::weak_ptr<VQTagLibRecordOwner> owner;

    // A look at the content under its lock.
    template <typename Read>
    auto read(Read look) const {
        const std::lock_guard lock(mutex);
        return look(content);
    }
    std::shared_ptr<VQTagLibRecordOwner> ownerLocked() const {
        const std::lock_guard lock(mutex);
        return owner.lock();
    }
};

// A change of the content under its lock. The owner learns of it afterwards.
class VQTagLibRecord::Edit {
  public:
    explicit Edit(VQTagLibRecord& record) : m_record(record), m_lock(record.d->mutex) {}
    ~Edit();
    Edit(const Edit&) = delete;
    Edit& operator=(const Edit&) = delete;

    VQTagLibRecordContent* operator->() { return &m_record.d->content; }
    VQTagLibRecordContent& operator*() { return m_record.d->content; }

  private:
    VQTagLibRecord& m_record;
    std::unique_lock<std::mutex> m_lock;
};
