#include "platform/base/searched_text.h"

#include <harfbuzz/hb.h>

#include "platform/base/text.h"

std::string searchedText(std::string_view text) {
    constexpr char32_t firstAccent = 0x300, dotAbove = 0x307;
    std::string result;
    result.reserve(text.size());
    char32_t letter = 0; // the last one in the result
    size_t start = 0;    // its position there
    for (size_t at = 0; at < text.size();) {
        const size_t from = at;
        const char32_t character = nextCodePoint(text, at);
        if (letter == 'i' && character == dotAbove) continue; // the lower case of the Turkish I with a dot
        hb_codepoint_t joined = 0;
        if (character >= firstAccent && hb_unicode_compose(hb_unicode_funcs_get_default(), letter, character, &joined))
            result.resize(start);
        start = result.size();
        letter = joined ? joined : character;
        if (letter == 0x130) letter = 'I';
        if (letter == 0x131) letter = 'i';
        if (letter == character)
            result += text.substr(from, at - from); // keeps invalid bytes
        else
            appendCodePoint(result, letter);
    }
    return result;
}
