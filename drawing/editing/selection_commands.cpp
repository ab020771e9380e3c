// Determines which commands are available.
#include <algorithm>
#include <span>

#include "drawing/document/transport_record.h"
#include "drawing/editing/selection.h"
#include "platform/base/exported.h"

namespace {
// Holds references, so it mustn't outlive the selection info and the object list it was built
// from. Only parameter changes between the commands of one call.
struct Facts {
    const tagSELECTIONINFO& info;
    const std::vector<CCustomObject*>& objects; // the entries of the selection
    int parameter = 0;
    bool isLayerOpen = false; // the target layer accepts objects

    bool any() const { return !objects.empty(); }
    bool noGroups() const { return info.groups == 0; }
    template <typename Condition>
    bool some(Condition condition) const {
        return std::ranges::any_of(objects, condition);
    }
    // False for an empty selection, unlike std::ranges::all_of alone, so a command that needs a
    // property of all objects is off when nothing is selected.
    template <typename Condition>
    bool all(Condition condition) const {
        return any() && std::ranges::all_of(objects, condition);
    }
};

// Anything but S_OK counts as no, even S_FALSE, which SUCCEEDED would accept. An object without an
// implementation can't do it either.
bool gives(const CCustomObject* object, uint32_t recordKind) {
    return object->implementation() && object->implementation()->CanGiveRecord(recordKind, 1) == S_OK;
}
bool isCurveLike(const CCustomObject* object) {
    return object->implementation() && object->implementation()->CanDo(IVnxDrawObject::toBeCombined) == S_OK;
}
bool isConvertible(const CCustomObject* object) {
    return object->implementation() && object->implementation()->CanDo(IVnxDrawObject::toBecomeShapes) == S_OK;
}

bool canCombineShapes(const Facts& facts) {
    // ShapeOperation takes what it subtracts from the caller's records, so one selected object is
    // enough. Uniting and intersecting work on the selected objects alone and need two.
    const size_t least = facts.parameter == IVnxSelection::subtract ? 1 : 2;
    return facts.parameter >= IVnxSelection::unite && facts.parameter <= IVnxSelection::intersect && facts.noGroups() &&
           facts.objects.size() >= least && facts.all(isCurveLike);
}

// Distorting requires that all shapes have a frame.
bool canDistort(const Facts& facts) {
    return facts.all([](const CCustomObject* object) {
        bool hasFrames = true;
        if (object->isContainer())
            forEachShape(object->place(), [&](const CCustomObject& shape) {
                POINT corners[4];
                hasFrames &= shape.implementation()->GetFrame(corners) == S_OK;
            });
        return hasFrames;
    });
}

bool isSingleBlend(const Facts& facts) {
    return facts.objects.size() == 1 && facts.objects[0]->kind() == ObjectKind::blendBegin;
}

bool isEnabled(uint32_t command, const Facts& facts) {
    using namespace SelectionCode;
    switch (command) {
    case deselectAll:
    case deleteObjects:
    case arrange:
    case duplicate:
    case arrayCopy:
    case copyAlongPath:
    case bringToFront:
    case bringForward:
    case sendToBack:
    case sendBackward:
    case lock:
    case transform:
    case convertObjects:
    case editObjects:
    case drawMarks: return facts.any();
    case moveToLayer: return facts.any() && facts.isLayerOpen;
    // One convertible object is enough, since ConvertToShapes skips the others.
    case convertToShapes: return facts.some(isConvertible);
    case group: return facts.objects.size() >= 2;
    case ungroup: return facts.info.groups > 0;
    case combine: return facts.noGroups() && facts.objects.size() >= 2 && facts.all(isCurveLike);
    case breakApart: return facts.some([](auto* object) { return object->kind() == ObjectKind::curve; });
    case blend: return facts.noGroups() && facts.objects.size() == 2 && facts.all(isCurveLike);
    case unblend:
    case swapBlend: return isSingleBlend(facts);
    // The parameter is a record kind here, while shapeOperation takes it as the mode.
    case getRecords:
        return facts.noGroups() && facts.all(isCurveLike) &&
               facts.all([&](auto* object) { return gives(object, uint32_t(facts.parameter)); });
    case shapeOperation: return canCombineShapes(facts);
    case distort: return canDistort(facts);
    // Commands without a case are enabled even if nothing is selected, so a new one that needs
    // objects must be added above.
    default: return true;
    }
}
} // namespace

HRESULT CSelection::GetCommandStates(SelectionCommand* commands, int count, int layer) {
    if (!data) return E_UNEXPECTED;
    if (!commands || count < 0) return E_INVALIDARG;
    // The info may be outdated, and its groups and layer are read below.
    refresh();
    return exported(
        [&] {
            std::vector<CCustomObject*> objects;
            entries.forEach([&](const Holder<CStdNode>& entry) { objects.push_back(objectOf(entry.get())); });
            Facts facts{info, objects};
            const int target = resolve(layer);
            // Without a page there is no layer to move to, so isLayerOpen stays false.
            const CLayerData* wanted = page ? layerOf(pageOf(page.get())->layer(target)) : nullptr;
            // info.layer is -1 if the objects lie on several layers, so any existing layer then
            // differs from it. With objects on layers 2 and 5, layer 2 is a possible target; with
            // all of them on layer 2 it isn't. takesProtected admits hidden and locked layers too.
            facts.isLayerOpen =
                wanted && target != info.layer &&
                (takesProtected || (wanted->has(CLayerData::visible) && !wanted->has(CLayerData::locked)));
            for (SelectionCommand& command : std::span(commands, size_t(count))) {
                facts.parameter = command.parameter;
                command.isEnabled = isEnabled(command.code, facts);
            }
            return S_OK;
        },
        E_OUTOFMEMORY);
}
