#pragma once

#include <rapidjson/document.h>
#include <tinyxml2.h>

#include <cstdint>
#include <string_view>

namespace lorimel {

// Lookups in parsed documents that never fail: what is missing or of another kind than expected reads as
// null, an empty text or 0, so that they can be chained. The texts belong to the document.

const rapidjson::Value* VQJSONFindMember(const rapidjson::Value* object, std::string_view name);
const rapidjson::Value* VQJSONArrayMember(const rapidjson::Value* object, std::string_view name);
const rapidjson::Value* VQJSONObjectMember(const rapidjson::Value* object, std::string_view name);

std::string_view VQJSONValueString(const rapidjson::Value* value);
std::string_view VQJSONStringMember(const rapidjson::Value* object, std::string_view name);
std::string_view VQJSONNestedStringMember(const rapidjson::Value* object, std::string_view outer,
                                          std::string_view inner);

// Numbers, booleans and texts that begin with a number.
std::uint32_t VQJSONValueUnsigned(const rapidjson::Value* value);
std::uint32_t VQJSONUnsignedMember(const rapidjson::Value* object, std::string_view name);

// False for what is no XML, and for what would take hours: each attribute of an element is compared with all
// before.
bool parseXML(tinyxml2::XMLDocument& document, std::string_view text);

// The name is tried as given, then as "name", "Name" and "NAME".
const tinyxml2::XMLElement* VQXMLFirstChildElementNoCase(const tinyxml2::XMLNode* node,
                                                         std::string_view name);
const char* VQXMLAttributeNoCase(const tinyxml2::XMLElement* element, std::string_view name);

} // namespace lorimel
