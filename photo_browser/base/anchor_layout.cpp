/*
 * Stores how far each edge of a control lies from its anchor, and computes the edges back from
 * these distances when the parent has another size. Reposition() changes none of the records, so
 * rounding errors don't add up over many changes of size.
 */
#include "photo_browser/base/anchor_layout.h"

#include "platform/windows/window.h"

bool CAnchorLayout::AddControl(HWND control, Anchor left, Anchor top, Anchor right, Anchor bottom, unsigned options) {
    const HWND parent = GetParent(control);
    RECT place;
    if (!IsWindow(control) || !parent || !GetClientRect(parent, &registered) || !GetWindowRect(control, &place))
        return false;
    // GetWindowRect() returns screen coordinates, but the offsets are measured in the parent's
    // client area.
    POINT corners[] = {{place.left, place.top}, {place.right, place.bottom}};
    MapWindowPoints(nullptr, parent, corners, 2);
    // Far counts from the far edge: in a client area 400 wide, a right edge at 390 is stored as
    // 10, and at a width of 500 Reposition() puts it at 490.
    const auto offset = [](int edge, Anchor anchor, int far) { return anchor == Far ? far - edge : edge; };
    entries.push_back({control,
                       left,
                       top,
                       right,
                       bottom,
                       {offset(corners[0].x, left, registered.right), offset(corners[0].y, top, registered.bottom),
                        offset(corners[1].x, right, registered.right), offset(corners[1].y, bottom, registered.bottom)},
                       options});
    return true;
}

bool CAnchorLayout::RemoveControl(HWND control) {
    return std::erase_if(entries, [=](const Entry& entry) { return entry.control == control; }) > 0;
}

void CAnchorLayout::Reposition(HWND parent) const {
    RECT client;
    if (!GetClientRect(parent, &client)) return;
    const int half = int((client.width() - registered.width()) * 0.5 + 0.5);
    const auto edge = [&](int offset, Anchor anchor, int far) {
        return anchor == Far ? far - offset : anchor == Half ? offset + half : offset;
    };
    HDWP moves = BeginDeferWindowPos(int(entries.size()));
    for (const Entry& entry : entries) {
        // Passes over controls destroyed since, as one bad handle would make the whole batch fail.
        if (!IsWindow(entry.control)) continue;
        const int x = edge(entry.offsets.left, entry.left, client.right);
        const int y = edge(entry.offsets.top, entry.top, client.bottom);
        moves = DeferWindowPos(
            moves, entry.control, nullptr, x, y, edge(entry.offsets.right, entry.right, client.right) - x,
            edge(entry.offsets.bottom, entry.bottom, client.bottom) - y, SWP_NOZORDER | SWP_NOACTIVATE);
    }
    EndDeferWindowPos(moves);
    // Comes after the moves, so that the controls are redrawn at their new places. EraseGround has
    // an effect only together with Invalidate.
    for (const Entry& entry : entries)
        if (entry.options & Invalidate) InvalidateRect(entry.control, nullptr, entry.options & EraseGround);
}
