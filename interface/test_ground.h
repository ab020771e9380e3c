// For tests: a parent window for controls that records their notifications.
#pragma once

#include "platform/classes/device_contexts.h"
#include "platform/classes/test_objects.h"
#include "platform/classes/win_app.h"
#include "platform/windows/dialogs/dialog.h"

struct ControlGround : CWnd {
    ControlGround(int width = 400, int height = 300) {
        heard.clear();
        memoryHost().moveTo(nullptr, {1279, 799});
        Create({.x = 0, .y = 0, .cx = width, .cy = height, .style = WS_VISIBLE});
    }

    // Records "id:code" for each notification and command.
    Answer OnCommand(UINT id, int code, HWND) override {
        hear(std::to_string(id) + ":" + std::to_string(code));
        return 0;
    }
};

inline COLORREF pixelAt(HWND window, int x, int y) { return memoryHost().pixel(window, {x, y}); }
