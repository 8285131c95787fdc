#include "records/RecordSort.h"

#include <algorithm>
#include <span>

#include "tags/TagText.h"

namespace {

double numberForKey(const VQTagLibRecord& record, const QString& key) {
    const QVariant value = record.valueForKey(key);
    return value.typeId() == QMetaType::QString ? VQDoubleParse(value.toString().toStdString())
                                                : value.toDouble();
}

class Sorter {
  public:
    explicit Sorter(const QList<VQTagLibSortDescriptor>& descriptors) : m_descriptors(descriptors) {}

    void sort(std::span<VQTagLibRecordPtr> records, int level = 0) const {
        if (records.size() < 2 || level == m_descriptors.size()) return;
        const QString& key = m_descriptors[level].key;
        if (m_descriptors[level].comparison == VQTagLibSortDescriptor::CaseInsensitive)
            sortBy(records, level,
                   [&](const VQTagLibRecord& record) { return m_collator.sortKey(record.textForKey(key)); });
        else
            sortBy(records, level, [&](const VQTagLibRecord& record) { return numberForKey(record, key); });
    }

  private:
    // Asks every record for its value once.
    template <typename ValueOf>
    void sortBy(std::span<VQTagLibRecordPtr> records, int level, ValueOf valueOf) const {
        using Row = std::pair<decltype(valueOf(*records.front())), VQTagLibRecordPtr>;
        std::vector<Row> rows;
        rows.reserve(records.size());
        for (VQTagLibRecordPtr& record : records) {
            auto value = valueOf(*record);
            rows.emplace_back(std::move(value), std::move(record));
        }
        const bool ascending = m_descriptors[level].ascending;
        const auto isBefore = [ascending](const Row& a, const Row& b) {
            return ascending ? a.first < b.first : b.first < a.first;
        };
        std::stable_sort(rows.begin(), rows.end(), isBefore);

        for (size_t begin = 0, end = 0; begin < rows.size(); begin = end) {
            while (end < rows.size() && !isBefore(rows[begin], rows[end])) {
                records[end] = std::move(rows[end].second);
                ++end;
            }
            sort(records.subspan(begin, end - begin), level + 1);
        }
    }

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
