#pragma once

#include <QCache>
#include <QHash>
#include <QPixmap>
#include <functional>
#include <vector>

#include "records/VQTagLibRecordArrayController.h"

// Narrow strips of the songs' artwork for the cells of one table. They are read and scaled in the background,
// the newest wish first; what has scrolled away by then is not read at all. Those unused for long are
// dropped.
class VQTagLibTableArtworkCache : public QObject, public VQTagLibTableArtworkCacheInterface {
    Q_OBJECT

  public:
    static constexpr QSize thumbnailSize{120, 20};

    std::function<bool(const VQTagLibRecord&)> isWanted; // is it still to be seen?

    // Null for a song without a picture, and as long as it is being read.
    QPixmap retrieveImage(const VQTagLibRecordPtr& record, double pixelRatio);

    void removeImageForRecord(const VQTagLibRecord& record) override;
    void removeAllImages() override;

  Q_SIGNALS:
    void hasNewImages();

  private:
    struct Wish {
        VQTagLibRecordPtr record;
        double pixelRatio;
    };
    void startReading();

    QCache<const VQTagLibRecord*, QPixmap> m_images{500};
    std::vector<Wish> m_waiting;
    QHash<const VQTagLibRecord*, VQTagLibRecordPtr> m_reading;
    int m_jobs = 0;
};
