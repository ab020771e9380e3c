// Moves, rotates, distorts and arranges the selected objects, and changes their order.
#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "KVect5Res_editing_ids.h"
#include "drawing/document/object_change.h"
#include "drawing/editing/arranging.h"
#include "drawing/editing/selection.h"
#include "drawing/geometry/shapes.h"
#include "drawing/objects/pen_pack.h"
#include "drawing/objects/styled_text.h"
#include "drawing/objects/styles.h"
#include "platform/base/numbers.h"

namespace ids = KVect5Res_ids;

namespace {
// Makes lines thinner or thicker. Shapes that share a pen also share the new one.
class PenScale {
public:
    PenScale(IVnxDocument& document, double factor)
        : factor(factor) {
        document.GetStyleTable(styles.out());
    }

    // Gives the shape a pen of the new width. If the new text style can't be added, a text keeps
    // its old one.
    void apply(IVnxDrawObject& shape) {
        const int32_t pen = shape.GetStyle(penRole);
        if (pen == IVnxStyleList::noStyle) return;
        if (shape.GetType() != ObjectKind::text) {
            shape.SetStyle(penRole, scaled(pen));
            return;
        }
        // Letters may have different pens, and SetStyle() would give all of them the same one.
        StyledText text = readText(styles.get(), shape.GetStyle(textRole));
        // Each look is given the counterpart of its own pen, so letters with different widths keep
        // their proportions.
        const auto fonts = changeFonts(styles.get(), text, [&](TextLook& look) { look.pen = scaled(look.pen); });
        const AddedStyle added(styles.get(), makeText(text));
        if (SUCCEEDED(added.error())) shape.SetStyle(textRole, added.id());
    }

private:
    // Returns the id of the scaled pen, or the old id if the pen is a hairline or the new one
    // can't be made.
    int32_t scaled(int32_t id) {
        // The pen is entered as its own replacement first. If an early return or a failure
        // follows, later shapes get the same answer without another try.
        const auto [known, isNew] = pens.try_emplace(id, id);
        if (!isNew) return known->second;
        const PenPack old(styles.get(), id);
        if (!old.get() || old.get()->pen->width == 0) return id; // 0: a hairline at any size
        tagVNXPENSTYLEDATA pen = *old.get()->pen;
        // At least 1, as 0 would turn the line into a hairline that no longer scales. A width of 3
        // with factor 0.1 gives 1.
        pen.width = std::max(cutHalf(pen.width * factor), 1);
        const AddedStyle& added =
            made.emplace_back(styles.get(), makeStyle(CLSID_VnxPenStyle, &pen, sizeof pen, old.references()));
        if (SUCCEEDED(added.error())) known->second = added.id();
        return known->second;
    }

    const double factor;
    Holder<IVnxStyleList> styles;
    std::unordered_map<int32_t, int32_t> pens; // from the old to the new ones
    // Keeps the added styles until all shapes have been handled, since an id in pens may be used
    // again for a later shape.
    std::vector<AddedStyle> made;
};
} // namespace

// The lines of groups are scaled with them, since a logo with its old lines would look different. Single shapes keep
// their pens.
HRESULT CSelection::transformObjects(const tagTRANSFORMMATRIX2D& matrix) {
    // Turning or moving gives a scale of 1 apart from rounding errors. A scale of 1.0000001
    // therefore leaves the pens alone, while 1.01 changes them.
    constexpr double rounding = 1e-6;
    const bool isScaled = std::abs(matrix.scale() - 1) > rounding;
    // One instance serves all objects, so that shapes in different groups also go on sharing pens.
    PenScale pens(*document, matrix.scale());
    const ObjectChange::Quiet quiet;
    HRESULT result = S_OK;
    for (const tagOBJECTDATA& object : inDocumentOrder()) {
        // Before the transform: this records the whole shape for undo, so that the transform needs no second record.
        if (isScaled && object.object->isContainer())
            forEachShape(object, [&](const CCustomObject& shape) { pens.apply(*shape.implementation()); });
        result = object.object->Transform(matrix);
        if (FAILED(result)) return result;
    }
    return result;
}

// A missing matrix is refused only if there is a document; otherwise the result is left to edit().
HRESULT CSelection::Transform(const tagTRANSFORMMATRIX2D* matrix) {
    if (data && !matrix) return E_INVALIDARG;
    return edit(SelectionCode::transform, ids::TransformStep, [&] { return transformObjects(*matrix); });
}

// Both arguments point to four corners. The corners of each shape's frame are carried from the
// first quadrilateral to the second, and shapes inside groups are distorted one by one. The result
// is S_OK if at least one shape took its new frame.
HRESULT CSelection::ApplyToObjects(const POINT* fromCorners, const POINT* toCorners) {
    if (data && (!fromCorners || !toCorners)) return E_INVALIDARG;
    return edit(SelectionCode::distort, ids::DistortStep, [&] {
        const ObjectChange::Quiet quiet;
        HRESULT result = S_FALSE;
        for (const tagOBJECTDATA& object : inDocumentOrder()) {
            forEachShape(object, [&](const CCustomObject& shape) {
                POINT corners[4], moved[4];
                // A shape without a frame is passed over and doesn't spoil the result of the
                // others.
                if (shape.implementation()->GetFrame(corners) != S_OK) return;
                std::ranges::transform(corners, moved, [&](const POINT& corner) {
                    return MapPointBetweenFrames(fromCorners, toCorners, &corner);
                });
                if (shape.implementation()->SetFrame(moved) == S_OK) result = S_OK;
            });
        }
        return result;
    });
}

HRESULT CSelection::ConvertObjects() {
    return edit(SelectionCode::convertObjects, ids::StraightenStep, [&] {
        // Stays S_FALSE unless Straighten() changed at least one shape.
        HRESULT result = S_FALSE;
        for (const tagOBJECTDATA& object : inDocumentOrder()) {
            forEachShape(object, [&](const CCustomObject& shape) {
                if (shape.implementation()->Straighten() == S_OK) result = S_OK;
            });
        }
        return result;
    });
}

// ---- arranging ------------------------------------------------------------------------------------------------------

template <typename Item>
static std::vector<Item> inOrder(const std::vector<Item>& items, const std::vector<size_t>& order) {
    // The order names, for each new position, the old index: items a, b, c with the order 2, 0, 1
    // become c, a, b.
    std::vector<Item> sorted;
    for (const size_t index : order)
        sorted.push_back(items[index]);
    return sorted;
}

// Removes empty objects from the list, as they have no bounds.
static Places takePlaces(std::vector<tagOBJECTDATA>& objects) {
    // The rectangles are collected in step with the objects that remain, so places[i] belongs to
    // objects[i]. The callers rely on this.
    Places places;
    std::erase_if(objects, [&](const tagOBJECTDATA& object) {
        RECT place;
        const bool isEmpty = object.object->GetBounds(&place, CCustomObject::own) != S_OK;
        if (!isEmpty) places.push_back(place);
        return isEmpty;
    });
    return places;
}

// Transforms each object from its old to its new rectangle.
static HRESULT moveToPlaces(const std::vector<tagOBJECTDATA>& objects, const Places& old, const Places& places) {
    HRESULT result = S_OK;
    for (size_t i = 0; i < objects.size() && SUCCEEDED(result); ++i) {
        // An object that is in place already isn't transformed, so it isn't recorded as changed.
        if (places[i] == old[i]) continue;
        tagTRANSFORMMATRIX2D matrix;
        mtMakeRectTrnMatrix(&matrix, nullptr, old[i], places[i]);
        result = objects[i].object->Transform(matrix);
    }
    return result;
}

// Works in two stages: new rectangles are computed for all objects, and then each object is
// transformed into its own. Nothing moves before all places are known.
HRESULT CSelection::Arrange(int operation, uint32_t flags, int reference) {
    const bool isSize = operation == sameSize;
    const bool isKnown = operation >= align && operation <= distributeSorted;
    // Only sameSize can do without a reference, as it uses no surrounding rectangle.
    const bool hasReference = reference > noReference && reference <= toPage;
    if (!isKnown || !(hasReference || (isSize && reference == noReference))) return E_INVALIDARG;
    // Brings the entries and info up to date, as the counts and the bounds below are taken from
    // them.
    refresh();
    if (entries.empty()) return S_FALSE;
    constexpr uint32_t sizeFlags = 0xFF00;
    // The reference object doesn't move, so it isn't counted with toFirst. With three entries, two
    // can move: enough to distribute. Two entries leave one, which can be aligned but not
    // distributed.
    const size_t moved = entries.size() - (reference == toFirst), leastMoved = operation == align ? 1 : 2;
    // Same size needs two objects and at least one of the bits in 0xFF00; otherwise there is
    // nothing to change.
    if (isSize ? entries.size() < 2 || !(flags & sizeFlags) : moved < leastMoved) return S_FALSE;

    const uint32_t caption = operation == align ? ids::AlignStep : isSize ? ids::SameSizeStep : ids::DistributeStep;
    return edit(SelectionCode::arrange, caption, [&]() -> HRESULT {
        Objects objects = inDocumentOrder();
        // The bounds of the whole selection serve as the frame unless the page or the first object
        // is the reference.
        RECT within = info.bounds;
        if (reference == toPage) document->GetPageRect(&within);
        if (reference == toFirst) {
            // First in the list of entries, which needn't be first in the document.
            const CCustomObject* first = objectOf(entries.GetFirst()->item.get());
            first->GetBounds(&within, CCustomObject::own);
            // Taken off the list so that the others are arranged to it while it stays where it is.
            std::erase_if(objects, [&](const tagOBJECTDATA& object) { return object.object == first; });
        }
        Places places = takePlaces(objects);
        if (places.empty()) return S_FALSE;
        if (operation == distributeSorted) {
            // Both lists are sorted by the same order, or the objects would get each other's
            // rectangles.
            const auto order = orderOfPlaces(places, flags);
            objects = inOrder(objects, order);
            places = inOrder(places, order);
        }
        // Copied because the functions below change places, and the transformation needs both
        // rectangles.
        const Places old = places;
        if (operation == align)
            alignPlaces(places, flags, within);
        else if (isSize)
            resizePlaces(places, flags);
        else
            distributePlaces(places, flags, within);
        return moveToPlaces(objects, old, places);
    });
}

// ---- order ----------------------------------------------------------------------------------------------------------

// The objects remain selected in the same order, unless they can't be selected in their new layer.
HRESULT CSelection::moveObjects(uint32_t code, uint32_t caption, bool fromTop,
                                const std::function<HRESULT(tagOBJECTDATA& object)>& move) {
    return edit(code, caption, [&] {
        Objects objects = inDocumentOrder();
        // The moves depend on their order: each object is placed relative to a neighbour or to the
        // one moved before it.
        if (fromTop) std::ranges::reverse(objects);
        HRESULT result = S_FALSE;
        for (tagOBJECTDATA& object : objects)
            if (move(object) == S_OK) result = S_OK;
        // Checked after all moves, when each object knows its new layer. A hidden or locked layer
        // can make objects unselectable.
        removeIf([&](const CStdNode& node) { return !isSelectable(objectOf(&node)->place().layer, &node); });
        return result;
    });
}

HRESULT CSelection::MoveToLayer(int layer) {
    if (!data) return S_FALSE;
    const int target = resolve(layer);
    return moveObjects(SelectionCode::moveToLayer, ids::MoveToLayerStep, false,
                       [&](tagOBJECTDATA& object) { return document->MoveObjectToLayer(&object, target); });
}

// Moves each object next to the previous one. Objects that are there already don't move, so no undo step is recorded.
static auto besideTheLast(IVnxDocument& document, int side) {
    return [&document, side, last = tagOBJECTDATA()](tagOBJECTDATA& object) mutable {
        // At the start of a layer there is no last object yet. A place with just the layer and
        // page stands for the end of that layer, so objects stay in their own layers.
        if (last.layer != object.layer) last = {object.layer, object.page};
        const HRESULT result = document.MoveObject(&object, &last, side);
        last = object;
        return result;
    };
}

// Starts with the topmost object and puts the next ones beneath it. With 1 and 3 selected in 1 2 3
// 4, first 3 moves to the top, then 1 goes before it: 2 4 1 3.
HRESULT CSelection::BringToFront() {
    return moveObjects(SelectionCode::bringToFront, ids::BringToFrontStep, true,
                       besideTheLast(*document, IVnxDocument::before));
}

// The mirror image: the lowest object goes to the bottom first and the others follow above it, so
// their order is kept.
HRESULT CSelection::SendToBack() {
    return moveObjects(SelectionCode::sendToBack, ids::SendToBackStep, false,
                       besideTheLast(*document, IVnxDocument::after));
}

HRESULT CSelection::BringForward() {
    return moveObjects(SelectionCode::bringForward, ids::BringForwardStep, true, [&](tagOBJECTDATA& object) {
        CStdNode* above = lastNodeOf(object.node)->next();
        // A selected neighbour has had its turn already and couldn't go higher, so this object
        // stays under it. With 2 and 3 selected in 1 2 3, nothing moves; with 1 and 2, the result
        // is 3 1 2.
        if (!above || objectOf(above)->selected) return S_FALSE;
        return document->MoveObject(&object, &objectOf(above)->place(), IVnxDocument::after);
    });
}

HRESULT CSelection::SendBackward() {
    return moveObjects(SelectionCode::sendBackward, ids::SendBackwardStep, false, [&](tagOBJECTDATA& object) {
        CStdNode* under = object.node->previous();
        // The node before may be the end of a group, which must be passed as a whole and not
        // entered.
        if (CStdNode* group = topContainer(under)) under = group;
        if (!under || objectOf(under)->selected) return S_FALSE;
        return document->MoveObject(&object, &objectOf(under)->place(), IVnxDocument::before);
    });
}
