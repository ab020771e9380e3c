/*
 * Runs the caret, the selection, the keys and the clipboard of a text while it is edited. Input
 * reaches the engine's edit interface mostly through change(), moved() or selected(), which then
 * bring the picture laid over the page up to date. The text object itself lags behind: change()
 * only marks the text as changed, and store() later writes it as one undo step, or hands it to the
 * owner of a lent text. `edit` exists only between PrepareFrame() and ReleaseFrame(), and
 * `picture` only while the text can be shown, so callers test both.
 */
#include "drawing_tools/texts/text_edit_tool.h"

#include <bit>

#include "KVect5Res_text_tools_ids.h"
#include "drawing/document/undo.h"
#include "drawing/geometry/bounds.h"
#include "drawing/objects/object_cells.h"
#include "drawing/objects/style_data.h"
#include "drawing/objects/text_layout.h"
#include "drawing/painting/draw_context.h"
#include "drawing/plugins/tool_input.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/texts/last_caret.h"
#include "drawing_tools/texts/text_commands.h"
#include "platform/base/time.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/saved_state.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"
#include "platform/windows/window.h"

namespace ids = KVect5Res_ids;

namespace {

using Movement = HRESULT (IVnxTextEdit::*)(bool extend);
// The member functions for one key, without and with Control. Shift isn't part of the table, since
// it is passed as `extend`; one entry so covers four combinations.
struct MovingKey {
    uint32_t key;
    Movement alone, withControl;
};
constexpr MovingKey movingKeys[] = {
    {homeKey, &IVnxTextEdit::LineStart, &IVnxTextEdit::TextStart},
    {endKey, &IVnxTextEdit::LineEnd, &IVnxTextEdit::TextEnd},
    {leftKey, &IVnxTextEdit::PrevChar, &IVnxTextEdit::PrevWord},
    {rightKey, &IVnxTextEdit::NextChar, &IVnxTextEdit::NextWord},
    {upKey, &IVnxTextEdit::PrevLine, &IVnxTextEdit::PrevParagraph},
    {downKey, &IVnxTextEdit::NextLine, &IVnxTextEdit::NextParagraph},
};

// In the order of the commands from TextCommands::alignLeft on.
constexpr uint32_t alignments[] = {tagVNXPARAGRAPHSTYLEDATA::left, tagVNXPARAGRAPHSTYLEDATA::right,
                                   tagVNXPARAGRAPHSTYLEDATA::centred, tagVNXPARAGRAPHSTYLEDATA::justified,
                                   tagVNXPARAGRAPHSTYLEDATA::spread};

// Outlives the tools, so that a text opened again gets its caret back. It holds a single place:
// the next object replaces it. Lent texts neither write nor read it.
LastCaret lastCaret;

// An empty part counts as inside. Otherwise nothing may stick out: {10, 10, 50, 50} in {0, 0, 40,
// 100} is cut to {10, 10, 40, 50}, which differs from the part, so the result is false.
bool isInside(const RECT& part, const RECT& whole) { return part.empty() || intersection(part, whole) == part; }
// The four corners may belong to a rotated frame; the result is the upright box around them.
RECT boxOf(const ObjectFrame& corners) {
    POINT box[2];
    GetPointsBounds(corners.data(), 4, box);
    return {box[0].x, box[0].y, box[1].x, box[1].y};
}
} // namespace

CTextEditTool::CTextEditTool()
    : firstCaret(Caret::atMouse) {
    wantsDoubleClicks = true;
    overHandle = LoadCursor(KmfGetResourceInstExt(), ids::TextCursor);
}
// Keeps the address of `text`, and store() writes to its style, so the owner's LentText must live
// longer than this tool.
CTextEditTool::CTextEditTool(LentText& text, Caret caret)
    : CTextToolBase(&text)
    , firstCaret(caret) {
    wantsDoubleClicks = true;
    leavesOnRequest = false; // the owner gets the request, too, and must store the text first
}

// ---- the text -------------------------------------------------------------------------------------------------------

HRESULT CTextEditTool::PrepareFrame() {
    // The base class goes first, since the calls below need its engine.
    const HRESULT result = CTextToolBase::PrepareFrame();
    if (FAILED(result)) return result;
    // Notes the area before anything is typed, because the page goes on showing the old letters
    // there until store().
    engine->GetArea(onPage.data());
    // The overwriting mode is kept by the command's switch, not by the tool, so each prepared
    // engine must be told again.
    engine->SetOptionB(isSwitchedOn(commands.get(), UIStates::document, TextCommands::overwrites));
    return engine->GetEdit(edit.out());
}

void CTextEditTool::ReleaseFrame() {
    // Unbinds the engine from the picture and lets go of `edit`, which belongs to the engine,
    // before the base class releases its part.
    hide();
    edit.reset();
    CTextToolBase::ReleaseFrame();
}

// Goes through a temporary style, because the plain text is extracted from a style. An empty
// result can mean an empty text, no engine or a failure.
std::string CTextEditTool::written() const {
    int32_t text = IVnxStyleList::noStyle;
    if (!engine || FAILED(engine->StoreAsStyle(&text))) return {};
    char* const characters = textExtractPlainTextFromHSTYLE(document, text);
    // Copies the characters before they are freed; null becomes an empty string.
    std::string copy = characters ? characters : "";
    KmfFreeLoadedString(characters);
    styles()->ReleaseStyleRef(text);
    return copy;
}

void CTextEditTool::rememberCaret() const {
    if (lent || !edit) return;
    // Assigns the whole record first and fills in the place afterwards, since the assignment would
    // overwrite it. The text is kept, too, because it may differ when the caret is restored.
    lastCaret = {object.get(), written()};
    edit->GetCaretPos(&lastCaret.place);
}
// False means that the caret wasn't touched; placeCaret() then goes to the end of the text.
bool CTextEditTool::restoreCaret() {
    if (lent || !edit || lastCaret.object != object.get()) return false;
    edit->SetCaretPos(lastCaret.in(written()), false);
    return true;
}

// Called when the frame has changed, too: keeps the typed letters and the position of the caret.
HRESULT CTextEditTool::ReloadObject(bool redraw) {
    int32_t typed = IVnxStyleList::noStyle;
    // Must come before the base class reloads, while the old `edit` still knows the caret.
    rememberCaret();
    // Only letters that aren't stored yet are carried over. Without them `typed` stays noStyle,
    // and the reloaded text is left alone.
    if (hasChanged) engine->StoreAsStyle(&typed);
    const HRESULT result = CTextToolBase::ReloadObject(false);
    if (typed != IVnxStyleList::noStyle) {
        // The engine may be gone if reloading failed. The reference to the typed text is released
        // in either case.
        if (engine) engine->Load(&place, typed);
        styles()->ReleaseStyleRef(typed);
    }
    if (redraw) restoreCaret();
    if (redraw) showFromStart();
    return result;
}

// Writes the edited text back and does nothing if there is no engine or no change, so it may be
// called at every opportunity.
HRESULT CTextEditTool::store() {
    int32_t text = IVnxStyleList::noStyle;
    if (!engine || !hasChanged) return S_OK;
    if (const HRESULT result = engine->StoreAsStyle(&text); FAILED(result)) return result;
    // Cleared before the object is changed, so that a nested call, such as one from
    // OnDocumentNotify(), returns at once instead of storing twice.
    hasChanged = false;
    // From now on the page shows the new text, so this is the area to cover.
    engine->GetArea(onPage.data());
    // The LentText takes over the new reference, and the one it held before is released. There is
    // no undo step here; that is left to the owner.
    if (lent) return styles()->ReleaseStyleRef(std::exchange(lent->style, text));
    RECT before, after; // the bounds of the object itself, since it may no longer be selected
    object->GetBounds(&before, IVnxDrawObject::withShadow);
    const UndoStep step(document, ids::EditText);
    const HRESULT result = changeObject(Redraw::none, [&] { return object->SetStyle(textRole, text); });
    object->GetBounds(&after, IVnxDrawObject::withShadow);
    // Both areas are needed: if the text shrinks from 200 to 120 units, the new bounds alone would
    // leave the last 80 unpainted.
    const RECT both = boxAround(before, after);
    Holder<IVnxDocumentViews>::query(document)->UpdatePage(page, &both);
    styles()->ReleaseStyleRef(text);
    hasChanged = FAILED(result); // tries again next time
    return result;
}

HRESULT CTextEditTool::OnOtherEvent(IVnxTool* sender, uint32_t code, void* record) {
    // S_OK tells the sender that there are changes that aren't stored yet.
    if (code == ToolEvent::isWorkOpen) return hasChanged ? S_OK : S_FALSE;
    return CTextToolBase::OnOtherEvent(sender, code, record);
}

// ---- the view -------------------------------------------------------------------------------------------------------

// While the tool starts, the view is active already, but doesn't draw marks yet. begin() is called later then.
void CTextEditTool::OnViewActivated(IVnxView& active) {
    CTextToolBase::OnViewActivated(active);
    if (hasStarted) begin();
}
void CTextEditTool::OnViewAdded(IVnxView& added) {
    hasStarted = true;
    if (&added == view.get()) begin();
}

// The picture must exist before placeCaret(), since selected() paints only into an existing one.
// The caret is placed by the first call only; later ones find atStart in `firstCaret`.
void CTextEditTool::begin() {
    if (edit) edit->ActivateCaret(true);
    showFromStart();
    if (!lent) switchClipboard(true);
    placeCaret();
}

void CTextEditTool::OnViewDeactivated(IVnxView& inactive) {
    CTextToolBase::OnViewDeactivated(inactive);
    rememberCaret();
    if (!lent) switchClipboard(false);
    // Waits until the new text is painted, so that the old one doesn't appear in between.
    if (hasChanged && SUCCEEDED(store())) inactive.Synchronize();
    hide();
}

void CTextEditTool::OnNotify(IVnxTool* sender, uint32_t code, void* record) {
    const auto* event = static_cast<const ViewEvent*>(record);
    // Relies on the codes from viewMoves to viewIsShown being consecutive. The record is read as a
    // ViewEvent only within this range.
    const bool isAboutView = code >= ToolEvent::viewMoves && code <= ToolEvent::viewIsShown;
    if (isAboutView && event && event->view == view.get()) {
        // Every code of the range except the last one means that the view is still moving. The
        // picture no longer fits then and is taken again when the view is shown.
        isViewChanging = code != ToolEvent::viewIsShown;
        if (!isViewChanging) showFromStart();
    }
    if (code == ToolEvent::clipboardChanged) enablePasting();
    CTextToolBase::OnNotify(sender, code, record);
}

RECT CTextEditTool::neededArea() const {
    constexpr int lines = 3; // space for the lines around the frame
    ObjectFrame typed;
    Holder<IVnxMapper> mapper;
    engine->GetArea(typed.data());
    // Covers the letters as typed now as well as the white area, as either can be larger: the
    // typed text after adding letters, the old one after deleting some.
    RECT letters = boxAround(boxOf(typed), boxOf(paper()));
    view->GetDefaultMapper(mapper.out());
    // The pens are added in units of the document, so before the conversion to pixels; the three
    // pixels of `lines` come after it.
    GetMPPLineBoundRect(frameLine.get(), &letters, true);
    GetMPPLineBoundRect(topLine.get(), &letters, true);
    mapper->TransformRects(&letters, &letters, 1);
    return grown(letters, lines);
}

// The area that is white while the text is edited: the frame and all letters that the page shows.
ObjectFrame CTextEditTool::paper() const {
    // onPage changes only when the text is prepared or stored, not with each key, so the covered
    // area stays put while typing. Other texts take the bounds of their object, including its pen.
    if (lent || TextPlace::breaksLines(place.flags)) return onPage;
    RECT all;
    object->GetBounds(&all, IVnxDrawObject::withPen);
    GetMPPLineBoundRect(frameLine.get(), &all, true);
    return frameAround(all);
}

void CTextEditTool::hide() {
    if (!picture) return;
    // The engine draws into the picture's context, so it must be unbound before the picture is
    // destroyed.
    engine->Unbind();
    picture.reset();
    if (view) view->Update(nullptr, nullptr);
}

void CTextEditTool::showFromStart() {
    const int room = lent ? 0 : 60; // space for further letters, which cells don't need
    RECT client;
    hide();
    if (!view || !edit || !isOnPage(*view) || FAILED(view->GetClient(&client))) return;
    // The spare room saves taking a new picture for each letter: if 100 to 300 is needed, the
    // picture spans 40 to 360, cut to the client area. showChange() comes back here once the text
    // grows beyond it.
    const RECT area = intersection(grown(neededArea(), room), client);
    if (area.empty()) return;
    // Becomes `picture` only after the engine is bound to it. After a failure `picture` stays
    // null, and the painting methods do nothing.
    auto next = std::make_unique<TextPicture>(*view, area, paper());
    if (*next && SUCCEEDED(engine->BindDrawContext(next->letters()))) {
        picture = std::move(next);
        draw(area);
        finish(area);
        picture->take(area);
    }
    view->Update(&area, nullptr);
}

void CTextEditTool::draw(const RECT& part) const {
    RECT onPage;
    // The part is in pixels of the view, whereas the engine expects units of the document. Null
    // stands for the whole picture.
    picture->mapper().TransformRects(&part, &onPage, 1, {IVnxMapper::toDocument | IVnxMapper::enlarge});
    picture->clean(part);
    engine->Draw(part == picture->area ? nullptr : &onPage);
}

void CTextEditTool::finish(const RECT& part) const {
    picture->finish(part);
    const HDC dc = picture->dc();
    const SavedState before(dc);
    // With R2_NOTXORPEN, a line drawn twice at the same place disappears again. The frame is
    // therefore clipped to the rows that are being finished.
    IntersectClipRect(dc, picture->area.left, part.top, picture->area.right, part.bottom);
    SetROP2(dc, R2_NOTXORPEN);
    // Without the null brush, shapes of the frame would be filled and change the letters inside.
    SelectObject(dc, GetStockBrush(StockBrush::Null));
    drawFrame(dc, picture->mapper());
}

void CTextEditTool::show(const RECT& part) const {
    finish(part);
    const RECT changed = picture->change(part);
    if (changed.empty()) return;
    // Runs twice with different results, since take() changes the picture in between: the first
    // run removes the old state from the view, the second one paints the new state.
    const auto invert = [&](IVnxMapper&, HDC dc) { picture->invert(dc, changed); };
    if (!isViewChanging) paintOver(*view, invert);
    picture->take(changed);
    if (!isViewChanging) return paintOver(*view, invert);
    // While the view moves, inverting can't rely on what is on the screen, so the picture is
    // painted as a whole, as in OnPaint().
    paintOver(*view, [&](IVnxMapper& mapper, HDC dc) { picture->cover(dc, mapper); });
}

void CTextEditTool::OnPaint(IVnxView& over, IVnxMapper& mapper, HDC dc) {
    if (!picture || &over != view.get() || !isOnPage(over)) return;
    isViewChanging ? picture->cover(dc, mapper) : picture->invert(dc, picture->area);
}

// Scrolls the view until the caret is visible.
void CTextEditTool::scrollToCaret() const {
    RECT caret;
    Holder<IVnxMapper> mapper;
    if (!view || !edit || !isOnPage(*view) || FAILED(engine->GetCaretBox(&caret))) return;
    view->GetDefaultMapper(mapper.out());
    mapper->TransformRects(&caret, &caret, 1);
    scrollTo(*view, caret);
}

// ---- showing changes ------------------------------------------------------------------------------------------------

HRESULT CTextEditTool::selected(HRESULT result) {
    // S_FALSE and errors are passed on without ending the undo step or painting. On success the
    // step ends, so letters typed after a movement of the caret can be undone separately.
    if (result != S_OK) return result;
    step = Step::none;
    if (picture) show(picture->area);
    publish();
    return result;
}
HRESULT CTextEditTool::moved(HRESULT result) {
    // While the mouse drags a selection, the view isn't scrolled from here.
    if (selected(result) == S_OK && !isDragging()) scrollToCaret();
    return result;
}

// Continues the current undo step or begins a new one: after a pause, a movement of the caret, another kind of change,
// or many letters. Not after each word, since store() takes some 50 ms.
void CTextEditTool::beginStep(Step next) {
    constexpr uint32_t pause = 2000; // in milliseconds
    constexpr int mostLetters = 30;
    const uint32_t now = GetTickCount();
    // Return begins a step of its own, and the letters after it still belong to it. Two formatting
    // commands in a row never share a step.
    const bool isSame =
        next == step ? next == Step::typing || next == Step::deletion : next == Step::typing && step == Step::paragraph;
    // The unsigned difference stays right when the tick count wraps: from 0xFFFFFF00 to 0x100 it
    // is 0x200, or 512 ms. The pause counts from the last change, not from the beginning of the
    // step. The 31st letter finds typedLetters at 30 and opens a new step.
    const bool goesOn = isSame && now - lastChange < pause && typedLetters < mostLetters;
    // Stores what the previous step has changed. An owner of a lent text asks for it instead.
    if (!goesOn && !lent) store();
    if (!goesOn) typedLetters = 0;
    if (next == Step::typing) ++typedLetters;
    step = next;
    lastChange = now;
}

void CTextEditTool::change(Step next, const std::function<HRESULT()>& how) {
    // Nothing is selected: changes the style of the next letter only.
    const bool isForNextLetter = next == Step::letters && edit->Copy(true) != S_OK;
    // Must precede how(), because it may store the text as it was before this change; afterwards
    // both changes would end up in one undo step.
    if (!isForNextLetter) beginStep(next);
    // Anything but S_OK counts as no change: nothing is marked, painted or stored.
    if (how() != S_OK) return;
    if (!isForNextLetter) showChange();
    // The page's own letters stay covered by white until the change is stored, which takes much of the page after a
    // smaller size was chosen. Keys are only stored at the end of their undo step.
    if (!isForNextLetter && !lent && (next == Step::letters || next == Step::other)) store();
    publish();
    if (next != Step::letters) scrollToCaret();
}

void CTextEditTool::showChange() {
    const bool wasTooLong = isTooLong, wasTooHigh = isTooHigh;
    RECT client;
    hasChanged = true;
    readStatus();
    if (view) view->GetClient(&client);
    // A picture that is too small can't be extended, so a new one is taken. Only the visible part
    // of the needed area counts, or a text reaching out of the window would cause this with each
    // key.
    if (!picture || !isInside(intersection(neededArea(), client), picture->area)) return showFromStart();
    const bool isFrameSame = isTooLong == wasTooLong && isTooHigh == wasTooHigh;
    // If the text begins or ceases to fit, the marks on the frame may change far from the letters,
    // so everything is drawn again.
    const RECT part = isFrameSame ? changedPart() : picture->area;
    draw(part);
    show(part);
}

RECT CTextEditTool::changedPart() const {
    constexpr int edge = 2;
    RECT part;
    // Without a known change, the whole picture is drawn.
    if (engine->GetChange(&part) != S_OK) return picture->area;
    picture->mapper().TransformRects(&part, &part, 1, {IVnxMapper::boundingBox});
    // Rows 50 to 70 become 48 to 72, limited to the picture.
    part = intersection(grown(part, edge), picture->area);
    // The full width, since whole rows are drawn again.
    return {picture->area.left, part.top, picture->area.right, part.bottom};
}

void CTextEditTool::publish() const {
    engine->PublishLook();
    enableCopying();
}

// ---- the mouse ------------------------------------------------------------------------------------------------------

HRESULT CTextEditTool::OnSetCursor(IVnxView& over) { return lent ? S_FALSE : CTextToolBase::OnSetCursor(over); }

void CTextEditTool::placeCaret() {
    // Takes the wish and resets it, so that activating the view again doesn't move the caret.
    const Caret wanted = std::exchange(firstCaret, Caret::atStart);
    Holder<IVnxMapper> mapper;
    if (!edit || wanted == Caret::atStart) return;
    if (wanted == Caret::selectsAll) return void(selected(edit->SelectAll()));
    const auto clicked = wanted == Caret::atMouse ? clickedAt() : std::nullopt;
    if (clicked && SUCCEEDED(view->GetDefaultMapper(mapper.out()))) {
        const POINT at = toDocument(*mapper, *clicked);
        edit->CaretToPoint(&at, false);
    } else if (wanted == Caret::atEnd || !restoreCaret()) {
        // Reached for atEnd, and also when neither a click nor a remembered place is available.
        edit->TextEnd(false);
    }
    // The results above aren't passed on: S_OK makes the caret appear and scroll into view in any
    // case.
    moved(S_OK);
}

// The first of several quick clicks places the caret, the second one marks a word, and the third one its paragraph. The
// click that has opened the text went to another tool; a double click that began with it still marks a word.
HRESULT CTextEditTool::press(IVnxView& over, POINT at, bool isTwice) {
    constexpr int still = 4; // in pixels at 96 dpi
    if (!edit || &over != view.get()) return S_FALSE;
    const uint32_t now = GetMessageTime();
    // Counts by itself, since Windows reports the third quick click as a single one. With a
    // double-click time of 500 ms, clicks at 1000, 1300 and 1700 at one place count 1, 2 and 3;
    // one at 2300 starts again at 1.
    clicks = now - clickTime <= GetDoubleClickTime() && isNear(at, clickPlace, px(still)) ? clicks + 1 : 1;
    clickTime = now;
    clickPlace = at;
    const HRESULT result = CTextToolBase::OnLButtonDown(over, at);
    if (result != S_OK || (clicks == 1 && !isTwice)) return result;
    // Ends the press that the base class has just begun, so that the marked word isn't taken for a
    // selection being dragged.
    OnLButtonUp(over, at);
    moved(clicks > 2 ? edit->SelectParagraph() : edit->SelectWord());
    return S_OK;
}

HRESULT CTextEditTool::OnPress(POINT inWindow, IVnxMapper& mapper) {
    const POINT at = toDocument(mapper, inWindow);
    const HRESULT result = edit->CaretToPoint(&at, heldKeys() & anyShift);
    return moved(result);
}

// Moves a point outside of the text into its frame, or to the nearest letters that don't fit into the frame.
POINT CTextEditTool::inFrame(POINT point) const {
    tagTRANSFORMMATRIX2D toFrame, toPage;
    const bool isFrame = !place.path || TextPlace::breaksLines(place.flags);
    // A text on a path without line breaks has no frame to clamp to, and without an inverse matrix
    // the point is left as it is.
    if (!isFrame || textPrepareInvFrameMatrix(&place, &toFrame) != S_OK) return point;
    textPrepareFrameMatrix(&place, &toPage);
    ObjectFrame corners;
    engine->GetArea(corners.data());
    // In the frame's own coordinates even a rotated frame is upright, so x and y can be limited
    // separately: with a frame from 0 to 100, an x of 130 becomes 100. The result is turned back
    // afterwards.
    mtTransformPointInplace(corners.data(), 4, &toFrame);
    const RECT all = boxOf(corners);
    mtTransformPointInplace(&point, 1, &toFrame);
    point = {std::clamp(point.x, all.left, all.right), std::clamp(point.y, all.top, all.bottom)};
    mtTransformPointInplace(&point, 1, &toPage);
    return point;
}

void CTextEditTool::TrackPoint(POINT& current) {
    // Uses a copy, so the caller's point stays where the mouse is.
    const POINT at = inFrame(current);
    moved(edit->CaretToPoint(&at, true));
}

// ---- keys -----------------------------------------------------------------------------------------------------------

HRESULT CTextEditTool::OnKey(uint32_t key) {
    // The base class has the first choice; only a key that it refuses with S_FALSE is used for
    // editing.
    if (const HRESULT result = CTextToolBase::OnKey(key); result != S_FALSE || !edit) return result;
    const bool extends = heldKeys() & anyShift, hasControl = heldKeys() & anyControl;
    for (const MovingKey& each : movingKeys) {
        if (each.key != key) continue;
        const HRESULT result = moved((edit.get()->*(hasControl ? each.withControl : each.alone))(extends));
        // S_FALSE at the end of a cell's text: the table tool then moves to the next cell.
        return lent && key != homeKey && key != endKey ? result : S_OK;
    }
    switch (key) {
    case escapeKey:
        if (lent) return S_FALSE;
        moved(edit->CollapseSelection());
        return S_OK;
    case returnKey:
        // In a cell, Return with Shift or Control is left to the owner.
        if (lent && (extends || hasControl)) return S_FALSE;
        change(Step::paragraph, [&] { return edit->NewParagraph(); });
        return S_OK;
    case backspaceKey:
    case deleteKey:
        change(Step::deletion, [&] {
            const bool isBefore = key == backspaceKey;
            // With Control and no selection, the word is selected first, and the deletion below
            // then removes it. An existing selection is deleted as it is.
            if (hasControl && edit->Copy(true) != S_OK) isBefore ? edit->PrevWord(true) : edit->NextWord(true);
            return isBefore ? edit->DeleteBefore(1) : edit->DeleteAfter(1);
        });
        return S_OK;
    case tabKey: KmfMessageBeep(); return S_OK;
    default: return S_FALSE;
    }
}

HRESULT CTextEditTool::OnChar(uint32_t character) {
    constexpr uint32_t blank = ' ', unbreakable = 0xA0;
    if (!edit) return S_FALSE;
    // Control with the space bar gives a no-break space, U+00A0.
    change(Step::typing,
           [&] { return edit->InsertChar(character == blank && heldKeys() & anyControl ? unbreakable : character); });
    return S_OK;
}

// ---- commands -------------------------------------------------------------------------------------------------------

HRESULT CTextEditTool::OnCommand(const InvokedItem& command) {
    HRESULT result = S_FALSE;
    if (edit && isOf(command, commands.get(), UIStates::document))
        result = format(command.item);
    else if (edit && isOfView(command))
        result = runInView(command.item);
    // Whatever isn't handled here with S_OK goes on to the base class.
    return result == S_OK ? S_OK : CTextToolBase::OnCommand(command);
}

HRESULT CTextEditTool::format(int item) {
    using namespace TextCommands;
    using namespace ObjectCommands;
    const int32_t value = commandData(commands.get(), UIStates::document, item);
    const bool isOn = isSwitchedOn(commands.get(), UIStates::document, item);
    const auto withStyle = [&](uint32_t kind, HRESULT (IVnxTextEdit::*apply)(int32_t)) {
        // The style comes with a reference, which is released after use. noStyle is applied like
        // any other value but has nothing to release.
        const int32_t style = GetDefaultStyle(kind);
        change(Step::letters, [&] { return (edit.get()->*apply)(style); });
        if (style != IVnxStyleList::noStyle) styles()->ReleaseStyleRef(style);
    };
    switch (item) {
    case ObjectCell::fontFace: change(Step::letters, [&] { return edit->SetCharValueA(value); }); return S_OK;
    case ObjectCell::charSet: change(Step::letters, [&] { return edit->SetCharValueB(value); }); return S_OK;
    case ObjectCell::fontSize:
        // The command carries the bits of a float in its integer: 0x41400000 is 12.0.
        change(Step::letters, [&] { return edit->SetCharValueC(std::bit_cast<float>(value)); });
        return S_OK;
    case ObjectCell::lineSpacing:
        change(Step::other, [&] { return edit->SetCharValueD(std::bit_cast<float>(value)); });
        return S_OK;
    case bold:
    case italic:
    case underlined:
    case struckOut: {
        // Needs the four commands to be consecutive, beginning with bold: offsets 0 to 3 give the
        // bits 1, 2, 4 and 8.
        const uint32_t bit = 1u << (item - bold);
        change(Step::letters, [&] { return isOn ? edit->SetFontBits(bit) : edit->ClearFontBits(bit); });
        return S_OK;
    }
    case alignLeft:
    case alignRight:
    case TextCommands::center:
    case justify:
    case spread: change(Step::other, [&] { return edit->SetAlignment(alignments[item - alignLeft]); }); return S_OK;
    case applyFill:
    case applyFillColor: withStyle(recordFillStyle, &IVnxTextEdit::FormatA); return S_OK;
    case applyPen:
    case applyPenColor: withStyle(recordPenStyle, &IVnxTextEdit::FormatB); return S_OK;
    // Changes only how later letters are inserted, so it needs no undo step.
    case overwrites: engine->SetOptionB(isOn); return S_OK;
    case letters:
    case paragraphs:
    case applyShadow:
    // S_OK keeps OnCommand() from passing these on to the base class.
    case applyTransparency: return S_OK; // letters don't support these
    default: return S_FALSE;
    }
}

HRESULT CTextEditTool::runInView(int item) {
    switch (item) {
    case ViewCommands::selectAll: selected(edit->SelectAll()); return S_OK;
    case ViewCommands::deleteObjects: change(Step::deletion, [&] { return edit->DeleteAfter(1); }); return S_OK;
    // Leaves the text as it is, so it bypasses change() and doesn't end the undo step.
    case ViewCommands::copy: edit->Copy(false); return S_OK;
    case ViewCommands::cut: change(Step::other, [&] { return edit->Cut(false); }); return S_OK;
    case ViewCommands::paste: change(Step::other, [&] { return edit->Paste(false); }); return S_OK;
    default: return S_FALSE;
    }
}

void CTextEditTool::switchClipboard(bool isOwn) const {
    Holder<IVnxUIManager> ofView;
    view->GetViewUIManager(ofView.out(), true);
    for (const int item : {ViewCommands::copy, ViewCommands::cut, ViewCommands::paste})
        switchCommand(ofView.get(), UIStates::view, item, IVnxUIManager::shown, isOwn);
    enableCopying();
    enablePasting();
}

void CTextEditTool::enable(int item, HRESULT test) const {
    Holder<IVnxUIManager> ofView;
    // `test` comes from a trial call such as Copy(true). Only S_OK enables the command; S_FALSE
    // and errors disable it.
    if (view && SUCCEEDED(view->GetViewUIManager(ofView.out(), true)))
        switchCommand(ofView.get(), UIStates::view, item, IVnxUIManager::enabled, test == S_OK);
}
void CTextEditTool::enableCopying() const {
    if (!edit) return;
    enable(ViewCommands::copy, edit->Copy(true));
    enable(ViewCommands::cut, edit->Cut(true));
}
void CTextEditTool::enablePasting() const { // asks other programs for the content of the clipboard
    if (edit) enable(ViewCommands::paste, edit->Paste(true));
}
