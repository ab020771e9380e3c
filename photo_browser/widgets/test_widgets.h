// For tests: the default skin and the program's texts are loaded, and widgets have a window to stand in.
#pragma once

#include "photo_browser/base/skin.h"
#include "platform/classes/device_contexts.h"
#include "platform/classes/test_objects.h"
#include "platform/classes/win_app.h"
#include "platform/windows/dialog.h"
#include "platform/windows/resources.h"

struct WidgetGround : CWnd {
    WidgetGround(int width = 400, int height = 300) {
        [[maybe_unused]] static const bool ready = [] {
            memoryHost();
            SetResourceModule(LoadResourceLibrary("KPX5Res"));
            auto skin = std::make_unique<CSkin>();
            EXPECT_TRUE(skin->Load(defaultSkinName));
            setTheme(skin->GetTheme());
            SetAppSkin(std::move(skin));
            return true;
        }();
        heard.clear();
        memoryHost().moveTo(nullptr, {1279, 799});
        Create({.x = 0, .y = 0, .cx = width, .cy = height, .style = WS_VISIBLE});
    }

    // "Id:code" for each notice and command.
    Answer OnCommand(UINT id, int code, HWND) override {
        hear(std::to_string(id) + ":" + std::to_string(code));
        return 0;
    }
};

inline COLORREF pixelAt(HWND window, int x, int y) { return memoryHost().pixel(window, {x, y}); }
