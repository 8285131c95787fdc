#pragma once

#include <QHash>
#include <optional>

#include "records/VQTagLibRecordArrayController.h"

namespace lorimel {

struct VQTagLibRecordArrayController::Private {
    Records all; // in the order of the rows
    bool isFiltered = false;
    Records filtered; // those of `all` that are shown, in the same order
    QList<SortDescriptor> sortDescriptors;
    std::shared_ptr<ArtworkCacheInterface> artworkCache;

    int modifiedCount = 0; // of the records that say so themselves
    RecordsChange waiting; // for `announceNow`, which is on its way as soon as there is a record

    const Records& arranged() const { return isFiltered ? filtered : all; }

    // The row of every arranged record, made when it is first asked for.
    mutable QHash<const VQTagLibRecord*, int> rows;
    mutable bool rowsAreValid = false;
    mutable std::optional<FolderSummary> folderSummary;
};

} // namespace lorimel
