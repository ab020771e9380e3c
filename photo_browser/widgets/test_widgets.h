// For tests: loads the default skin and the program's texts, and provides a parent window for widgets.
#pragma once

#include "interface/test_ground.h"
#include "photo_browser/base/skin.h"
#include "platform/windows/resources.h"

inline void loadSkinAndTexts() {
    [[maybe_unused]] static const bool ready = [] {
        memoryHost();
        SetResourceModule(LoadResourceLibrary("KPX5Res"));
        auto skin = std::make_unique<CSkin>();
        EXPECT_TRUE(skin->Load(defaultSkinName));
        setTheme(skin->GetTheme());
        SetAppSkin(std::move(skin));
        return true;
    }();
}

struct WidgetGround : ControlGround {
    WidgetGround(int width = 400, int height = 300)
        : ControlGround((loadSkinAndTexts(), width), height) {}
};
