/*
 * Times how fast our table view paints another page compared with a plain QTableView. Both get the
 * same number of songs, window size, columns and column widths, so that their work is alike. table
 * and plainTable build a window at the first call for a size and keep it; plainTable copies its
 * columns from table, which builds that one first if need be. jump then scrolls either of them
 * from place to place.
 */
#include <QApplication>
#include <QHeaderView>
#include <QMainWindow>
#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <QTableView>
#include <QTemporaryDir>
#include <map>

#include "Ratio.h"
#include "Songs.h"
#include "commands/Files.h"
#include "platform/SettingsStore.h"
#include "view/VQTagLibTableView.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

class PlainModel : public QAbstractTableModel {
  public:
    PlainModel(Records records, QStringList keys) : m_records(std::move(records)), m_keys(std::move(keys)) {}
    int rowCount(const QModelIndex&) const override { return int(m_records.size()); }
    int columnCount(const QModelIndex&) const override { return int(m_keys.size()); }
    QVariant data(const QModelIndex& index, int role) const override {
        if (role != Qt::DisplayRole) return {};
        // Column 0 is the row number, counted from 1. The key "num" holds its place in m_keys, so
        // the other columns need no offset.
        if (index.column() == 0) return QString::number(index.row() + 1);
        return m_records[index.row()]->textForKey(m_keys[index.column()]);
    }

  private:
    Records m_records;
    QStringList m_keys;
};

class TextDelegate : public QAbstractItemDelegate {
    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override {
        const QRect area = option.rect.adjusted(3, 2, -3, -2);
        const QString text = index.data().toString();
        if (text.isEmpty()) return;
        painter->drawText(area, Qt::AlignVCenter | Qt::TextSingleLine,
                          option.fontMetrics.elidedText(text, Qt::ElideMiddle, area.width()));
    }
    QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override { return {100, 20}; }
};

constexpr int someColumns = 20, allColumns = 102;

QMainWindow* show(QWidget* view) {
    auto* window = new QMainWindow;
    window->resize(1920, 1080);
    window->setCentralWidget(view);
    window->show();
    QCoreApplication::processEvents();
    return window;
}

// Our table, one for each size.
VQTagLibTableView* table(int rows, int columns) {
    static std::map<std::pair<int, int>, VQTagLibTableView*> tables;
    // A new size inserts a null pointer, and through the reference the finished table gets into
    // the map.
    VQTagLibTableView*& table = tables[{rows, columns}];
    if (table) return table;
    static QTemporaryDir settings;
    // Has to come before the view is made, so that the temporary settings are in place by then.
    SettingsStore::replaceShared(std::make_shared<SettingsStore>(settings.filePath(u"settings.ini"_s)));
    table = new VQTagLibTableView;
    Columns more;
    for (const VQTagLibTableColumn& column : VQTagLibTableColumn::all())
        if (!table->table().columns.isShown(column) &&
            table->tableView()->numberOfColumns() + more.size() <= columns)
            more.append(&column);
    table->table().columns.show(more);
    show(table);
    addRecords(table->table(), songs(rows));
    QCoreApplication::processEvents();
    return table;
}

QTableView* plainTable(int rows, int columns) {
    static std::map<std::pair<int, int>, QTableView*> tables;
    QTableView*& plain = tables[{rows, columns}];
    if (plain) return plain;
    const VQTagLibTableView& ours = *table(rows, columns);
    const VQTagLibTableContentView* view = ours.tableView();
    plain = new QTableView;
    plain->setModel(
        new PlainModel(songs(rows), QStringList{u"num"_s} + identifiersOf(ours.table().columns.shown())));
    plain->setItemDelegate(new TextDelegate);
    plain->setVerticalScrollMode(QTableView::ScrollPerPixel);
    plain->verticalHeader()->hide();
    plain->verticalHeader()->setDefaultSectionSize(20);
    for (int i = 0; i < view->numberOfColumns(); ++i) plain->setColumnWidth(i, view->columnWidth(i));
    show(plain);
    return plain;
}

void jump(benchmark::State& state, QTableView* view) {
    int page = 0;
    QScrollBar* bar = view->verticalScrollBar();
    for (auto _ : state) {
        // Scatters the pages: with a maximum of 19,000, pages 0, 1 and 2 go to 0, 15,000 and
        // 11,000. The product is a long long, as an int would overflow from page 272 on. The
        // maximum must not be 0, so the rows have to be higher than the window.
        bar->setValue(int((page++ * 7919LL * 1000) % bar->maximum()));
        // Paints at once; update would leave the painting to a later event.
        view->viewport()->repaint();
    }
}

template <int rows, int columns>
const Ratio& jumpRatio() {
    // One static for each pair of numbers. The functions build their widgets when the benchmark
    // runs, as there is no QApplication yet while ratios are registered.
    static const Ratio ratio(
        "another page of " + std::to_string(rows) + " rows, " + std::to_string(columns) + " columns", 1.5,
        [](benchmark::State& state) { jump(state, table(rows, columns)->tableView()); }, "a plain QTableView",
        [](benchmark::State& state) { jump(state, plainTable(rows, columns)); });
    return ratio;
}

// These calls are what registers the four ratios before main.
const auto& few = jumpRatio<1000, someColumns>();
const auto& all = jumpRatio<1000, allColumns>();
const auto& many = jumpRatio<200000, someColumns>();
const auto& manyAll = jumpRatio<200000, allColumns>();

} // namespace
