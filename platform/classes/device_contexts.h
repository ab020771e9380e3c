// Classes that own a device context and can be passed to all drawing functions.
//
//     void Pane::OnPaint() {
//         CPaintDC dc(*this);
//         FillSolidRect(dc, dc.paint.rcPaint, ground);
//     }
#pragma once

#include "platform/classes/gdi_objects.h"
#include "platform/graphics/saved_state.h"
#include "platform/windows/window.h"

#pragma GCC visibility push(default)

class CDC {
public:
    operator HDC() const { return dc; }
    CDC(const CDC&) = delete;
    CDC& operator=(const CDC&) = delete;

protected:
    explicit CDC(HDC dc)
        : dc(dc) {}
    ~CDC() = default;
    HDC dc;
};

class CPaintDC : public CDC { // for WM_PAINT, clipped to the invalid area
public:
    explicit CPaintDC(HWND window)
        : CDC(nullptr)
        , window(window) {
        dc = BeginPaint(window, &paint);
    }
    ~CPaintDC() { EndPaint(window, paint); }
    PAINTSTRUCT paint;

private:
    HWND window;
};

class CClientDC : public CDC { // drawing appears on the screen immediately; null: a context for measuring
public:
    explicit CClientDC(HWND window)
        : CDC(GetDC(window))
        , window(window) {}
    ~CClientDC() { ReleaseDC(window, dc); }

private:
    HWND window;
};

class CWindowDC : public CDC { // includes the frame of the window
public:
    explicit CWindowDC(HWND window)
        : CDC(GetWindowDC(window))
        , window(window) {}
    ~CWindowDC() { ReleaseDC(window, dc); }

private:
    HWND window;
};

// A bitmap in memory, to be drawn first and then copied to the screen as a whole.
class CMemoryDC : public CDC {
public:
    explicit CMemoryDC(HDC like)
        : CDC(CreateCompatibleDC(like)) {}
    CMemoryDC(HDC like, SIZE size)
        : CMemoryDC(like) {
        bitmap = CreateCompatibleBitmap(like, size.cx, size.cy);
        SelectObject(dc, bitmap);
    }
    ~CMemoryDC() { DeleteDC(dc); }
    CBitmap bitmap;
};

#pragma GCC visibility pop
