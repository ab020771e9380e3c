/*
 * Turns mouse presses, keys, letters and commands into moves of the caret or changes of the text.
 * The selection lies between anchor and caret, in either order, and is empty when they are equal.
 * Moves by mouse or key end in select(), which also closes the current run of typing; typed,
 * deleted and pasted characters go through replace(), which wraps them in an undo step. Both then
 * update the status text and scroll to the caret. Derived classes supply the layout, the styles
 * and the actual replacement of characters.
 */
#include "v3_engine/editing/writing.h"

#include <algorithm>

#include "Ie5kmf3xRes_engine_ids.h"
#include "platform/base/text.h"
#include "platform/classes/wait_cursor.h"
#include "platform/windows/format_text.h"
#include "platform/windows/messages.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/base/progress.h"
#include "v3_engine/document/change.h"
#include "v3_engine/editing/status_texts.h"
#include "v3_engine/editing/text_clipboard.h"
#include "v3_engine/texts/restyling.h"

namespace {
using Way = CV3TextLayout::Step;

struct MovingKey {
    WPARAM key;
    Way way, withControl;
};
constexpr MovingKey movingKeys[] = {
    {VK_LEFT, Way::left, Way::wordLeft},
    {VK_RIGHT, Way::right, Way::wordRight},
    {VK_UP, Way::up, Way::up},
    {VK_DOWN, Way::down, Way::down},
    {VK_HOME, Way::lineStart, Way::textStart},
    {VK_END, Way::lineEnd, Way::textEnd},
};

// How far the view must scroll on one axis to show from..to. It scrolls by nearly a page, so that the following text is
// visible too, but not far beyond the text.
int scrollWay(LONG from, LONG to, LONG low, LONG high, LONG first, LONG last, LONG margin) {
    // Negative results scroll back, positive ones forward. With low 0, high 600 and margin 20, a
    // page is 580. If from is -10 and the text starts at -50, the result is -70, which leaves 20
    // pixels free before the text; if it starts at -1000, the result is -580. A place more than a
    // page away is still reached, since from - low or to - high then decides.
    constexpr int beside = 20;
    const LONG page = high - low - (5 * margin < high - low ? margin : 0);
    if (from < low) return std::min(from - low, std::max(-page, first - beside - low));
    if (to > high) return std::max(to - high, std::min(page, last + beside - high));
    return 0;
}
} // namespace

void V3Writing::Finish() { document.ShowStatus(V3StatusPane::distance, distanceText(std::nullopt, &view.GetMapper())); }

// ---- caret and selection --------------------------------------------------------------------------------------------

void V3Writing::select(size_t from, size_t to) {
    anchor = from;
    caret = to;
    // A style chosen for the next letter holds only at the place where it was chosen, and typing
    // at the new place must not join the previous undo step.
    nextStyle.reset();
    step = Step::other;
    ShowPlace();
    scrollToCaret();
}

void V3Writing::ShowPlace() {
    // The start of the line must not lie behind the caret, as the difference is unsigned. Line and
    // column are shown counted from 1: caret 12 in a line that starts at 10 is column 3.
    const size_t column = caret - GetPlaceAfter(Way::lineStart, caret);
    document.ShowStatus(V3StatusPane::distance, formatText(engineText(Ie5kmf3xRes_ids::LineAndColumn),
                                                           {int(GetLineNumber(caret) + 1), int(column + 1)}));
    // Makes the caret visible at once after a move, whatever the phase of its blinking.
    isCaretShown = true;
    document.ShowMarks();
}

// The stored pixel is converted again on each call, because scrolling has changed which part of
// the document lies under it. Each such move can scroll further, which keeps the selection growing
// while the mouse rests.
void V3Writing::Blink() {
    // While the pointer is held outside of the view, the selection goes on growing.
    if (isDragging) return V3Writing::Move({pointer, view.GetMapper().DeviceToDocPoint(pointer)});
    isCaretShown = !isCaretShown;
    // With a selection no caret is drawn, so there is nothing to repaint.
    if (selected().isEmpty()) document.ShowMarks();
}

// The text may have been changed by an undo or by another program.
void V3Writing::OnChanged(const CV3PageNode*, const CV3Bounds&) {
    if (IsOver()) return;
    // Both places are only limited to the new length: in a text cut down to 5 characters, caret 9
    // becomes 5.
    anchor = std::min(anchor, GetEnd());
    caret = std::min(caret, GetEnd());
}

void V3Writing::scrollToCaret() const {
    const CV3Mapper& mapper = view.GetMapper();
    const RECT box = mapper.DocToDeviceRect(GetCaretBox()), &seen = mapper.GetDeviceRect();
    const RECT text = mapper.DocToDeviceRect(GetTextBox());
    // The caret can stand lower than the text's own box, so the lower of the two counts as the end
    // of the text.
    const LONG bottom = std::max(text.bottom, box.bottom);
    const SIZE way = {
        scrollWay(box.left, box.right + 2, seen.left, seen.right, text.left, text.right, box.height() / 2),
        scrollWay(box.top, box.bottom, seen.top, seen.bottom, text.top, bottom, box.height())};
    if (way.cx != 0 || way.cy != 0) view.ScrollPixels(way);
}

void V3Writing::keepSelection() {
    // The record looks up the current editor when it is run instead of keeping this one, which may
    // be gone by then. The selection is restored only if that editor works on the same text.
    // Anchor and caret are captured by value, so this has to be called before the change moves
    // them.
    const auto back = [&in = document, text = object, from = anchor, to = caret] {
        auto* const writing = dynamic_cast<V3Writing*>(in.editor.get());
        if (!writing || writing->object != text) return;
        writing->anchor = from;
        writing->caret = to;
    };
    document.AddUndoRecord({place, back});
}

// ---- the mouse ------------------------------------------------------------------------------------------------------

StockCursor V3Writing::GetCursor(const V3Mouse& mouse) const {
    return isDragging || IsOnText(mouse) ? StockCursor::IBeam : StockCursor::Arrow;
}

bool V3Writing::Press(const V3Mouse& mouse) {
    if (!IsOnText(mouse)) return false;
    isDragging = true;
    pointer = mouse.pixel;
    // With Shift the old anchor stays and the selection extends to the pressed place.
    moveTo(GetPlaceAt(mouse.point, Aim::caret), mouse.shift);
    return true;
}

void V3Writing::Move(const V3Mouse& mouse) {
    // Stored even when nothing is dragged; Blink() uses it to go on selecting without new mouse
    // messages.
    pointer = mouse.pixel;
    if (isDragging) moveTo(GetPlaceAt(mouse.point, Aim::end), true);
}

// Selects the word under the pointer, with the blanks behind it.
bool V3Writing::DoublePress(const V3Mouse& mouse) {
    if (!IsOnText(mouse)) return false;
    const size_t letter = GetPlaceAt(mouse.point, Aim::letter);
    const size_t end = GetPlaceAfter(Way::wordRight, letter);
    // The search to the left starts one place further on, so that a hit on the first letter of a
    // word finds this word and not the one before. At the end of the text, end equals letter and
    // the selection is empty.
    select(end > letter ? GetPlaceAfter(Way::wordLeft, letter + 1) : letter, end);
    return true;
}

// ---- keys -----------------------------------------------------------------------------------------------------------

// An undo may have removed the text; its editor ends with the next message.
bool V3Writing::Key(WPARAM key, bool shift, bool control) {
    if (IsOver()) return false;
    for (const MovingKey& each : movingKeys) {
        if (each.key != key) continue;
        size_t next = GetPlaceAfter(control ? each.withControl : each.way, caret);
        if (key == VK_DOWN && shift && next == caret) next = GetEnd(); // from the last line to the end of the text
        moveTo(next, shift);
        return true;
    }
    if (key == VK_BACK || key == VK_DELETE) {
        Part part = selected();
        // Without a selection, the part grows by one character: at caret 5, Backspace removes 4..5
        // and Delete 5..6. At the start or end of the text it stays empty, and no undo step is
        // made.
        if (part.isEmpty() && key == VK_BACK) part.from -= part.from > 0;
        if (part.isEmpty() && key == VK_DELETE) part.to += part.to < GetEnd();
        if (!part.isEmpty()) replace(part, {}, Step::deletion);
        return true;
    }
    if (key == 'H' && shift && control) {
        typeLetter(CV3TextChar::hardSpace);
        return true;
    }
    return key == VK_SPACE && control;
}

bool V3Writing::IsText(char32_t letter) {
    // Control characters below the blank are refused as well, except for Return and Tab.
    // Backspace, for example, has already had its effect in Key().
    constexpr char32_t firstControl = 0x7F, lastControl = 0x9F;
    const bool isSeen =
        letter == '\r' || letter == '\t' || (letter >= ' ' && (letter < firstControl || letter > lastControl));
    return letter == CV3TextChar::hardSpace || (isSeen && GetKeyState(VK_CONTROL) >= 0);
}

void V3Writing::Letter(char32_t letter) {
    if (IsText(letter) && !IsOver()) typeLetter(letter);
}

// The style may need another character set, since a letter is stored as one byte.
std::optional<CV3LooseText> V3Writing::Encode(const std::string& letter) const {
    CV3TextStyle style = GetStyle();
    std::optional<std::string> codes = style.ToBytes(letter);
    if (!codes) return std::nullopt;
    return CV3LooseText{std::move(*codes), style};
}

void V3Writing::typeLetter(char32_t letter) {
    std::string typed;
    appendCodePoint(typed, letter);
    const std::optional<CV3LooseText> text = Encode(typed);
    // A letter that can't be encoded leaves the text and the selection unchanged.
    if (!text) return MessageBeep();
    replace(selected(), {&*text, 1}, Step::typing);
    // Has to come after replace(), which sets step to typing.
    if (letter == '\r') step = Step::other; // each paragraph is an undo step of its own
}

// Letters that are typed in a row are one undo step. Moving the caret, or another kind of change, begins a new one.
void V3Writing::replace(Part part, std::span<const CV3LooseText> with, Step next) {
    {
        // The inner block ends the undo step before its number is read below. The area is only
        // known after Replace(), so the step starts with empty bounds.
        CV3UndoStep change(document, place.page, CV3Bounds());
        // The numbers differ if another step was made or undone in between, even if the kind of
        // change is the same. Only the first change of a run saves the selection, so undoing the
        // typed letters "ab" brings back the selection from before "a".
        if (next != Step::other && next == step && stepNumber == document.GetUndoNumber())
            document.ContinueLastStep();
        else
            keepSelection();
        change.area = Replace(part, with);
        // Replace() has moved the caret behind the new characters; nothing stays selected.
        anchor = caret;
    }
    step = next;
    stepNumber = document.GetUndoNumber();
    ShowPlace();
    scrollToCaret();
}

// ---- commands -------------------------------------------------------------------------------------------------------

// Within a CV3Change, since copied characters count as uses of their styles, which no other thread may read meanwhile.
bool V3Writing::copy() const {
    const CV3Change change(document, place.page, CV3Bounds());
    return copyText(view.GetWindow(), document, GetCharacters(selected()));
}

void V3Writing::paste() {
    const std::vector<CV3LooseText> texts = getTextToPaste(view.GetWindow(), document, GetStyle());
    if (texts.empty()) return MessageBeep();
    const CWaitCursor wait;
    const V3ProgressPass progress(engineText(Ie5kmf3xRes_ids::InsertingText), texts.size());
    // Step::other keeps a paste apart from the typing before and after it.
    replace(selected(), texts, Step::other);
}

bool V3Writing::IsCommandEnabled(V3TextCommand command) const {
    const bool needsSelection = command == V3TextCommand::copy || command == V3TextCommand::cut;
    return command == V3TextCommand::paste ? hasTextToPaste() : !needsSelection || !selected().isEmpty();
}

void V3Writing::ExecuteCommand(V3TextCommand command) {
    if (IsOver()) return;
    constexpr int32_t bold = 800, normal = 200, mostNormal = 500, firstDefaultLook = 40, lastDefaultLook = 49;
    CV3TextStyle style = GetStyle();
    CV3TextStyle::Font& font = style.font;
    const auto align = [&](CV3TextStyle::Flags to) {
        style.flags = to;
        ApplyToParagraphs(style, textAlignment);
    };
    // Commands can arrive as plain numbers, so a value need not have a name in the enum. One that
    // matches no case below has no effect.
    if (int32_t(command) >= firstDefaultLook && int32_t(command) <= lastDefaultLook)
        command = V3TextCommand::defaultLook;
    switch (command) {
    case V3TextCommand::bold:
        // The toggle compares with a limit, since fonts come in many weights: 700 becomes 200, and
        // 400 becomes 800. The first selected letter decides, so a mixed selection gets one
        // weight.
        font.weight = font.weight > mostNormal ? normal : bold;
        return ApplyStyle(style, fontWeight);
    case V3TextCommand::italic: font.italic = !font.italic; return ApplyStyle(style, italicSlant);
    case V3TextCommand::underlined: font.underline = !font.underline; return ApplyStyle(style, underlining);
    case V3TextCommand::struckOut: font.strikeOut = !font.strikeOut; return ApplyStyle(style, strikingOut);
    case V3TextCommand::alignLeft: return align(CV3TextStyle::left);
    case V3TextCommand::center: return align(CV3TextStyle::centered);
    case V3TextCommand::alignRight: return align(CV3TextStyle::right);
    case V3TextCommand::justify: return align(CV3TextStyle::justified);
    case V3TextCommand::defaultFace: return ApplyStyle(CV3TextStyle(document.GetNewTextStyle()), fontFace);
    case V3TextCommand::defaultSize: return ApplyStyle(CV3TextStyle(document.GetNewTextStyle()), fontSize);
    case V3TextCommand::defaultLook:
        return ApplyToParagraphs(CV3TextStyle(document.GetDefaultTextStyle()), wholeLetters);
    case V3TextCommand::copy: copy(); return;
    case V3TextCommand::cut:
        // The selection is deleted only if copying succeeded; otherwise the text would be lost.
        if (copy()) replace(selected(), {}, Step::other);
        return;
    case V3TextCommand::paste: return paste();
    case V3TextCommand::selectAll: return select(0, GetEnd());
    case V3TextCommand::hardSpace: return typeLetter(CV3TextChar::hardSpace);
    }
}

bool V3Writing::Run(V3EditCommand command) {
    switch (command) {
    case V3EditCommand::cut: ExecuteCommand(V3TextCommand::cut); break;
    case V3EditCommand::copy: ExecuteCommand(V3TextCommand::copy); break;
    case V3EditCommand::paste: ExecuteCommand(V3TextCommand::paste); break;
    case V3EditCommand::selectAll: ExecuteCommand(V3TextCommand::selectAll); break;
    // Goes through Key(), so without a selection the character behind the caret is removed.
    case V3EditCommand::remove: Key(VK_DELETE, false, false); break;
    }
    return true;
}
