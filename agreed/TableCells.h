#pragma once

#include <QString>

#include "records/VQTagLibRecordArrayController.h"

namespace lorimel {

// Names one cell of a table. The column's position is carried along but never compared, so that an address
// stays valid when columns are moved.
struct VQTagLibTableCellIndexPath {
    int row = -1;
    QString identifier;
    int column = -1;

    bool isEqualToRow(int otherRow, const QString& otherIdentifier) const {
        return row == otherRow && isEqualToIdentifier(otherIdentifier);
    }
    bool isEqualToIdentifier(const QString& other) const {
        return !identifier.isEmpty() && identifier == other;
    }
    bool operator==(const VQTagLibTableCellIndexPath& other) const {
        return isEqualToRow(other.row, other.identifier);
    }
};

inline QVariant valueAtIndexSafe(const VQTagLibRecordArrayController& records, int index,
                                 const QString& key) {
    const VQTagLibRecordPtr record = records.objectAtIndexSafe(index);
    return record ? record->valueForKey(key) : QVariant();
}
inline QVariant valueAtIndexPathSafe(const VQTagLibRecordArrayController& records,
                                     const VQTagLibTableCellIndexPath& address) {
    return valueAtIndexSafe(records, address.row, address.identifier);
}

} // namespace lorimel
