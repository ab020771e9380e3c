/*
 * Converts between text styles, which hold a packed block of paragraphs and stages, and
 * StyledText, which is easy to edit. readText unpacks a style, changeFonts and replaceText work on
 * the result, and packText and makeText turn it back into a block or a style. In the block the
 * last stage of a paragraph ends in a carriage return, which packing adds and reading removes. The
 * functions rely on a text having at least one paragraph and a paragraph having at least one run,
 * since they call front() and back() without a check.
 */
#include "drawing/objects/styled_text.h"

#include <algorithm>

#include "drawing/document/draw_object.h"
#include "drawing/document/record_block.h"
#include "drawing/document/text_and_table_data.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/pen_pack.h"
#include "drawing/objects/styles.h"
#include "platform/base/text.h"

namespace {
constexpr char paragraphEnd = '\r';

// An empty style gives an empty range and so noStyle, which lets lookOf chain these calls without
// checks. If a role occurs twice, the first one counts.
int32_t referenceOf(const Holder<IVnxStyle>& style, uint32_t role) {
    const StyleReference* first = nullptr;
    const uint32_t count = style ? style->GetReferences(&first) : 0;
    const auto* found = std::find_if(first, first + count, [&](const StyleReference& r) { return r.role == role; });
    return found == first + count ? IVnxStyleList::noStyle : found->id;
}

// Falls back to the built-in plain paragraph, so that callers can read the data at once. fontOf
// has no such fallback, because lookOf must notice a missing font and try the next source.
Holder<IVnxStyle> paragraphStyle(IVnxStyleList* styles, int32_t id) {
    auto style = styleOfClass(styles, id, CLSID_VnxParagraphStyle);
    return style ? std::move(style) : Holder<IVnxStyle>(builtInStyle(plainParagraph));
}
Holder<IVnxStyle> fontOf(IVnxStyleList* styles, int32_t id) { return styleOfClass(styles, id, CLSID_VnxFontStyle); }

// The position of a stage's text counts bytes from the start of the block, while its length counts
// UTF-16 units.
std::string charactersOf(const tagTEXTDATA* text, const tagTEXTDATA::Stage& stage) {
    const auto* first = reinterpret_cast<const char16_t*>(reinterpret_cast<const char*>(text) + stage.text);
    std::string characters = stage.characters ? fromUtf16({first, stage.characters}) : std::string();
    // Removes several line ends too: a stage of the four units "two\r" gives "two", and one that
    // holds just the end mark gives an empty run.
    while (!characters.empty() && (characters.back() == paragraphEnd || characters.back() == '\n'))
        characters.pop_back();
    return characters;
}
} // namespace

StyledText readText(IVnxStyleList* styles, int32_t id) {
    StyledText read;
    const auto style = styleOfClass(styles, id, CLSID_VnxTextStyle);
    if (const auto* data = dataOf<tagVNXTEXTSTYLEDATA>(style)) {
        auto* text = const_cast<tagTEXTDATA*>(&data->text);
        const auto* paragraph = itemsAt<tagTEXTDATA::Paragraph>(text, text->firstParagraph);
        for (uint32_t i = 0; i < text->paragraphs; ++i, ++paragraph) {
            TextParagraph& added = read.emplace_back();
            added.style = paragraph->style;
            const auto* stage = itemsAt<tagTEXTDATA::Stage>(text, paragraph->firstStage);
            for (uint32_t j = 0; j < paragraph->stages; ++j, ++stage)
                added.runs.push_back({charactersOf(text, *stage), stage->style});
            // A paragraph without stages still gets an empty run, as packText and replaceText need
            // one.
            if (added.runs.empty()) added.runs.emplace_back();
        }
    }
    // Covers both a missing style and a text without paragraphs.
    if (read.empty()) read.push_back({plainParagraph, {{}}});
    return read;
}

Holder<IVnxStyle> makeText(const StyledText& text) { return makeTextStyle(*packText(text)); }

// Works in two passes, because the block is allocated in one piece and its counts must be known
// before. For the paragraphs "One" and "two" with a run each these are 2 paragraphs, 2 stages and
// 8 characters, including the end marks.
TextBlock packText(const StyledText& text) {
    struct Stage {
        std::u16string characters;
        int32_t style;
    };
    std::vector<std::vector<Stage>> stages;
    size_t stageCount = 0, characterCount = 0;
    for (const TextParagraph& paragraph : text) {
        auto& own = stages.emplace_back();
        for (const TextRun& run : paragraph.runs)
            own.push_back({toUtf16(run.text), run.font});
        // Must come before counting, or the block would be too small for the end marks.
        own.back().characters += char16_t(paragraphEnd);
        stageCount += own.size();
        for (const Stage& stage : own)
            characterCount += stage.characters.size();
    }
    TextBlock block(textDataAlloc(uint32_t(text.size()), uint32_t(stageCount), uint32_t(characterCount)));
    if (!block) throw std::bad_alloc();
    auto* paragraph = itemsAt<tagTEXTDATA::Paragraph>(block.get(), block->firstParagraph);
    for (uint32_t i = 0; i < text.size(); ++i, ++paragraph) {
        // The order matters: firstStage is read only after this call for the paragraph, and
        // likewise the text position of a stage only after the call that assigns the stage.
        textDataAlloc_AssignParagraph(block.get(), i, uint32_t(stages[i].size()));
        paragraph->style = text[i].style;
        auto* stage = itemsAt<tagTEXTDATA::Stage>(block.get(), paragraph->firstStage);
        for (uint32_t j = 0; j < stages[i].size(); ++j, ++stage) {
            const std::u16string& characters = stages[i][j].characters;
            textDataAlloc_AssignStage(block.get(), i, j, uint32_t(characters.size()));
            stage->style = stages[i][j].style;
            std::copy(characters.begin(), characters.end(), itemsAt<char16_t>(block.get(), stage->text));
        }
    }
    return block;
}

// Picks one font and doesn't merge several: the run's own, else the one of the paragraph style
// that the run names, else the one of its paragraph, else the built-in plain font. Fill and pen
// are those of the font that was picked.
TextLook lookOf(IVnxStyleList* styles, const TextRun& run, const TextParagraph& paragraph) {
    // A run may refer to a paragraph style instead of a font; then the font of that style is used.
    auto font = fontOf(styles, run.font);
    if (!font) font = fontOf(styles, referenceOf(styleOfClass(styles, run.font, CLSID_VnxParagraphStyle), fontRole));
    if (!font) font = fontOf(styles, referenceOf(paragraphStyle(styles, paragraph.style), fontRole));
    if (!font) font = Holder<IVnxStyle>(builtInStyle(plainFont));
    const auto& data = *dataOf<tagVNXFONTSTYLEDATA>(font);
    return {data.face, data.flags, data.size, data.charSet, referenceOf(font, fillRole), referenceOf(font, penRole)};
}

Holder<IVnxStyle> makeFont(const TextLook& look) {
    constexpr size_t faceStart = offsetof(tagVNXFONTSTYLEDATA, face);
    // A long face name extends beyond the structure, so the larger of both sizes is used and
    // rounded up to whole words, for example from 45 to 48 bytes. The vector starts as zeros,
    // which ends the name.
    std::vector<char> data((std::max(sizeof(tagVNXFONTSTYLEDATA), faceStart + look.face.size() + 1) + 3) / 4 * 4);
    const tagVNXFONTSTYLEDATA font = {look.flags, look.size, look.charSet};
    std::memcpy(data.data(), &font, sizeof font);
    // Must follow the copy of the structure, which would otherwise overwrite the start of the
    // name.
    std::memcpy(data.data() + faceStart, look.face.data(), look.face.size());
    const StyleReference references[] = {{}, {look.fill, fillRole}, {look.pen, penRole}};
    return makeStyle(CLSID_VnxFontStyle, data.data(), uint32_t(data.size()), references);
}

// The result is empty if the values are refused, for example a line spacing above 100.
Holder<IVnxStyle> makeParagraph(const ParagraphLook& look, int32_t font) {
    const tagVNXPARAGRAPHSTYLEDATA data = {look.alignment, look.lineSpacing};
    const StyleReference references[] = {{}, {font, fontRole}};
    return makeStyle(CLSID_VnxParagraphStyle, &data, sizeof data, references);
}

ParagraphLook lookOf(IVnxStyleList* styles, const TextParagraph& paragraph) {
    const auto style = paragraphStyle(styles, paragraph.style);
    const auto& data = *dataOf<tagVNXPARAGRAPHSTYLEDATA>(style);
    return {data.alignment, data.lineSpacing};
}

std::vector<AddedStyle> changeFonts(IVnxStyleList* styles, StyledText& text,
                                    const std::function<void(TextLook&)>& change) {
    std::vector<AddedStyle> fonts;
    for (TextParagraph& paragraph : text)
        for (TextRun& run : paragraph.runs) {
            // The look must be evaluated before the run gets its new font. Afterwards the run
            // names a font of its own, even if it took that of its paragraph before.
            TextLook look = lookOf(styles, run, paragraph);
            change(look);
            fonts.emplace_back(styles, makeFont(look));
            run.font = fonts.back().id();
        }
    return fonts;
}

StyledText replaceText(const StyledText& old, std::string_view characters) {
    StyledText text;
    const TextParagraph& like = old.front();
    // The comparison includes the end, so an empty string still gives one paragraph, and "a\n"
    // gives "a" and an empty one.
    for (size_t start = 0; start <= characters.size();) {
        const size_t end = std::min(characters.find_first_of("\r\n", start), characters.size());
        text.push_back({like.style, {{std::string(characters.substr(start, end - start)), like.runs.front().font}}});
        // A carriage return with a line feed counts as one break: in "a\r\nb" the first line ends
        // at 1 and the next starts at 3.
        start = end + (characters.substr(end, 2) == "\r\n" ? 2 : 1);
    }
    return text;
}
