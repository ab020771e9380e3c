#include "v3_engine/editing/heading_editor.h"

#include <cmath>
#include <numbers>

#include "platform/base/text.h"
#include "v3_engine/document/change.h"
#include "v3_engine/editing/marks.h"
#include "v3_engine/editing/pointing.h"
#include "v3_engine/texts/art_text.h"
#include "v3_engine/texts/path_letters.h"

namespace {
constexpr std::string_view lineEnd = "\r\n";

bool isText(char32_t letter) {
    constexpr char32_t firstControl = 0x7F, lastControl = 0x9F;
    return GetKeyState(VK_CONTROL) >= 0 &&
           (letter == '\r' || (letter >= ' ' && (letter < firstControl || letter > lastControl)));
}

std::vector<PathNode> straight(POINT from, POINT to) {
    NodePath path;
    path.moveTo(from);
    path.lineTo(to);
    return path.nodes;
}

// Upwards from the place where the next letter would stand.
void drawCaret(HDC dc, const CV3Mapper& mapper, POINT at, double degrees, double height) {
    const double up = (degrees + 90) * std::numbers::pi / 180;
    const POINT foot = mapper.DocToDevicePoint(at);
    const POINT head = mapper.DocToDevicePoint({at.x + cut(height * std::cos(up)), at.y - cut(height * std::sin(up))});
    MoveToEx(dc, foot.x, foot.y);
    LineTo(dc, head.x, head.y);
}
double heightOf(float size, const CV3Mapper& mapper) {
    constexpr double ascent = 0.75;
    return ascent * mapper.FromUnitsY(double(size), &CV3Unit::Of(CV3Unit::points));
}
} // namespace

void V3HeadingEditor::Start() {
    V3NodeEditor::Start();
    if (text().GetText().empty()) typed = document.GetUndoNumber(); // it has just been made
}

const CV3Polyline* V3HeadingEditor::GetLine() const { return dynamic_cast<const CV3ArtText*>(object->object.get()); }
CV3ArtText& V3HeadingEditor::text() const { return static_cast<CV3ArtText&>(*object->object); }

bool V3HeadingEditor::IsPathSeen() const { return V3NodeEditor::IsPathSeen() && !text().GetPlacement().hidesPath; }

void V3HeadingEditor::Letter(char32_t letter) {
    if (!isText(letter) || IsOver()) return;
    std::string letters = text().GetTextStyle() ? text().GetTextStyle()->ToLetters(text().GetText()) : "";
    if (letter == '\r')
        letters += lineEnd;
    else
        appendCodePoint(letters, letter);
    write(letters);
}

bool V3HeadingEditor::Key(WPARAM key, bool, bool control) {
    if (key != VK_BACK || control || IsOver()) return false;
    const std::string& codes = text().GetText();
    if (codes.empty() || !text().GetTextStyle()) return true;
    const size_t last = codes.ends_with(lineEnd) ? lineEnd.size() : 1;
    write(text().GetTextStyle()->ToLetters(std::string_view(codes).substr(0, codes.size() - last)));
    return true;
}

// Letters that are typed one after the other are one step. They may need another character set, since each is one byte.
void V3HeadingEditor::write(const std::string& letters) {
    const CV3TextStyle before = text().GetTextStyle() ? *text().GetTextStyle() : document.GetDefaultTextStyle();
    CV3TextStyle style = before;
    const std::optional<std::string> codes = style.ToBytes(letters);
    if (!codes) return MessageBeep();
    changeObject(document, place, [&] {
        if (typed == document.GetUndoNumber()) document.ContinueLastStep();
        if (!text().GetTextStyle() || style.font.charset != before.font.charset) text().SetTextStyle(style, &place);
        text().SetText(*codes, &place);
        const POINT start = text().GetNodes().front().point;
        const int length = CV3PathLetters(style).GetLongestLine(*codes);
        if (path == Path::followsText && length > 0)
            text().SetNodes(straight(start, {start.x + length, start.y}), false, &place);
    });
    typed = document.GetUndoNumber();
    isCaretShown = true;
    document.ShowMarks();
}

void V3HeadingEditor::Change(std::vector<PathNode> nodes, bool closed) {
    path = Path::stays; // somebody wants it like this
    V3NodeEditor::Change(std::move(nodes), closed);
}

void V3HeadingEditor::Finish() {
    if (!typed || !text().GetText().empty()) return;
    const CV3UndoStep step(document, place.page, text().GetBounds());
    if (typed == document.GetUndoNumber()) document.ContinueLastStep();
    document.RemoveObject(place);
}

void V3HeadingEditor::Blink() {
    isCaretShown = !isCaretShown;
    document.ShowMarks();
}

void V3HeadingEditor::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    if (IsOver()) return;
    V3NodeEditor::DrawMarks(dc, mapper);
    const CV3TextStyle* style = text().GetTextStyle();
    if (!isCaretShown || !style) return;
    const CV3ArtText::Placement& placement = text().GetPlacement();
    const auto letters = CV3PathLetters(*style).Place(text().GetText() + ' ', text().GetPath(),
                                                      placement.followsPath ? nullptr : &placement.fixedAngle);
    if (letters.empty()) return;
    const Selected black(dc, GetStockPen(StockPen::Black));
    drawCaret(dc, mapper, letters.back().origin, letters.back().degrees, heightOf(style->size, mapper));
}

bool V3HeadingMaker::Press(const V3Mouse& mouse) {
    if (!canDraw(document, *view.GetPage())) return false;
    const POINT start = aimedPoint(document, view, mouse);
    line = {start, start};
    pressed = mouse.pixel;
    isDragging = true;
    document.ShowMarks();
    return true;
}

void V3HeadingMaker::Move(const V3Mouse& mouse) {
    if (!isDragging) return;
    auto& [start, end] = *line;
    end = isNearPixel(mouse.pixel, pressed) ? start : aimedPoint(document, view, mouse, start);
    showPointing(document, view, end, start);
    document.ShowMarks();
}

void V3HeadingMaker::Release(const V3Mouse& mouse) {
    Move(mouse);
    isDragging = false;
    hidePointing(document);
}

void V3HeadingMaker::Drop() {
    line.reset();
    isDragging = false;
    hidePointing(document);
    document.ShowMarks();
}

void V3HeadingMaker::Letter(char32_t letter) {
    if (!isText(letter) || letter == '\r') return;
    const POINT start = line->first, end = line->second;
    const bool isClick = start == end;
    const auto made = std::make_shared<CV3ArtText>();
    CV3Place place;
    {
        const CV3UndoStep step(document, view.GetPage(), CV3Bounds());
        made->SetNodes(straight(start, isClick ? POINT{start.x + 1, start.y} : end), false, nullptr);
        place = insertDrawn(document, view, made);
        made->SetTextStyle(document.GetDefaultTextStyle(), nullptr);
        CV3LetterLook black;
        black.fill.kind = CV3Fill::solid;
        made->SetLooks({{}, {}, {}, black}, nullptr);
        document.selection.Select(place, CV3Selection::Others::leave);
    }
    using Path = V3HeadingEditor::Path;
    const auto editor =
        std::make_shared<V3HeadingEditor>(document, view, place, isClick ? Path::followsText : Path::stays);
    startEditing(document, editor); // this one ends
    editor->Letter(letter);
}

void V3HeadingMaker::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    if (!line) return;
    const V3DottedLines lines(dc);
    const POINT from = mapper.DocToDevicePoint(line->first), to = mapper.DocToDevicePoint(line->second);
    MoveToEx(dc, from.x, from.y);
    LineTo(dc, to.x, to.y);
    const Selected black(dc, GetStockPen(StockPen::Black));
    if (!isDragging)
        drawCaret(dc, mapper, line->first, pointAngle(line->first, line->second),
                  heightOf(document.GetDefaultTextSize(), mapper));
}
