/*
 * Turns mouse events into the drag of a handle: Press() grabs it, Move() pulls it once the pointer
 * has left the surroundings of the press, and Release() applies the result.
 */
#include "v3_engine/editing/handle_editor.h"

#include "v3_engine/editing/pointing.h"

bool V3HandleEditor::Press(const V3Mouse& mouse) {
    const std::optional<int> handle = FindHandle(mouse.pixel);
    if (!handle) return false;
    pressed = mouse.pixel;
    hasMoved = false;
    Grab(*handle);
    document.ShowMarks();
    return true;
}

void V3HandleEditor::Move(const V3Mouse& mouse) {
    if (!pressed) return;
    // Stays set when the pointer comes back, so a handle can be returned to its old place.
    hasMoved |= !isNearPixel(mouse.pixel, *pressed);
    if (!hasMoved) return;
    Pull(mouse);
    document.ShowMarks();
}

void V3HandleEditor::Release(const V3Mouse& mouse) {
    Move(mouse);
    // Read before Drop(), which clears it.
    const bool isMeant = hasMoved;
    Drop();
    if (isMeant) Apply();
}

void V3HandleEditor::Drop() {
    if (!pressed) return;
    pressed.reset();
    hasMoved = false;
    hidePointing(document, view);
    document.ShowMarks();
}

StockCursor V3HandleEditor::GetCursor(const V3Mouse& mouse) const {
    return pressed || FindHandle(mouse.pixel) ? StockCursor::Cross : StockCursor::Arrow;
}
