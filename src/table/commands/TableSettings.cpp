/*
 * Reads and writes the table's settings in a single domain, and tells observers about changes
 * through one notification that they all share.
 */
#include "commands/TableSettings.h"

#include <QString>
#include <type_traits>

#include "files/Settings.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr char tableDomain[] = "VQTagLibTableSetting";

const QString& tableSettingsChanged() {
    // Never deleted, so the name stays valid while other static objects are destroyed at exit.
    static const auto* const name = new QString(u"VQTableSettingsChanged"_s);
    return *name;
}

} // namespace

template <typename Value>
Value TableSetting<Value>::operator()() const {
    if constexpr (std::is_same_v<Value, bool>)
        return VQSettingGetBool(tableDomain, key, fallback);
    else
        return Value(VQSettingGetInt(tableDomain, key, int32_t(fallback)));
}

template <typename Value>
void TableSetting<Value>::operator()(Value value) const {
    // Compared before writing, when the old value can still be read. An equal value is stored too,
    // but calls no observers.
    const bool changes = (*this)() != value;
    VQSettingSetInt(tableDomain, key, int32_t(value));
    if (notifies && changes) VQTableSettingsNotify();
}

// The operators are defined only here, so a setting of another type needs its own line.
template struct TableSetting<bool>;
template struct TableSetting<int32_t>;
template struct TableSetting<uint32_t>;

NotificationCentre::Token VQTableSettingsObserverAdd(QObject* owner, std::function<void()> changed) {
    return NotificationCentre::add(owner, tableSettingsChanged(), nullptr,
                                   [changed = std::move(changed)](const auto&) { changed(); });
}

void VQTableSettingsNotify() {
    NotificationCentre::post(tableSettingsChanged(), nullptr);
}

} // namespace lorimel
