/*
 * Runs numbered work on a thread pool while its results are taken in order, passes on what a job
 * reports, and completes the tags of loaded records. The preprocessor hands its progress adapter
 * to the import engine, so that the engine's reports reach the blocks of the caller. It adds up
 * its counts and changed keys over all records that it is given.
 */
#include "records/RecordJobs.h"

#include <QThreadPool>
#include <atomic>
#include <condition_variable>
#include <mutex>

#include "matching/TextCleanup.h"
#include "platform/MainQueue.h"
#include "records/ImportEngine.h"
#include "tags/TagText.h"

using namespace Qt::StringLiterals;

VQTagLibImportEngine* VQTagLibImportEngine::current = nullptr;

void VQRecordsWorkInOrder(int count, const std::function<void(int)>& work,
                          const std::function<bool(int)>& finish) {
    // The threads take several numbers at a time: waking the caller for each costs more than the work.
    QThreadPool pool;
    const int threads = pool.maxThreadCount();
    // Aims at about eight parts for each thread. With 8 threads, 1000 numbers give parts of 15
    // and, rounded up, 67 of them; 10000 numbers would give 156, which is cut to 32. A count of 0
    // gives no parts, and no thread is started.
    const int partSize = std::clamp(count / (8 * threads), 1, 32);
    const int partCount = (count + partSize - 1) / partSize;

    std::mutex mutex;
    std::condition_variable progress;
    std::vector<char> isDone(partCount);
    std::atomic<int> nextPart = 0;
    std::atomic<bool> isStopped = false;
    for (int thread = 0; thread < std::min(partCount, threads); ++thread) {
        pool.start([&] {
            for (int part; (part = nextPart++) < partCount;) {
                const int end = std::min(count, (part + 1) * partSize);
                // After a stop the remaining work is skipped, but the parts are still marked as
                // done.
                for (int index = part * partSize; index < end && !isStopped; ++index) work(index);
                // The mutex guards the flags and also makes what `work` has written visible to the
                // thread that calls `finish`.
                const std::lock_guard lock(mutex);
                isDone[part] = true;
                progress.notify_one();
            }
        });
    }
    for (int index = 0; index < count && !isStopped; ++index) {
        // One flag stands for a whole part, so waiting at its first number is enough.
        if (index % partSize == 0) {
            std::unique_lock lock(mutex);
            progress.wait(lock, [&] { return isDone[index / partSize]; });
        }
        isStopped = !finish(index);
    }
    // The threads use the local variables above by reference. The pool is declared before them and
    // destroyed after them, so its own destructor would wait too late.
    pool.waitForDone();
}

// "P:0.25" is progress, "W:" means that the job waits for others.
void VQTagLibRecordProgressAdapter::setStatus(std::string_view text) {
    if (text.starts_with('P') && text.size() > 2 && m_blocks.progress)
        m_blocks.progress(VQDoubleParse(text.substr(2)));
    if (text.starts_with('W')) setMessage("Waiting...", VQMessage_Waiting);
}

void VQTagLibRecordProgressAdapter::setMessage(std::string_view utf8, int kind) {
    if (!m_blocks.message) return;
    const QString text = QString::fromUtf8(utf8.data(), qsizetype(utf8.size()));
    // The progress text is called at once on this thread. The message goes to the main queue with
    // its own copies, because the adapter holds only a reference to the blocks.
    if (kind != VQMessage_Main && m_blocks.progressText) m_blocks.progressText(text);
    MainQueue::post([message = m_blocks.message, text] { message(text); });
}

void VQTagLibRecordPreprocessor::loadTagsIntoRecord(VQTagLibRecord& record) {
    if (m_flags == 0) {
        ++m_stats.nothingRequested;
        return;
    }
    if (!record.isEditable()) {
        ++m_stats.notEditable;
        return;
    }
    QSet<QString> changed;
    if (VQTagLibImportEngine::current && (m_flags & (FromPath | Online))) {
        unsigned sources = VQTagLibImport_OnlyMissing;
        if (m_flags & FromPath) sources |= VQTagLibImport_Paths;
        if (m_flags & Online) sources |= VQTagLibImport_Online | VQTagLibImport_UseTags;
        const QStringList keys =
            VQTagLibImportEngine::current->importTags(m_process, record, {}, sources, m_cache);
        changed = {keys.begin(), keys.end()};
    }
    // Comes after the import so that imported texts are cleaned too.
    if (m_flags & ExtraSpaces) {
        for (const QString& key : VQTagLibRecord::tagKeys()) {
            const QString text = record.textForKey(key);
            if (key == "filename"_L1 || text.isEmpty()) continue;
            if (record.setValueAndCheck(VQRecordTextWithoutExtraSpaces(text, key), key)) changed.insert(key);
        }
    }
    m_changedKeys.unite(changed);
    // The image counts as artwork and not as a tag: a change of image, title and artist adds 1 and
    // 2. The keys are united before this, so the image stays among the changed ones.
    const bool hasNewImage = changed.remove(u"image"_s);
    m_stats.artworkLoaded += hasNewImage;
    m_stats.tagsUpdated += changed.size();
}

QStringList VQTagLibRecordPreprocessor::changedKeys() const {
    return m_changedKeys.values();
}

QString VQRecordTextWithoutExtraSpaces(const QString& text, const QString& key) {
    return QString::fromStdString(
        VQTextTrim(text.toStdString(), VQTagLibRecord::editableTextKeys().contains(key)));
}
