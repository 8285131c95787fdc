/*
 * Hands out small artwork strips for records and fills a cache in the background. retrieveImage()
 * answers from the cache or queues a wish, and startReading() turns wishes into a limited number
 * of jobs. Each finished job stores its strip, emits hasNewImages() and starts the next wish.
 * isWanted must be set before the first wish, because startReading() calls it unchecked.
 */
#include "cells/VQTagLibTableArtworkCache.h"

#include "core/Job.h"

namespace {

constexpr int mostJobs = 4;

// The middle of the picture over its full width, never enlarged.
QImage strip(const lorimel::Picture& picture, qreal pixelRatio) {
    // At a pixel ratio of 2 the strip is 240x40 pixels. A picture of 600x600 is scaled to 240x240
    // and its middle 40 rows are kept; one of 100x100 is bounded to 100 pixels in width.
    if (picture.isNull()) return {};
    const QSize size = (QSizeF(VQTagLibTableArtworkCache::thumbnailSize) * pixelRatio).toSize();
    const QSize shown = size.boundedTo(picture.size());
    const QImage scaled = picture.image(shown, Qt::KeepAspectRatioByExpanding);
    QRect middle(QPoint(), shown);
    middle.moveCenter(scaled.rect().center());
    QImage strip = scaled.copy(middle);
    strip.setDevicePixelRatio(pixelRatio);
    return strip;
}

} // namespace

QPixmap VQTagLibTableArtworkCache::retrieveImage(const VQTagLibRecordPtr& record, double pixelRatio) {
    if (!record->hasImage()) return {};
    if (const QPixmap* image = m_images.object(record.get())) return *image;
    if (!m_reading.contains(record.get())) {
        m_waiting.push_back({record, pixelRatio});
        startReading();
    }
    return {};
}

void VQTagLibTableArtworkCache::startReading() {
    while (m_jobs < mostJobs && !m_waiting.empty()) {
        const Wish wish = m_waiting.back();
        m_waiting.pop_back();
        const VQTagLibRecord* record = wish.record.get();
        // retrieveImage() queues a wish again at each repaint until the reading starts, so
        // duplicates are dropped here.
        if (!isWanted(*record) || m_reading.contains(record) || m_images.contains(record)) continue;
        m_reading.insert(record, wish.record);
        ++m_jobs;
        lorimel::runBehind(
            this,
            [song = record->song(), ratio = wish.pixelRatio] { return strip(song.picture().image(), ratio); },
            [this, record](const lorimel::Outcome<QImage>& outcome) {
                --m_jobs;
                // Without the wish the picture was changed meanwhile, and this one is outdated.
                if (m_reading.take(record)) {
                    // A failed read stores a null pixmap, which keeps the record from being read
                    // again at each repaint.
                    m_images.insert(record,
                                    new QPixmap(QPixmap::fromImage(outcome.value.value_or(QImage()))));
                    Q_EMIT hasNewImages();
                }
                startReading();
            });
    }
}

void VQTagLibTableArtworkCache::removeImageForRecord(const VQTagLibRecord& record) {
    m_images.remove(&record);
    m_reading.remove(&record);
}

// m_jobs is not reset, since running jobs still count themselves down when they end.
void VQTagLibTableArtworkCache::removeAllImages() {
    m_images.clear();
    m_reading.clear();
    m_waiting.clear();
}
