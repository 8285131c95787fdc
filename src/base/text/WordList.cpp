/*
 * Splits tag texts that hold several values: VQStringDelimiters tells VQTokenizeT where a
 * separator stands, and VQTagValueFirst keeps the first token that is not empty.
 */
#include "text/WordList.h"

#include <algorithm>

#include "text/Characters.h"

namespace lorimel {

namespace {

std::int32_t firstNumber(std::string_view text) {
    // Without a digit the position is npos, which substr would answer with an exception; min makes
    // it an empty rest.
    return numberAtStart(text.substr(std::min(text.find_first_of("0123456789"), text.size())));
}

} // namespace

VQStringDelimiters::VQStringDelimiters(std::string_view text, std::string_view extra)
    : m_extra(extra),
      m_doubleSlash(text.find("http://") == text.npos && text.find("https://") == text.npos &&
                    text.find("ftp://") == text.npos) {}

std::size_t VQStringDelimiters::operator()(std::string_view rest) const {
    if (rest.starts_with(';')) return 1;
    if (rest.starts_with("\\\\") || (m_doubleSlash && rest.starts_with("//"))) return 2;
    // front() needs a rest that is not empty, which VQTokenizeT ensures.
    return m_extra.find(rest.front()) == m_extra.npos ? 0 : 1;
}

std::string VQTagValueFirst(std::string_view text) {
    std::string first;
    VQTokenizeT(text, kVQTokenizeSkipEmpty, VQStringDelimiters(text), [&](std::string_view value) {
        if (first.empty()) first = value;
    });
    return first;
}

VQToken::VQToken(std::string_view text) : number(firstNumber(text)), text(text) {}

} // namespace lorimel
