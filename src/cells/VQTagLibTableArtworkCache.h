#pragma once

#include <QCache>
#include <QHash>
#include <QPixmap>
#include <QPointer>
#include <vector>

#include "cells/VQTagLibTableCellView.h"

// Narrow strips of the songs' artwork for the cells of one table. They are read and scaled in the background,
// the newest wish first; what has scrolled away by then is not read at all. Those unused for long are
// dropped.
class VQTagLibTableArtworkCache : public QObject, public VQTagLibTableArtworkCacheInterface {
    Q_OBJECT

  public:
    static constexpr QSize thumbnailSize{120, 20};

    // Null for a song without a picture, and as long as it is being read: the cell is refreshed afterwards.
    QPixmap retrieveImage(VQTagLibTableCellView& cellView);

    void removeImageForRecord(const VQTagLibRecord& record) override;
    void removeAllImages() override;

  private:
    struct Wish {
        VQTagLibRecordPtr record;
        QPointer<VQTagLibTableCellView> cellView;
        bool isStillWanted() const { return cellView && cellView->objectValue() == record; }
    };
    void startReading();

    QCache<const VQTagLibRecord*, QPixmap> m_images{500};
    std::vector<Wish> m_waiting;
    QHash<const VQTagLibRecord*, Wish> m_reading;
    int m_jobs = 0;
};
