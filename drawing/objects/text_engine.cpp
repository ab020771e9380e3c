/*
 * Lays out, draws and edits the text of a frame. Load() turns a text style into a TextEditor;
 * set() makes the layout when it is first needed and keeps it until change() discards it. Methods
 * that edit go through change() and those that move the caret through move(). Draw() remembers the
 * layout it has shown, so GetChange() can compare it with the current one. As the caret is drawn
 * by inverting pixels, isDrawn must be true just while the target shows the current state. The
 * functions at the end use the same classes for a single drawing and for plain text.
 */
#include "drawing/objects/text_engine.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <span>

#include "common/drawing/document.h"
#include "common/drawing/draw_device.h"
#include "common/drawing/fonts.h"
#include "common/drawing/mapper.h"
#include "drawing/geometry/bounds.h"
#include "drawing/objects/fill_pack.h"
#include "drawing/objects/object_cells.h"
#include "drawing/objects/outline_pack.h"
#include "drawing/objects/pen_pack.h"
#include "drawing/objects/text_carets.h"
#include "drawing/objects/text_editor.h"
#include "drawing/painting/draw_context.h"
#include "drawing/services/stock_objects.h"
#include "platform/base/exported.h"
#include "platform/base/text.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/gdi.h"
#include "platform/objects/component.h"
#include "platform/windows/controls/text_clipboard.h"

namespace {
RECT boxOf(std::span<const POINT> points) {
    POINT corners[2];
    GetPointsBounds(points.data(), int(points.size()), corners);
    // The right and bottom sides of a RECT are exclusive, hence the 1. A single point at (5, 7)
    // gives {5, 7, 6, 8}, so even a caret without width has an area.
    return {corners[0].x, corners[0].y, corners[1].x + 1, corners[1].y + 1};
}
RECT boxOf(const tagMEGAPLINE& line) { return boxOf(std::span(line.points, size_t(line.count))); }

// Compares the points themselves, as two layouts can have separate outlines for the same letter. A
// letter that has only moved counts as different.
bool isSame(const ShapePiece& a, const ShapePiece& b) {
    const auto isSameLine = [](const tagMEGAPLINE& one, const tagMEGAPLINE& other) {
        return one.count == other.count && std::equal(one.points, one.points + one.count, other.points);
    };
    return a.fill == b.fill && a.pen == b.pen &&
           std::equal(a.outline->begin(), a.outline->end(), b.outline->begin(), b.outline->end(), isSameLine);
}

// Returns the bounds of all changed pieces. Pieces are in the order of the text, so equal ones are skipped at both
// ends. No value if a changed piece has a pen, as strokes extend beyond the outlines.
std::optional<RECT> differenceOf(const TextLayout& old, const TextLayout& now) {
    std::span before(old.pieces), after(now.pieces);
    // If the middle letter of three is replaced by one of the same width, both neighbours are
    // skipped and just the old and the new middle letter remain.
    while (!before.empty() && !after.empty() && isSame(before.front(), after.front()))
        before = before.subspan(1), after = after.subspan(1);
    while (!before.empty() && !after.empty() && isSame(before.back(), after.back()))
        before = before.first(before.size() - 1), after = after.first(after.size() - 1);
    RECT all;
    // Both layouts count: the old pieces must disappear and the new ones appear.
    for (const auto& changed : {before, after})
        for (const ShapePiece& piece : changed) {
            if (piece.pen != IVnxStyleList::noStyle) return {};
            for (const tagMEGAPLINE& line : *piece.outline)
                all = boxAround(all, boxOf(line));
        }
    return all;
}

// One object serves both interfaces, so the edit interface shares the text and the caret with the
// engine. SetDocument() must come before Load(), which needs the style table, and Draw() also
// needs a bound context.
class CTextEngine final : public Component<IVnxTextEngine, IVnxTextEdit> {
public:
    // Gives back the reference taken by Load(). The style table is still there, as members are
    // destroyed after this body.
    ~CTextEngine() override { release(loaded); }

    // ---- the engine -------------------------------------------------------------------------------------------------

    HRESULT SetDocument(IUnknown* document) override {
        const auto owner = Holder<IVnxDocument>::query(document);
        // The result isn't checked: success depends on the style table alone.
        if (owner) owner->GetUIManager(commands.out());
        return owner ? owner->GetStyleTable(styles.out()) : E_INVALIDARG;
    }
    HRESULT Load(const tagTEXTPLACEMENT* placement, int32_t text) override {
        if (!placement || !styles) return E_INVALIDARG;
        return exported(
            [&] {
                // The path is copied and `place` is pointed to the copy, so the caller may free
                // its own after this call.
                path.reset(placement->path ? mpplMegaPackDuplicate(placement->path) : nullptr);
                place = *placement;
                place.path = path.get();
                editor.emplace(styles.get(), readText(styles.get(), text));
                // The new reference is taken before the old one is released, so loading the same
                // text again can't drop its last reference in between. If taking it fails, noStyle
                // is stored and nothing will be released later.
                release(std::exchange(loaded, SUCCEEDED(styles->AddStyleRef(text)) ? text : IVnxStyleList::noStyle));
                layout.forget();
                // The old layout belongs to another text. Without it GetChange() returns S_FALSE
                // until the next Draw().
                drawn.reset();
                isDrawn = false;
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT BindDrawContext(IUnknown* target) override {
        // An object of the wrong kind leaves no context at all, so Draw() then fails instead of
        // using the previous target.
        context = Holder<IVnxDrawContext>::query(target);
        // The new target doesn't show the caret yet, and inverting there would add one instead of
        // removing it.
        isDrawn = false;
        return context ? S_OK : E_INVALIDARG;
    }
    HRESULT Unbind() override {
        context.reset();
        isDrawn = false;
        return S_OK;
    }
    HRESULT SetOptionA(bool protects) override {
        // Only change() asks for this, so moving the caret and copying still work in a protected
        // text.
        isProtected = protects;
        return S_OK;
    }
    HRESULT SetOptionB(bool overwrites) override {
        isOverwriting = overwrites;
        return S_OK;
    }
    HRESULT GetStatus(uint32_t* status) override {
        if (!status || !editor) return E_INVALIDARG;
        return exported(
            [&] {
                // Makes the layout if there is none. The two bits are independent and can both be
                // set.
                const auto now = set();
                *status = (now->fitsPath ? 0 : uint32_t(tooLong)) | (now->fits ? 0 : uint32_t(tooHigh));
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT GetEdit(IVnxTextEdit** edit) override {
        if (!edit) return E_INVALIDARG;
        *edit = Holder<IVnxTextEdit>(this).release();
        return S_OK;
    }
    HRESULT StoreAsStyle(int32_t* id) override {
        if (!id || !editor) return E_INVALIDARG;
        // Stores the text as edited so far, which can differ from the style that was loaded.
        return exported([&] { return styles->AddStyle(makeText(editor->text()).get(), id); }, E_OUTOFMEMORY);
    }
    HRESULT GetArea(POINT* corners) override {
        if (!corners || !editor) return E_INVALIDARG;
        // The caller's array must have room for all points of the area.
        return exported([&] { return std::ranges::copy(set()->area, corners), S_OK; }, E_OUTOFMEMORY);
    }
    HRESULT GetCaretBox(RECT* box) override {
        if (!box || !editor) return E_INVALIDARG;
        return exported([&] { return *box = caretBox(), S_OK; }, E_OUTOFMEMORY);
    }
    HRESULT PublishLook() override {
        if (!editor) return E_UNEXPECTED;
        return exported(
            [&] {
                publishLook(ObjectCells(commands), editor->lookForTyping(), editor->paragraphLook());
                return S_OK;
            },
            E_OUTOFMEMORY);
    }

    HRESULT Draw(const RECT* part) override {
        if (!context || !editor) return E_UNEXPECTED;
        return exported(
            [&] {
                // Kept for GetChange() and used by drawLetters(), so it has to be set before the
                // letters are drawn.
                drawn = set();
                drawLetters(part);
                // The selection inverts what is already there, so it has to follow the letters.
                if (isActive) drawSelection();
                // Set last, so a failure on the way leaves the state as not drawn.
                isDrawn = true;
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT GetChange(RECT* area) override {
        if (!area || !editor) return E_INVALIDARG;
        return exported(
            [&] {
                // S_FALSE tells the caller that no limited area can be given: nothing was drawn
                // yet, a changed piece has a pen, or a drawn piece has a fill that isn't solid.
                const auto different = drawn ? differenceOf(*drawn, *set()) : std::nullopt;
                if (!different || !std::ranges::all_of(drawn->pieces, [&](const ShapePiece& piece) {
                        // Other fills depend on the bounds of the whole outline.
                        const FillPack pack(styles.get(), piece.fill);
                        return pack.get()->fill && pack.get()->fill->kind == tagVNXFILLSTYLEDATA::solid;
                    }))
                    return S_FALSE;
                *area = boxAround(*different, boxAround(marked, markedArea()));
                return S_OK;
            },
            E_OUTOFMEMORY);
    }

    // ---- moving the caret -------------------------------------------------------------------------------------------

    HRESULT ActivateCaret(bool active) override {
        // Must not go on without a change, as a second inversion would undo the first.
        if (isActive == active) return S_FALSE;
        isActive = active;
        // The same call shows the caret when it becomes active and removes it when it becomes
        // inactive.
        if (isDrawn) exported([&] { drawSelection(); });
        return S_OK;
    }
    HRESULT GetCaretPos(uint32_t* position) override {
        if (!position || !editor) return E_INVALIDARG;
        *position = uint32_t(editor->caret);
        return S_OK;
    }
    HRESULT SetCaretPos(uint32_t position, bool extend) override {
        // Positions after the end are limited to the end by move().
        return move(extend, [&] { return size_t(position); });
    }
    HRESULT CaretToPoint(const POINT* point, bool extend) override {
        if (!point || !editor) return E_INVALIDARG;
        const auto hit = carets([&](const TextCarets& all) { return all.placeAt(*point); });
        // A point outside of the text leaves the caret and the selection as they are.
        if (!hit) return S_FALSE;
        move(extend, [&] { return *hit; });
        // The result of move() is ignored, so a hit gives S_OK even if the caret was there
        // already.
        return S_OK;
    }
    HRESULT PrevChar(bool extend) override {
        // Without extending, an existing selection is first reduced to its start, and the caret
        // doesn't go a letter further.
        return move(extend, [&] { return endsSelection(extend) ? editor->start() : previousLetter(editor->caret); });
    }
    HRESULT NextChar(bool extend) override {
        return move(extend, [&] { return endsSelection(extend) ? editor->end() : nextLetter(editor->caret); });
    }
    HRESULT PrevWord(bool extend) override {
        return move(extend, [&] { return editor->previousWord(editor->caret); });
    }
    HRESULT NextWord(bool extend) override {
        return move(extend, [&] { return editor->nextWord(editor->caret); });
    }
    HRESULT PrevLine(bool extend) override { return moveLines(extend, -1); }
    HRESULT NextLine(bool extend) override { return moveLines(extend, 1); }
    HRESULT LineStart(bool extend) override {
        return move(extend, [&] {
            // Goes by the lines of the layout, so in a wrapped paragraph this is the start of the
            // visible line.
            return carets([&](const TextCarets& all) { return all.startOf(all.spotOf(editor->caret).line); });
        });
    }
    HRESULT LineEnd(bool extend) override {
        return move(extend, [&] {
            return carets([&](const TextCarets& all) { return all.endOf(all.spotOf(editor->caret).line); });
        });
    }
    HRESULT TextStart(bool extend) override {
        return move(extend, [] { return size_t(0); });
    }
    HRESULT TextEnd(bool extend) override {
        return move(extend, [&] { return editor->characters().size(); });
    }
    HRESULT PrevParagraph(bool extend) override {
        return move(extend, [&] {
            const size_t start = editor->paragraphStart(editor->caret);
            // At the start of a paragraph the search goes on from the line feed before it. In
            // "ab\ncd" the caret goes from 4 to 3 and then to 0.
            return start == editor->caret && start > 0 ? editor->paragraphStart(start - 1) : start;
        });
    }
    HRESULT NextParagraph(bool extend) override {
        return move(extend, [&] { return editor->nextParagraph(editor->caret); });
    }
    HRESULT CollapseSelection() override {
        // The target is the caret itself, so just the other end of the selection moves. Without a
        // selection the result is S_FALSE.
        return move(false, [&] { return editor->caret; });
    }
    HRESULT SelectAll() override {
        // Sets the fixed end of the selection to 0; the next call then extends it to the end.
        TextStart(false);
        return TextEnd(true);
    }
    HRESULT SelectWord() override {
        if (!editor) return E_UNEXPECTED;
        // Both ends are found before the caret moves, as the first call below changes the place
        // they depend on.
        const auto [start, end] = editor->wordAt(editor->caret);
        SetCaretPos(uint32_t(start), false);
        return SetCaretPos(uint32_t(end), true);
    }
    HRESULT SelectParagraph() override {
        if (!editor) return E_UNEXPECTED;
        const size_t start = editor->paragraphStart(editor->caret), next = editor->nextParagraph(editor->caret);
        // The line feed stays outside of the selection. In "ab\ncd" with the caret at 1, the next
        // paragraph starts at 3, so 0 to 2 is selected.
        const bool hasLineFeed = next > start && editor->characters()[next - 1] == '\n';
        SetCaretPos(uint32_t(start), false);
        return SetCaretPos(uint32_t(hasLineFeed ? next - 1 : next), true);
    }

    // ---- changing the text ------------------------------------------------------------------------------------------

    HRESULT Copy(bool onlyTest) override {
        if (!editor || !editor->hasSelection()) return S_FALSE;
        // A test reports whether there is something to copy and leaves the clipboard alone.
        if (!onlyTest) setClipboardText(editor->selected());
        return S_OK;
    }
    HRESULT Cut(bool onlyTest) override {
        const HRESULT result = Copy(onlyTest);
        // With a selection the count doesn't matter, as erase() then removes exactly the
        // selection.
        return result == S_OK && !onlyTest ? DeleteAfter(1) : result;
    }
    HRESULT Paste(bool onlyTest) override {
        if (!editor) return S_FALSE;
        const std::string text = clipboardText();
        // An empty clipboard gives S_FALSE in both cases, so pasting it doesn't erase the
        // selection.
        if (text.empty() || onlyTest) return text.empty() ? S_FALSE : S_OK;
        return change([&] { editor->insert(text); });
    }
    HRESULT DeleteBefore(int count) override { return erase(count, &CTextEngine::previousLetter); }
    HRESULT DeleteAfter(int count) override { return erase(count, &CTextEngine::nextLetter); }
    HRESULT NewParagraph() override { return InsertChar('\n'); }
    HRESULT InsertChar(char32_t character) override {
        // Control characters, including tabs, are refused. The line feed has to pass, as
        // NewParagraph() sends it through here.
        if (character < ' ' && character != '\n') return S_FALSE;
        return change([&] {
            std::string typed;
            appendCodePoint(typed, character);
            const std::string& all = editor->characters();
            const size_t caret = editor->caret;
            // Overwriting selects the next letter, and insert() replaces it, so the new letter
            // also takes its font. A line feed is never overwritten, so typing at the end of a
            // paragraph doesn't join it with the next.
            if (isOverwriting && !editor->hasSelection() && caret < all.size() && all[caret] != '\n')
                editor->anchor = nextLetter(caret);
            editor->insert(typed);
        });
    }

    HRESULT SetAlignment(uint32_t alignment) override {
        // Relies on `spread` being the highest of the accepted values.
        if (alignment > tagVNXPARAGRAPHSTYLEDATA::spread) return E_INVALIDARG;
        return change([&] { editor->changeParagraphs([&](ParagraphLook& look) { look.alignment = alignment; }); });
    }
    HRESULT SetCharValueA(int font) override {
        std::string face;
        const auto fonts = stockObject<IVnxFontManager>(CLSID_VnxFontManager);
        // The look refers to a font by name, so the number is resolved here, before anything
        // changes.
        if (!fonts || fonts->GetFontName(font, &face) != S_OK) return E_INVALIDARG;
        return changeFont([&](TextLook& look) { look.face = face; });
    }
    HRESULT SetFontBits(uint32_t bits) override {
        return changeFont([&](TextLook& look) { look.flags |= bits; });
    }
    HRESULT ClearFontBits(uint32_t bits) override {
        return changeFont([&](TextLook& look) { look.flags &= ~bits; });
    }
    HRESULT SetCharValueB(int charSet) override {
        // Only the low byte is kept, so -1 becomes 255.
        return changeFont([&](TextLook& look) { look.charSet = uint32_t(charSet & 0xFF); });
    }
    HRESULT SetCharValueC(float points) override {
        // Written as a negated condition so that NaN is refused as well.
        if (!(points >= smallest && points <= largest)) return E_INVALIDARG;
        return changeFont([&](TextLook& look) { look.size = points; });
    }
    HRESULT SetCharValueD(float lineSpacing) override {
        // NaN fails here too, and 0 is excluded while 10 is allowed.
        if (!(lineSpacing > 0 && lineSpacing <= 10)) return E_INVALIDARG;
        return change([&] { editor->changeParagraphs([&](ParagraphLook& look) { look.lineSpacing = lineSpacing; }); });
    }
    HRESULT FormatA(int32_t fill) override {
        return changeFont([&](TextLook& look) { look.fill = fill; });
    }
    HRESULT FormatB(int32_t pen) override {
        return changeFont([&](TextLook& look) { look.pen = pen; });
    }

private:
    static constexpr float smallest = 1, largest = 1000; // in points

    void release(int32_t style) const {
        // Lets callers pass noStyle, the state before Load() or after a failed reference.
        if (style != IVnxStyleList::noStyle) styles->ReleaseStyleRef(style);
    }

    template <typename Change>
    HRESULT change(Change how) {
        if (!editor) return E_UNEXPECTED;
        if (isProtected) return S_FALSE;
        return exported(
            [&] {
                // Has to be measured before the text changes. If several changes follow each other
                // without drawing, the area of the first is kept, as that one is still on the
                // target.
                if (isDrawn) marked = markedArea();
                // From here on move() and ActivateCaret() no longer invert pixels, until Draw()
                // has shown the new text.
                isDrawn = false;
                how();
                // The next call of set() makes a new layout from the changed text.
                layout.forget();
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    template <typename Change>
    HRESULT changeFont(Change how) {
        // Runs within change(), so protection and the new layout are handled there.
        return change([&] { editor->changeFont(how); });
    }
    HRESULT erase(int count, size_t (CTextEngine::*next)(size_t) const) {
        if (!editor) return E_UNEXPECTED;
        // With a selection, its other end is the second border and the loop below doesn't run.
        // Otherwise each pass goes one letter further.
        size_t place = editor->hasSelection() ? editor->anchor : editor->caret;
        for (int i = 0; i < count && !editor->hasSelection(); ++i)
            place = (this->*next)(place);
        const auto [from, to] = std::minmax(place, editor->caret);
        // Happens at the start or end of the text or with a count of 0. The layout then remains
        // valid.
        if (from == to) return S_FALSE;
        return change([&, first = from, last = to] { editor->erase(first, last); });
    }

    bool endsSelection(bool extend) const { return !extend && editor->hasSelection(); }
    template <typename Target>
    HRESULT move(bool extend, Target target) {
        if (!editor) return E_UNEXPECTED;
        return exported(
            [&] {
                // The target is found in here because it may need a layout, and a failure of that
                // must become an error code.
                const size_t place = std::min(target(), editor->characters().size());
                // With the caret at 5 and the anchor at 2, moving to 5 without extending isn't
                // staying, as the selection has to disappear.
                const bool stays = place == editor->caret && (extend || place == editor->anchor);
                const bool isShown = isDrawn && isActive && !stays;
                // Must happen before moveTo(), while the editor still knows what was inverted.
                if (isShown) drawSelection(); // inverts the pixels again, which removes it
                if (!stays)
                    editor->moveTo(place, extend ? TextEditor::Selection::extends : TextEditor::Selection::ends);
                if (isShown) drawSelection();
                return stays ? S_FALSE : S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT moveLines(bool extend, int by) {
        if (!editor) return E_UNEXPECTED;
        return carets([&](const TextCarets& all) -> HRESULT {
            // The distance is taken from the present place at each step and isn't remembered over
            // several lines.
            const TextCarets::Spot spot = all.spotOf(editor->caret);
            const auto line = ptrdiff_t(spot.line) + by;
            // Above the first and below the last line the caret stays where it is.
            if (line < 0 || line >= ptrdiff_t(set()->lines.size())) return S_FALSE;
            return move(extend, [&] { return all.placeIn(size_t(line), spot.x); });
        });
    }

    std::shared_ptr<const TextLayout> set() const {
        return layout.get([&] {
            PackedOutline outline(path.get());
            TextPlace where = {place.flags, double(place.width), double(place.height), outline.get(), {}};
            textPrepareFrameMatrix(&place, &where.toDocument);
            // Kept as a member because TextCarets needs exactly the text that the layout was made
            // from.
            text = editor->text();
            // The layout drawn last is passed along; it is null before the first drawing.
            return std::make_shared<const TextLayout>(setText(styles.get(), text, where, drawn.get()));
        });
    }
    template <typename Ask>
    std::invoke_result_t<Ask, const TextCarets&> carets(Ask ask) const {
        // Holds the layout during the call, as TextCarets only refers to it. For the same reason
        // `ask` must not keep the object it gets. Each call goes through all runs of the text
        // again, so related questions are best asked together.
        const auto now = set();
        return ask(TextCarets(*now, text, place));
    }

    void drawLetters(const RECT* part) const {
        const auto draw = [&](const ShapePiece& piece, tagMEGAPPLINE outline) {
            const FillPack fill(styles.get(), piece.fill);
            const PenPack pen(styles.get(), piece.pen);
            if (outline.count > 0 && (fill.get()->fill || pen.get()))
                context->DrawOutline(&outline, fill.get(), pen.get(), nullptr);
        };
        // The outline passed on points into this list, so it is valid only until the next piece
        // clears it.
        std::vector<tagMEGAPLINE> near;
        for (const ShapePiece& piece : drawn->pieces) {
            near.clear();
            for (const tagMEGAPLINE& line : *piece.outline)
                if (!part || !intersection(boxOf(line), *part).empty()) near.push_back(line);
            // Outlines whose box doesn't touch the part are left out; their insides can't cover
            // any of its pixels.
            draw(piece, {near.data(), int32_t(near.size())});
        }
    }

    // Moves by whole clusters: letters with their accents, or joined letters.
    size_t previousLetter(size_t place) const {
        // If a letter has the bytes 4 to 7 and the step back lands on 5, the result is 4.
        // nextLetter() would go on to 7.
        return carets([&](const TextCarets& all) { return all.borders(editor->previousCharacter(place)).first; });
    }
    size_t nextLetter(size_t place) const {
        return carets([&](const TextCarets& all) { return all.borders(editor->nextCharacter(place)).second; });
    }

    RECT caretBox() const {
        return carets([&](const TextCarets& all) {
            const TextCarets::Spot spot = all.spotOf(editor->caret);
            // The box has no width; boxOf() makes it one unit wide.
            return boxOf(all.box(spot.line, spot.x, spot.x));
        });
    }
    // Bounds of the caret or the selection.
    RECT markedArea() const {
        return carets([&](const TextCarets& all) {
            // Starts with the caret, so there is an area even without a selection.
            RECT area = caretBox();
            for (const std::array<POINT, 4>& box : all.boxes(editor->start(), editor->end()))
                area = boxAround(area, boxOf(box));
            return area;
        });
    }

    // Draws by inverting, so calling it again removes the selection.
    void drawSelection() const {
        Holder<IVnxMapper> mapper;
        HDC dc = nullptr;
        DrawDevice device;
        context->GetMapper(mapper.out());
        context->GetDC(&dc);
        context->GetDeviceType(&device);
        // Size of a visible pixel; the device may have a higher resolution.
        const int pixel = std::max(device.finer & 0xFFFF, 1);
        const int mode = SetROP2(dc, R2_NOT);
        // Without a pen no border is drawn, which would invert pixels beyond the box. With R2_NOT
        // the colour of the brush has no effect, but there must be one to fill the box.
        const HPEN pen = SelectObject(dc, GetStockPen(StockPen::Null));
        const HBRUSH brush = SelectObject(dc, GetStockBrush(StockBrush::Black));
        auto invert = [&](const std::array<POINT, 4>& box, int wider) {
            POINT pixels[4];
            mapper->TransformPoints(box.data(), pixels, 4);
            for (POINT& corner : pixels)
                corner = {corner.x - corner.x % pixel, corner.y - corner.y % pixel};
            // These are the right corners in the order of TextCarets::box(). The caret would have
            // no width without this.
            pixels[1].x += wider;
            pixels[2].x += wider;
            Polygon(dc, pixels);
        };
        carets([&](const TextCarets& all) {
            const TextCarets::Spot spot = all.spotOf(editor->caret);
            // A selection is shown without a caret.
            if (!editor->hasSelection()) invert(all.box(spot.line, spot.x, spot.x), pixel);
            for (const std::array<POINT, 4>& box : all.boxes(editor->start(), editor->end()))
                invert(box, 0);
        });
        // The device context belongs to the target, so its previous objects and mode are put back.
        SelectObject(dc, brush);
        SelectObject(dc, pen);
        SetROP2(dc, mode);
    }

    Holder<IVnxStyleList> styles;
    Holder<IVnxUIManager> commands;
    Holder<IVnxDrawContext> context;
    // Its path points to the copy in `path`, so the two must be replaced together.
    tagTEXTPLACEMENT place;
    Pack path;
    std::optional<TextEditor> editor;        // empty before Load()
    int32_t loaded = IVnxStyleList::noStyle; // the text style passed to Load(); keeps the styles of its letters alive
    bool isActive = false, isProtected = false, isOverwriting = false;
    bool isDrawn = false;                    // the text was drawn in its current state, including an active caret
    std::shared_ptr<const TextLayout> drawn; // the layout in the latest call of Draw()
    RECT marked;                             // area of the caret or the selection at that time
    mutable StyledText text;                 // the text that `layout` belongs to
    // Mutable, like the text, because methods that don't change the state may be the first to need
    // a layout.
    mutable Made<TextLayout> layout;
};
} // namespace

HRESULT KmfCreateTextEngine(IVnxTextEngine** engine) {
    // A failed construction gives a null pointer, which the next line turns into an error code.
    if (!engine) return E_INVALIDARG;
    *engine = exported([]() -> IVnxTextEngine* { return new CTextEngine; });
    return *engine ? S_OK : E_OUTOFMEMORY;
}

HRESULT KmfDrawTextFrame(IVnxDrawContext* context, IUnknown* document, const tagTEXTPLACEMENT* frame, int32_t font,
                         uint32_t flags, const char* text) {
    if (!context || !frame || !text) return E_INVALIDARG;
    return exported(
        [&] {
            Holder<IVnxStyleList> styles;
            const auto owner = Holder<IVnxDocument>::query(document);
            if (!owner || FAILED(owner->GetStyleTable(styles.out()))) return E_INVALIDARG;
            ParagraphLook look;
            if (flags & drawTextCentred) look.alignment = tagVNXPARAGRAPHSTYLEDATA::centred;
            // Must be added before the text, which refers to its id. Both styles stay until this
            // function ends, and the engine, declared after them, is destroyed first.
            const AddedStyle paragraph(styles.get(), makeParagraph(look, font));
            // A paragraph with one empty run serves as the pattern into which the text is put.
            const AddedStyle whole(styles.get(), makeText(replaceText({{paragraph.id(), {{}}}}, text)));
            if (FAILED(whole.error())) return whole.error();
            Holder<IVnxTextEngine> engine;
            HRESULT result = KmfCreateTextEngine(engine.out());
            // The order matters: loading needs the styles of the document and drawing needs the
            // context. The first failure is returned and the later steps are skipped.
            if (SUCCEEDED(result)) result = engine->SetDocument(document);
            if (SUCCEEDED(result)) result = engine->Load(frame, whole.id());
            if (SUCCEEDED(result)) result = engine->BindDrawContext(context);
            return SUCCEEDED(result) ? engine->Draw() : result;
        },
        E_OUTOFMEMORY);
}

char* textExtractPlainTextFromHSTYLE(IUnknown* document, int32_t id) {
    return exported([&]() -> char* {
        Holder<IVnxStyleList> styles;
        const auto owner = Holder<IVnxDocument>::query(document);
        if (!owner || FAILED(owner->GetStyleTable(styles.out()))) return nullptr;
        // An id of another kind of style gives null instead of being read as a text.
        if (!styleOfClass(styles.get(), id, CLSID_VnxTextStyle)) return nullptr;
        // The editor is used only to join the runs, with a line feed between paragraphs.
        const TextEditor text(styles.get(), readText(styles.get(), id));
        // The caller owns the copy and has to release it with free().
        return strdup(text.characters().c_str());
    });
}
