// The whole program on the desktop in memory: it starts, and ends after every step that may fail.
#include <gtest/gtest.h>

#include "KPX5Res_ids.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/shell/kpx_app.h"
#include "platform/desktop/memory_host.h"

namespace {

struct TestApp : CKpxApp {
    int lastStep = 0; // 0: all of them
    int steps = 0;
    std::function<void()> running;

    bool StepDone(int number) override {
        steps = number;
        return number != lastStep;
    }
    int Run() override {
        memoryHost().pump();
        if (running) running();
        if (mainWindow) memoryHost().close(*mainWindow);
        return CKpxApp::Run();
    }
};

struct Program : testing::Test {
    MemoryHost& desktop = memoryHost();
    Program() {
        SettingsWriteString("Preferences\\Folders", "MyPicturesFolder", "/tmp"); // nobody asks where they are
    }
    int start(TestApp& app, std::vector<const char*> arguments = {}) {
        arguments.insert(arguments.begin(), "KPX5");
        return app.Main(int(arguments.size()), arguments.data());
    }
};

TEST_F(Program, EndsInOrderAfterEveryStep) {
    int steps = 0;
    {
        TestApp app;
        EXPECT_EQ(start(app), 0);
        steps = app.steps;
    }
    EXPECT_GT(steps, 15);
    for (int last = 1; last <= steps; ++last) {
        TestApp app;
        app.lastStep = last;
        start(app);
        EXPECT_EQ(app.steps, last);
        EXPECT_EQ(GetAppSkin(), nullptr);
    }
}

TEST_F(Program, Picture) {
    TestApp app;
    app.running = [&] {
        desktop.pump();
        desktop.savePicture(*app.mainWindow, "/tmp/main.png");
    };
    start(app);
}

} // namespace
