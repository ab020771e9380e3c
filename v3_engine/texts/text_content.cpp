/*
 * Keeps the list of paragraphs in step with the characters of a text, and converts characters to
 * UTF-8. The paragraphs are sorted by their start, the first starts at 0, and there is one more
 * than there are paragraph ends. CompleteParagraphs() establishes this; GetParagraphAt(),
 * Replace() and GetPart() rely on it.
 */
#include "v3_engine/texts/text_content.h"

#include <algorithm>

#include "platform/base/text.h"

void CV3TextContent::CompleteParagraphs() {
    const auto ends = size_t(std::ranges::count_if(characters, &CV3TextChar::EndsParagraph));
    paragraphs.resize(ends + 1, paragraphs.empty() ? CV3Paragraph() : CV3Paragraph(paragraphs.back()));
    uint32_t number = 0;
    paragraphs[0].start = 0;
    for (size_t i = 0; i < characters.size(); ++i)
        if (characters[i].EndsParagraph()) paragraphs[++number].start = uint32_t(i + 1);
}

// Finds the first paragraph that starts behind the index and goes one back. With starts 0 and 4,
// index 3 gives 0 and index 4 gives 1.
size_t CV3TextContent::GetParagraphAt(size_t index) const {
    const auto next = std::ranges::upper_bound(paragraphs, index, {}, &CV3Paragraph::start);
    return size_t(next - paragraphs.begin()) - 1;
}

CV3TextContent CV3TextContent::Replace(size_t at, size_t count, CV3TextContent with) {
    // Replacing the 2 characters from index 1 of "ab\rcd" (starts 0 and 3) gives divided = 0 and
    // removed = 1: the second paragraph joins the first.
    const size_t divided = GetParagraphAt(at), removed = GetParagraphAt(at + count) - divided;
    std::vector<uint32_t> starts;
    for (size_t i = 0; i < with.characters.size(); ++i)
        if (with.characters[i].EndsParagraph()) starts.push_back(uint32_t(at + i + 1));
    with.paragraphs.resize(starts.size(), paragraphs[divided]);
    for (size_t i = 0; i < starts.size(); ++i)
        with.paragraphs[i].start = starts[i];
    const size_t added = with.characters.size();
    CV3TextContent before = {replaceItems(characters, at, count, std::move(with.characters)),
                             replaceItems(paragraphs, divided + 1, removed, std::move(with.paragraphs))};
    // If the text shrinks, the difference wraps around, and so does the sum: with 1 added and 3
    // removed, a start of 10 becomes 8.
    for (size_t i = divided + 1 + starts.size(); i < paragraphs.size(); ++i)
        paragraphs[i].start += uint32_t(added - count);
    return before;
}

CV3TextContent CV3TextContent::GetPart(size_t from, size_t to) const {
    const auto character = [&](size_t at) { return characters.begin() + ptrdiff_t(at); };
    const auto paragraph = [&](size_t at) { return paragraphs.begin() + ptrdiff_t(GetParagraphAt(at)) + 1; };
    return {{character(from), character(to)}, {paragraph(from), paragraph(to)}};
}

std::string toLetters(std::span<const CV3TextChar> characters) {
    std::string letters;
    for (size_t at = 0; at < characters.size();) {
        const CV3TextChar& first = characters[at];
        std::string bytes;
        // A run of one style is decoded as a whole, since a letter takes two bytes in some code
        // pages.
        for (; at < characters.size() && characters[at].style.GetHandle() == first.style.GetHandle(); ++at)
            if (characters[at].code != CV3TextChar::lineFeed) bytes += char(characters[at].code);
        letters += first.GetStyle() ? first.GetStyle()->ToLetters(bytes) : toUtf8(bytes);
    }
    return letters;
}
