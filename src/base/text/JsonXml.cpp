/*
 * Reads values out of rapidjson and tinyxml2 trees. The JSON member functions go through
 * VQJSONFindMember, which accepts null, and the typed ones then check the kind, so one result can
 * be passed straight to the next call. Both XML lookups share findInAnyCase, which asks the tree
 * for one spelling after another. parseXML scans the raw text before tinyxml2 sees it.
 */
#include "text/JsonXml.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <utility>

#include "text/Characters.h"

namespace lorimel {

namespace {

// The first result that the lookup gives for one of the usual spellings of the name.
template <typename Lookup>
auto findInAnyCase(std::string_view name, Lookup lookup) -> decltype(lookup("")) {
    // The first character is changed below, so there must be one.
    if (name.empty()) return nullptr;
    const auto upper = [](char byte) { return byte >= 'a' && byte <= 'z' ? char(byte - 'a' + 'A') : byte; };

    // "trackList" is tried as "trackList", "tracklist", "Tracklist" and "TRACKLIST". Each step
    // builds on the form left by the one before, so their order matters. A document's "trackList"
    // is not found by asking for "tracklist".
    std::string form(name);
    if (auto found = lookup(form.c_str())) return found;
    form = asLowerCase(name);
    if (auto found = lookup(form.c_str())) return found;
    form[0] = upper(form[0]);
    if (auto found = lookup(form.c_str())) return found;
    std::transform(form.begin(), form.end(), form.begin(), upper);
    return lookup(form.c_str());
}

// Counts opening quotes in place of attributes, since each attribute value has one. Comments,
// CDATA sections, instructions and declarations are skipped, so quotes in them do not count.
bool hasElementWithManyAttributes(std::string_view xml) {
    constexpr int many = 1'000;
    // "<!" must stay last: it is also the beginning of a comment and of CDATA, which would then
    // end at the first ">" inside them.
    constexpr std::pair<std::string_view, std::string_view> others[] = {
        {"<!--", "-->"}, {"<![CDATA[", "]]>"}, {"<?", "?>"}, {"<!", ">"}};
    int attributes = 0;
    bool isInElement = false;
    for (std::size_t at = 0; at < xml.size(); ++at) {
        std::string_view end;
        if (xml[at] == '<' && !isInElement) {
            const std::string_view rest = xml.substr(at);
            const auto* other =
                std::ranges::find_if(others, [&](const auto& row) { return rest.starts_with(row.first); });
            isInElement = other == std::end(others);
            if (!isInElement) end = other->second;
            attributes = 0;
        } else if (isInElement && (xml[at] == '"' || xml[at] == '\'')) {
            // The value ends at the same kind of quote, so a ">" or the other quote inside it is
            // passed over.
            end = xml.substr(at, 1);
            if (++attributes > many) return true;
        } else if (xml[at] == '>') {
            isInElement = false;
        }
        // Lands on the first character of the end mark, and the loop steps on from there. Without
        // an end mark the scan is over.
        if (!end.empty()) at = std::min(xml.find(end, at + 1), xml.size());
    }
    return false;
}

} // namespace

bool parseXML(tinyxml2::XMLDocument& document, std::string_view text) {
    return !hasElementWithManyAttributes(text) &&
           document.Parse(text.data(), text.size()) == tinyxml2::XML_SUCCESS;
}

const rapidjson::Value* VQJSONFindMember(const rapidjson::Value* object, std::string_view name) {
    if (!object || !object->IsObject() || name.empty()) return nullptr;
    // The key points at the caller's characters and carries their length, so nothing is copied and
    // the name needs no zero byte at its end.
    const rapidjson::Value key(rapidjson::StringRef(name.data(), name.size()));
    const auto member = object->FindMember(key);
    return member == object->MemberEnd() ? nullptr : &member->value;
}

const rapidjson::Value* VQJSONArrayMember(const rapidjson::Value* object, std::string_view name) {
    const rapidjson::Value* value = VQJSONFindMember(object, name);
    return value && value->IsArray() ? value : nullptr;
}

const rapidjson::Value* VQJSONObjectMember(const rapidjson::Value* object, std::string_view name) {
    const rapidjson::Value* value = VQJSONFindMember(object, name);
    return value && value->IsObject() ? value : nullptr;
}

std::string_view VQJSONValueString(const rapidjson::Value* value) {
    if (!value || !value->IsString()) return "";
    // With its length given, a text that contains a zero byte stays whole.
    return {value->GetString(), value->GetStringLength()};
}

std::string_view VQJSONStringMember(const rapidjson::Value* object, std::string_view name) {
    return VQJSONValueString(VQJSONFindMember(object, name));
}

std::string_view VQJSONNestedStringMember(const rapidjson::Value* object, std::string_view outer,
                                          std::string_view inner) {
    return VQJSONStringMember(VQJSONObjectMember(object, outer), inner);
}

std::uint32_t VQJSONValueUnsigned(const rapidjson::Value* value) {
    if (!value) return 0;
    if (value->IsBool()) return value->GetBool();
    // Whole numbers keep their low 32 bits: "-1" gives 4294967295 and 4294967301 gives 5. A text
    // without a leading number gives 0.
    if (value->IsString()) return std::uint32_t(std::strtoll(value->GetString(), nullptr, 10));
    if (value->IsInt64()) return std::uint32_t(value->GetInt64());
    if (value->IsUint64()) return std::uint32_t(value->GetUint64());
    if (!value->IsNumber()) return 0;
    const double number = value->GetDouble();
    // Converting a double that the integer type cannot hold is undefined, so the range is tested
    // first; NaN fails the test as well. Fractions are cut off: 3.9 gives 3, and -1.5 gives
    // 4294967295 by way of -1.
    const bool fits = number > -0x1p31 && number < 0x1p32;
    return fits ? std::uint32_t(std::int64_t(number)) : 0;
}

std::uint32_t VQJSONUnsignedMember(const rapidjson::Value* object, std::string_view name) {
    return VQJSONValueUnsigned(VQJSONFindMember(object, name));
}

const tinyxml2::XMLElement* VQXMLFirstChildElementNoCase(const tinyxml2::XMLNode* node,
                                                         std::string_view name) {
    if (!node) return nullptr;
    return findInAnyCase(name, [&](const char* form) { return node->FirstChildElement(form); });
}

const char* VQXMLAttributeNoCase(const tinyxml2::XMLElement* element, std::string_view name) {
    if (!element) return nullptr;
    return findInAnyCase(name, [&](const char* form) { return element->Attribute(form); });
}

} // namespace lorimel
