// Creates views of the pages and draws marks over them: for empty places, and for the selected one.
#include "common/drawing/draw_device.h"
#include "common/drawing/mapper.h"
#include "drawing/services/tool_events.h"
#include "photo_browser/layouts/publish_composer.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/gdi.h"
#include "platform/windows/window.h"

namespace {
// Drawn on paper, so they don't depend on the skin.
constexpr COLORREF chosenColor = RGB(255, 0, 0), emptyColor = RGB(128, 128, 128);
} // namespace

Holder<IVnxView> CPublishComposer::CreatePreviewView(HWND window) {
    Holder<IVnxView> view;
    const auto views = Holder<IVnxDocumentViews>::query(document.get());
    constexpr int kind = 3;
    if (!views || FAILED(views->CreateView(view.out(), window, kind))) return {};
    view->Command(IVnxView::beginUpdate, nullptr);
    DrawDevice device;
    // The current settings are fetched first, so that only the flag for texts is added to them.
    view->GetDeviceType(&device);
    device.output |= DrawDevice::textAsCurves;
    view->SetDeviceType(&device);
    view->SetDrawState(showGeometry | showMasterPage | showToolMarks);
    view->SetCurrentPage(1);
    const RECT client = GetClientRect(window);
    view->SetClient(&client);
    view->Zoom(IVnxView::wholeSheet, nullptr);
    view->Zoom(IVnxView::wholePage, nullptr);
    view->Command(IVnxView::endUpdate, nullptr);
    return view;
}

// Pages count from 1, places from 0 through all pages, and `last` is included: with 28 places per
// page, page 2 has the places 28 to 55.
CPublishComposer::PlaceRange CPublishComposer::GetPageRange(IVnxView& view) const {
    int page = 0;
    if (!document || FAILED(view.GetCurrentPage(&page)) || page < 1 || page > GetPageCount()) return {};
    return {(page - 1) * GetPlacesPerPage(), page * GetPlacesPerPage() - 1};
}

// Four points are converted instead of a rectangle, so a rotated place keeps its shape. Without a
// mapper they stay in document units.
PlaceCorners CPublishComposer::GetPlaceholderCorners(IVnxView& view, int place) const {
    PlaceCorners corners = cornersOf(place);
    Holder<IVnxMapper> mapper;
    if (SUCCEEDED(view.GetDefaultMapper(mapper.out()))) mapper->TransformPoints(corners.data(), corners.data(), 4);
    return corners;
}

void CPublishComposer::drawMarks(IUnknown* source, const MarksEvent& event) const {
    if (!document || !event.view || !event.dc) return;
    // Events of other documents are ignored. Both sides are queried for IUnknown, since only these
    // pointers are sure to be equal for the same COM object.
    if (Holder<IUnknown>::query(source).get() != Holder<IUnknown>::query(document.get()).get()) return;
    const PlaceRange range = GetPageRange(*event.view);
    for (int place = range.first; place <= range.last; ++place)
        if (place != current) drawPlace(event.dc, *event.view, place);
    // Drawn last, above the others.
    if (current >= range.first && current <= range.last) drawPlace(event.dc, *event.view, current);
}

// An empty place is hatched with a thin grey outline, which becomes thick and red if it is chosen.
// A chosen place with a picture gets just the red outline, with a null brush so that the picture
// stays visible; other filled places get no mark.
void CPublishComposer::drawPlace(HDC dc, IVnxView& view, int place) const {
    const bool isEmpty = !GetSlot(place), isChosen = place == current;
    if (!isEmpty && !isChosen) return;
    const CPen pen(CreatePen(PS_SOLID, isChosen ? 2 : 1, isChosen ? chosenColor : emptyColor));
    const CBrush hatched(isEmpty ? CreateHatchBrush(HS_BDIAGONAL, emptyColor) : nullptr);
    // Restoring the state takes the pen and brush out of the device context before their
    // destructors delete them.
    const int saved = SaveDC(dc);
    SelectObject(dc, pen);
    SelectObject(dc, isEmpty ? HBRUSH(hatched) : GetStockBrush(StockBrush::Null));
    SetBkMode(dc, TRANSPARENT);
    Polygon(dc, GetPlaceholderCorners(view, place));
    RestoreDC(dc, saved);
}
