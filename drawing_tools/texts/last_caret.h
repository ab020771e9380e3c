// The position of the caret when the last text tool ended. An undo ends the tools of objects and starts them again, and
// they continue at this position.
#pragma once

#include <algorithm>
#include <string>

struct LastCaret {
    const void* object = nullptr; // only compared, never dereferenced
    std::string text;
    uint32_t place = 0;

    // Returns the position in a text that may have changed since: behind the change.
    uint32_t in(const std::string& now) const {
        // Inside of a UTF-8 character.
        const auto isInside = [&](size_t at) { return at < now.size() && (now[at] & 0xC0) == 0x80; };
        if (now == text) return place;
        const size_t before = size_t(std::ranges::mismatch(text, now).in2 - now.begin());
        const size_t shorter = std::min(text.size(), now.size()) - before;
        size_t behind = 0;
        while (behind < shorter && text[text.size() - 1 - behind] == now[now.size() - 1 - behind])
            ++behind;
        size_t at = now.size() - behind;
        while (isInside(at))
            ++at;
        return uint32_t(at);
    }
};
