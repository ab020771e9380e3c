// Runs the whole program on a desktop in memory:
//
//     TEST_F(Program, OpensFolders) {
//         start([&](CMainFrame& frame) { frame.BrowsePath(pictures.path); }); // it ends when this returns
//     }
#pragma once

#include <gtest/gtest.h>

#include "photo_browser/base/settings.h"
#include "photo_browser/shell/kpx_app.h"
#include "platform/base/test_folder.h"
#include "platform/desktop/memory_host.h"

struct TestApp : CKpxApp {
    int lastStep = 0; // ends the start after this step; 0: runs all steps
    int steps = 0;
    std::function<void(CMainFrame&)> running;

    bool StepDone(int number) override {
        steps = number;
        return number != lastStep;
    }
    int Run() override {
        memoryHost().translate = [this](MSG& message) { return PreTranslateMessage(message); };
        memoryHost().pump();
        if (running) running(dynamic_cast<CMainFrame&>(*mainWindow));
        if (mainWindow) memoryHost().close(*mainWindow);
        memoryHost().translate = {};
        return CKpxApp::Run();
    }
};

struct Program : testing::Test {
    MemoryHost& desktop = memoryHost();
    const TestFolder pictures;
    Program() {
        // Otherwise the program would ask for this folder.
        SettingsWriteString("Preferences\\Folders", "MyPicturesFolder", pictures.path);
    }
    int start(const std::function<void(CMainFrame&)>& running = {}, int lastStep = 0) {
        TestApp app;
        app.running = running;
        app.lastStep = lastStep;
        const int code = app.Main(int(arguments.size()), arguments.data());
        steps = app.steps;
        return code;
    }
    std::vector<const char*> arguments{"KPX5"};
    int steps = 0;

    // Closes the next message box and returns its texts.
    void answer(std::string& text) {
        desktop.later([&] {
            EnumChildWindows(GetActiveWindow(), [&](HWND control) {
                text += GetWindowText(control);
                return true;
            });
            desktop.press(VK_RETURN);
        });
    }
};
