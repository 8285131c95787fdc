/*
 * Supplies artwork strips to table cells without making them wait for the decoding. A strip that
 * is absent, outdated or made for another pixel ratio becomes a wish, which moves from the waiting
 * list to the readings and is decoded in the background. The result is stored and announced, and
 * the next wish starts. The background work gets only a song and a ratio, none of the cache's own
 * state.
 */
#include "cells/VQTagLibTableArtworkCache.h"

#include <QThread>
#include <algorithm>

#include "jobs/Job.h"
#include "platform/MainQueue.h"

namespace lorimel {

namespace {

// From here on a new wish first clears out those no longer wanted; it is no hard limit.
constexpr std::size_t mostWaiting = 400; // more than a screen has rows

// After this time a reading no longer takes up a job, but it still counts towards the 64 that may
// be open at once.
constexpr int patienceMs = 1'000, mostHanging = 64;
const QString hanging = QStringLiteral("hanging");

// A large picture takes much memory while it is decoded.
int mostJobs() {
    // 4 threads give 2 jobs, 12 give 6, 32 give 8; there are never fewer than 2.
    return std::clamp(QThread::idealThreadCount() / 2, 2, 8);
}

// A part of the picture over its full width, never enlarged. Its height above the lower edge is that of a
// centred part in the picture's own size: of a large picture it shows what is above the middle.
QImage strip(const Picture& picture, double pixelRatio) {
    if (picture.isNull()) return {};
    const QSize size = (QSizeF(VQTagLibTableArtworkCache::thumbnailSize) * pixelRatio).toSize();
    const QSize shown = size.boundedTo(picture.size());
    const QImage image = picture.image(shown, Qt::KeepAspectRatioByExpanding);
    if (image.isNull()) return {};
    // A picture of 1000 by 1000 at ratio 1 is scaled to 120 by 120: `below` is 490 * 120 / 1000 =
    // 58, and the strip begins at row 120 - 58 - 20 = 42.
    const int height = std::min(VQTagLibTableArtworkCache::thumbnailSize.height(), picture.size().height()),
              below = (picture.size().height() - height) / 2 * image.height() / picture.size().height();
    const QPoint corner((image.width() - shown.width()) / 2,
                        std::max(0, image.height() - below - shown.height()));
    QImage strip = image.copy({corner, shown}).convertToFormat(QImage::Format_ARGB32_Premultiplied);
    strip.setDevicePixelRatio(pixelRatio);
    return strip;
}

} // namespace

VQTagLibTableArtworkCache::Thumbnail VQTagLibTableArtworkCache::retrieveImage(const VQTagLibRecordPtr& record,
                                                                              double pixelRatio) {
    if (!record->hasImage()) return {};
    const Strip* strip = m_strips.object(record.get());
    if (strip && strip->record.lock() != record) strip = nullptr;
    if (!strip || strip->isOutdated || strip->pixelRatio != pixelRatio) wish(record, pixelRatio);
    return strip ? Thumbnail{strip->image} : Thumbnail{.isLoading = true};
}

void VQTagLibTableArtworkCache::wish(const VQTagLibRecordPtr& record, double pixelRatio) {
    const auto isSame = [&](const Wish& wish) { return wish.record == record; };
    // A wish for another ratio is dropped while the record is being read; the cell asks again when
    // imageHasCome tells it to.
    if (m_reading.contains(record.get()) || std::ranges::any_of(m_waiting, isSame)) return;
    if (m_waiting.size() >= mostWaiting)
        std::erase_if(m_waiting, [this](const Wish& wish) { return !isWanted(*wish.record); });
    m_waiting.push_back({record, pixelRatio});
    startReading();
}

// Those that hang leave their places to others.
int VQTagLibTableArtworkCache::busyJobs() const {
    return int(
        std::ranges::count_if(m_reading, [](const Wish& wish) { return !wish.patience.hasExpired(); }));
}

void VQTagLibTableArtworkCache::startReading() {
    while (busyJobs() < mostJobs() && m_reading.size() < mostHanging && !m_waiting.empty()) {
        const auto first =
            std::ranges::find_if(m_waiting, [this](const Wish& wish) { return isWanted(*wish.record); });
        const auto end = first == m_waiting.end() ? first : first + 1;
        Wish wish = first == m_waiting.end() ? Wish() : *first;
        // Drops the unwanted wishes before the first wanted one, and that one, which is already
        // copied. If none is wanted the whole list goes, and the empty wish ends the method.
        m_waiting.erase(m_waiting.begin(), end);
        if (!wish.record) return;
        wish.patience.setRemainingTime(patienceMs);
        const VQTagLibRecord* record = wish.record.get();
        m_reading.insert(record, wish);
        runBehind(
            this, [song = record->song(), ratio = wish.pixelRatio] { return strip(song.picture(), ratio); },
            [this, record](const Outcome<QImage>& outcome) {
                take(record, outcome.value.value_or(QImage()));
            });
    }
    MainQueue::cancel(this, hanging);
    // A reading gives no sign when its patience runs out, so a timer looks again while wishes
    // wait.
    if (!m_waiting.empty()) MainQueue::after(this, hanging, patienceMs, [this] { startReading(); });
}

void VQTagLibTableArtworkCache::take(const VQTagLibRecord* record, const QImage& image) {
    // Taken out before the signal, so that a listener can wish for the record again. The copy
    // keeps the record alive until the end.
    const Wish wish = m_reading.take(record);
    if (!wish.isOutdated) {
        // A strip of 120 by 20 has 9600 bytes and costs 9 + 1 = 10. An empty image costs 1 and is
        // stored as well, so that an unreadable picture is not read over and over.
        const int kilobytes = int(image.sizeInBytes() / 1024) + 1;
        m_strips.insert(record, new Strip{QPixmap::fromImage(image), wish.record, wish.pixelRatio},
                        kilobytes);
    }
    Q_EMIT imageHasCome(record); // or is to be asked for again
    startReading();
}

void VQTagLibTableArtworkCache::removeImageForRecord(const VQTagLibRecord& record) {
    if (Strip* strip = m_strips.object(&record)) strip->isOutdated = true;
    // A reading cannot be called back, so its result is thrown away in `take`. A waiting wish
    // needs no mark, as its song is fetched only when the reading starts.
    if (const auto reading = m_reading.find(&record); reading != m_reading.end()) reading->isOutdated = true;
}

void VQTagLibTableArtworkCache::removeAllImages() {
    m_strips.clear();
    m_waiting.clear();
    for (Wish& wish : m_reading) wish.isOutdated = true;
}

} // namespace lorimel
