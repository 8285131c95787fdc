/*
 * Sorts records in place by a list of descriptors, the first of which matters most. For each level
 * it sorts pairs of a value and an old position, moves the records into that order, and sorts each
 * run of equal values by the next descriptor. The steps are stable, so records that are equal in
 * everything keep their order. Large lists are sorted in parts on several threads and then merged.
 */
#include "records/RecordSort.h"

#include <QThread>
#include <algorithm>
#include <span>
#include <thread>

#include "tags/TagText.h"

namespace {

// Facts arrive as numbers, edited values as texts that must be parsed. An invalid value counts as
// 0.
double numberForKey(const VQTagLibRecord& record, const QString& key) {
    const QVariant value = record.valueForKey(key);
    return value.typeId() == QMetaType::QString ? VQDoubleParse(value.toString().toStdString())
                                                : value.toDouble();
}

// Fewer rows are sorted sooner than threads have started.
constexpr size_t rowsPerThread = 10'000;

class Sorter {
  public:
    explicit Sorter(const QList<VQTagLibSortDescriptor>& descriptors) : m_descriptors(descriptors) {
        m_collator.sortKey(QString()); // prepares it for use on several threads
    }

    void sort(std::span<VQTagLibRecordPtr> records, int level = 0) const {
        if (records.size() < 2 || level == m_descriptors.size()) return;
        const QString& key = m_descriptors[level].key;
        // Any other kind of comparison is done by number.
        if (m_descriptors[level].comparison == VQTagLibSortDescriptor::CaseInsensitive)
            sortBy(records, level,
                   [&](const VQTagLibRecord& record) { return m_collator.sortKey(record.textForKey(key)); });
        else
            sortBy(records, level, [&](const VQTagLibRecord& record) { return numberForKey(record, key); });
    }

  private:
    template <typename ValueOf>
    void sortBy(std::span<VQTagLibRecordPtr> records, int level, ValueOf valueOf) const {
        using Row = std::pair<decltype(valueOf(*records.front())), unsigned>; // a value and where it was
        const bool ascending = m_descriptors[level].ascending;
        // Descending order swaps the operands instead of reversing the result, so equal values are
        // still equal and keep their order.
        const auto isBefore = [ascending](const Row& a, const Row& b) {
            return ascending ? a.first < b.first : b.first < a.first;
        };
        // Must come before the records are moved out, since the values are read from them.
        const std::vector<Row> rows = sortedRows<Row>(records, valueOf, isBefore);
        const std::vector<VQTagLibRecordPtr> before(std::move_iterator(records.begin()),
                                                    std::move_iterator(records.end()));

        for (size_t begin = 0, end = 0; begin < rows.size(); begin = end) {
            // The rows are sorted, so "not before" means equal here. The first pass compares a row
            // with itself, so a run has at least one row and the loop moves on. The values 3, 3, 5
            // give the runs 0 to 2 and 2 to 3.
            for (; end < rows.size() && !isBefore(rows[begin], rows[end]); ++end)
                records[end] = before[rows[end].second];
            sort(records.subspan(begin, end - begin), level + 1);
        }
    }

    // Asks every record for its value once. Several threads sort a part each.
    template <typename Row, typename ValueOf, typename IsBefore>
    static std::vector<Row> sortedRows(std::span<VQTagLibRecordPtr> records, const ValueOf& valueOf,
                                       const IsBefore& isBefore) {
        // 25000 records ask for 2 parts if there are as many processors. Fewer than 10000 give 0,
        // which is raised to 1.
        const size_t wanted = std::min<size_t>(records.size() / rowsPerThread, QThread::idealThreadCount());
        std::vector<std::vector<Row>> parts(std::max<size_t>(1, wanted));
        const auto sortPart = [&](size_t part) {
            // Neighbouring parts share a bound, so no row is lost or taken twice: 10 rows in 3
            // parts are split at 3 and 6.
            const size_t begin = records.size() * part / parts.size();
            const size_t end = records.size() * (part + 1) / parts.size();
            parts[part].reserve(end - begin);
            for (size_t row = begin; row < end; ++row) parts[part].emplace_back(valueOf(*records[row]), row);
            std::stable_sort(parts[part].begin(), parts[part].end(), isBefore);
        };
        {
            // The threads are joined at the end of this block, so all parts are sorted before
            // merging begins.
            std::vector<std::jthread> threads;
            for (size_t part = 1; part < parts.size(); ++part) threads.emplace_back(sortPart, part);
            sortPart(0);
        }
        // Merges neighbours only, the earlier part first, which keeps equal rows in order. Five
        // parts merge as 0+1 and 2+3, then 0+2, then 0+4.
        for (size_t step = 1; step < parts.size(); step *= 2) {
            for (size_t part = 0; part + step < parts.size(); part += 2 * step) {
                std::vector<Row> merged;
                merged.reserve(parts[part].size() + parts[part + step].size());
                std::merge(std::move_iterator(parts[part].begin()), std::move_iterator(parts[part].end()),
                           std::move_iterator(parts[part + step].begin()),
                           std::move_iterator(parts[part + step].end()), std::back_inserter(merged),
                           isBefore);
                parts[part] = std::move(merged);
            }
        }
        // An element of a local vector is not moved by itself on return; without this it would be
        // copied.
        return std::move(parts.front());
    }

    // Only a reference: the descriptors must outlive the sorter.
    const QList<VQTagLibSortDescriptor>& m_descriptors;
    const QCollator m_collator = VQRecordCollator();
};

} // namespace

void VQTagLibRecordsSort(VQTagLibRecordArrayController::Records& records,
                         const QList<VQTagLibSortDescriptor>& descriptors) {
    Sorter(descriptors).sort({records.data(), size_t(records.size())});
}

QCollator VQRecordCollator() {
    // Without a language Qt compares bytes.
    QCollator collator(QLocale().language() == QLocale::C ? QLocale(QLocale::English) : QLocale());
    collator.setCaseSensitivity(Qt::CaseInsensitive);
    return collator;
}
