/*
 * Connects the separate parts of the program and then hands control to CKpxApp. Panes, slide show,
 * scanner and device import are passed in as functions, so they are set before Main runs.
 */
#include "photo_browser/acquisition/device_import.h"
#include "photo_browser/acquisition/scan_session.h"
#include "photo_browser/base/scanning.h"
#include "photo_browser/base/slide_show_params.h"
#include "photo_browser/browser/browser_panes.h"
#include "photo_browser/editor/editor_panes.h"
#include "photo_browser/shell/kpx_app.h"
#include "photo_browser/slides/slide_show_window.h"
#include "photo_browser/viewer/viewer_panes.h"

int main(int count, char** arguments) {
    RegisterBrowserPanes();
    RegisterViewerPanes();
    RegisterEditorPanes();
    RegisterSlideShow(RunSlideShow);
    RegisterScanner(ScanIntoWindow);
    CMainFrame::importFromDevice = ImportFromVolume;
    return CKpxApp().Main(count, arguments);
}
