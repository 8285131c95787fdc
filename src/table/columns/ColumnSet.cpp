#include "columns/ColumnSet.h"

#include <QFontMetricsF>
#include <algorithm>
#include <cmath>

#include "platform/MainQueue.h"
#include "platform/SettingsStore.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

enum StoredVisibility { DefaultVisibility = 0, Visible = 1, Hidden = 2 };

QString settingKey(const char* value, const VQTagLibTableColumn& column) {
    return "VQTagLibTableColumnV2_"_L1 + QLatin1String(value) + u'_' + column.identifier();
}

// Where a column stands that was never moved.
int usualPlace(const VQTagLibTableColumn& column) {
    return int(&column - VQTagLibTableColumn::all().data()) + 2;
}

double limited(double width, const VQTagLibTableColumn& column) {
    return std::min<double>(std::max<double>(width, column.row.minWidth), column.row.maxWidth);
}

} // namespace

ColumnSet::ColumnSet() {
    const auto settings = SettingsStore::shared();
    std::vector<std::pair<int, QString>> shown;
    for (const VQTagLibTableColumn& column : VQTagLibTableColumn::all()) {
        const double width = settings->value(settingKey("width", column)).toDouble();
        m_widths[column.identifier()] = limited(width ? width : column.row.width, column);
        const int visibility = settings->value(settingKey("visible", column)).toInt();
        const bool isVisibleFirst = column.row.is(ColumnRow::DefaultVisible);
        if (visibility != Visible && (visibility == Hidden || !isVisibleFirst)) continue;
        const int place = settings->value(settingKey("index", column)).toInt();
        shown.emplace_back(place ? place : usualPlace(column), column.identifier());
    }
    std::ranges::stable_sort(shown, {}, [](const auto& column) { return column.first; });
    QStringList identifiers;
    for (const auto& [place, identifier] : shown) identifiers.append(identifier);
    display(identifiers.isEmpty() ? QStringList(u"title"_s) : identifiers);
}

ColumnSet::~ColumnSet() {
    if (MainQueue::isWaiting(this, u"store"_s)) store();
}

QStringList ColumnSet::shown(Test test) const {
    QStringList identifiers;
    for (const VQTagLibTableColumn* column : m_displayed.mid(1))
        if (!test || (column->*test)()) identifiers.append(column->identifier());
    return identifiers;
}

// ---- Changing them

void ColumnSet::display(const QStringList& identifiers) {
    m_displayed = {&VQTagLibTableColumn::rowNumbers()};
    for (const QString& identifier : identifiers)
        if (const VQTagLibTableColumn* column = VQTagLibTableColumn::find(identifier))
            m_displayed.append(column);
    m_places.clear();
    for (int place = 0; place < count(); ++place) m_places[m_displayed[place]->identifier()] = place;
}

void ColumnSet::setShown(const QStringList& identifiers) {
    const QStringList before = shown();
    if (identifiers == before || identifiers.isEmpty()) return;
    display(identifiers);
    store();
    Q_EMIT changed(before);
}

void ColumnSet::show(const QStringList& identifiers, int at) {
    QStringList all = shown();
    for (const VQTagLibTableColumn& column : VQTagLibTableColumn::all()) {
        if (isShown(column.identifier()) || !identifiers.contains(column.identifier())) continue;
        const qsizetype place = at > 0 ? at++ : usualPlace(column);
        all.insert(std::min(place - 1, all.size()), column.identifier());
    }
    setShown(all);
}

void ColumnSet::hide(const QStringList& identifiers) {
    QStringList left = shown();
    for (const QString& identifier : identifiers) {
        const auto staysSearchable = [&](const QString& other) {
            return other != identifier && VQTagLibTableColumn::find(other)->isSearchable();
        };
        if (std::ranges::any_of(left, staysSearchable)) left.removeOne(identifier);
    }
    setShown(left);
}

void ColumnSet::move(int from, int to) {
    if (from < 1 || to < 1 || from >= count() || to >= count()) return;
    QStringList all = shown();
    all.move(from - 1, to - 1);
    setShown(all);
}

int ColumnSet::scaled(double width) const {
    return int(std::lround(width * m_scale));
}

int ColumnSet::width(const QString& identifier) const {
    const VQTagLibTableColumn& rowNumbers = VQTagLibTableColumn::rowNumbers();
    if (identifier != rowNumbers.identifier()) return scaled(m_widths.value(identifier));
    constexpr int margins = 12;
    return std::max(rowNumbers.row.width, int(std::ceil(m_digitsOfRows * m_digitWidth)) + margins);
}

ColumnSet::Limits ColumnSet::limits(const VQTagLibTableColumn& column) const {
    return {scaled(column.row.minWidth), scaled(column.row.maxWidth)};
}

void ColumnSet::setFont(const QFont& font) {
    constexpr double usualDigitWidth = 8.5;
    m_font = font;
    m_digitWidth = QFontMetricsF(font).horizontalAdvance(u'0');
    m_scale = std::max(1.0, m_digitWidth / usualDigitWidth);
    for (const VQTagLibTableColumn* column : std::as_const(m_displayed))
        Q_EMIT widthChanged(column->identifier());
}

void ColumnSet::setRowCount(int rows) {
    const int digits = int(QString::number(rows).size());
    if (std::exchange(m_digitsOfRows, digits) != digits)
        Q_EMIT widthChanged(VQTagLibTableColumn::rowNumbers().identifier());
}

void ColumnSet::setWidth(const QString& identifier, int width) {
    const VQTagLibTableColumn* column = VQTagLibTableColumn::find(identifier);
    if (!column) return;
    m_widths[identifier] = limited(width / m_scale, *column);
    Q_EMIT widthChanged(identifier); // also when it stays: the header may show another one
    // One write when a border comes to rest, not one for each step of the mouse.
    MainQueue::cancel(this, u"store"_s);
    MainQueue::after(this, u"store"_s, 300, [this] { store(); });
}

void ColumnSet::store() const {
    const SettingsStore::Batch batch;
    const auto settings = SettingsStore::shared();
    for (const VQTagLibTableColumn& column : VQTagLibTableColumn::all()) {
        const int place = placeOf(column.identifier());
        settings->setValue(settingKey("width", column), m_widths.value(column.identifier()));
        settings->setValue(settingKey("visible", column), place < 0 ? Hidden : Visible);
        settings->setValue(settingKey("index", column), place < 0 ? usualPlace(column) : place);
    }
}

} // namespace lorimel
