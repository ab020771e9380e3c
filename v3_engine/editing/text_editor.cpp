#include "v3_engine/editing/text_editor.h"

#include <algorithm>

#include "Ie5kmf3xRes_engine_ids.h"
#include "drawing/painting/dirty_areas.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/windows/format_text.h"
#include "platform/windows/messages.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/document/change.h"
#include "v3_engine/editing/status_texts.h"
#include "v3_engine/editing/text_clipboard.h"
#include "v3_engine/texts/restyling.h"

namespace {
using Layout = CV3TextLayout;

constexpr int placePane = 2;

struct MovingKey {
    WPARAM key;
    Layout::Step step, withControl;
};
constexpr MovingKey movingKeys[] = {
    {VK_LEFT, Layout::Step::left, Layout::Step::wordLeft},
    {VK_RIGHT, Layout::Step::right, Layout::Step::wordRight},
    {VK_UP, Layout::Step::up, Layout::Step::up},
    {VK_DOWN, Layout::Step::down, Layout::Step::down},
    {VK_HOME, Layout::Step::lineStart, Layout::Step::textStart},
    {VK_END, Layout::Step::lineEnd, Layout::Step::textEnd},
};

CV3Bounds boundsOf(const RECT& area) { return {area.left, area.top, area.right, area.bottom, true}; }

RECT movedBy(const RECT& area, POINT way) {
    const auto sum = [](LONG a, LONG b) { return cut(double(a) + b); };
    return {sum(area.left, way.x), sum(area.top, way.y), sum(area.right, way.x), sum(area.bottom, way.y)};
}

// How far a view has to go on one axis. It goes nearly a page, but not far beyond the text, so that what comes next is
// seen too.
int scrollWay(LONG from, LONG to, LONG low, LONG high, LONG first, LONG last, LONG margin) {
    constexpr int beside = 20;
    const LONG page = high - low - (5 * margin < high - low ? margin : 0);
    if (from < low) return std::min(from - low, std::max(-page, first - beside - low));
    if (to > high) return std::max(to - high, std::min(page, last + beside - high));
    return 0;
}
} // namespace

V3TextEditor::V3TextEditor(CV3DocData& document, V3EditView& view, const CV3Place& place)
    : V3Editor(document, view, place.object)
    , place(place)
    , text(std::static_pointer_cast<CV3ParaText>(place.object->object)) {}

// An empty text shows its frame again.
V3TextEditor::~V3TextEditor() {
    if (text->writer != this) return;
    const CV3Change change(document, place.page, text->GetBounds());
    text->writer = nullptr;
}

void V3TextEditor::Start() {
    const CV3Change change(document, place.page, text->GetBounds());
    text->writer = this;
    document.GetDefaultTextStyle(); // made with the first call, which nobody else may read meanwhile
    document.selection.Select(place, CV3Selection::Others::leave);
    document.selection.edited = CV3Selection::Edited::text;
    showPlace();
}

void V3TextEditor::Finish() { document.ShowStatus(placePane, distanceText(std::nullopt, &view.GetMapper())); }

bool V3TextEditor::IsOver() const { return V3Editor::IsOver() || object->object != text; }

const CV3TextStyle& V3TextEditor::GetStyle() const {
    const std::vector<CV3TextChar>& characters = text->GetContent().characters;
    if (nextStyle) return *nextStyle;
    if (characters.empty()) return document.GetDefaultTextStyle();
    const size_t at = selected().isEmpty() ? std::max<size_t>(caret, 1) - 1 : selected().from;
    return characters[at].GetStyle() ? *characters[at].GetStyle() : plainTextStyle();
}

// ---- caret and selection --------------------------------------------------------------------------------------------

void V3TextEditor::select(size_t from, size_t to) {
    anchor = from;
    caret = to;
    nextStyle.reset();
    step = Step::other;
    showPlace();
}

void V3TextEditor::showPlace() {
    const Layout& layout = text->GetLayout();
    const CV3TextLine& line = layout.GetLineOf(caret);
    const auto number = &line - layout.GetLines().data();
    document.ShowStatus(placePane, formatText(engineText(Ie5kmf3xRes_ids::LineAndColumn),
                                              {int(number + 1), int(caret - line.first + 1)}));
    isCaretShown = true;
    scrollToCaret();
    document.ShowMarks();
}

void V3TextEditor::Blink() {
    isCaretShown = !isCaretShown;
    if (selected().isEmpty()) document.ShowMarks();
}

// Others change the text as well, and steps are taken back.
void V3TextEditor::OnChanged(const CV3PageNode*, const CV3Bounds&) {
    const size_t end = text->GetContent().characters.size();
    anchor = std::min(anchor, end);
    caret = std::min(caret, end);
}

RECT V3TextEditor::caretBox() const {
    const Layout& layout = text->GetLayout();
    Layout::Caret at = layout.GetCaret(caret);
    if (layout.GetLineOf(caret).count == 0) at.height = CV3CharMeasure(GetStyle(), layout.GetMapper()).height;
    const POINT top = {cut(double(at.x)), cut(double(at.top))};
    const RECT frame = text->GetFrame();
    return movedBy({top.x, top.y, top.x, cut(double(at.top) + at.height)}, {frame.left, frame.top});
}

void V3TextEditor::scrollToCaret() const {
    const CV3Mapper& mapper = view.GetMapper();
    const RECT box = mapper.DocToDeviceRect(caretBox()), &seen = mapper.GetDeviceRect();
    const RECT frame = mapper.DocToDeviceRect(text->GetFrame());
    const LONG bottom = std::max(frame.bottom, box.bottom);
    const SIZE way = {
        scrollWay(box.left, box.right + 2, seen.left, seen.right, frame.left, frame.right, box.height() / 2),
        scrollWay(box.top, box.bottom, seen.top, seen.bottom, frame.top, bottom, box.height())};
    if (way.cx != 0 || way.cy != 0) view.ScrollPixels(way);
}

void V3TextEditor::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    if (IsOver()) return;
    constexpr int caretWidth = 2;
    const RECT frame = text->GetFrame();
    const Part part = selected();
    if (part.isEmpty()) {
        const RECT box = mapper.DocToDeviceRect(caretBox());
        if (isCaretShown) InvertRect(dc, {box.left, box.top, box.left + caretWidth, box.bottom});
        return;
    }
    for (const RECT& area : text->GetLayout().GetAreas(part.from, part.to)) {
        const RECT seen = commonPart(movedBy(area, {frame.left, frame.top}), frame);
        if (!seen.empty()) InvertRect(dc, mapper.DocToDeviceRect(seen));
    }
}

// ---- the mouse ------------------------------------------------------------------------------------------------------

bool V3TextEditor::isInFrame(const V3Mouse& mouse) const {
    const RECT frame = text->GetFrame();
    const POINT at = mouse.point;
    return at.x >= frame.left && at.x <= frame.right && at.y >= frame.top && at.y <= frame.bottom;
}

POINT V3TextEditor::inFrame(const V3Mouse& mouse) const {
    const RECT frame = text->GetFrame();
    return {cut(double(mouse.point.x) - frame.left), cut(double(mouse.point.y) - frame.top)};
}

StockCursor V3TextEditor::GetCursor(const V3Mouse& mouse) const {
    return isDragging || isInFrame(mouse) ? StockCursor::IBeam : StockCursor::Arrow;
}

bool V3TextEditor::Press(const V3Mouse& mouse) {
    if (!isInFrame(mouse)) return false;
    isDragging = true;
    moveTo(text->GetLayout().GetPlaceAt(inFrame(mouse)), mouse.shift);
    return true;
}

void V3TextEditor::Move(const V3Mouse& mouse) {
    if (isDragging) moveTo(text->GetLayout().GetPlaceAt(inFrame(mouse), Layout::Behind::nextLine), true);
}

// The word under the pointer, with the blanks behind it.
bool V3TextEditor::DoublePress(const V3Mouse& mouse) {
    if (!isInFrame(mouse)) return false;
    const Layout& layout = text->GetLayout();
    const POINT at = inFrame(mouse);
    size_t letter = layout.GetPlaceAt(at);
    if (letter > layout.GetLineOf(letter).first && layout.GetCaret(letter).x > at.x) --letter;
    const size_t end = layout.GetPlaceAfter(Layout::Step::wordRight, letter);
    select(end > letter ? layout.GetPlaceAfter(Layout::Step::wordLeft, letter + 1) : letter, end);
    return true;
}

// ---- keys -----------------------------------------------------------------------------------------------------------

bool V3TextEditor::Key(WPARAM key, bool shift, bool control) {
    const Layout& layout = text->GetLayout();
    const size_t end = text->GetContent().characters.size();
    for (const MovingKey& each : movingKeys) {
        if (each.key != key) continue;
        size_t next = layout.GetPlaceAfter(control ? each.withControl : each.step, caret);
        if (key == VK_DOWN && shift && next == caret) next = end; // below the last line
        moveTo(next, shift);
        return true;
    }
    if (key == VK_BACK || key == VK_DELETE) {
        Part part = selected();
        if (part.isEmpty() && key == VK_BACK) part.from -= part.from > 0;
        if (part.isEmpty() && key == VK_DELETE) part.to += part.to < end;
        if (!part.isEmpty()) replace(part, {}, Step::deletion);
        return true;
    }
    if (key == 'H' && shift && control) {
        typeLetter(CV3TextChar::hardSpace);
        return true;
    }
    return key == VK_SPACE && control;
}

void V3TextEditor::Letter(char32_t letter) {
    constexpr char32_t firstControl = 0x7F, lastControl = 0x9F;
    const bool isText =
        letter == '\r' || letter == '\t' || (letter >= ' ' && (letter < firstControl || letter > lastControl));
    if (isText && GetKeyState(VK_CONTROL) >= 0) typeLetter(letter);
}

// The look may need another character set, since a letter is one byte.
void V3TextEditor::typeLetter(char32_t letter) {
    CV3TextStyle style = GetStyle();
    std::string typed;
    appendCodePoint(typed, letter);
    const std::optional<std::string> codes = style.ToBytes(typed);
    if (!codes) return MessageBeep();
    const CV3LooseText letters[] = {{*codes, style}};
    replace(selected(), letters, Step::typing);
}

// ---- changes --------------------------------------------------------------------------------------------------------

// Comes back with what was there.
void V3TextEditor::keepSelection() {
    const auto back = [&in = document, text = text, from = anchor, to = caret] {
        auto* const editor = dynamic_cast<V3TextEditor*>(in.editor.get());
        if (!editor || editor->text != text) return;
        editor->anchor = from;
        editor->caret = to;
    };
    document.AddUndoRecord({place, back});
}

CV3TextContent V3TextEditor::insertable(std::span<const CV3LooseText> texts) const {
    const std::shared_ptr<CV3TextStyles>& styles = document.GetTextStyles();
    CV3TextContent content;
    for (const CV3LooseText& each : texts) {
        const auto style = std::make_shared<CV3TextStyle>(each.style);
        const CV3TextStyleEntry* const known = each.handle ? styles->GetEntry(each.handle) : nullptr;
        const bool isHere = known && known->Equals(style) && styles->AddRefHandle(each.handle);
        const CV3TextStyleUse look = isHere ? CV3TextStyleUse(styles, each.handle) : addTextStyle(styles, *style);
        for (const char code : each.codes)
            content.characters.push_back({uint8_t(code), look});
    }
    return content;
}

// An undo takes back what was typed in one go: a pause, a moved caret and another kind of change begin a new step.
void V3TextEditor::replace(Part part, std::span<const CV3LooseText> with, Step next) {
    constexpr uint32_t pause = 2000; // milliseconds
    const uint32_t now = GetTickCount();
    const CV3TextStyle look = GetStyle();
    const bool goesOn =
        next != Step::other && next == step && stepNumber == document.GetUndoNumber() && now - stepTime < pause;
    {
        CV3UndoStep change(document, place.page, CV3Bounds());
        if (goesOn)
            document.ContinueLastStep();
        else
            keepSelection();
        CV3TextContent added = insertable(with);
        const size_t end = part.from + added.characters.size();
        const CV3TextContent& content = text->GetContent();
        if (content.characters.empty() && !content.paragraphs[0].style.GetEntry() && end > 0) {
            const CV3TextStyleUse look = added.characters[0].style;
            added.paragraphs = {{look, look, 0}};
            text->SetContent(std::move(added), &place);
            change.area = boundsOf(text->GetFrame());
        } else {
            const bool wasTooLong = text->GetLayout().IsTooLong();
            const RECT area = text->Replace(part.from, part.to - part.from, std::move(added), &place);
            const bool isSameEdge = text->GetLayout().IsTooLong() == wasTooLong;
            change.area = boundsOf(isSameEdge ? area : text->GetFrame());
        }
        anchor = caret = end;
        nextStyle.reset();
        if (content.characters.empty()) nextStyle = look;
    }
    step = next;
    stepNumber = document.GetUndoNumber();
    stepTime = now;
    showPlace();
}

void V3TextEditor::ApplyStyle(const CV3TextStyle& like, uint32_t parts) {
    const Part part = selected();
    if (part.isEmpty()) {
        nextStyle = restyled(GetStyle(), like, parts);
        return showPlace();
    }
    const CV3UndoStep change(document, place.page, boundsOf(text->GetFrame()));
    keepSelection();
    CV3TextContent content = text->GetContent().GetPart(part.from, part.to);
    restyle(content.characters, document.GetTextStyles(), like, parts);
    text->Replace(part.from, part.to - part.from, std::move(content), &place);
    step = Step::other;
}

void V3TextEditor::OnColor(const CV3Color& color) {
    CV3TextStyle colored;
    colored.color = color;
    ApplyStyle(colored, letterColor);
}

// With their letters, which other programs ask for their alignment as well.
void V3TextEditor::ApplyToParagraphs(const CV3TextStyle& like, uint32_t parts) {
    const Part part = selected();
    const CV3UndoStep change(document, place.page, boundsOf(text->GetFrame()));
    keepSelection();
    CV3TextContent content = text->GetContent();
    const size_t first = content.GetParagraphAt(part.from);
    const size_t last = content.GetParagraphAt(std::max(part.from, part.to - !part.isEmpty()));
    for (size_t i = first; i <= last; ++i) {
        CV3Paragraph& paragraph = content.paragraphs[i];
        const CV3TextStyleEntry* const entry = paragraph.style.GetEntry();
        const CV3TextStyle old = entry && entry->value ? *entry->value : GetStyle();
        paragraph.style =
            addTextStyle(document.GetTextStyles(), parts == textAlignment ? restyled(old, like, parts) : like);
        paragraph.second = paragraph.style;
    }
    const size_t start = content.paragraphs[first].start;
    const size_t end =
        last + 1 < content.paragraphs.size() ? content.paragraphs[last + 1].start : content.characters.size();
    restyle(std::span(content.characters).subspan(start, end - start), document.GetTextStyles(), like, parts);
    text->SetContent(std::move(content), &place);
    step = Step::other;
}

// ---- commands -------------------------------------------------------------------------------------------------------

bool V3TextEditor::copy() const {
    const Part part = selected();
    return copyText(view.GetWindow(), document,
                    std::span(text->GetContent().characters).subspan(part.from, part.to - part.from));
}

void V3TextEditor::paste() {
    const std::vector<CV3LooseText> texts = getTextToPaste(view.GetWindow(), document, GetStyle());
    if (texts.empty()) return MessageBeep();
    replace(selected(), texts, Step::other);
}

bool V3TextEditor::IsCommandEnabled(V3TextCommand command) const {
    const bool needsSelection = command == V3TextCommand::copy || command == V3TextCommand::cut;
    return command == V3TextCommand::paste ? hasTextToPaste() : !needsSelection || !selected().isEmpty();
}

void V3TextEditor::ExecuteCommand(V3TextCommand command) {
    constexpr int32_t bold = 800, normal = 200, mostNormal = 500, firstDefaultLook = 40, lastDefaultLook = 49;
    CV3TextStyle style = GetStyle();
    CV3TextStyle::Font& font = style.font;
    const auto align = [&](CV3TextStyle::Flags to) {
        style.flags = to;
        ApplyToParagraphs(style, textAlignment);
    };
    if (int32_t(command) >= firstDefaultLook && int32_t(command) <= lastDefaultLook)
        command = V3TextCommand::defaultLook;
    switch (command) {
    case V3TextCommand::bold:
        font.weight = font.weight > mostNormal ? normal : bold;
        return ApplyStyle(style, fontWeight);
    case V3TextCommand::italic: font.italic = !font.italic; return ApplyStyle(style, italicSlant);
    case V3TextCommand::underlined: font.underline = !font.underline; return ApplyStyle(style, underlining);
    case V3TextCommand::struckOut: font.strikeOut = !font.strikeOut; return ApplyStyle(style, strikingOut);
    case V3TextCommand::alignLeft: return align(CV3TextStyle::left);
    case V3TextCommand::center: return align(CV3TextStyle::centered);
    case V3TextCommand::alignRight: return align(CV3TextStyle::right);
    case V3TextCommand::justify: return align(CV3TextStyle::justified);
    case V3TextCommand::defaultFace: return ApplyStyle(document.GetDefaultTextStyle(), fontFace);
    case V3TextCommand::defaultSize: return ApplyStyle(document.GetDefaultTextStyle(), fontSize);
    case V3TextCommand::defaultLook:
        return ApplyToParagraphs(CV3TextStyle(document.GetDefaultTextStyle()), wholeLetters);
    case V3TextCommand::copy: copy(); return;
    case V3TextCommand::cut:
        if (copy()) replace(selected(), {}, Step::other);
        return;
    case V3TextCommand::paste: return paste();
    case V3TextCommand::selectAll: return select(0, text->GetContent().characters.size());
    case V3TextCommand::hardSpace: return typeLetter(CV3TextChar::hardSpace);
    }
}

bool V3TextEditor::Run(V3EditCommand command) {
    switch (command) {
    case V3EditCommand::cut: ExecuteCommand(V3TextCommand::cut); break;
    case V3EditCommand::copy: ExecuteCommand(V3TextCommand::copy); break;
    case V3EditCommand::paste: ExecuteCommand(V3TextCommand::paste); break;
    case V3EditCommand::selectAll: ExecuteCommand(V3TextCommand::selectAll); break;
    case V3EditCommand::remove: Key(VK_DELETE, false, false); break;
    }
    return true;
}
