/*
 * Keeps which columns are shown, in what order and how wide, and carries this through the
 * settings. The constructor reads the stored values and calls display(), which rebuilds
 * m_displayed and m_places together. show, hide and move each work on a copy of the shown list and
 * hand it to setShown, which displays, stores and announces it. Widths are kept unscaled and
 * multiplied by m_scale when read; their changes are stored after a delay, which the destructor
 * cuts short.
 */
#include "columns/ColumnSet.h"

#include <QFontMetricsF>
#include <algorithm>
#include <cmath>

#include "platform/MainQueue.h"
#include "platform/SettingsStore.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// 0 leaves the choice to the column's own DefaultVisible flag.
enum StoredVisibility { DefaultVisibility = 0, Visible = 1, Hidden = 2 };

QString settingKey(const char* value, const VQTagLibTableColumn& column) {
    return "VQTagLibTableColumnV2_"_L1 + QLatin1String(value) + u'_' + column.identifier();
}

// Where a column stands that was never moved.
int usualPlace(const VQTagLibTableColumn& column) {
    // The column must be an element of all(), since its index comes from pointer arithmetic; index
    // 0 gives place 2.
    return int(&column - VQTagLibTableColumn::all().data()) + 2;
}

double limited(double width, const VQTagLibTableColumn& column) {
    return std::min<double>(std::max<double>(width, column.row.minWidth), column.row.maxWidth);
}

} // namespace

ColumnSet::ColumnSet() {
    const auto settings = SettingsStore::shared();
    std::vector<std::pair<int, const VQTagLibTableColumn*>> shown;
    for (const VQTagLibTableColumn& column : VQTagLibTableColumn::all()) {
        const double width = settings->value(settingKey("width", column)).toDouble();
        m_widths[&column] = limited(width ? width : column.row.width, column);
        const int visibility = settings->value(settingKey("visible", column)).toInt();
        const bool isVisibleFirst = column.row.is(ColumnRow::DefaultVisible);
        if (visibility != Visible && (visibility == Hidden || !isVisibleFirst)) continue;
        const int place = settings->value(settingKey("index", column)).toInt();
        shown.emplace_back(place ? place : usualPlace(column), &column);
    }
    // Stable, so columns with equal places keep the order of all().
    std::ranges::stable_sort(shown, {}, [](const auto& column) { return column.first; });
    Columns columns;
    for (const auto& [place, column] : shown) columns.append(column);
    // display() and not setShown(): nothing is stored or announced while constructing.
    display(columns.isEmpty() ? Columns{&VQTagLibTableColumn::of("title")} : columns);
}

ColumnSet::~ColumnSet() {
    // A store that still waits would otherwise be lost with the object.
    if (MainQueue::isWaiting(this, u"store"_s)) store();
}

Columns ColumnSet::shown(Test test) const {
    Columns columns = m_displayed.mid(1);
    if (test) columns.removeIf([test](const VQTagLibTableColumn* column) { return !(column->*test)(); });
    return columns;
}

// ---- Changing them

void ColumnSet::display(const Columns& columns) {
    m_displayed = Columns{&VQTagLibTableColumn::rowNumbers()} + columns;
    m_places.clear();
    for (int place = 0; place < count(); ++place) m_places[m_displayed[place]] = place;
}

void ColumnSet::setShown(const Columns& columns) {
    const Columns before = shown();
    if (columns == before || columns.isEmpty()) return;
    // Displayed before the signal, so receivers already see the new places.
    display(columns);
    store();
    Q_EMIT changed(before);
}

void ColumnSet::show(const Columns& columns, int at) {
    Columns all = shown();
    // The new columns enter in the order of all(), not that of the argument. With at = 3, two of
    // them land at places 3 and 4.
    for (const VQTagLibTableColumn& column : VQTagLibTableColumn::all()) {
        if (isShown(column) || !columns.contains(&column)) continue;
        const qsizetype place = at > 0 ? at++ : usualPlace(column);
        all.insert(std::min(place - 1, all.size()), &column);
    }
    setShown(all);
}

void ColumnSet::hide(const Columns& columns) {
    Columns left = shown();
    for (const VQTagLibTableColumn* column : columns) {
        // A column goes only if another searchable one is left: with only Title and Artwork shown,
        // hiding Title does nothing.
        const auto staysSearchable = [&](const VQTagLibTableColumn* other) {
            return other != column && other->isSearchable();
        };
        if (std::ranges::any_of(left, staysSearchable)) left.removeOne(column);
    }
    setShown(left);
}

void ColumnSet::move(int from, int to) {
    // Place 0, the row numbers, neither moves nor gives way.
    if (from < 1 || to < 1 || from >= count() || to >= count()) return;
    Columns all = shown();
    all.move(from - 1, to - 1);
    setShown(all);
}

int ColumnSet::scaled(double width) const {
    return int(std::lround(width * m_scale));
}

int ColumnSet::width(const VQTagLibTableColumn& column) const {
    if (&column != &VQTagLibTableColumn::rowNumbers()) return scaled(m_widths.value(&column));
    constexpr int margins = 12;
    // With digits 8.5 wide, 5 of them need ceil(42.5) + 12 = 55, while 4 need 46 and get the row's
    // 50.
    return std::max(column.row.width, int(std::ceil(m_digitsOfRows * m_digitWidth)) + margins);
}

ColumnSet::Limits ColumnSet::limits(const VQTagLibTableColumn& column) const {
    return {scaled(column.row.minWidth), scaled(column.row.maxWidth)};
}

void ColumnSet::setFont(const QFont& font) {
    constexpr double usualDigitWidth = 8.5;
    m_font = font;
    m_digitWidth = QFontMetricsF(font).horizontalAdvance(u'0');
    // Small fonts never shrink the columns; a digit 10.2 wide gives 10.2 / 8.5 = 1.2.
    m_scale = std::max(1.0, m_digitWidth / usualDigitWidth);
    for (const VQTagLibTableColumn* column : std::as_const(m_displayed)) Q_EMIT widthChanged(*column);
}

void ColumnSet::setRowCount(int rows) {
    const int digits = int(QString::number(rows).size());
    if (std::exchange(m_digitsOfRows, digits) != digits)
        Q_EMIT widthChanged(VQTagLibTableColumn::rowNumbers());
}

void ColumnSet::dragTo(const VQTagLibTableColumn& column, int width) {
    setWidth(column, width);
    // After setWidth, which takes the mark away.
    m_dragged.insert(&column);
}

void ColumnSet::setWidth(const VQTagLibTableColumn& column, int width) {
    m_dragged.remove(&column);
    // Back to the usual font: 180 at scale 1.2 is kept as 150.
    if (m_widths.contains(&column)) m_widths[&column] = limited(width / m_scale, column);
    Q_EMIT widthChanged(column); // also when it stays: the header may show another one
    // One write when a border comes to rest, not one for each step of the mouse.
    MainQueue::cancel(this, u"store"_s);
    MainQueue::after(this, u"store"_s, 300, [this] { store(); });
}

void ColumnSet::store() const {
    const SettingsStore::Batch batch;
    const auto settings = SettingsStore::shared();
    for (const VQTagLibTableColumn& column : VQTagLibTableColumn::all()) {
        const int place = placeOf(column);
        settings->setValue(settingKey("width", column), m_widths.value(&column));
        settings->setValue(settingKey("visible", column), place < 0 ? Hidden : Visible);
        // A hidden column is stored with its usual place, not its last one.
        settings->setValue(settingKey("index", column), place < 0 ? usualPlace(column) : place);
    }
}

} // namespace lorimel
