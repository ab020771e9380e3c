/*
 * Fills the drop-down lists of pages and layers. Each refill empties the list, adds the entries in
 * a fixed order and selects the current one, so that an entry's index can be converted to a page
 * or layer number without a table.
 */
#include "tools/KVect5/bar_lists.h"

#include "KVect5_window_ids.h"
#include "common/drawing/layers.h"
#include "platform/classes/win_app.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"

namespace ids = KVect5_ids;

void BarList::place(CImageListToolBar& bar, UINT command) {
    constexpr int width = 110, height = 300; // including the opened list
    Create(bar, command, {0, 0, px(width), px(height)}, WS_CHILD | WS_VSCROLL | CBS_DROPDOWNLIST | CBS_HASSTRINGS);
    bar.PlaceControl(*this, command, px(width));
}

void PageList::show(IVnxDocument* document, IVnxView* view) {
    ResetContent();
    if (!document || !view) return;
    const std::string count = std::to_string(document->GetPageCount());
    AddString(LoadString(GetResourceModule(), ids::MasterPage));
    // The master page takes index 0, so page n stands at index n and the current page's number can
    // be selected directly.
    for (int page = 1; page <= document->GetPageCount(); ++page)
        AddString(FormatString(GetResourceModule(), ids::PageNumber, std::to_string(page), count));
    int current = 1;
    view->GetCurrentPage(&current);
    SetCurSel(current);
}

void LayerList::show(IVnxDocument* document) {
    Holder<IVnxVirtualLayers> layers;
    int highest = -1, active = 0;
    ResetContent();
    if (!document || FAILED(document->GetVirtualLayers(layers.out()))) return;
    layers->GetLayerRange(nullptr, &highest);
    layers->GetActiveLayer(&active);
    for (int layer = highest; layer >= 0; --layer) {
        constexpr int name = IVnxVirtualLayers::name;
        intptr_t text = 0;
        const bool isNamed = SUCCEEDED(layers->AccessLayerProperties(false, layer, &name, &text, 1)) && text;
        AddString(isNamed ? reinterpret_cast<const char*>(text) : "");
    }
    // Index 0 is the highest layer. With layers 0 to 3 and layer 1 active, index 2 is selected,
    // and chosen() computes 4 - 1 - 2 = 1 again.
    SetCurSel(highest - active);
}
