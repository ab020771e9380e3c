// For tests: a picture in the editor's view, with a host that records what the view reports.
#pragma once

#include "imaging/core/image_sources.h"
#include "interface/test_ground.h"
#include "interface/test_image.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/editor_views/bitmap_view.h"

// Puts a CKpxEditorViewBmp into a test window and plays the editor around it. The struct is both
// the parent window and the view's host. What the view asks for comes from plain fields that a
// test can set; the texts, zoom factor and modified flag that it reports are kept in fields that a
// test can read.
struct TestEditor : ControlGround, EditorHost {
    explicit TestEditor(int width = 400, int height = 300)
        : ControlGround(width, height) {
        view.SetEditorWnd(this);
        view.Create(*this, 0, {0, 0, width, height});
        context.SetEditorBkColor(ground);
        memoryHost().translate = nullptr;
    }

    HWND HostWindow() const override { return *this; }
    CAppContext& GetAppContext() const override { return context; }
    const std::string& GetPath() const override { return path; }
    const std::string& GetTitle() const override { return path; }
    bool IsFullScreen() const override { return isFullScreen; }
    bool IsSeen() const override { return isSeen; }
    void SetModified(bool on) override { isModified = on; }
    void SetStatusText(int pane, const std::string& text) override { status[pane] = text; }
    void SetZoomValue(float factor) override { zoom = factor; }
    bool SelectTool(int number) override { return view.SetTool(number); }
    int GetSelectedTool() const override { return view.GetCurrentTool(); }

    // Goes through the view's current geometry, so the result changes with zooming and scrolling.
    POINT pointOf(POINT pixel) const { return view.GetGeometry().ImageToScreenPoint(pixel); }
    void drag(POINT from, POINT to, unsigned keys = 0) { // in pixels of the picture
        memoryHost().drag(view, pointOf(from), pointOf(to), 1, keys);
    }

    static constexpr COLORREF ground = RGB(1, 2, 3);
    const TestProgram program;
    // Mutable, since GetAppContext() is const but returns a changeable reference. Declared before
    // the view, so it outlives it.
    mutable CAppContext context;
    std::string path, status[3];
    bool isFullScreen = false, isModified = false, isSeen = true;
    // -1 until SetZoomValue() is called.
    float zoom = -1;
    CKpxEditorViewBmp view;
};
