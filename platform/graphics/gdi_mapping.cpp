/*
 * Reads and changes the mapping between logical coordinates and device pixels that a context keeps
 * in its state. The setters check their input, hand out the old value, change the mapping and then
 * record the call, so a refused call leaves both the mapping and the record alone. Points that a
 * path already holds were converted when they were added and don't follow a later change.
 */
#include "platform/graphics/context.h"

int SetMapMode(HDC dc, int mode) {
    auto context = contexts().find(dc);
    // Zero can stand for failure because the valid modes start at MM_TEXT, which is 1.
    if (!context || mode < MM_TEXT || mode > MM_ANISOTROPIC) return 0;
    Mapping& mapping = context->state.mapping;
    int old = mapping.mode();
    DeviceInfo device = context->sink().device();
    // Choosing the current mode again leaves the mapping untouched, but the call is still
    // recorded.
    if (mode != old) mapping.setMode(mode, device.dotsPerInch, device.pixels);
    context->record(DrawCall::SetMapMode, {mode});
    return old;
}

int GetMapMode(HDC dc) {
    auto context = contexts().find(dc);
    return context ? context->state.mapping.mode() : 0;
}

bool SetWindowOrgEx(HDC dc, int x, int y, POINT* old) {
    auto context = contexts().find(dc);
    if (!context) return false;
    if (old) *old = context->state.mapping.windowOrigin();
    context->state.mapping.setWindowOrigin({x, y});
    context->record(DrawCall::SetWindowOrg, {x, y});
    return true;
}

bool SetViewportOrgEx(HDC dc, int x, int y, POINT* old) {
    auto context = contexts().find(dc);
    if (!context) return false;
    if (old) *old = context->state.mapping.viewportOrigin();
    context->state.mapping.setViewportOrigin({x, y});
    context->record(DrawCall::SetViewportOrg, {x, y});
    return true;
}

// In modes with fixed extents, this changes nothing and succeeds.
bool SetWindowExtEx(HDC dc, int x, int y, SIZE* old) {
    auto context = contexts().find(dc);
    // A zero extent gives no usable scale, so it is refused before `old` is written. Negative
    // extents pass.
    if (!context || !x || !y) return false;
    if (old) *old = context->state.mapping.windowExtent();
    context->state.mapping.setWindowExtent({x, y});
    context->record(DrawCall::SetWindowExt, {x, y});
    return true;
}

bool SetViewportExtEx(HDC dc, int x, int y, SIZE* old) {
    auto context = contexts().find(dc);
    if (!context || !x || !y) return false;
    if (old) *old = context->state.mapping.viewportExtent();
    context->state.mapping.setViewportExtent({x, y});
    context->record(DrawCall::SetViewportExt, {x, y});
    return true;
}

bool GetWindowOrgEx(HDC dc, POINT* origin) {
    auto context = contexts().find(dc);
    if (!context || !origin) return false;
    *origin = context->state.mapping.windowOrigin();
    return true;
}

bool GetWindowExtEx(HDC dc, SIZE* extent) {
    auto context = contexts().find(dc);
    if (!context || !extent) return false;
    *extent = context->state.mapping.windowExtent();
    return true;
}

bool GetViewportOrgEx(HDC dc, POINT* origin) {
    auto context = contexts().find(dc);
    if (!context || !origin) return false;
    *origin = context->state.mapping.viewportOrigin();
    return true;
}

bool GetViewportExtEx(HDC dc, SIZE* extent) {
    auto context = contexts().find(dc);
    if (!context || !extent) return false;
    *extent = context->state.mapping.viewportExtent();
    return true;
}

bool LPtoDP(HDC dc, std::span<POINT> points) {
    auto context = contexts().find(dc);
    if (!context) return false;
    // Converts in place to whole pixels, whereas drawing uses the finer FixedPoint coordinates of
    // toDevice.
    for (POINT& point : points)
        point = context->state.mapping.toPixel(point);
    return true;
}

bool DPtoLP(HDC dc, std::span<POINT> points) {
    auto context = contexts().find(dc);
    if (!context) return false;
    // This can't always undo LPtoDP: at ten logical units per pixel, 1 and 4 both become pixel 0
    // and can't be told apart afterwards.
    for (POINT& point : points)
        point = context->state.mapping.toLogical(point);
    return true;
}
