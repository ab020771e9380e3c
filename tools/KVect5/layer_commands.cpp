// Commands for layers, which are common to all pages of a drawing.
#include "KVect5_window_ids.h"
#include "common/drawing/layers.h"
#include "platform/classes/win_app.h"
#include "platform/windows/resources.h"
#include "tools/KVect5/drawing_window.h"

namespace ids = KVect5_ids;
using Layers = IVnxVirtualLayers;

// Reads or writes through the same call: with `wanted` null the property is fetched, otherwise
// `*wanted` is stored. Without a drawing, reading yields 0 and writing changes nothing.
intptr_t DrawingWindow::layerSetting(int layer, int property, const intptr_t* wanted) const {
    Holder<IVnxVirtualLayers> layers;
    intptr_t value = wanted ? *wanted : 0;
    if (drawing && SUCCEEDED(drawing->GetVirtualLayers(layers.out())))
        layers->AccessLayerProperties(wanted != nullptr, layer, &property, &value, 1);
    return value;
}

void DrawingWindow::OnLayer() {
    Holder<Layers> all;
    if (SUCCEEDED(drawing->GetVirtualLayers(all.out()))) all->SetActiveLayer(layers.chosen());
}

// Inserts the new layer in front of the active one and activates it.
void DrawingWindow::OnAddLayer() {
    Holder<Layers> all;
    int highest = 0, added = 0;
    if (FAILED(drawing->GetVirtualLayers(all.out()))) return;
    all->GetLayerRange(nullptr, &highest);
    // With a highest index of 2, the new layer's name gets the number 4.
    const std::string name = FormatString(GetResourceModule(), ids::LayerNumber, std::to_string(highest + 2));
    const int given[] = {Layers::name, Layers::visible, Layers::printable, Layers::locked};
    // The values are matched with `given` by position, so both lists must keep the same order. The
    // first one points into `name`, which has to live until AddLayer returns.
    intptr_t values[] = {reinterpret_cast<intptr_t>(name.c_str()), true, true, false};
    if (SUCCEEDED(all->AddLayer(layers.chosen(), &added, given, values, 4))) all->SetActiveLayer(added);
}

void DrawingWindow::OnDeleteLayer() {
    Holder<Layers> all;
    drawing->RefreshTools();
    if (SUCCEEDED(drawing->GetVirtualLayers(all.out()))) all->DeleteLayer(layers.chosen());
}
// The last layer must stay, so the command is disabled when only one is left.
void DrawingWindow::OnUpdateDeleteLayer(CCmdUI& ui) { ui.Enable(layers.GetCount() > 1); }

static int settingOf(UINT id) { return id == ids::ShowLayer ? Layers::visible : Layers::locked; }
void DrawingWindow::OnLayerSetting(UINT id) {
    // Toggles the setting: 0 becomes 1, and any other value becomes 0.
    const intptr_t isWanted = !layerSetting(layers.chosen(), settingOf(id));
    layerSetting(layers.chosen(), settingOf(id), &isWanted);
}
void DrawingWindow::OnUpdateLayerSetting(CCmdUI& ui) {
    ui.SetCheck(layerSetting(layers.chosen(), settingOf(ui.id)) != 0);
}
