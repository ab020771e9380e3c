/*
 * Changes a selected text by rewriting its object records. Both commands first check the selection
 * and read what they need, and return S_FALSE before an undo step is opened if they can't go on.
 * The writes then run inside changeSelected() while the undo step exists.
 */
#include "drawing_tools/standard/text_path_commands.h"

#include <cstring>

#include "KVect5Res_standard_ids.h"
#include "common/drawing/objects.h"
#include "common/drawing/selection.h"
#include "drawing/document/object_record.h"
#include "drawing/document/undo.h"
#include "drawing_tools/base/selection_change.h"
#include "drawing_tools/texts/text_record.h"

namespace {
namespace ids = KVect5Res_ids;

struct SelectedText {
    Holder<IVnxDrawObject> text, other;
};
// Returns two null holders unless exactly the given number of objects is selected and exactly one
// of them is a text. Looking at the first and last position is enough for one or two objects: with
// one, both positions give the same text and the other stays null.
SelectedText selectedText(IVnxDocument& document, uint32_t objects) {
    Holder<IVnxSelection> selection;
    const tagSELECTIONINFO* info = nullptr;
    if (FAILED(document.GetSelection(selection.out())) || selection->GetInfo(&info) != S_OK ||
        info->entries != objects || info->ofKind[ObjectKind::text] != 1)
        return {};
    SelectedText found;
    for (CStdNode* position : {selection->GetFirstPosition(), selection->GetLastPosition()}) {
        Holder<IUnknown> object;
        selection->GetObjectAt(position, object.out());
        const auto shape = Holder<IVnxDrawObject>::query(object.get());
        (shape && shape->GetType() == ObjectKind::text ? found.text : found.other) = shape;
    }
    return found;
}

// The record of a text without its characters.
std::optional<RecordBlock> placeOf(IVnxDrawObject& text) {
    std::optional<RecordBlock> record;
    // Anything but S_OK counts as a failure, so a partly filled record is never passed on.
    if (readObject(text, recordParagraphText, IVnxDrawObject::withoutStyles, record) != S_OK) record.reset();
    return record;
}
TextBody& bodyIn(RecordBlock& record) { return *static_cast<TextBody*>(bodyOf(*record.header())); }
} // namespace

HRESULT putTextOnPath(IVnxDocument& document) {
    const auto [text, other] = selectedText(document, 2);
    std::optional<RecordBlock> path;
    if (!text || !other || readObject(*other, recordCurve, IVnxDrawObject::withoutStyles, path) != S_OK) return S_FALSE;
    const UndoStep step(&document, ids::TextToPath);
    return changeSelected(document, Redraw::selected, [&] {
        if (const HRESULT result = text->WriteData(path->header()); FAILED(result)) return result;
        // Read only after the path is written, so that the flags are those that the text has now.
        // If it isn't in a frame, the work is done.
        auto place = placeOf(*text);
        if (!place || !(bodyIn(*place).flags & TextPlace::inFrame)) return S_OK;
        bodyIn(*place).flags &= ~TextPlace::inFrame; // the text must follow a straight path, too
        return text->WriteData(place->header());
    });
}

HRESULT straightenText(IVnxDocument& document) {
    const auto text = selectedText(document, 1).text;
    auto place = text ? placeOf(*text) : std::nullopt;
    if (!place) return S_FALSE;
    // Only the first corner, the width and the height are used, so the new box is upright whatever
    // the other corners are. A corner at (10, 20) with width 100 and height 30 gives the box (10,
    // 20, 110, 50).
    const auto& head = *reinterpret_cast<const ObjectRecordHead*>(place->data());
    const POINT corner = head.frame[0];
    const RECT box = {corner.x, corner.y, corner.x + head.width, corner.y + head.height};
    auto straight = makeTextRecord(frameAround(box), bodyIn(*place).flags, nullptr, -1);
    const uint32_t size = place->header()->size;
    // A text that is already straight is left alone and gets no undo step. The sizes are compared
    // first, so that memcmp() doesn't read past the shorter record.
    if (size == straight.header()->size && std::memcmp(place->data(), straight.data(), size) == 0) return S_FALSE;
    const UndoStep step(&document, ids::StraightenText);
    return changeSelected(document, Redraw::selected, [&] { return text->WriteData(straight.header()); });
}
