#include "platform/classes/wait_cursor.h"

#include <algorithm>

#include "platform/windows/window.h"

namespace {
int running = 0;
HCURSOR before = nullptr;
} // namespace

int waitCursors() { return running; }

void setWaitCursors(int count) {
    bool waited = running > 0;
    running = std::max(count, 0);
    if ((running > 0) == waited) return;
    if (running > 0)
        before = SetCursor(LoadCursor(StockCursor::Wait));
    else
        SetCursor(before);
}

bool showWaitCursor() {
    if (running > 0) SetCursor(LoadCursor(StockCursor::Wait));
    return running > 0;
}

void BeginWaitCursor() { setWaitCursors(running + 1); }
void EndWaitCursor() { setWaitCursors(running - 1); }
