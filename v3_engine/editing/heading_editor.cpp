/*
 * Edits a text that runs along a path, joining the letter editing of V3Writing with a nested
 * editor for the path's nodes. Places in the text are indices into getCodes(), where each line end
 * is a single \r. getCells() gives each place a four-cornered cell on the page, from which the
 * caret, the selection and the mouse hits are worked out. Replace() and ApplyStyle() both store
 * through write(), which sets the whole text and its one style together and stretches the path if
 * its length follows the text.
 */
#include "v3_engine/editing/heading_editor.h"

#include <algorithm>
#include <cmath>

#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/geometry/plane.h"
#include "v3_engine/document/change.h"
#include "v3_engine/editing/marks.h"
#include "v3_engine/editing/pointing.h"
#include "v3_engine/editing/text_clipboard.h"
#include "v3_engine/texts/path_letters.h"
#include "v3_engine/texts/restyling.h"

namespace {
using Way = CV3TextLayout::Step;
constexpr char lineEnd = '\r';

// Converted before subtracting, so that coordinates far apart can't overflow LONG.
double distanceOf(POINT a, POINT b) { return std::hypot(double(a.x) - b.x, double(a.y) - b.y); }

// A cell's corners run upper left, upper right, lower right, lower left, so the first and the last
// make up its left side.
POINT leftOf(const CV3PathLetters::Cell& cell) { return halfway(cell.front(), cell.back()); }

// Replaces letters that the style's character set doesn't contain by question marks.
std::string knownLetters(const std::string& letters, const CV3TextStyle& style) {
    return style.ToLetters(fromUtf8(letters, style.GetCodePage()));
}
} // namespace

bool V3HeadingEditor::Nodes::IsPathSeen() const {
    return V3NodeEditor::IsPathSeen() && !static_cast<const CV3ArtText&>(*object->object).GetPlacement().hidesPath;
}

void V3HeadingEditor::Start() {
    const CV3Change change(document, place.page, CV3Bounds());
    document.GetDefaultTextStyle(); // the first call adds the style, which needs the CV3Change
    nodes.Start();
    caret = anchor = GetEnd();
    stepNumber = document.GetUndoNumber(); // so that the first letter is added to the undo step that created the text
    ShowPlace();
}

// text() casts without a check, so the editing must end once the node holds another kind of
// object.
bool V3HeadingEditor::IsOver() const {
    return nodes.IsOver() || !dynamic_cast<const CV3ArtText*>(object->object.get());
}

void V3HeadingEditor::Finish() {
    V3Writing::Finish();
    if (GetEnd() > 0) return;
    const CV3UndoStep step(document, place.page, text().GetBounds());
    // If stepNumber is still the current undo number, the removal joins the last step instead of
    // adding one.
    if (stepNumber == document.GetUndoNumber()) document.ContinueLastStep();
    document.RemoveObject(place);
}

// ---- places ---------------------------------------------------------------------------------------------------------

// The colour is that of the letters' fill, since they are drawn as outlines.
CV3TextStyle V3HeadingEditor::GetStyle() const {
    CV3TextStyle style = text().GetTextStyle() ? *text().GetTextStyle() : document.GetNewTextStyle();
    if (const CV3Fill& fill = text().GetLetterLook()->fill; fill.kind != CV3Fill::none) style.color = fill.color;
    return style;
}

// "ab\r\ncd" becomes "ab\rcd". Every line gets an end and the last one is taken off again, so
// linesOf() must return at least one line even for an empty text.
std::string V3HeadingEditor::getCodes() const {
    std::string codes;
    for (const std::string_view line : linesOf(text().GetText()))
        codes.append(line).push_back(lineEnd);
    codes.pop_back();
    return codes;
}

size_t V3HeadingEditor::GetLineNumber(size_t at) const {
    return size_t(std::ranges::count(getCodes().substr(0, at), lineEnd));
}

size_t V3HeadingEditor::GetPlaceAfter(Way way, size_t from) const {
    const std::string codes = getCodes();
    const size_t end = codes.size();
    // On the first line rfind() returns npos, and adding 1 wraps it to 0. Place 0 is handled apart
    // because at - 1 would wrap too.
    const auto startOf = [&](size_t at) { return at == 0 ? 0 : codes.rfind(lineEnd, at - 1) + 1; };
    const auto endOf = [&](size_t at) { return std::min(codes.find(lineEnd, at), end); };
    const auto startsWord = [&](size_t at) {
        // The order matters: the first test keeps codes[at] in range, and the second covers place
        // 0, so codes[at - 1] exists. From 0 in "one two", the way right stops at 4, then at 7.
        // Line ends are stops as well.
        return at == end || at == startOf(at) || codes[at] == lineEnd || (codes[at - 1] == ' ' && codes[at] != ' ');
    };
    switch (way) {
    case Way::left: return from - (from > 0);
    case Way::right: return from + (from < end);
    case Way::wordLeft:
        // The condition itself moves `from`, so at least one place is passed even when starting at
        // the beginning of a word.
        while (from > 0 && !startsWord(--from)) {
        }
        return from;
    case Way::wordRight:
        while (from < end && !startsWord(++from)) {
        }
        return from;
    case Way::lineStart: return startOf(from);
    case Way::lineEnd: return endOf(from);
    case Way::textStart: return 0;
    case Way::textEnd: return end;
    case Way::up:
    case Way::down: break;
    }
    const size_t start = startOf(from), next = endOf(from) + 1;
    // There is no line above the first or below the last. In "ab\r" the end is 3 and `next` is 3
    // as well, so the empty last line can still be reached.
    if (way == Way::up ? start == 0 : next > end) return from;
    const std::vector<Cell> cells = getCells();
    if (cells.empty()) return from;
    const POINT here = leftOf(cells[from]);
    // The nearest place on the page is taken, not the same column, since letters may be rotated
    // along the path. start - 1 is the line end above, which is that line's last place.
    return way == Way::up ? nearestPlace(here, startOf(start - 1), start - 1) : nearestPlace(here, next, endOf(next));
}

std::vector<V3HeadingEditor::Cell> V3HeadingEditor::getCells() const {
    const CV3ArtText::Placement& placement = text().GetPlacement();
    const int* const angle = placement.followsPath ? nullptr : &placement.fixedAngle;
    const CV3PathLetters letters(GetStyle());
    const auto places = letters.PlaceWithEnds(text().GetText(), text().GetPath(), angle);
    std::vector<Cell> cells;
    for (const CV3PathLetters::Placed& each : places)
        cells.push_back(letters.GetCell(each));
    // If neighbouring letters are rotated differently, their cells meet in the middle between them.
    for (size_t i = 1; i < cells.size(); ++i) {
        // The next cell belongs to another line and must not be joined to this one.
        if (places[i - 1].letter == lineEnd) continue;
        auto& [upperLeft, upperRight, lowerRight, lowerLeft] = cells[i - 1];
        upperRight = cells[i][0] = halfway(upperRight, cells[i][0]);
        lowerRight = cells[i][3] = halfway(lowerRight, cells[i][3]);
    }
    // Callers use places in the text as indices into the cells, so a list of any other length is
    // withheld and they only have to check for an empty one.
    return cells.size() == GetEnd() + 1 ? cells : std::vector<Cell>();
}

size_t V3HeadingEditor::nearestPlace(POINT to, size_t first, size_t last) const {
    const std::vector<Cell> cells = getCells();
    if (cells.empty()) return first;
    // `last` is included, hence the + 1. Of places equally near, the first wins.
    const auto from = cells.begin() + ptrdiff_t(first), end = cells.begin() + ptrdiff_t(last) + 1;
    const auto wayTo = [&](const Cell& cell) { return distanceOf(leftOf(cell), to); };
    return size_t(std::ranges::min_element(from, end, {}, wayTo) - cells.begin());
}

bool V3HeadingEditor::IsOnText(const V3Mouse& mouse) const {
    return std::ranges::any_of(getCells(), [&](const Cell& cell) { return isPointInPath(cell, mouse.point); });
}

size_t V3HeadingEditor::GetPlaceAt(POINT point, Aim aim) const {
    const std::vector<Cell> cells = getCells();
    const auto hit = std::ranges::find_if(cells, [&](const Cell& cell) { return isPointInPath(cell, point); });
    // A letter counts as hit anywhere in its cell, while the caret goes to the nearest left side.
    // If cell 2 spans x from 20 to 30, a point in mid-height at 27 gives letter 2, but caret place
    // 3.
    if (aim == Aim::letter && hit != cells.end()) return size_t(hit - cells.begin());
    return nearestPlace(point, 0, GetEnd());
}

RECT V3HeadingEditor::GetTextBox() const {
    const CV3Bounds& box = text().GetBounds();
    return {box.left, box.top, box.right, box.bottom};
}

RECT V3HeadingEditor::GetCaretBox() const {
    const std::vector<Cell> cells = getCells();
    if (cells.empty()) return GetTextBox();
    const POINT head = cells[caret].front(), foot = cells[caret].back();
    return boxBetween(head, foot);
}

void V3HeadingEditor::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    // Comes first because the rest relies on the object still being a CV3ArtText.
    if (IsOver()) return;
    nodes.DrawMarks(dc, mapper);
    const std::vector<Cell> cells = getCells();
    if (cells.empty()) return;
    const Part part = selected();
    if (IsCaretShown()) drawCaret(dc, mapper, cells[caret].front(), cells[caret].back());
    std::vector<POINT> corners;
    for (size_t i = part.from; i < part.to; ++i)
        std::ranges::move(mapper.DocToDevicePoints(cells[i]), std::back_inserter(corners));
    invertCells(dc, corners);
}

// ---- the mouse: nodes first, then letters ---------------------------------------------------------------------------

bool V3HeadingEditor::Press(const V3Mouse& mouse) { return nodes.Press(mouse) || V3Writing::Press(mouse); }
bool V3HeadingEditor::DoublePress(const V3Mouse& mouse) { return nodes.Press(mouse) || V3Writing::DoublePress(mouse); }
// Both get every movement, although Press() passes a press on to the letters only if no node took
// it. Each must therefore ignore a drag that it didn't begin. The same goes for Release().
void V3HeadingEditor::Move(const V3Mouse& mouse) {
    nodes.Move(mouse);
    V3Writing::Move(mouse);
}
void V3HeadingEditor::Release(const V3Mouse& mouse) {
    nodes.Release(mouse);
    V3Writing::Release(mouse);
}
void V3HeadingEditor::Drop() {
    nodes.Drop();
    V3Writing::Drop();
}
StockCursor V3HeadingEditor::GetCursor(const V3Mouse& mouse) const {
    // An arrow means that the nodes make no claim on this position, so the letters decide.
    const StockCursor cursor = nodes.GetCursor(mouse);
    return cursor == StockCursor::Arrow ? V3Writing::GetCursor(mouse) : cursor;
}

// ---- changes --------------------------------------------------------------------------------------------------------

std::vector<CV3TextChar> V3HeadingEditor::GetCharacters(Part part) const {
    const CV3TextStyleUse look = addTextStyle(document.GetTextStyles(), GetStyle());
    std::vector<CV3TextChar> characters;
    for (const char code : getCodes().substr(part.from, part.to - part.from))
        characters.push_back({uint8_t(code), look});
    return characters;
}

std::optional<CV3LooseText> V3HeadingEditor::Encode(const std::string& letter) const {
    CV3TextStyle style = GetStyle();
    // The selected letters are left out, since the new one will replace them. They may be the very
    // ones that don't share a character set with it.
    const std::string others = getCodes().erase(selected().from, selected().to - selected().from);
    if (!style.ToBytes(style.ToLetters(others) + letter)) return std::nullopt;
    return V3Writing::Encode(letter);
}

CV3Bounds V3HeadingEditor::Replace(Part part, std::span<const CV3LooseText> with) {
    CV3Bounds area = seenBounds(text());
    // The first letter thus joins the step that created the text, and undoing it removes both.
    if (getCodes().empty() && stepNumber == document.GetUndoNumber()) document.ContinueLastStep();
    CV3TextStyle style = GetStyle();
    const std::string codes = getCodes();
    const std::string before = style.ToLetters(codes.substr(0, part.from)),
                      after = style.ToLetters(codes.substr(part.to));
    std::string added;
    for (const CV3LooseText& each : with)
        added += each.style.ToLetters(each.codes);
    std::ranges::replace(added, '\t', ' '); // these texts have no tab stops
    std::optional<std::string> all = style.ToBytes(before + added + after);
    // If no character set holds everything, the existing letters are kept and only the added ones
    // are reduced to what the style can show.
    if (!all) all = style.ToBytes(before + knownLetters(added, style) + after);
    // Counted from the end, because the part behind the replaced one keeps its length. Replacing
    // places 1 to 3 of "abcd" by "xyz" gives "axyzd", and 5 - (4 - 3) puts the caret at 4, behind
    // the z.
    caret = all->size() - (codes.size() - part.to);
    write(*all, style);
    area.AddRect(seenBounds(text()));
    return area;
}

void V3HeadingEditor::ApplyStyle(const CV3TextStyle& like, uint32_t parts) {
    const std::string letters = GetStyle().ToLetters(getCodes());
    CV3TextStyle style = restyled(GetStyle(), like, parts);
    std::optional<std::string> codes = style.ToBytes(letters);
    // The new style can't hold all the letters, so nothing is changed.
    if (!codes) return MessageBeep();
    changeObject(document, place, [&] {
        keepSelection();
        write(*codes, style);
        if (!(parts & letterColor)) return;
        CV3LetterLook look = *text().GetLetterLook();
        look.fill.kind = CV3Fill::solid;
        look.fill.color = like.color;
        text().SetLetterLook(look, &place);
    });
    step = Step::other;
    ShowPlace();
}

// The letters are drawn as outlines, which can't be underlined or struck out.
bool V3HeadingEditor::IsCommandEnabled(V3TextCommand command) const {
    return command != V3TextCommand::underlined && command != V3TextCommand::struckOut &&
           V3Writing::IsCommandEnabled(command);
}

bool V3HeadingEditor::isFitted() const {
    constexpr int rounding = 2;
    const std::vector<PathNode>& path = text().GetNodes();
    // Two equal points are ruled out because write() divides by their distance.
    if (path.size() != 2 || path[0].out != NodeLink::straight || path[0].point == path[1].point) return false;
    const int length = CV3PathLetters(GetStyle()).GetLongestLine(text().GetText());
    // The comparison with `fitted` keeps an emptied text growing, as its path then no longer
    // matches the length 0. The measured length recognizes a text whose path wasn't set by this
    // editor: ends 1000 apart fit a longest line of 1001.
    return path == fitted || std::abs(distanceOf(path[0].point, path[1].point) - length) <= rounding;
}

void V3HeadingEditor::write(const std::string& codes, const CV3TextStyle& style) {
    // Must be asked before the text and style change, since it compares the path with the old
    // length.
    const bool grows = isFitted();
    text().SetTextStyle(style, &place);
    std::string lines;
    for (const char code : codes)
        lines.append(code == lineEnd ? "\r\n" : std::string(1, code));
    text().SetText(std::move(lines), &place);
    const int length = CV3PathLetters(style).GetLongestLine(text().GetText());
    // Without letters the path stays as it is; shrunk to a point, it would lose its direction.
    if (!grows || length == 0) return;
    const POINT start = text().GetNodes().front().point, end = text().GetNodes().back().point;
    // The start stays and the end moves along the same direction. From (100, 50) to (300, 50), a
    // text 300 long gives 1.5 and an end at (400, 50).
    const double growth = length / distanceOf(start, end);
    fitted = text().GetNodes();
    fitted.back().point = {roundHalfAway(start.x + (double(end.x) - start.x) * growth),
                           roundHalfAway(start.y + (double(end.y) - start.y) * growth)};
    text().SetNodes(fitted, false, &place);
}
