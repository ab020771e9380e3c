#include "platform/windows/controls/type_ahead.h"

#include "platform/base/text.h"
#include "platform/windows/window.h"

TypeAhead::Search TypeAhead::add(char32_t character) {
    constexpr uint32_t pause = 1000;
    uint32_t now = GetMessageTime();
    if (now - typedAt > pause) typed.clear();
    typedAt = now;
    std::string letter;
    appendCodePoint(letter, character);
    // Repeating a letter selects the next item that begins with it; other letters extend the searched text.
    if (typed == letter) return {letter, true};
    typed += letter;
    return {typed, typed == letter};
}
