// Sets up the texts and the skin that tests of the program's windows need.
#pragma once

#include "photo_browser/base/skin.h"
#include "platform/classes/win_app.h"
#include "platform/windows/resources.h"

struct TestProgram {
    TestProgram() {
        SetResourceModule(LoadResourceLibrary("KPX5Res"));
        auto skin = std::make_unique<CSkin>();
        if (!skin->Load(defaultSkinName)) std::abort();
        setTheme(skin->GetTheme());
        SetAppSkin(std::move(skin));
    }
    ~TestProgram() {
        SetAppSkin(nullptr);
        FreeResourceLibrary(GetResourceModule());
        SetResourceModule(nullptr);
    }
};
