// The characters and paragraphs of a text in a frame.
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
    CV3TextStyleUse second; // unknown, stored for other programs
    uint32_t start = 0;     // index of its first character
};

struct CV3TextContent {
    std::vector<CV3TextChar> characters;
    std::vector<CV3Paragraph>
        paragraphs; // one for each paragraph's end, and one for the text behind the last end, even if it is empty

    // Corrects the number of paragraphs, which can be wrong in files. Missing ones get the style of the last one.
    void CompleteParagraphs();
    size_t GetParagraphAt(size_t index) const;

    // Replaces `count` characters. Returns the old ones, with the paragraphs that began among them; inserting these
    // again in the same place undoes the change. If `with` has no paragraphs, new ones get the style of the paragraph
    // that they divide.
    CV3TextContent Replace(size_t at, size_t count, CV3TextContent with);
    // Returns some characters with the paragraphs that begin among them, in the form that Replace() takes.
    CV3TextContent GetPart(size_t from, size_t to) const;
};

std::string toLetters(std::span<const CV3TextChar> characters); // in UTF-8; paragraphs end with "\r"

// Replaces `count` items of a vector, and returns the old ones.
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
