/*
 * Keeps texts in a vector sorted by field, with at most one entry per field. Lookup, insertion and
 * removal share one binary search, which gives the first entry not below the wanted field, so each
 * of them compares the field again before it uses the entry. A pointer from find holds only until
 * the entries change.
 */
#pragma once

#include <QString>
#include <algorithm>
#include <vector>

#include "songs/Fields.h"

namespace lorimel {

// Texts by field. Most songs fill a few of the many fields; the others cost nothing.
class SongTexts {
  public:
    struct Entry {
        Field field;
        QString text;
        bool operator==(const Entry&) const = default;
    };

    const QString* find(Field field) const {
        const auto it = position(field);
        return it != m_entries.end() && it->field == field ? &it->text : nullptr;
    }
    void set(Field field, const QString& text) {
        const auto it = position(field);
        // An empty text is stored like another; only remove takes an entry away.
        if (it != m_entries.end() && it->field == field)
            m_entries[it - m_entries.begin()].text = text;
        else
            m_entries.insert(it, {field, text});
    }
    void remove(Field field) {
        const auto it = position(field);
        if (it != m_entries.end() && it->field == field) m_entries.erase(it);
    }
    void squeeze() { m_entries.shrink_to_fit(); }
    bool isEmpty() const { return m_entries.empty(); }
    const std::vector<Entry>& entries() const { return m_entries; } // in the order of the fields

  private:
    std::vector<Entry>::const_iterator position(Field field) const {
        return std::lower_bound(m_entries.begin(), m_entries.end(), field,
                                [](const Entry& entry, Field wanted) { return entry.field < wanted; });
    }
    std::vector<Entry> m_entries;
};

} // namespace lorimel
