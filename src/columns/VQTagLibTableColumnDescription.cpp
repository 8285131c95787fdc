/*
 * Keeps a column's width, visibility and position in the settings. The constructor sets the
 * defaults and then lets load() replace them, while save() first takes visibility and position
 * from the table view.
 */
#include "columns/VQTagLibTableColumnDescription.h"

#include "platform/SettingsStore.h"
#include "table/VQTagLibTableContentView.h"

using namespace Qt::StringLiterals;

namespace {

// A missing setting reads as 0 and so means the default; save() writes only the other two.
enum StoredVisibility { DefaultVisibility = 0, Visible = 1, Hidden = 2 };

QString settingKey(const char* value, const VQTagLibTableColumn& column) {
    // The width of a column "genre" is stored under "VQTagLibTableColumnV2_width_genre".
    return "VQTagLibTableColumnV2_"_L1 + QLatin1String(value) + u'_' + column.identifier();
}

} // namespace

VQTagLibTableColumnDescription::VQTagLibTableColumnDescription(std::unique_ptr<VQTagLibTableColumn> column,
                                                               bool searchable, bool defaultVisible,
                                                               int indexDefault, unsigned category)
    : m_column(std::move(column)),
      m_searchable(searchable),
      m_defaultVisible(defaultVisible),
      m_visible(defaultVisible),
      m_indexDefault(indexDefault),
      m_index(indexDefault),
      m_category(category) {
    load();
}

void VQTagLibTableColumnDescription::load() {
    const auto settings = SettingsStore::shared();
    // A width of 0 counts as not stored and leaves the column as it is.
    if (const int width = int(settings->value(settingKey("width", *m_column)).toDouble()))
        m_column->setWidth(width);
    const int visibility = settings->value(settingKey("visible", *m_column)).toInt();
    m_visible = visibility == Visible || (visibility != Hidden && m_defaultVisible);
    const int index = settings->value(settingKey("index", *m_column)).toInt();
    // Here too 0 means nothing stored, so position 0 reads back as the default.
    m_index = index ? index : m_indexDefault;
}

void VQTagLibTableColumnDescription::save() {
    const VQTagLibTableContentView* view = m_column->tableView();
    const int position = view ? view->columnWithIdentifier(m_column->identifier()) : -1;
    m_visible = position >= 0;
    // A hidden column has no position; storing the default brings it back there.
    m_index = m_visible ? position : m_indexDefault;

    const auto settings = SettingsStore::shared();
    settings->setValue(settingKey("width", *m_column), m_column->width());
    settings->setValue(settingKey("visible", *m_column), m_visible ? Visible : Hidden);
    settings->setValue(settingKey("index", *m_column), m_index);
}
