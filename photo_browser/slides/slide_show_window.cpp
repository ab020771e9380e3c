/*
 * Creates a topmost window that fills the screen of the active window, runs a slide show in it
 * until that ends, and returns the path of the last file shown.
 */
#include "photo_browser/slides/slide_show_window.h"

#include "KPX5Res_slide_show_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/slides/slide_show.h"

namespace {
// The name must not be changed, since other programs use it to find the window.
constexpr const char* windowClass = "{10D8DEF0-D7BB-4ab9-A339-7FE86EB0CDE2}";

void registerWindow() {
    // The static variable makes later calls skip the registration, as a class name can be
    // registered only once.
    static const bool done = RegisterClass({.style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW,
                                            .lpfnWndProc = CWnd::Procedure,
                                            .hCursor = LoadCursor(StockCursor::Arrow),
                                            .lpszClassName = windowClass});
    (void)done;
}
} // namespace

std::string RunSlideShow(CAppContext& context, SlideList& slides, const SlideShowParams& params) {
    registerWindow();
    const std::string caption = GetAppText(KPX5Res_ids::SlideShowCaption);
    const RECT screen = GetWorkArea(GetActiveWindow()); // SetFullScreen() fills the screen that the window is on
    CViewerWnd viewer;
    // Failure gives the same empty result as a show whose last slide was deleted.
    if (!viewer.Create({.x = screen.left,
                        .y = screen.top,
                        .cx = screen.width(),
                        .cy = screen.height(),
                        .style = WS_POPUP,
                        .dwExStyle = WS_EX_TOPMOST,
                        .lpszName = caption,
                        .lpszClass = windowClass}) ||
        !viewer.Attach(GetApplicationState().cache, context))
        return {};
    SetFullScreen(viewer, true);
    ShowWindow(viewer, SW_SHOW);
    // The temporary SlideShow is destroyed before the viewer, which its destructor still needs to
    // stop the timer and detach itself.
    return SlideShow(viewer, slides, params).Run();
}
