#include <QApplication>
#include <QDir>
#include <QHeaderView>
#include <QMainWindow>
#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <QTableView>
#include <QTemporaryDir>
#include <map>

#include "Ratio.h"
#include "platform/SettingsStore.h"
#include "table/core/VQTagLibTableView.h"

using namespace Qt::StringLiterals;

namespace {

using Records = VQTagLibTableView::Records;

// The shortest sound file there is.
std::string makeSong(const QTemporaryDir& folder) {
    QByteArray file(
        "RIFF\x28\0\0\0WAVEfmt "
        "\x10\0\0\0\x01\0\x01\0\x44\xac\0\0\x88\x58\x01\0\x02\0\x10\0data\x04\0\0\0\0\0\0\0",
        48);
    const QString path = folder.filePath(u"song.wav"_s);
    QFile target(path);
    if (!target.open(QFile::WriteOnly) || target.write(file) != file.size()) qFatal("Cannot write the song");
    return path.toStdString();
}

// Songs with ordinary values, made once for all figures.
Records songs(int count) {
    static auto* const all = new Records;
    static auto* const folder = new QTemporaryDir;
    static const std::string path = makeSong(*folder);
    for (int i = int(all->size()); i < count; ++i) {
        const VQTagLibRecordPtr record = VQTagLibRecord::make(path);
        const auto set = [&](const char* key, const QString& value) {
            record->setValueForKey(value, QString::fromLatin1(key));
        };
        set("title", u"%1. Allegro ma non troppo, un poco maestoso"_s.arg(i % 9 + 1));
        set("artist", u"Orchestra No. %1"_s.arg(i % 997));
        set("album", u"Symphonies, Volume %1"_s.arg(i % 4999));
        set("genre", u"Classical"_s);
        set("year", QString::number(1950 + i % 70));
        set("albumArtist", u"Various Artists"_s);
        set("comment", u"Recorded on evening %1 with three microphones before an audience"_s.arg(i));
        set("composer", u"Composer %1"_s.arg(i % 211));
        set("trackNumber", QString::number(i % 20 + 1));
        all->append(record);
    }
    return all->first(count);
}

class PlainModel : public QAbstractTableModel {
  public:
    PlainModel(Records records, QStringList keys) : m_records(std::move(records)), m_keys(std::move(keys)) {}
    int rowCount(const QModelIndex&) const override { return int(m_records.size()); }
    int columnCount(const QModelIndex&) const override { return int(m_keys.size()); }
    QVariant data(const QModelIndex& index, int role) const override {
        if (role != Qt::DisplayRole) return {};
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
    VQTagLibTableView*& table = tables[{rows, columns}];
    if (table) return table;
    static QTemporaryDir settings;
    SettingsStore::replaceShared(std::make_shared<SettingsStore>(settings.filePath(u"settings.ini"_s)));
    table = new VQTagLibTableView;
    QStringList more;
    for (const auto& description : table->columnDescriptions())
        if (!description->visible() && table->tableView()->numberOfColumns() + more.size() <= columns)
            more.append(description->column()->identifier());
    table->showColumnsWithIdentifiers(more);
    show(table);
    table->loadNewObjects(songs(rows));
    QCoreApplication::processEvents();
    return table;
}

QTableView* plainTable(int rows, int columns) {
    static std::map<std::pair<int, int>, QTableView*> tables;
    QTableView*& plain = tables[{rows, columns}];
    if (plain) return plain;
    const VQTagLibTableContentView* view = table(rows, columns)->tableView();
    plain = new QTableView;
    plain->setModel(new PlainModel(songs(rows), QStringList{u"num"_s} + view->columnIdentifiers()));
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
        bar->setValue(int((page++ * 7919LL * 1000) % bar->maximum()));
        view->viewport()->repaint();
    }
}

template <int rows, int columns>
const Ratio& jumpRatio() {
    static const Ratio ratio(
        "another page of " + std::to_string(rows) + " rows, " + std::to_string(columns) + " columns", 1.5,
        [](benchmark::State& state) { jump(state, table(rows, columns)->tableView()); }, "a plain QTableView",
        [](benchmark::State& state) { jump(state, plainTable(rows, columns)); });
    return ratio;
}

const auto& few = jumpRatio<1000, someColumns>();
const auto& all = jumpRatio<1000, allColumns>();
const auto& many = jumpRatio<200000, someColumns>();
const auto& manyAll = jumpRatio<200000, allColumns>();

} // namespace
