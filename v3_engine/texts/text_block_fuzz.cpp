// Reads text that any program may put on the clipboard, computes its layout, and writes it in all formats.
#include <cstdlib>

#include "v3_engine/texts/para_text.h"
#include "v3_engine/texts/rich_text.h"
#include "v3_engine/texts/text_block.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const CV3TextBlock block = readTextBlock({data, size});
    if (block.kind != CV3TextBlock::sound) return 0;
    CV3DocData document{CV3PageSetup()};
    CV3TextContent content;
    for (const CV3LooseText& each : block.texts) {
        const CV3TextStyleUse look = addTextStyle(document.GetTextStyles(), each.style);
        for (const char code : each.codes)
            content.characters.push_back({uint8_t(code), look});
    }
    // The single paragraph borrows the style of the first character, which exists only if the text
    // isn't empty.
    if (!content.characters.empty()) content.paragraphs = {{content.characters[0].style, {}, 0}};
    // A copy, because the content is moved into the text below, while the checks still need the
    // characters.
    const std::vector<CV3TextChar> characters = content.characters;
    CV3ParaText text;
    text.SetDocument(&document);
    text.SetCorners({POINT{0, 0}, {50000, 0}, {50000, 50000}, {0, 50000}}, nullptr);
    text.SetContent(std::move(content), nullptr);
    const CV3TextLayout& layout = text.GetLayout();
    // The lines must cover the text without a rest. back() is valid even for an empty text, whose
    // layout still has one line.
    if (layout.GetLines().back().End() != characters.size()) std::abort();
    layout.GetAreas(0, characters.size());
    toRichText(characters);
    // Whatever was read as sound must be readable again after it is written.
    const CV3TextBlock again = readTextBlock(writeTextBlock(characters, layout.GetMapper(), block.source));
    if (again.kind != CV3TextBlock::sound) std::abort();
    return 0;
}
