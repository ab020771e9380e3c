/*
 * Sets and reads single values of a context's drawing state, such as colors and modes. Most
 * setters only state which member to change, whether the argument is valid and what to return on
 * failure; `change` does the rest. The values are merely stored here and take effect when
 * something is drawn later.
 */
#include <utility>

#include "platform/graphics/context.h"
#include "platform/graphics/pattern_scale.h"

namespace {

// Sets a value of the state and returns the previous one, or `failure` if the context or an argument is invalid.
template <typename Value>
Value change(HDC dc, Value DrawState::*place, Value value, bool valid, DrawCall call, Value failure = {}) {
    auto context = contexts().find(dc);
    if (!context || !valid) return failure;
    // Recorded only after both checks, so a refused call leaves no trace in the recording.
    context->record(call, {int(value)});
    return std::exchange(context->state.*place, value);
}

template <typename Value>
Value current(HDC dc, Value DrawState::*place, Value failure = {}) {
    auto context = contexts().find(dc);
    return context ? context->state.*place : failure;
}

} // namespace

int SetROP2(HDC dc, int mode) {
    // The failure value is 0 by default, which can't be mistaken for a previous mode because
    // R2_BLACK is 1.
    return change(dc, &DrawState::rop2, mode, mode >= R2_BLACK && mode <= R2_WHITE, DrawCall::SetROP2);
}
int GetROP2(HDC dc) { return current(dc, &DrawState::rop2); }

int SetBkMode(HDC dc, int mode) {
    return change(dc, &DrawState::backgroundMode, mode, mode == TRANSPARENT || mode == OPAQUE, DrawCall::SetBkMode);
}

COLORREF SetBkColor(HDC dc, COLORREF color) {
    // Any color is accepted. Failure needs CLR_INVALID here, since 0 is black and could be the
    // previous color.
    return change(dc, &DrawState::backgroundColor, color, true, DrawCall::SetBkColor, CLR_INVALID);
}

COLORREF SetTextColor(HDC dc, COLORREF color) {
    return change(dc, &DrawState::textColor, color, true, DrawCall::SetTextColor, CLR_INVALID);
}
COLORREF GetTextColor(HDC dc) { return current(dc, &DrawState::textColor, CLR_INVALID); }

int SetPolyFillMode(HDC dc, int mode) {
    return change(dc, &DrawState::fillMode, mode, mode == ALTERNATE || mode == WINDING, DrawCall::SetPolyFillMode);
}

int SetStretchBltMode(HDC dc, int mode) {
    return change(dc, &DrawState::stretchMode, mode, mode >= BLACKONWHITE && mode <= HALFTONE,
                  DrawCall::SetStretchBltMode);
}

bool SetMiterLimit(HDC dc, float limit) {
    auto context = contexts().find(dc);
    // Written as a negation so that NaN, for which every comparison is false, is refused too.
    if (!context || !(limit >= 1)) return false;
    context->state.miterLimit = limit;
    // The record takes integers, so the limit is stored in thousandths: 2.5 becomes 2500.
    context->record(DrawCall::SetMiterLimit, {int(limit * 1000)});
    return true;
}

bool SetBrushOrgEx(HDC dc, int x, int y, POINT* old) {
    auto context = contexts().find(dc);
    if (!context) return false;
    if (old) *old = context->state.brushOrigin;
    context->state.brushOrigin = {x, y};
    context->record(DrawCall::SetBrushOrg, {x, y});
    return true;
}

bool SetPatternScale(HDC dc, int scale) {
    constexpr int most = 64;
    auto context = contexts().find(dc);
    if (!context || scale < 1 || scale > most) return false;
    // Unlike the other setters here, this one makes no record of the call.
    context->state.patternScale = scale;
    return true;
}
