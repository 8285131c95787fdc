/*
 * Looks at the type a value is stored as before converting it, so that a value of the wrong kind
 * comes out as null, nullopt or empty rather than as a converted guess. The getters turn the
 * object into a map first; what cannot become one gives an empty map, in which the lookup finds an
 * invalid value. The key check and the copy share one idea of emptiness.
 */
#include "agreed/Values.h"

namespace lorimel {

bool VQNSObjectIsEmpty(const QVariant& value) {
    switch (value.typeId()) {
        case QMetaType::UnknownType:
        case QMetaType::Nullptr:
            return true;
        case QMetaType::QString:
            return value.toString().trimmed().isEmpty();
        // Both list kinds convert to a variant list. A list holding one empty text still counts as
        // filled.
        case QMetaType::QStringList:
        case QMetaType::QVariantList:
            return value.toList().isEmpty();
        case QMetaType::QVariantMap:
            return value.toMap().isEmpty();
        default:
            return false;
    }
}

QString VQNSDictionaryGetString(const QVariant& object, const QString& key, const QString& expected) {
    const QVariant value = object.toMap().value(key);
    if (value.typeId() != QMetaType::QString) return {};
    const QString text = value.toString();
    // The default is a null string and skips the comparison, while an expected "" accepts only an
    // empty text. The text returned keeps its own letter case.
    return expected.isNull() || text.compare(expected, Qt::CaseInsensitive) == 0 ? text : QString();
}

std::optional<double> VQNSDictionaryGetNumber(const QVariant& object, const QString& key) {
    const QVariant value = object.toMap().value(key);
    // Qt can convert a text such as "12" to a double, so texts are turned away by type. A boolean
    // passes: true gives 1.
    if (value.typeId() == QMetaType::QString || !value.canConvert<double>()) return std::nullopt;
    return value.toDouble();
}

std::optional<QVariantList> VQNSDictionaryGetArray(const QVariant& object, const QString& key,
                                                   bool allowEmpty) {
    const QVariant value = object.toMap().value(key);
    if (value.typeId() != QMetaType::QVariantList) return std::nullopt;
    QVariantList list = value.toList();
    if (list.isEmpty() && !allowEmpty) return std::nullopt;
    return list;
}

bool VQNSDictionaryHasEmptyValueForKeys(const QVariantMap& dictionary, const QStringList& keys) {
    return std::any_of(keys.begin(), keys.end(),
                       [&](const QString& key) { return VQNSObjectIsEmpty(dictionary.value(key)); });
}

void VQNSObjectCopy(QVariantMap& destination, const QVariantMap& source, const QStringList& keys,
                    unsigned flags) {
    for (const QString& key : keys) {
        QVariant value = source.value(key);
        if (!value.isValid()) {
            if (!(flags & ObjectCopyMissingAsEmpty)) continue;
            value = QString();
        }
        // The empty text put in for a missing value meets this test too, so with both flags a
        // missing key leaves the destination alone.
        if ((flags & ObjectCopySkipEmpty) && VQNSObjectIsEmpty(value)) continue;
        if ((flags & ObjectCopyKeepExisting) && !VQNSObjectIsEmpty(destination.value(key))) continue;
        destination.insert(key, value);
    }
}

} // namespace lorimel
