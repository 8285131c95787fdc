#pragma once

#include <QCache>
#include <QDeadlineTimer>
#include <QHash>
#include <QPixmap>
#include <functional>
#include <vector>

#include "records/VQTagLibRecordArrayController.h"

namespace lorimel {

// Narrow strips of the songs' artwork for the cells of one table. They are read and scaled in the background,
// those on the screen only: what has scrolled away before its turn is not read at all. The memory for them is
// limited; those unused for long go first.
class VQTagLibTableArtworkCache : public QObject, public ArtworkCacheInterface {
    Q_OBJECT

  public:
    static constexpr QSize thumbnailSize{120, 20};

    std::function<bool(const VQTagLibRecord&)> isWanted; // is it still to be seen?

    struct Thumbnail {
        QPixmap image = {}; // null for a song without a picture, and for one that cannot be read
        bool isLoading = false;
    };
    // One that is outdated is shown until the new one has come.
    Thumbnail retrieveImage(const VQTagLibRecordPtr& record, double pixelRatio);

    void removeImageForRecord(const VQTagLibRecord& record) override; // it has another one now
    void removeAllImages() override;

  Q_SIGNALS:
    void imageHasCome(const VQTagLibRecord* record);

  private:
    struct Wish {
        VQTagLibRecordPtr record;
        double pixelRatio = 1;
        bool isOutdated = false;
        QDeadlineTimer patience = {}; // then it seems to hang, as on a dead network share
    };
    struct Strip {
        QPixmap image;
        std::weak_ptr<VQTagLibRecord> record; // another may come to lie at the same address
        double pixelRatio;
        bool isOutdated = false;
    };
    void wish(const VQTagLibRecordPtr& record, double pixelRatio);
    void startReading();
    int busyJobs() const;
    void take(const VQTagLibRecord* record, const QImage& image);

    static constexpr int mostKilobytes = 24 * 1024;
    QCache<const VQTagLibRecord*, Strip> m_strips{mostKilobytes};
    std::vector<Wish> m_waiting; // each record once
    QHash<const VQTagLibRecord*, Wish> m_reading;
};

} // namespace lorimel
