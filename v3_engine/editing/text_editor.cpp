/*
 * Supplies what V3Writing needs to write in a frame text: where places, lines and the caret are,
 * and how letters and styles are changed. A place is an index between characters, from 0 to
 * GetEnd(). The layout counts its positions from the upper left corner of the frame, so they are
 * shifted on the way in and out. Start() registers the editor as the writer of the text, and the
 * destructor takes that back. Changes report areas that include lines below the frame, before and
 * after.
 */
#include "v3_engine/editing/text_editor.h"

#include <algorithm>

#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"
#include "v3_engine/document/change.h"
#include "v3_engine/texts/restyling.h"

namespace {
using Layout = CV3TextLayout;

CV3Bounds boundsOf(const RECT& area) { return {area.left, area.top, area.right, area.bottom, true}; }

RECT movedBy(const RECT& area, POINT way) {
    // Adds as double, since 2,000,000,000 + 1,000,000,000 would overflow a LONG before cut() could
    // limit it.
    const auto sum = [](LONG a, LONG b) { return cut(double(a) + b); };
    return {sum(area.left, way.x), sum(area.top, way.y), sum(area.right, way.x), sum(area.bottom, way.y)};
}
} // namespace

// The cast isn't checked: the object at `place` must be a CV3ParaText.
V3TextEditor::V3TextEditor(CV3DocData& document, V3EditView& view, const CV3Place& place)
    : V3Writing(document, view, place)
    , text(std::static_pointer_cast<CV3ParaText>(place.object->object)) {}

// Resets `writer`, so that an empty text shows its frame again.
V3TextEditor::~V3TextEditor() {
    // If another editor has become the writer in the meantime, its registration must stay.
    if (text->writer != this) return;
    const CV3Change change(document, place.page, text->GetBounds());
    text->writer = nullptr;
}

void V3TextEditor::Start() {
    const CV3Change change(document, place.page, text->GetBounds());
    text->writer = this;
    document.GetDefaultTextStyle(); // the first call adds the style, which needs the CV3Change
    document.selection.Select(place, CV3Selection::Others::leave);
    document.selection.edited = CV3Selection::Edited::text;
    ShowPlace();
}

// The editor keeps its text alive, but once the object holds another one, changes to it would no
// longer show in the document.
bool V3TextEditor::IsOver() const { return V3Editor::IsOver() || object->object != text; }

CV3TextStyle V3TextEditor::GetStyle() const {
    const std::vector<CV3TextChar>& characters = text->GetContent().characters;
    // A style chosen without a selection goes before that of the letters, until the next
    // replacement.
    if (nextStyle) return *nextStyle;
    if (characters.empty()) return document.GetNewTextStyle();
    // The letter before the caret decides: caret 3 takes index 2. At caret 0, max() keeps the
    // subtraction from wrapping around, and the first letter is taken. With a selection it is the
    // first selected letter.
    const size_t at = selected().isEmpty() ? std::max<size_t>(caret, 1) - 1 : selected().from;
    return characters[at].GetStyle() ? *characters[at].GetStyle() : plainTextStyle();
}

// ---- places ---------------------------------------------------------------------------------------------------------

size_t V3TextEditor::GetPlaceAfter(Layout::Step way, size_t from) const {
    return text->GetLayout().GetPlaceAfter(way, from);
}

size_t V3TextEditor::GetLineNumber(size_t at) const {
    const Layout& layout = text->GetLayout();
    // GetLineOf() refers to an element of GetLines(), so the distance between the pointers is the
    // index of the line.
    return size_t(&layout.GetLineOf(at) - layout.GetLines().data());
}

void V3TextEditor::ShowPlace() {
    // The style at the caret becomes that of new texts, so an empty text that is edited next
    // begins with it.
    document.SetNewTextStyle(GetStyle());
    V3Writing::ShowPlace();
}

RECT V3TextEditor::GetTextBox() const {
    RECT box = text->GetFrame();
    const int64_t bottom = text->GetLayout().GetLines().back().Bottom();
    // Lines that end above the lower edge leave the frame as it is. With a frame 1000 high and
    // lines down to 1400, the box is 1400 high.
    box.bottom = std::max(box.bottom, cut(double(box.top) + double(bottom)));
    return box;
}

RECT V3TextEditor::GetCaretBox() const {
    const Layout& layout = text->GetLayout();
    Layout::Caret at = layout.GetCaret(caret);
    // An empty line has no letter to give a height, so the caret shows the size that the next
    // letter will have.
    if (layout.GetLineOf(caret).count == 0) at.height = CV3CharMeasure(GetStyle(), layout.GetMapper()).height;
    const POINT top = {cut(double(at.x)), cut(double(at.top))};
    const RECT frame = text->GetFrame();
    // The box has no width; DrawMarks() adds it in pixels, so that the caret looks equally wide at
    // every scale.
    return movedBy({top.x, top.y, top.x, cut(double(at.top) + at.height)}, {frame.left, frame.top});
}

void V3TextEditor::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    if (IsOver()) return;
    if (IsCaretShown()) {
        constexpr int caretWidth = 2;
        const RECT box = mapper.DocToDeviceRect(GetCaretBox());
        InvertRect(dc, {box.left, box.top, box.left + caretWidth, box.bottom});
    }
    const RECT box = GetTextBox();
    const Part part = selected();
    if (part.isEmpty()) return;
    for (const RECT& area : text->GetLayout().GetAreas(part.from, part.to)) {
        // Areas are relative to the text box. What sticks out of it is cut off.
        const RECT seen = intersection(movedBy(area, {box.left, box.top}), box);
        if (!seen.empty()) InvertRect(dc, mapper.DocToDeviceRect(seen));
    }
}

bool V3TextEditor::IsOnText(const V3Mouse& mouse) const {
    const RECT box = GetTextBox();
    const POINT at = mouse.point;
    return at.x >= box.left && at.x <= box.right && at.y >= box.top && at.y <= box.bottom;
}

size_t V3TextEditor::GetPlaceAt(POINT point, Aim aim) const {
    const RECT frame = text->GetFrame();
    const Layout& layout = text->GetLayout();
    const POINT at = {cut(double(point.x) - frame.left), cut(double(point.y) - frame.top)};
    const size_t found = layout.GetPlaceAt(at, aim == Aim::end ? Layout::Behind::nextLine : Layout::Behind::lastPlace);
    // The place found can be the right edge of the letter under the point. If letters are 100 wide
    // and the point is at 270, place 3 at 300 becomes 2, the letter from 200 to 300. The first
    // place of a line stays, as the letter before it belongs to the line above.
    const bool isBehind =
        aim == Aim::letter && found > layout.GetLineOf(found).first && layout.GetCaret(found).x > at.x;
    return found - isBehind;
}

// ---- changes --------------------------------------------------------------------------------------------------------

std::vector<CV3TextChar> V3TextEditor::GetCharacters(Part part) const {
    return text->GetContent().GetPart(part.from, part.to).characters;
}

CV3TextContent V3TextEditor::insertable(std::span<const CV3LooseText> texts) const {
    const std::shared_ptr<CV3TextStyles>& styles = document.GetTextStyles();
    CV3TextContent content;
    for (const CV3LooseText& each : texts) {
        const auto style = std::make_shared<CV3TextStyle>(each.style);
        const CV3TextStyleEntry* const known = each.handle ? styles->GetEntry(each.handle) : nullptr;
        // A handle is used again only if its entry still has the same style; the entry may have
        // changed since the copy. Its use is counted last, so a style that doesn't match gains
        // none. Otherwise the style is added by its value.
        const bool isHere = known && known->Equals(style) && styles->AddRefHandle(each.handle);
        const CV3TextStyleUse look = isHere ? CV3TextStyleUse(styles, each.handle) : addTextStyle(styles, *style);
        for (const char code : each.codes)
            content.characters.push_back({uint8_t(code), look});
    }
    return content;
}

CV3Bounds V3TextEditor::Replace(Part part, std::span<const CV3LooseText> with) {
    // Read before the change, which may remove the letters that the style comes from.
    const CV3TextStyle look = GetStyle();
    CV3TextContent added = insertable(with);
    // Must be computed before `added` is moved away.
    const size_t end = part.from + added.characters.size();
    const CV3TextContent& content = text->GetContent();
    CV3Bounds area = boundsOf(GetTextBox());
    // A text without letters or a paragraph style takes the style of its first letter for the
    // paragraph too. `end > 0` makes sure that there is such a letter.
    if (content.characters.empty() && !content.paragraphs[0].style.GetEntry() && end > 0) {
        const CV3TextStyleUse paragraph = added.characters[0].style;
        added.paragraphs = {{paragraph, paragraph, 0}};
        text->SetContent(std::move(added), &place);
        area.AddRect(boundsOf(GetTextBox()));
    } else {
        const bool wasTooLong = text->GetLayout().IsTooLong();
        const RECT changed = text->Replace(part.from, part.to - part.from, std::move(added), &place);
        if (text->GetLayout().IsTooLong() == wasTooLong)
            area = boundsOf(changed);
        else // the mark at the lower edge of the frame changes too
            area.AddRect(boundsOf(GetTextBox()));
    }
    caret = end;
    nextStyle.reset();
    // Once the last letter is gone, none can tell the style, so what is typed next keeps the
    // former look.
    if (content.characters.empty()) nextStyle = look;
    return area;
}

void V3TextEditor::ApplyStyle(const CV3TextStyle& like, uint32_t parts) {
    const Part part = selected();
    // Without a selection no letter changes and there is nothing to undo; the style waits for the
    // next letters.
    if (part.isEmpty()) {
        nextStyle = restyled(GetStyle(), like, parts);
        return ShowPlace();
    }
    {
        CV3UndoStep change(document, place.page, boundsOf(GetTextBox()));
        // Belongs to the undo step, so that going back also restores the selection.
        keepSelection();
        CV3TextContent content = text->GetContent().GetPart(part.from, part.to);
        restyle(content.characters, document.GetTextStyles(), like, parts);
        text->Replace(part.from, part.to - part.from, std::move(content), &place);
        // Another size can move the last line up or down, so the area covers the box before and
        // after.
        change.area.AddRect(boundsOf(GetTextBox()));
    }
    // Letters typed next get an undo step of their own, and undoing them leaves this style in
    // place.
    step = Step::other;
    ShowPlace();
}

void V3TextEditor::OnColor(const CV3Color& color) {
    CV3TextStyle colored;
    colored.color = color;
    // Only the part letterColor is taken over; the other fields of `colored` are defaults and have
    // no effect.
    ApplyStyle(colored, letterColor);
}

// Also changes the styles of the letters, since other programs read the alignment from them.
void V3TextEditor::ApplyToParagraphs(const CV3TextStyle& like, uint32_t parts) {
    const Part part = selected();
    {
        CV3UndoStep change(document, place.page, boundsOf(GetTextBox()));
        keepSelection();
        CV3TextContent content = text->GetContent();
        const size_t first = content.GetParagraphAt(part.from);
        // The end of a selection isn't part of it. In "abcd/ef/gh" the range 6 to 8 ends with the
        // character 7, which closes the second paragraph, so the third one isn't touched.
        const size_t last = content.GetParagraphAt(std::max(part.from, part.to - !part.isEmpty()));
        for (size_t i = first; i <= last; ++i) {
            CV3Paragraph& paragraph = content.paragraphs[i];
            const CV3TextStyleEntry* const entry = paragraph.style.GetEntry();
            const CV3TextStyle old = entry && entry->value ? *entry->value : GetStyle();
            // A new alignment leaves the rest of the paragraph's style alone. For other parts, the
            // paragraph takes over `like` as a whole.
            paragraph.style =
                addTextStyle(document.GetTextStyles(), parts == textAlignment ? restyled(old, like, parts) : like);
            paragraph.second = paragraph.style;
        }
        const size_t start = content.paragraphs[first].start;
        // Whole paragraphs are restyled, also where the selection covers a part of them: for the
        // second one of "abcd/ef/gh" that is 5 to 8, with its end sign.
        const size_t end =
            last + 1 < content.paragraphs.size() ? content.paragraphs[last + 1].start : content.characters.size();
        restyle(std::span(content.characters).subspan(start, end - start), document.GetTextStyles(), like, parts);
        text->SetContent(std::move(content), &place);
        change.area.AddRect(boundsOf(GetTextBox()));
    }
    step = Step::other;
    ShowPlace();
}
