#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "text/Characters.h"
#include "text/JsonXml.h"
#include "text/TextEncoding.h"

namespace lorimel {

// What stands in an XML reply. Elements may be null, and what is missing reads as an empty text or 0.

inline std::string xmlText(const tinyxml2::XMLElement* element) {
    const char* text = element ? element->GetText() : nullptr;
    return text ? VQStringAssignText(text) : std::string();
}
inline std::string xmlChildText(const tinyxml2::XMLElement* parent, std::string_view name) {
    return xmlText(VQXMLFirstChildElementNoCase(parent, name));
}
inline std::string xmlAttributeText(const tinyxml2::XMLElement* element, std::string_view name) {
    const char* text = VQXMLAttributeNoCase(element, name);
    return text ? VQStringAssignText(text) : std::string();
}

// The number that the text begins with: the year of a date. Never negative.
inline int xmlNumber(std::string_view text) {
    return std::max(numberAtStart(text), 0);
}

// Gives each element from the first item on to the step. Without a list name the items are the parent's own.
template <typename Step>
void VQXMLForEachListItem(const tinyxml2::XMLElement* parent, std::string_view listName,
                          std::string_view itemName, Step step) {
    const auto* list = listName.empty() ? parent : VQXMLFirstChildElementNoCase(parent, listName);
    const auto* item = VQXMLFirstChildElementNoCase(list, itemName);
    for (; item; item = item->NextSiblingElement()) step(item);
}

} // namespace lorimel
