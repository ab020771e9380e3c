#include "drawing/objects/object_cells.h"

#include <bit>

#include "drawing/document/document_data.h"

ObjectCells::ObjectCells(const tagOBJECTDATA& place) {
    const auto* data = static_cast<const CKWDoc*>(place.object->GetParent());
    const auto component = Holder<IUnknown>::take(data ? data->GetKWDocIUnknown() : nullptr);
    if (const auto document = Holder<IVnxDocument>::query(component.get())) document->GetUIManager(ui.out());
    if (!ui || FAILED(ui->FindState(&UIStates::document, &state))) state = -1;
}

void ObjectCells::put(int cell, int32_t value) const { ui->PutItemData(state, cell, value, true); }
void ObjectCells::put(int cell, float value) const { put(cell, std::bit_cast<int32_t>(value)); }
void ObjectCells::check(int cell, bool checked) const {
    constexpr int isChecked = 1;
    if (checked)
        ui->SetItemBits(state, cell, isChecked, true);
    else
        ui->ClearItemBits(state, cell, isChecked, true);
}
