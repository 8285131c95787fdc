#pragma once

#include <QSet>
#include <QStringList>
#include <QVariant>
#include <optional>
#include <utility>

namespace lorimel {

// Values whose kind is only known when they arrive, such as the parts of a decoded JSON reply, and lists that
// are merged without duplicates.

// Nothing, a text of white space alone, and an empty list or map. A number is never empty, nor is 0.
bool VQNSObjectIsEmpty(const QVariant& value);

// The member of an object when it is of the kind asked for. The object may be anything: what is no map has no
// members.
// The text is null when there is none, or when it is not the expected one in any letter case.
QString VQNSDictionaryGetString(const QVariant& object, const QString& key, const QString& expected = {});
std::optional<double> VQNSDictionaryGetNumber(const QVariant& object, const QString& key);
std::optional<QVariantList> VQNSDictionaryGetArray(const QVariant& object, const QString& key,
                                                   bool allowEmpty = false);

// Whether a value is missing for any of the keys. Without keys nothing is missing.
bool VQNSDictionaryHasEmptyValueForKeys(const QVariantMap& dictionary, const QStringList& keys);

enum ObjectCopyFlags : unsigned {
    ObjectCopySkipEmpty = 1,      // empty values are not copied
    ObjectCopyKeepExisting = 2,   // a value that is not empty is not overwritten
    ObjectCopyMissingAsEmpty = 4, // a missing value is copied as an empty text
};
void VQNSObjectCopy(QVariantMap& destination, const QVariantMap& source, const QStringList& keys,
                    unsigned flags = 0);

// Adds what the list does not hold yet, in its order. An empty list takes the other one as it is.
template <typename List>
void VQNSArrayMergeUnique(List& list, const List& other) {
    if (other.empty()) return;
    if (list.empty()) {
        list = other;
        return;
    }
    QSet<typename List::value_type> known;
    List merged;
    for (const List* part : {&std::as_const(list), &other}) {
        for (const auto& value : *part) {
            if (known.contains(value)) continue;
            known.insert(value);
            merged.push_back(value);
        }
    }
    list = std::move(merged);
}

// What both lists hold, each once, in the order of the first.
template <typename List>
List VQNSArrayIntersect(const List& first, const List& second) {
    QSet<typename List::value_type> wanted(second.begin(), second.end());
    List common;
    for (const auto& value : first)
        if (wanted.remove(value)) common.push_back(value);
    return common;
}

} // namespace lorimel
