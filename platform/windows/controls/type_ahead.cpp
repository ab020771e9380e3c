#include "platform/windows/controls/type_ahead.h"

#include "platform/base/text.h"
#include "platform/windows/window.h"

bool TypeAhead::isTyping() const {
    constexpr uint32_t pause = 1000;
    return !typed.empty() && GetMessageTime() - typedAt <= pause;
}

TypeAhead::Search TypeAhead::add(char32_t character) {
    if (!isTyping()) typed.clear();
    typedAt = GetMessageTime();
    std::string letter;
    appendCodePoint(letter, character);
    // Repeating a letter selects the next item that begins with it; other letters extend the searched text.
    if (typed == letter) return {letter, true};
    typed += letter;
    return {typed, typed == letter};
}
