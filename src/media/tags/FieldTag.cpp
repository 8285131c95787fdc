/*
 * Maps the value of a field to the named texts of a tag and back, by the places that m_places
 * picks from the table for this format. Reading takes the first place with a value, except that
 * pairs are gathered from several places; storing goes through all of them. Subclasses supply
 * values and setValues for the actual texts.
 */
#include "tags/FieldTag.h"

#include "tags/TagText.h"

namespace lorimel {

namespace {

// What of the value belongs there.
std::string partFor(const Place& place, const TagField& field, const std::string& value) {
    // A pair of 3 and 12 gives 12 to a place for the total, 3 to one for the number and the whole
    // value to one that is neither.
    const IntPair pair = VQIntPairParse(value);
    if (field.form == TagField::Stars) return VQIntFormat(VQRatingFromStars(pair.number, place.scale()));
    if (place.isTotal) return VQIntFormat(pair.total);
    return place.isNumber ? VQIntFormat(pair.number) : value;
}

} // namespace

std::string FieldTag::text(std::string_view name) const {
    return VQStringListJoin(values(name), " ");
}

std::string FieldTag::read(const TagField& field, const Place& place) const {
    if (field.form == TagField::Texts) return VQStringListJoin(values(place.name));
    const std::string text = this->text(place.name);
    if (field.form == TagField::Stars)
        return VQIntFormat(VQRatingToStars(int(parseInt(text)), place.scale()));
    if (place.isTotal) return VQIntPairFormat({0, int(parseInt(text))});
    return VQTagValueNormalize(place.isNumber ? VQIntFormat(parseInt(text)) : text, field.key);
}

std::string FieldTag::read(VQTagKey key) const {
    const TagField* field = tagField(key);
    if (!field) return {};
    IntPair pair;
    for (const Place& place : field->*m_places) {
        const std::string value = read(*field, place);
        if (value.empty()) continue;
        if (field->form != TagField::Pair) return value;
        const IntPair found = VQIntPairParse(value);
        // The first number and the first total that are not 0 win: places with 3 and 0, then 5 and
        // 12, give 3 and 12.
        if (pair.number == 0) pair.number = found.number;
        if (pair.total == 0) pair.total = found.total;
    }
    return VQIntPairFormat(pair);
}

bool FieldTag::canHold(VQTagKey key, const std::string& value) const {
    const TagField* field = tagField(key);
    return value.empty() || (field && !(field->*m_places).isEmpty());
}

void FieldTag::store(VQTagKey key, const std::string& value) {
    const TagField* field = tagField(key);
    if (!field) return;
    for (const Place& place : field->*m_places) {
        // An optional place is updated or emptied but never newly filled.
        if (place.isOptional && read(*field, place).empty()) continue;
        const std::string part = partFor(place, *field, value);
        setValues(place.name, field->form == TagField::Texts ? VQStringTokenize(part)
                              : part.empty()                 ? Texts()
                                                             : Texts{part});
    }
}

} // namespace lorimel
