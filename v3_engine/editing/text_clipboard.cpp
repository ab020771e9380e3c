/*
 * Offers characters on the clipboard in three forms, a block of the program's own, plain letters
 * and RTF, and reads back the first two. Pasting prefers the own block and turns to plain letters
 * if there is none or it is outdated. Copying writes document.copiedText into the block, and
 * pasting compares it to learn whether the style handles in the block still mean something in this
 * document.
 */
#include "v3_engine/editing/text_clipboard.h"

#include <algorithm>
#include <random>

#include "Ie5kmf3xRes_engine_ids.h"
#include "imaging/core/opened_clipboard.h"
#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/classes/wait_cursor.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/base/progress.h"
#include "v3_engine/editing/clipboard_blocks.h"
#include "v3_engine/geometry/mapper.h"
#include "v3_engine/texts/rich_text.h"

namespace {
constexpr char richText[] = "Rich Text Format";

// Each line becomes a paragraph, and control characters are left out.
std::string asParagraphs(std::string_view text) {
    std::string letters;
    // A clipboard block can be larger than its text, so the first zero ends it.
    for (size_t i = 0; i < text.size() && text[i] != '\0'; ++i) {
        // "a\r\nb" and "a\nb" both become "a\rb": a '\n' right after '\r' is dropped, and a lone
        // one is turned into '\r'.
        const bool isSecondEnd = text[i] == '\n' && i > 0 && text[i - 1] == '\r';
        // Without uint8_t, letters above 127 could be negative and would be dropped as control
        // characters.
        const auto code = uint8_t(text[i] == '\n' ? '\r' : text[i]);
        if (!isSecondEnd && (code >= ' ' || code == '\r' || code == '\t')) letters += char(code);
    }
    return letters;
}
} // namespace

bool copyText(HWND owner, CV3DocData& document, std::span<const CV3TextChar> characters) {
    if (characters.empty()) return false;
    const OpenedClipboard clipboard(owner);
    if (!clipboard) return false;
    const CWaitCursor wait;
    V3ProgressPass progress(engineText(Ie5kmf3xRes_ids::CopyingText), 3 * characters.size());
    EmptyClipboard();
    std::string plain = toLetters(characters);
    std::ranges::replace(plain, '\r', '\n');
    // 0 means that nothing was copied from this document yet. The number then stays, while the
    // time changes with each copy.
    if (document.copiedText.document == 0) document.copiedText.document = std::random_device()();
    document.copiedText.time = GetTickCount();
    const CV3Mapper mapper(document.GetMeasure(), CV3Unit::Of(CV3Unit::points));
    const std::vector<uint8_t> block = writeTextBlock(characters, mapper, document.copiedText);
    // The zero at the end is part of the data, as CF_TEXT demands.
    const bool isThere = putBlock(CF_TEXT, asBytes({plain.c_str(), plain.size() + 1}));
    progress.SetDone(1.0 / 3);
    const bool isWhole = putBlock(RegisterClipboardFormat(V3Formats::text), block);
    progress.SetDone(2.0 / 3);
    putBlock(RegisterClipboardFormat(richText), asBytes(toRichText(characters)));
    // RTF alone doesn't count as success, since getTextToPaste() doesn't read it.
    return isThere || isWhole;
}

bool hasTextToPaste() {
    return IsClipboardFormatAvailable(CF_TEXT) || IsClipboardFormatAvailable(RegisterClipboardFormat(V3Formats::text));
}

std::vector<CV3LooseText> getTextToPaste(HWND owner, const CV3DocData& document, const CV3TextStyle& like) {
    const OpenedClipboard clipboard(owner);
    if (!clipboard) return {};
    // A block of any kind but `outdated` decides the result, even if it holds no texts; plain
    // letters aren't tried then.
    if (const auto bytes = getBlock(RegisterClipboardFormat(V3Formats::text)); bytes && !bytes->empty())
        if (CV3TextBlock block = readTextBlock(*bytes); block.kind != CV3TextBlock::outdated) {
            // The block comes from another document or an earlier copy, so its handles may stand
            // for other styles here. With 0, the styles are looked up by their values.
            if (block.source != document.copiedText)
                for (CV3LooseText& text : block.texts)
                    text.handle = 0;
            return std::move(block.texts);
        }
    const auto plain = getBlock(CF_TEXT);
    const std::string letters = plain ? asParagraphs(asText(*plain)) : "";
    return letters.empty() ? std::vector<CV3LooseText>() : encodeLetters(letters, like);
}
