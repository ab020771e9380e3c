// The pointer's shape and place.
#include "platform/base/handle_table.h"
#include "platform/graphics/pixels.h"
#include "platform/windows/host.h"
#include "platform/windows/input_queue.h"
#include "platform/windows/window_tree.h"

namespace {

// Either one of the host's stock shapes or an own picture; `stock` is -1 for a picture.
struct Cursor {
    int stock = -1;
    Pixels picture;
    POINT hotSpot;
};

HandleTable<HCURSOR, Cursor>& cursors() {
    static HandleTable<HCURSOR, Cursor> table;
    return table;
}

HCURSOR currentCursor = nullptr;
// The pointer is visible from 0 upwards. Calls have to be balanced: after two hides (-2), it takes
// two shows to display it again.
int showCount = 0;

// What the host was told last, so that setting the same cursor with each mouse move doesn't reach
// it again.
struct Told {
    uint64_t surface = 0;
    HCURSOR cursor = nullptr;
    bool hidden = false;
    bool operator==(const Told&) const = default;
} told;

// If a window has captured the pointer, its cursor is displayed.
uint64_t surfaceWithPointer() {
    if (HWND capturing = GetCapture()) return surfaceOf(capturing);
    if (HWND window = InputQueue::instance().windowUnderPointer()) return surfaceOf(window);
    return surfaceOf(WindowFromPoint(host().pointer()));
}

// Each surface remembers the cursor that was set for it.
void tellHost() {
    uint64_t surface = surfaceWithPointer();
    Told now{surface, currentCursor, showCount < 0};
    // Without a surface, `told` stays as it is, so a later call still passes the cursor on.
    if (!surface || now == told) return;
    told = now;
    std::shared_ptr<Cursor> cursor = showCount >= 0 ? cursors().find(currentCursor) : nullptr;
    if (cursor && cursor->picture) {
        const PixelMemory& pixels = *cursor->picture;
        host().setCursor(surface, HostBuffer{pixels.row(0), pixels.rowBytes, pixels.width, pixels.height},
                         cursor->hotSpot);
    } else
        host().setCursor(surface, cursor ? cursor->stock : -1);
}

} // namespace

HCURSOR LoadCursor(StockCursor cursor) {
    // One shared handle for each stock cursor, made at the first request. The size relies on
    // AppStarting being the last enumerator.
    static std::array<HCURSOR, size_t(StockCursor::AppStarting) + 1> stock{};
    HCURSOR& handle = stock.at(size_t(cursor));
    if (!handle) handle = cursors().add(std::make_shared<Cursor>(Cursor{int(cursor)}));
    return handle;
}

HCURSOR CreateCursor(HBITMAP bitmap, POINT hotSpot) {
    Pixels source = pixelsOfBitmap(bitmap);
    if (!source || source->bitsPerPixel != 32) return nullptr;
    Pixels picture = createPixels({source->width, source->height, 32, true});
    if (!picture) return nullptr;
    // Copied row by row, since the rows of the two pictures may differ in their padding.
    for (int y = 0; y < picture->height; ++y)
        std::copy_n(source->row(y), size_t(source->width) * 4, picture->row(y));
    return cursors().add(std::make_shared<Cursor>(Cursor{-1, picture, hotSpot}));
}

HCURSOR SetCursor(HCURSOR cursor) {
    HCURSOR before = std::exchange(currentCursor, cursor);
    // host() would open the desktop, so without one the cursor is only remembered.
    if (hasHost()) tellHost();
    return before;
}

int ShowCursor(bool show) {
    showCount += show ? 1 : -1;
    if (hasHost()) tellHost();
    return showCount;
}

bool GetCursorPos(POINT* point) {
    if (!point) return false;
    *point = host().pointer();
    return true;
}

// Also useful with the current position: the window under the pointer then sets its cursor again.
bool SetCursorPos(int x, int y) {
    host().setPointer({x, y});
    InputQueue::instance().refreshPointer();
    return true;
}
