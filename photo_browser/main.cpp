#include "photo_browser/browser/browser_panes.h"
#include "photo_browser/editor/editor_panes.h"
#include "photo_browser/shell/kpx_app.h"

int main(int count, char** arguments) {
    RegisterBrowserPanes();
    RegisterEditorPanes();
    return CKpxApp().Main(count, arguments);
}
