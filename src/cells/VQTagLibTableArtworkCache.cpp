#include "cells/VQTagLibTableArtworkCache.h"

#include "platform/BackgroundJob.h"
#include "table/VQTagLibTableContentView.h"

namespace {

constexpr int mostJobs = 4;

// The middle of the picture over its full width, never enlarged.
QImage strip(const QImage& image, qreal pixelRatio) {
    if (image.isNull()) return {};
    const QSize size = (QSizeF(VQTagLibTableArtworkCache::thumbnailSize) * pixelRatio).toSize();
    const QSize shown = size.boundedTo(image.size());
    const QImage scaled = image.scaled(shown, Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation);
    QRect middle(QPoint(), shown);
    middle.moveCenter(scaled.rect().center());
    QImage strip = scaled.copy(middle);
    strip.setDevicePixelRatio(pixelRatio);
    return strip;
}

} // namespace

QPixmap VQTagLibTableArtworkCache::retrieveImage(VQTagLibTableCellView& cellView) {
    const VQTagLibRecordPtr& record = cellView.objectValue();
    if (!record || !record->hasImage()) return {};
    if (const QPixmap* image = m_images.object(record.get())) return *image;
    const Wish wish{record, &cellView};
    if (const auto reading = m_reading.find(record.get()); reading != m_reading.end()) {
        *reading = wish;
    } else {
        m_waiting.push_back(wish);
        startReading();
    }
    return {};
}

void VQTagLibTableArtworkCache::startReading() {
    while (m_jobs < mostJobs && !m_waiting.empty()) {
        const Wish wish = m_waiting.back();
        m_waiting.pop_back();
        const VQTagLibRecord* record = wish.record.get();
        if (!wish.isStillWanted() || m_reading.contains(record) || m_images.contains(record)) continue;
        m_reading.insert(record, wish);
        ++m_jobs;
        const qreal pixelRatio = wish.cellView->tableView()->devicePixelRatioF();
        BackgroundJob::run<QImage>(
            this,
            [song = wish.record->song(), pixelRatio](BackgroundJob&) {
                return strip(song.picture(), pixelRatio);
            },
            [this, record](const BackgroundJob::Outcome<QImage>& outcome) {
                --m_jobs;
                // Without the wish the picture was changed meanwhile, and this one is outdated.
                if (const Wish wish = m_reading.take(record); wish.record) {
                    m_images.insert(record,
                                    new QPixmap(QPixmap::fromImage(outcome.value.value_or(QImage()))));
                    if (wish.isStillWanted()) wish.cellView->refreshState();
                }
                startReading();
            });
    }
}

void VQTagLibTableArtworkCache::removeImageForRecord(const VQTagLibRecord& record) {
    m_images.remove(&record);
    m_reading.remove(&record);
}

void VQTagLibTableArtworkCache::removeAllImages() {
    m_images.clear();
    m_reading.clear();
    m_waiting.clear();
}
