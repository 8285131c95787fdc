/*
 * Finds the columns in which no arranged record has a value, then hides them or shows all the
 * others. The search assumes every column to be empty and strikes out those for which a record
 * proves otherwise. It works in portions on the main queue, so its result arrives through a
 * completion, which for a short search runs before the call returns. Both commands then change the
 * table inside performOperationAndRestoreSelection, report, and save the configuration last.
 */
#include "commands/Reports.h"
#include "core/UsageEvents.h"
#include "platform/MainQueue.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

namespace {

// Looks in which columns some record has a value, or had one that was cleared. A few thousand records at a
// time: the window lives on between them.
class EmptyColumnSearch : public std::enable_shared_from_this<EmptyColumnSearch> {
  public:
    using Completion = std::function<void(const QStringList& empty)>;

    EmptyColumnSearch(VQTagLibTableView* table, Completion completion)
        : m_table(table),
          m_completion(std::move(completion)),
          m_records(table->recordController()->arrangedObjects()),
          m_empty(lorimel::Fields::all()) {
        // Identifiers that name no lorimel::Field are kept apart, because their values have to be
        // asked from the record by key instead of being visited in the song.
        for (const auto& description : table->columnDescriptions())
            if (!lorimel::Field::named(description->column()->identifier()))
                m_emptyFacts.append(description->column()->identifier());
    }

    // Exactly 5000 records still pass in one go; 5001 take two portions and get a progress box.
    bool isLong() const { return m_records.size() > recordsAtOnce; }
    void showIn(const VQProgressBox& box) { m_box = box; }

    void goOn() {
        const qsizetype count = m_records.size(), end = std::min(m_next + recordsAtOnce, count);
        while (m_next < end) look(*m_records[m_next++]);
        VQProgressBoxSetProgress(m_box, double(m_next) / double(count));
        // The posted block holds a shared pointer to the search, which keeps it alive between
        // portions.
        if (m_next < count && m_table) return MainQueue::post([self = shared_from_this()] { self->goOn(); });
        VQProgressBoxClose(m_box);
        // The completion uses the table, so it is dropped if the table has gone in the meantime;
        // the box is closed in either case.
        if (m_table) m_completion(m_empty.names() + m_emptyFacts);
    }

  private:
    void look(const VQTagLibRecord& record) {
        const lorimel::Song song = record.song();
        song.visitTexts([this](lorimel::Field field, const QString&) { m_empty.remove(field); });
        // An edited field counts as filled even without text, so a column the user has just
        // cleared is not taken for empty.
        for (const lorimel::Field field : song.edited()) m_empty.remove(field);
        if (song.hasPicture()) m_empty.remove("image");
        // The list shrinks with each value found, so later records are asked for fewer keys.
        m_emptyFacts.removeIf([&](const QString& key) { return !record.textForKey(key).isEmpty(); });
    }

    static constexpr int recordsAtOnce = 5'000;

    QPointer<VQTagLibTableView> m_table;
    VQProgressBox m_box; // none for a short search
    Completion m_completion;
    VQTagLibTableView::Records m_records;
    qsizetype m_next = 0;
    lorimel::Fields m_empty;  // as long as nothing was found in them
    QStringList m_emptyFacts; // the same of the other columns
};

} // namespace

void VQTagLibTableView::searchForEmptyColumns(const QString& title,
                                              std::function<void(const QStringList&)> completion) {
    const auto search = std::make_shared<EmptyColumnSearch>(this, std::move(completion));
    if (search->isLong()) {
        const VQProgressBox box = openProgressBox(title);
        // The search has no way to be stopped halfway.
        VQProgressBoxShowStopButton(box, false);
        search->showIn(box);
    }
    search->goOn();
}

bool VQTagLibTableView::canHideEmptyColumns() const {
    return d->recordController->arrangedCount() > 0 && numberOfVisibleSearchableColumns() > 1;
}

// Asks for arranged records because those are what the search goes through; the menu's other
// commands go by the unarranged count.
bool VQTagLibTableView::canShowNonEmptyColumns() const {
    return d->recordController->arrangedCount() > 0;
}

void VQTagLibTableView::hideEmptyColumns(QObject*) {
    if (!canHideEmptyColumns()) return;
    VQUsageEventRecord("ae_lr_menu_view_column_hide_empty");
    searchForEmptyColumns(u"Searching for empty columns..."_s, [this](const QStringList& empty) {
        // The result is ignored on purpose for each column: a refused one simply stays, which
        // keeps a searchable column in the table even if all are empty.
        performOperationAndRestoreSelection(
            [&] {
                for (const auto& description : d->columns)
                    if (empty.contains(description->column()->identifier()))
                        removeTableColumnRegularSafe(*description);
            },
            VQTagLibTableContentView::DoNotScrollRow | VQTagLibTableContentView::DoNotScrollColumn);
        report(lorimel::aboutEmptyColumns());
        saveAndSyncColumnsConfiguration();
    });
}

void VQTagLibTableView::showNonEmptyColumns(QObject*) {
    if (!canShowNonEmptyColumns()) return;
    VQUsageEventRecord("ae_lr_menu_view_column_show_nonempty");
    showNonEmptyColumnsImpl();
}

void VQTagLibTableView::showNonEmptyColumnsImpl() {
    // A true result means that the block takes over once the audio properties are there, so this
    // call ends. The block repeats this method and not the slot, which keeps the usage event from
    // being recorded twice.
    if (loadAudioPropertiesWithCompletionBlock([this] { showNonEmptyColumnsImpl(); })) return;
    searchForEmptyColumns(u"Searching for non-empty columns..."_s, [this](const QStringList& empty) {
        // Showing comes before hiding. If the one visible searchable column is empty, adding a
        // filled searchable one raises the count to 2 and the empty one can go; in the reverse
        // order it would be refused and stay.
        performOperationAndRestoreSelection([&] {
            for (const auto& description : d->columns)
                if (!empty.contains(description->column()->identifier()))
                    d->tableView->addTableColumn(description->column());
            for (const auto& description : d->columns)
                if (empty.contains(description->column()->identifier()))
                    removeTableColumnRegularSafe(*description);
        });
        report(lorimel::aboutNonEmptyColumns());
        saveAndSyncColumnsConfiguration();
    });
}
