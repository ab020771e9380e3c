/*
 * Turns a press, a drag and a release into a line, and creates a text along it once a letter is
 * typed or text is pasted. `line` is set by Press and outlasts Release, which is when letters are
 * taken, until Drop clears it. make() then hands over to a V3HeadingEditor, which gets the letter
 * or command that caused it.
 */
#include "v3_engine/editing/heading_maker.h"

#include "v3_engine/document/change.h"
#include "v3_engine/editing/heading_editor.h"
#include "v3_engine/editing/marks.h"
#include "v3_engine/editing/pointing.h"
#include "v3_engine/editing/text_clipboard.h"

void V3HeadingMaker::Start() {
    const CV3Change change(document, view.GetPage(), CV3Bounds());
    document.GetDefaultTextStyle(); // the first call adds the style, which needs the CV3Change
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
    // A pointer still near the pressed pixel counts as a click and leaves both ends equal, which
    // make() tests for.
    end = isNearPixel(mouse.pixel, pressed) ? start : aimedPoint(document, view, mouse, start);
    showPointing(document, view, end, start);
    document.ShowMarks();
}

void V3HeadingMaker::Release(const V3Mouse& mouse) {
    Move(mouse);
    isDragging = false;
    hidePointing(document, view);
}

void V3HeadingMaker::Drop() {
    line.reset();
    isDragging = false;
    hidePointing(document, view);
    document.ShowMarks();
}

// Creates the text, and starts the editor for it.
std::shared_ptr<V3HeadingEditor> V3HeadingMaker::make() const {
    const auto [start, end] = *line;
    NodePath path;
    path.moveTo(start);
    // A click at (500, 300) gives a path to (501, 300), so that the text has a horizontal
    // direction.
    path.lineTo(start == end ? POINT{start.x + 1, start.y} : end); // it grows with the text
    const auto made = std::make_shared<CV3ArtText>();
    CV3Place place;
    {
        // The inner scope ends this step before the editor starts.
        const CV3UndoStep step(document, view.GetPage(), CV3Bounds());
        made->SetNodes(path.nodes, false, nullptr);
        place = insertDrawn(document, view, made);
        made->SetTextStyle(document.GetNewTextStyle(), nullptr);
        CV3LetterLook letters;
        letters.fill.kind = CV3Fill::solid;
        letters.fill.color = document.GetNewTextStyle().color;
        made->SetLooks({{}, {}, {}, letters}, nullptr);
        document.selection.Select(place, CV3Selection::Others::leave);
    }
    const auto editor = std::make_shared<V3HeadingEditor>(document, view, place);
    startEditing(document, editor);
    return editor;
}

void V3HeadingMaker::Letter(char32_t letter) {
    // Return alone must not create a text without letters.
    if (V3Writing::IsText(letter) && letter != '\r') make()->Letter(letter);
}

bool V3HeadingMaker::Run(V3EditCommand command) {
    // make() comes last because it changes the document: with nothing to paste, no text is
    // created.
    return command == V3EditCommand::paste && TakesLetters() && hasTextToPaste() && make()->Run(command);
}

void V3HeadingMaker::DrawMarks(HDC dc, const CV3Mapper& mapper) const {
    if (!line) return;
    const V3DottedLines lines(dc);
    const POINT from = mapper.DocToDevicePoint(line->first), to = mapper.DocToDevicePoint(line->second);
    MoveToEx(dc, from.x, from.y);
    LineTo(dc, to.x, to.y);
    if (isDragging) return;
    const CV3PathLetters letters(document.GetNewTextStyle());
    // The caret joins the first and last corners of a cell at the start of the line, turned to the
    // line's angle.
    const auto caret = letters.GetCell({'\r', line->first, pointAngle(line->first, line->second)});
    drawCaret(dc, mapper, caret.front(), caret.back());
}
