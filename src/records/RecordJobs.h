#pragma once

#include <any>
#include <functional>

#include "core/ProcessInterface.h"
#include "platform/BackgroundJob.h"
#include "records/VQTagLibRecordArrayController.h"

// What the long jobs of the controller share.

// Does `work` for every number below the count on all processors, and then `finish` for it on the calling
// thread, strictly in order. Ends early when `finish` answers false.
void VQRecordsWorkInOrder(int count, const std::function<void(int)>& work,
                          const std::function<bool(int)>& finish);

// Runs the work in the background, or at once on the calling thread. `Post` takes calls that tell the main
// thread how far the work is; of several that wait only the last one is run.
using VQRecordsPost = std::function<void(std::function<void()>)>;
template <typename Result>
void VQRecordsRunJob(QObject* receiver, bool atOnce, std::function<Result(const VQRecordsPost&)> work,
                     std::function<void(const Result&)> done) {
    if (atOnce) return done(work([](const std::function<void()>& call) { call(); }));
    BackgroundJob::run<Result>(
        receiver,
        [work = std::move(work)](BackgroundJob& job) {
            return work([&job](std::function<void()> call) { job.postProgress(std::move(call)); });
        },
        [done = std::move(done)](const BackgroundJob::Outcome<Result>& outcome) {
            done(outcome.value.value_or(Result()));
        });
}

// What a job below says of itself, for the blocks of the caller.
class VQTagLibRecordProgressAdapter final : public VQProcessInterfaceStd {
  public:
    explicit VQTagLibRecordProgressAdapter(const VQTagLibRecordArrayController::AddBlocks& blocks)
        : m_blocks(blocks) {}

    bool isStopRequested() override { return m_blocks.stopTest && m_blocks.stopTest(); }
    void setStatus(std::string_view text) override;
    void setMessage(std::string_view text, int kind) override;

  private:
    const VQTagLibRecordArrayController::AddBlocks& m_blocks;
};

// Prepares records that were just loaded, as the user has chosen in the settings.
class VQTagLibRecordPreprocessor {
  public:
    enum Flags { FromPath = 1, ExtraSpaces = 4, Online = 8 };

    VQTagLibRecordPreprocessor(int flags, const VQTagLibRecordArrayController::AddBlocks& blocks)
        : m_flags(flags), m_process(blocks) {}

    void loadTagsIntoRecord(VQTagLibRecord& record);

    QStringList changedKeys() const;
    const VQTagLibPreprocessStats& stats() const { return m_stats; }

  private:
    int m_flags;
    VQTagLibRecordProgressAdapter m_process;
    std::any m_cache;
    QSet<QString> m_changedKeys;
    VQTagLibPreprocessStats m_stats;
};

// The text without blanks around it and without several in a row; longer texts keep their lines.
QString VQRecordTextWithoutExtraSpaces(const QString& text, const QString& key);
