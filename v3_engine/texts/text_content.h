// The characters of a text in a frame, and its paragraphs.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "v3_engine/document/text_style.h"

// A byte in the code page of its style.
struct CV3TextChar {
    enum Code : uint8_t { tab = 9, lineFeed = 10, paragraphEnd = 13, space = 32, hardSpace = 160, paragraphMark = 182 };

    uint8_t code = 0;
    CV3TextStyleUse style;

    const CV3TextStyle* GetStyle() const { return style.GetEntry() ? style.GetEntry()->value.get() : nullptr; }
    bool IsBlank() const { return code == space || code == tab; }
    bool EndsParagraph() const { return code == paragraphEnd; }
};

struct CV3Paragraph {
    CV3TextStyleUse style;
    CV3TextStyleUse second; // kept for other programs
    uint32_t start = 0;     // its first character
};

struct CV3TextContent {
    std::vector<CV3TextChar> characters;
    std::vector<CV3Paragraph>
        paragraphs; // one for each end, and one for what follows the last end, even if it is empty

    // A file may have too few or too many: the last one goes on.
    void CompleteParagraphs();
    size_t GetParagraphAt(size_t index) const;

    // Puts others in the place of some characters. Those that were there come back with the paragraphs that began among
    // them: put into the same place again, they undo the change. New paragraphs that aren't given look like the one
    // that they divide.
    CV3TextContent Replace(size_t at, size_t count, CV3TextContent with);
    // Some characters, with the paragraphs that begin among them, as Replace() takes them.
    CV3TextContent GetPart(size_t from, size_t to) const;
};

std::string toLetters(std::span<const CV3TextChar> characters); // in UTF-8; paragraphs end with "\r"

// Exchanges a part of a row for other items, and gives it back.
template <typename Item>
std::vector<Item> replaceItems(std::vector<Item>& in, size_t at, size_t count, std::vector<Item> with) {
    const auto place = in.begin() + ptrdiff_t(at);
    const auto common = ptrdiff_t(std::min(count, with.size()));
    std::swap_ranges(with.begin(), with.begin() + common, place);
    const auto more = with.begin() + common;
    if (more != with.end()) {
        in.insert(place + common, std::move_iterator(more), std::move_iterator(with.end()));
        with.erase(more, with.end());
    } else {
        with.insert(more, std::move_iterator(place + common), std::move_iterator(place + ptrdiff_t(count)));
        in.erase(place + common, place + ptrdiff_t(count));
    }
    return with;
}
