/*
 * Sorts records by several descriptors, one level after the other. sortBy orders a range by one
 * value and gives each run of equal records back to sort for the next level, so later values are
 * read only where earlier ones tie. Row numbers are sorted in place of the records, in several
 * parts when there are many, and the records are moved once at the end of each level.
 */
#include "records/RecordSort.h"

#include <QThread>
#include <algorithm>
#include <numeric>
#include <optional>
#include <span>

#include "jobs/Job.h"
#include "tags/TagText.h"

namespace lorimel {

namespace {

double numberForKey(const VQTagLibRecord& record, const QString& key) {
    // A text is parsed as a number; any other value is converted by QVariant, which gives 0 where
    // it cannot.
    const QVariant value = record.valueForKey(key);
    return value.typeId() == QMetaType::QString ? parseDouble(value.toString().toStdString())
                                                : value.toDouble();
}

// Fewer rows are sorted sooner than other threads have begun.
constexpr size_t rowsPerThread = 10'000;

class Sorter {
  public:
    explicit Sorter(const QList<SortDescriptor>& descriptors) : m_descriptors(descriptors) {
        m_collator.sortKey(QString()); // prepares it for use on several threads
    }

    void sort(std::span<VQTagLibRecordPtr> records, int level = 0) const {
        if (records.size() < 2 || level == m_descriptors.size()) return;
        const QString& key = m_descriptors[level].key;
        if (m_descriptors[level].comparison == SortDescriptor::Text)
            sortBy(records, level,
                   [&](const VQTagLibRecord& record) { return m_collator.sortKey(record.textForKey(key)); });
        else
            sortBy(records, level, [&](const VQTagLibRecord& record) { return numberForKey(record, key); });
    }

  private:
    template <typename ValueOf>
    void sortBy(std::span<VQTagLibRecordPtr> records, int level, ValueOf valueOf) const {
        // Optional, because a QCollatorSortKey cannot be made empty. Each value is read once, and
        // each thread fills only the elements of its own rows.
        std::vector<std::optional<decltype(valueOf(*records.front()))>> values(records.size());
        const auto isBefore = [&values, ascending = m_descriptors[level].ascending](unsigned a, unsigned b) {
            // Descending order swaps the two sides. Negating the result would put equal values
            // before each other, which the sort algorithms do not allow, and the runs of equal
            // records would not be found.
            return ascending ? *values[a] < *values[b] : *values[b] < *values[a];
        };
        const std::vector<unsigned> order = sortedOrder(
            records.size(), [&](unsigned row) { values[row].emplace(valueOf(*records[row])); }, isBefore);

        // All records move out first, as writing them in their new order would otherwise overwrite
        // some that are still needed.
        const std::vector<VQTagLibRecordPtr> before(std::move_iterator(records.begin()),
                                                    std::move_iterator(records.end()));
        // In sorted order, whatever the first of a run does not come before is equal to it. The
        // values 1, 1, 2 give the runs 0 to 2 and 2 to 3. A value is never before itself, so each
        // run has at least one record and the loop moves on.
        for (size_t begin = 0, end = 0; begin < order.size(); begin = end) {
            for (; end < order.size() && !isBefore(order[begin], order[end]); ++end)
                records[end] = before[order[end]];
            sort(records.subspan(begin, end - begin), level + 1);
        }
    }

    // Several threads read the values of a part each and sort it.
    template <typename ReadValue, typename IsBefore>
    static std::vector<unsigned> sortedOrder(size_t count, const ReadValue& readValue,
                                             const IsBefore& isBefore) {
        std::vector<unsigned> order(count);
        std::iota(order.begin(), order.end(), 0);
        // 19,999 rows make one part and 25,000 make two, with borders at 0, 12,500 and 25,000.
        // There are at most as many parts as Qt advises threads.
        const size_t parts = std::clamp<size_t>(count / rowsPerThread, 1, QThread::idealThreadCount());
        const auto border = [&](size_t part) {
            return order.begin() + count * std::min(part, parts) / parts;
        };
        const auto sortPart = [&](size_t part) {
            // The numbers still stand in their first order here, so a part reads exactly the
            // values that its own sort compares.
            std::for_each(border(part), border(part + 1), readValue);
            std::stable_sort(border(part), border(part + 1), isBefore);
        };
        VQProcessInterfaceStd nobody;
        inOrder(nobody, int(parts), sortPart, [](int) {});
        // Merges neighbours, then pairs of neighbours, and so on. Of three parts, 0 and 1 are
        // merged first while 2 waits, then 2 joins them; the end of that merge would be border 4,
        // which border cuts to 3. Equal rows from the left part stay in front, so the whole sort
        // is stable.
        for (size_t size = 1; size < parts; size *= 2)
            for (size_t part = 0; part + size < parts; part += 2 * size)
                std::inplace_merge(border(part), border(part + size), border(part + 2 * size), isBefore);
        return order;
    }

    const QList<SortDescriptor>& m_descriptors;
    const QCollator m_collator = recordCollator();
};

} // namespace

void sortRecords(Records& records, const QList<SortDescriptor>& descriptors) {
    Sorter(descriptors).sort({records.data(), size_t(records.size())});
}

QCollator recordCollator() {
    // Without a language Qt compares bytes.
    QCollator collator(QLocale().language() == QLocale::C ? QLocale(QLocale::English) : QLocale());
    collator.setCaseSensitivity(Qt::CaseInsensitive);
    collator.setNumericMode(true);
    return collator;
}

} // namespace lorimel
