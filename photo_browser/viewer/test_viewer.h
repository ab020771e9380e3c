// For tests: a viewer in a window, a folder with pictures, and a running browser core.
#pragma once

#include <gmock/gmock.h>

#include "browser_core/thumbnails/test_pictures.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/viewer/viewer_wnd.h"
#include "platform/classes/test_objects.h"

// The order of the members matters: they are destroyed in reverse, so the viewer goes before the
// frame, context and core that it was given.
struct ViewerTest : testing::Test {
    ViewerTest() {
        desktop.translate = nullptr;
        EXPECT_TRUE(viewer.Create(frame, 0, {0, 0, 200, 160}));
        EXPECT_TRUE(viewer.Attach(core.cache, context));
        context.SetTreeAndViewer(nullptr, &viewer);
    }
    ~ViewerTest() override {
        DestroyWindow(viewer);
        // Destroying the window must also take the viewer out of the context, or the context would
        // keep a dangling pointer.
        EXPECT_EQ(context.GetViewer(), nullptr);
    }

    std::string picture(const std::string& name, COLORREF color, int width = 320, int height = 200) {
        const std::string path = disk.path + "/" + name;
        savePicture(path, color, width, height);
        return path;
    }
    // Shows the file and waits until it is loaded.
    void show(const std::string& path) {
        viewer.ShowFile(path);
        EXPECT_TRUE(pumpUntil([&] { return viewer.GetShown(); }));
        // A loaded file may still have messages waiting, such as those for painting, which must be
        // handled before pixels are compared.
        desktop.pump();
    }
    COLORREF middle() {
        const RECT area = viewer.GetDisplayRect();
        return desktop.pixel(viewer, {area.width() / 2, area.height() / 2});
    }
    std::string title() const { return GetWindowText(frame); }

    MemoryHost& desktop = memoryHost();
    TestFolder disk;
    TestProgram program;
    CoreWithCache core;
    CAppContext context;
    Ground frame;
    CViewerWnd viewer;
};
