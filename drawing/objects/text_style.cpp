/*
 * Offers changes to a whole text without touching the stored style. A copy reads the text once;
 * each change edits that and makes a new style from it, to which the methods of IVnxStyle are
 * forwarded. New fonts and paragraph styles enter the list at once and are held by the copy. The
 * caller adds the result to the list and has to keep the copy until then.
 */
#include "drawing/objects/text_style.h"

#include "common/drawing/fonts.h"
#include "drawing/objects/styled_text.h"
#include "drawing/objects/styles.h"
#include "drawing/services/stock_objects.h"
#include "platform/base/exported.h"
#include "platform/objects/component.h"

namespace {
class CTextCopy final : public Component<IVnxStyle, IVnxTextStyle> {
public:
    // `now` is made from `text`, so the order of the members matters: the text must be declared
    // before it.
    CTextCopy(IVnxStyleList* list, int32_t id)
        : styles(list)
        , text(readText(list, id))
        , now(makeText(text)) {}

    // ---- the current style ----
    HRESULT GetClassID(CLSID* id) override { return now->GetClassID(id); }
    HRESULT GetValue(const void** value) override { return now->GetValue(value); }
    HRESULT GetFlag(uint32_t* flag) override { return now->GetFlag(flag); }
    uint32_t GetReferences(const StyleReference** first) override { return now->GetReferences(first); }
    // Not allowed, as the style has a text already.
    HRESULT WriteData(const tagVNXTRANSPORTHEADER*) override { return E_UNEXPECTED; }
    // Size and data come from the same style only if no change is made between the two calls.
    HRESULT GetDataSize(uint32_t* size) override { return now->GetDataSize(size); }
    HRESULT ReadData(uint32_t size, void* record) override { return now->ReadData(size, record); }
    HRESULT GetStyle(IVnxStyle** style) override {
        if (!style) return E_INVALIDARG;
        *style = Holder<IVnxStyle>(now).release();
        return S_OK;
    }

    // ---- letters ----
    HRESULT SetCharAttributeA(int font) override {
        std::string face;
        const auto fonts = stockObject<IVnxFontManager>(CLSID_VnxFontManager);
        // The copied `face` goes into the fonts, so the number of the font manager isn't stored.
        if (!fonts || fonts->GetFontName(font, &face) != S_OK) return E_INVALIDARG;
        return changeLetters([&](TextLook& look) { look.face = face; });
    }
    HRESULT SetCharAttributeB(float points) override {
        // Written as a negation so that a NaN is refused, too; it fails both comparisons.
        // SetFrameValue() and SetLineSpacing() do the same.
        if (!(points > 0 && points <= largestFont)) return E_INVALIDARG;
        return changeLetters([&](TextLook& look) { look.size = points; });
    }
    HRESULT SetFrameValue(float scale) override {
        if (!(scale > 0 && scale <= largestFont)) return E_INVALIDARG;
        // Each run keeps its proportion: sizes 20 and 12 become 40 and 24 with a scale of 2. Runs
        // that would exceed the limit stop there.
        return changeLetters([&](TextLook& look) { look.size = std::min(look.size * scale, largestFont); });
    }
    HRESULT SetFontFlagA(bool on) override { return setFlag(tagVNXFONTSTYLEDATA::bold, on); }
    HRESULT SetFontFlagB(bool on) override { return setFlag(tagVNXFONTSTYLEDATA::italic, on); }
    HRESULT SetFontFlagC(bool on) override { return setFlag(tagVNXFONTSTYLEDATA::underline, on); }
    HRESULT SetFontFlagD(bool on) override { return setFlag(tagVNXFONTSTYLEDATA::strikeOut, on); }
    HRESULT SetFill(int32_t fill) override {
        if (!isStyle(fill)) return E_INVALIDARG;
        return changeLetters([&](TextLook& look) { look.fill = fill; });
    }
    HRESULT SetPen(int32_t pen) override {
        if (!isStyle(pen)) return E_INVALIDARG;
        return changeLetters([&](TextLook& look) { look.pen = pen; });
    }
    HRESULT ClearCharacters() override {
        // Goes through change() alone, since no new fonts are needed.
        return change([&] { text = replaceText(text, {}); });
    }

    // ---- paragraphs ----
    HRESULT SetAlignment(uint32_t alignment) override {
        // `spread` has to remain the highest alignment for this check.
        if (alignment > tagVNXPARAGRAPHSTYLEDATA::spread) return E_INVALIDARG;
        return changeParagraphs([&](ParagraphLook& look) { look.alignment = alignment; });
    }
    HRESULT SetLineSpacing(float lines) override {
        if (!(lines > 0 && lines <= 10)) return E_INVALIDARG;
        return changeParagraphs([&](ParagraphLook& look) { look.lineSpacing = lines; });
    }

private:
    // noStyle stands for no fill or no pen and isn't in the list, so it is accepted without a
    // search.
    bool isStyle(int32_t id) const { return id == IVnxStyleList::noStyle || styleOf(styles.get(), id); }

    template <typename Change>
    HRESULT change(Change how) {
        // Exceptions end here and become E_OUTOFMEMORY. The text is edited first, then the style
        // is made anew, so `now` shows all changes so far.
        return exported(
            [&] {
                how();
                now = makeText(text);
                return now ? S_OK : E_FAIL;
            },
            E_OUTOFMEMORY);
    }
    template <typename Change>
    HRESULT changeLetters(Change how) {
        return change([&] {
            // Until a text is stored, just these entries hold the new fonts; they are moved, so
            // that each is held once.
            for (AddedStyle& font : changeFonts(styles.get(), text, how))
                uses.push_back(std::move(font));
        });
    }
    HRESULT setFlag(uint32_t flag, bool on) {
        // One flag changes and the others stay: 1 with italic, which is 2, gives 3.
        return changeLetters([&](TextLook& look) { look.flags = on ? look.flags | flag : look.flags & ~flag; });
    }
    template <typename Change>
    HRESULT changeParagraphs(Change how) {
        return change([&] {
            for (TextParagraph& paragraph : text) {
                // Both looks are read before paragraph.style is replaced, as they are derived from
                // it.
                ParagraphLook look = lookOf(styles.get(), paragraph);
                how(look);
                // The font that runs without their own use must survive the change, so the new
                // paragraph style refers to an equal one. `font` holds it until then.
                const AddedStyle font(styles.get(), makeFont(lookOf(styles.get(), {}, paragraph)));
                uses.emplace_back(styles.get(), makeParagraph(look, font.id()));
                paragraph.style = uses.back().id();
            }
        });
    }

    const Holder<IVnxStyleList> styles;
    std::vector<AddedStyle> uses; // keeps the new styles until the text is added to the table
    StyledText text;
    Holder<IVnxStyle> now;
};
} // namespace

Holder<IVnxStyle> makeTextCopy(IVnxStyleList* styles, int32_t text) {
    // take() adopts the reference that the new object starts with.
    return Holder<IVnxStyle>::take(new CTextCopy(styles, text));
}
