#include "photo_browser/previews/mass_file_view.h"

bool CMassFileView::Create(HWND parent, const RECT& place) {
    return CWnd::Create(parent, 0, place) && strip.Create(*this, -1, place);
}
