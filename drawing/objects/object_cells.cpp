/*
 * Publishes properties of selected shapes and texts as items of a state in the document's UI
 * manager. The manager and the state are found once, in the constructor; the other methods then
 * only pass values on.
 */
#include "drawing/objects/object_cells.h"

#include <bit>

#include "common/drawing/fonts.h"
#include "drawing/document/document_data.h"
#include "drawing/objects/styled_text.h"
#include "drawing/services/stock_objects.h"

namespace {
Holder<IVnxUIManager> commandsAt(const tagOBJECTDATA& place) {
    const auto* data = static_cast<const CKWDoc*>(place.object->GetParent());
    const auto component = Holder<IUnknown>::take(data ? data->GetKWDocIUnknown() : nullptr);
    Holder<IVnxUIManager> manager;
    if (const auto document = Holder<IVnxDocument>::query(component.get())) document->GetUIManager(manager.out());
    return manager;
}
} // namespace

ObjectCells::ObjectCells(const tagOBJECTDATA& place)
    : ObjectCells(commandsAt(place)) {}
ObjectCells::ObjectCells(Holder<IVnxUIManager> ofDocument)
    : ui(std::move(ofDocument)) {
    // Without a manager or a registered state, the object converts to false. Callers must test
    // this before put() or check(), which use the manager unconditionally.
    if (!ui || FAILED(ui->FindState(&UIStates::document, &state))) state = -1;
}

void ObjectCells::put(int cell, int32_t value) const { ui->PutItemData(state, cell, value, true); }
// Cells hold integers, so a float is passed as its bits, not rounded: 1.0f becomes 0x3F800000.
void ObjectCells::put(int cell, float value) const { put(cell, std::bit_cast<int32_t>(value)); }
void ObjectCells::check(int cell, bool checked) const {
    constexpr int isChecked = 1;
    if (checked)
        ui->SetItemBits(state, cell, isChecked, true);
    else
        ui->ClearItemBits(state, cell, isChecked, true);
}

void publishLook(const ObjectCells& cells, const TextLook& letters, const ParagraphLook& paragraph) {
    if (!cells) return;
    const auto fonts = stockObject<IVnxFontManager>(CLSID_VnxFontManager);
    std::string face;
    // Runs backwards, so that the lowest index is written last and stays if several providers have
    // the same face. Without a match the cell isn't written.
    for (int i = fonts ? fonts->GetFontCount() - 1 : -1; i >= 0; --i)
        if (fonts->GetFontName(i, &face) == S_OK && face == letters.face) cells.put(ObjectCell::fontFace, i);
    cells.put(ObjectCell::charSet, int32_t(letters.charSet));
    cells.put(ObjectCell::fontSize, letters.size);
    // Bit i belongs to cell firstFontFlag + i: flags of 5 check cells 54 and 56 and clear 55 and
    // 57.
    for (int i = 0; i < 4; ++i)
        cells.check(ObjectCell::firstFontFlag + i, letters.flags >> i & 1);
    cells.put(ObjectCell::alignment, int32_t(paragraph.alignment));
    cells.put(ObjectCell::lineSpacing, paragraph.lineSpacing);
}
