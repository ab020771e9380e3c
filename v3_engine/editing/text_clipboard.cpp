#include "v3_engine/editing/text_clipboard.h"

#include <algorithm>
#include <cstring>
#include <random>

#include "Ie5kmf3xRes_engine_ids.h"
#include "platform/base/memory_block.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/classes/wait_cursor.h"
#include "platform/objects/clipboard.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/base/progress.h"
#include "v3_engine/geometry/mapper.h"
#include "v3_engine/texts/rich_text.h"

namespace {
constexpr char richText[] = "Rich Text Format";

class OpenedClipboard {
public:
    explicit OpenedClipboard(HWND owner)
        : isOpen(OpenClipboard(owner)) {}
    ~OpenedClipboard() {
        if (isOpen) CloseClipboard();
    }
    OpenedClipboard(const OpenedClipboard&) = delete;
    explicit operator bool() const { return isOpen; }

private:
    const bool isOpen;
};

template <typename Bytes>
bool put(UINT format, const Bytes& bytes, size_t endingZeros = 0) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE | GMEM_ZEROINIT, bytes.size() + endingZeros);
    if (const BlockLock to(block); to) std::memcpy(to.get(), bytes.data(), bytes.size());
    if (block && SetClipboardData(format, block)) return true;
    GlobalFree(block);
    return false;
}

std::vector<uint8_t> get(UINT format) {
    if (!IsClipboardFormatAvailable(format)) return {};
    const BlockLock from(static_cast<HGLOBAL>(GetClipboardData(format)));
    return from ? std::vector<uint8_t>(from.get(), from.get() + from.size()) : std::vector<uint8_t>();
}

// Each end of a line ends a paragraph, and other signs without a letter are left out.
std::string asParagraphs(std::string_view text) {
    std::string letters;
    for (size_t i = 0; i < text.size() && text[i] != '\0'; ++i) {
        const bool isSecondEnd = text[i] == '\n' && i > 0 && text[i - 1] == '\r';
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
    if (document.copiedText.document == 0) document.copiedText.document = std::random_device()();
    document.copiedText.time = GetTickCount();
    const CV3Mapper mapper(document.GetMeasure(), CV3Unit::Of(CV3Unit::points));
    const std::vector<uint8_t> block = writeTextBlock(characters, mapper, document.copiedText);
    const bool isThere = put(CF_TEXT, plain, 1);
    progress.SetDone(1.0 / 3);
    const bool isWhole = put(RegisterClipboardFormat(V3Formats::text), block);
    progress.SetDone(2.0 / 3);
    put(RegisterClipboardFormat(richText), toRichText(characters));
    return isThere || isWhole;
}

bool hasTextToPaste() {
    return IsClipboardFormatAvailable(CF_TEXT) || IsClipboardFormatAvailable(RegisterClipboardFormat(V3Formats::text));
}

std::vector<CV3LooseText> getTextToPaste(HWND owner, const CV3DocData& document, const CV3TextStyle& like) {
    const OpenedClipboard clipboard(owner);
    if (!clipboard) return {};
    if (const std::vector<uint8_t> bytes = get(RegisterClipboardFormat(V3Formats::text)); !bytes.empty())
        if (CV3TextBlock block = readTextBlock(bytes); block.kind != CV3TextBlock::outdated) {
            if (block.source != document.copiedText)
                for (CV3LooseText& text : block.texts)
                    text.handle = 0;
            return std::move(block.texts);
        }
    const std::vector<uint8_t> plain = get(CF_TEXT);
    const std::string letters = asParagraphs({reinterpret_cast<const char*>(plain.data()), plain.size()});
    return letters.empty() ? std::vector<CV3LooseText>() : encodeLetters(letters, like);
}
