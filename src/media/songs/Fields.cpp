/*
 * Translates between fields and their names at run time, for single fields and for sets. The list
 * of names and the hash from name to index are built from the table at first use and then only
 * read.
 */
#include "songs/Fields.h"

#include <QHash>

namespace lorimel {

std::optional<Field> Field::named(const QString& name) {
    static const auto& indexes = *[] {
        auto* hash = new QHash<QString, int>;
        for (int index = 0; index < count; ++index) hash->insert(at(index).name(), index);
        return hash;
    }();
    const auto found = indexes.constFind(name);
    // An unknown name is no error here; Fields::named leaves it out.
    return found == indexes.constEnd() ? std::nullopt : std::optional(at(*found));
}

QString Field::name() const {
    static const auto& names = *[] {
        auto* all = new QStringList;
        for (const FieldRow& row : fieldRows)
            all->append(QString::fromLatin1(row.name.data(), qsizetype(row.name.size())));
        return all;
    }();
    return names[m_index];
}

Fields Fields::named(const QStringList& names) {
    Fields fields;
    // The order and repetitions of the names are lost, since a set has neither.
    for (const QString& name : names)
        if (const std::optional<Field> field = Field::named(name)) fields.insert(*field);
    return fields;
}

QStringList Fields::names() const {
    QStringList names;
    for (const Field field : *this) names.append(field.name());
    return names;
}

} // namespace lorimel
