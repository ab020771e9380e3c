// Commands for all selected objects together.
#include "Ie5kmf3xRes_engine_ids.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/base/progress.h"
#include "v3_engine/document/document_file.h"
#include "v3_engine/document/hit_test.h"
#include "v3_engine/editing/selection_commands.h"
#include "v3_engine/editing/selection_summary.h"
#include "v3_engine/interfaces/document_storage.h"
#include "v3_engine/interfaces/objects_part.h"
#include "v3_engine/views/interfaces.h"

namespace {
using Others = CV3Selection::Others;
// Tells whether objects that are already selected stay so when new ones are added.
Others othersOf(BOOL add) { return add ? Others::stay : Others::leave; }

// For positions. Lengths and offsets are converted with FromUnitsX and FromUnitsY instead.
POINT toPoint(const CV3Mapper& mapper, const RealPoint& at) {
    return {mapper.FromRulerX(at.x), mapper.FromRulerY(at.y)};
}
// A RulerRect lists left and right before top and bottom, so the order differs from rectOf below.
RulerRect onRulers(const CV3Mapper& mapper, const CV3Bounds& box) {
    return {mapper.ToRulerX(box.left), mapper.ToRulerX(box.right), mapper.ToRulerY(box.top),
            mapper.ToRulerY(box.bottom)};
}
RECT rectOf(const CV3Bounds& box) { return {box.left, box.top, box.right, box.bottom}; }
} // namespace

// The document isn't modified by a selection, but its views must be notified.
template <typename Work>
HRESULT ObjectsPart::select(uint32_t page, const Work& work) {
    // A page that doesn't exist gives E_INVALIDARG before the change object is made. That object
    // stays in scope while the work runs, so the notification covers the finished selection.
    return with([&](CV3DocData& data) {
        const CV3PageNode* found = data.pages.GetAt(page);
        if (!found) return E_INVALIDARG;
        const CV3Change change(data);
        // Asks for the page again, because found points to a const node and would only give a
        // shared pointer to const.
        work(data.selection, data.pages.GetAt(page)->shared_from_this());
        return S_OK;
    });
}

HRESULT ObjectsPart::SelectObject(const V3ObjectRef* ref) {
    if (!ref || !ref->IsAttached()) return E_INVALIDARG;
    // The reference says where the object is, so the work ignores its page argument. Page 0 only
    // has to pass the check in select.
    return select(0, [&](CV3Selection& selection, const auto&) { selection.Select(*ref); });
}
HRESULT ObjectsPart::DeselectObject(const V3ObjectRef* ref) {
    if (!ref || !ref->IsAttached()) return E_INVALIDARG;
    return select(0, [&](CV3Selection& selection, const auto&) { selection.Deselect(*ref); });
}
HRESULT ObjectsPart::SelectAll(uint32_t page) {
    return select(page, [](CV3Selection& selection, const auto& found) { selection.SelectAll(found); });
}
HRESULT ObjectsPart::DeselectAll() {
    // Clears the selection whatever page it is on; page 0 is again only a page that select can
    // find.
    return select(0, [](CV3Selection& selection, const auto&) { selection.Clear(); });
}
HRESULT ObjectsPart::InvertSelection(uint32_t page) {
    return select(page, [](CV3Selection& selection, const auto& found) { selection.Invert(found); });
}
HRESULT ObjectsPart::SelectInRect(const CV3Mapper* mapper, uint32_t page, const RulerRect* rect, BOOL add) {
    if (!mapper || !rect) return E_INVALIDARG;
    return select(page, [&](CV3Selection& selection, const auto& found) {
        // The rectangle is converted to document units first, since the selection knows nothing of
        // rulers.
        selection.SelectInside(found, mapper->FromRulerRect(*rect), othersOf(add));
    });
}
HRESULT ObjectsPart::SelectAtPoint(const CV3Mapper* mapper, uint32_t page, const RealPoint* point, BOOL add) {
    if (!mapper || !point) return E_INVALIDARG;
    return select(page, [&](CV3Selection& selection, const auto& found) {
        // There is no view here, so the size of a pixel comes from the mapper alone. HitTest asks
        // its view instead.
        const V3Pointer pointer{.point = toPoint(*mapper, *point), .pixel = double(mapper->DeviceToDocLengthX(1))};
        selection.Click(found, pointer, othersOf(add), CV3Selection::Again::deselects);
    });
}

// Returns the outer bounds, not those of the shapes. The rectangle is already filled when the page
// turns out to be a different one, and it is untouched if nothing is selected, so callers should
// use it only after S_OK.
HRESULT ObjectsPart::GetSelectionBounds(const CV3Mapper* mapper, uint32_t page, RulerRect* rect) {
    if (!mapper || !rect) return E_INVALIDARG;
    uint32_t selectionPage = 0;
    const HRESULT result = GetSelectionInfo(&selectionPage, nullptr, nullptr, mapper, nullptr, rect);
    return result == S_OK && selectionPage != page ? S_FALSE : result;
}

// Each output may be null and is then skipped. A mapper is needed only if one of the rectangles is
// wanted.
HRESULT ObjectsPart::GetSelectionInfo(uint32_t* page, uint32_t* count, uint32_t* state, const CV3Mapper* mapper,
                                      RulerRect* bounds, RulerRect* outerBounds) {
    if (!mapper && (bounds || outerBounds)) return E_INVALIDARG;
    return with([&](CV3DocData& data) {
        // Has to come first: the page is dereferenced below, and an empty selection has nothing to
        // measure. The outputs keep their old values.
        if (data.selection.IsEmpty()) return S_FALSE;
        const V3SelectionSummary summary(data.selection);
        if (page) *page = uint32_t(data.pages.IndexOf(*data.selection.GetPage()));
        if (count) *count = uint32_t(summary.count);
        if (state) *state = uint32_t(data.selection.edited);
        if (bounds) *bounds = onRulers(*mapper, summary.shapes);
        if (outerBounds) *outerBounds = onRulers(*mapper, summary.bounds);
        return S_OK;
    });
}

HRESULT ObjectsPart::DeleteSelection(uint32_t page) {
    return with([&](CV3DocData& data) {
        const CV3PageNode* found = data.pages.GetAt(page);
        if (!found) return E_INVALIDARG;
        // A selection on another page is left alone, and the call still succeeds.
        if (data.selection.GetPage().get() == found) deleteSelection(data);
        return S_OK;
    });
}
HRESULT ObjectsPart::DuplicateSelection() {
    return with([](CV3DocData& data) {
        duplicateSelection(data, CopySide::below);
        return S_OK;
    });
}

// Does nothing without a selection.
template <typename Work>
HRESULT ObjectsPart::transform(const Work& work) {
    // An empty selection also gives S_OK, so callers can't tell it from a finished change. The box
    // encloses the shapes, the same one that GetSelectionInfo returns as bounds rather than
    // outerBounds.
    return with([&](CV3DocData& data) {
        if (!data.selection.IsEmpty()) work(data, rectOf(V3SelectionSummary(data.selection).shapes));
        return S_OK;
    });
}
HRESULT ObjectsPart::MoveSelectionBy(const CV3Mapper* mapper, const RealPoint* offset) {
    if (!mapper || !offset) return E_INVALIDARG;
    return transform([&](CV3DocData& data, const RECT&) {
        moveSelection(data, {mapper->FromUnitsX(offset->x), mapper->FromUnitsY(offset->y)});
    });
}
// Moves the top left corner of the box to the point. With the corner at 100, 50 and the target at
// 300, 80 in document units, the selection moves by 200, 30.
HRESULT ObjectsPart::MoveSelectionTo(const CV3Mapper* mapper, const RealPoint* point) {
    if (!mapper || !point) return E_INVALIDARG;
    return transform([&](CV3DocData& data, const RECT& box) {
        const POINT to = toPoint(*mapper, *point);
        moveSelection(data, {to.x - box.left, to.y - box.top});
    });
}
// The top left corner stays in place. A box that starts at 100, 50 and gets a size of 400 by 200
// is scaled to end at 500, 250.
HRESULT ObjectsPart::ResizeSelection(const CV3Mapper* mapper, const RealPoint* size) {
    if (!mapper || !size) return E_INVALIDARG;
    return transform([&](CV3DocData& data, const RECT& box) {
        scaleSelection(
            data, box,
            {box.left, box.top, box.left + mapper->FromUnitsX(size->x), box.top + mapper->FromUnitsY(size->y)});
    });
}
HRESULT ObjectsPart::RotateSelection(const CV3Mapper* mapper, const RealPoint* center, float angle) {
    if (!mapper || !center) return E_INVALIDARG;
    return transform([&](CV3DocData& data, const RECT&) { rotateSelection(data, toPoint(*mapper, *center), angle); });
}
HRESULT ObjectsPart::MirrorSelection(const CV3Mapper* mapper, const RealPoint* a, const RealPoint* b) {
    if (!mapper || !a || !b) return E_INVALIDARG;
    return transform(
        [&](CV3DocData& data, const RECT&) { mirrorSelection(data, toPoint(*mapper, *a), toPoint(*mapper, *b)); });
}
// Both counts must be from 1 to 10000, and this is checked before the selection is looked at. The
// distances are lengths, so they don't depend on where the rulers begin.
HRESULT ObjectsPart::CopySelectionArray(const CV3Mapper* mapper, int32_t columns, int32_t rows, double dx, double dy) {
    constexpr int32_t most = 10000;
    if (!mapper || columns < 1 || rows < 1 || columns > most || rows > most) return E_INVALIDARG;
    return transform([&](CV3DocData& data, const RECT&) {
        // The total is the number of places in the array, 6 for 3 columns and 2 rows. The pass
        // must outlive repeatSelection, which reports to it through the callback.
        V3ProgressPass progress(engineText(Ie5kmf3xRes_ids::Copying), size_t(columns) * size_t(rows));
        repeatSelection(data, {columns, rows}, {mapper->FromUnitsX(dx), mapper->FromUnitsY(dy)},
                        [&](double done) { progress.SetDone(done); });
    });
}

// Makes the same change object as a real command, but with no work inside, so the views are
// notified and nothing else happens.
HRESULT ObjectsPart::UpdateViews() {
    return with([](CV3DocData& data) {
        const CV3Change change(data);
        return S_OK;
    });
}

// Both outputs are emptied before the search, so after a wrong page or a miss they hold no object
// and no flags. With a null argument they aren't touched.
HRESULT ObjectsPart::HitTest(IV3View* view, const RealPoint* point, const CV3Mapper* mapper, uint32_t page,
                             uint32_t mode, V3ObjectRef* out, uint32_t* hitFlags) {
    if (!view || !point || !mapper || !out || !hitFlags) return E_INVALIDARG;
    *out = {};
    *hitFlags = 0;
    return with([&](CV3DocData& data) {
        const CV3PageNode* found = data.pages.GetAt(page);
        if (!found) return E_INVALIDARG;
        constexpr int many = 1000; // measures 1000 pixels, since one pixel may be less than a unit
        SIZE pixels{many, many};
        double size[2] = {};
        view->MapUnitPoint(&pixels, &size, mapper, true);
        // If 1000 pixels are 300 units, a pixel is 0.3. Converting a single pixel to whole units
        // would lose that fraction. Searching for groups also turns on the search for empty
        // objects.
        const V3Pointer pointer{.point = toPoint(*mapper, *point),
                                .pixel = double(mapper->FromUnitsX(size[0])) / many,
                                .findsEmpty = (mode & (findGroups | findEmpty)) != 0,
                                .findsShadows = true};
        const V3Found hit = findObject(data.pages.GetAt(page)->shared_from_this(), pointer);
        if (!hit.place.object) return S_FALSE;
        *hitFlags = uint32_t(hit.hit);
        *out = {hit.place, nullptr};
        // Takes only the direct owner: an object in a group within a group gives the inner group.
        // The flags still describe the object that was hit. Without an owner the object itself is
        // returned.
        const auto group = mode & findGroups ? (*hit.place.object)->GetOwner() : nullptr;
        if (group) *out = {data.FindPlace(*group), nullptr};
        return S_OK;
    });
}

// S_FALSE means that nothing was grouped; it still counts as success for SUCCEEDED.
HRESULT ObjectsPart::GroupSelection() {
    return with([](CV3DocData& data) { return groupSelection(data) ? S_OK : S_FALSE; });
}
HRESULT ObjectsPart::UngroupSelection() {
    return with([](CV3DocData& data) { return ungroupSelection(data) ? S_OK : S_FALSE; });
}

// Copies the objects to the layer, and then deletes the originals.
HRESULT ObjectsPart::MoveSelectionToLayer(const char* name) {
    if (!name) return E_INVALIDARG;
    return with([&](CV3DocData& data) {
        if (data.selection.IsEmpty()) return S_FALSE;
        const std::shared_ptr<CV3PageNode> page = data.selection.GetPage();
        // The name is looked up only on the page of the selection, so objects can't change pages
        // this way.
        CV3LayerNode* layer = (*page)->FindLayer(name);
        if (!layer) return E_INVALIDARG;
        Holder<IStorage> storage;
        HRESULT result = makeMemoryStorage(storage);
        CV3DocData copies;
        // The copies are made by saving the selection to memory and reading it back into a
        // separate document. This comes before the undo step, so a failure leaves the document as
        // it was.
        if (SUCCEEDED(result)) result = saveSelection(document, *storage);
        if (SUCCEEDED(result)) result = readDocument(*storage, {}, copies);
        if (FAILED(result)) return result;
        // One step covers both the copying and the deletion, so a single undo takes back the whole
        // move.
        const CV3UndoStep step(data);
        // Must be read before takeDrawing, which replaces the selection with the copies. Their
        // places are read right after it.
        const std::vector<CV3Place> old = data.selection.GetObjects();
        takeDrawing(copies, data, {page, layer->shared_from_this(), nullptr});
        const std::vector<CV3Place> moved = data.selection.GetObjects();
        // deleteSelection works on whatever is selected, so the originals are selected once more
        // for it. Then the copies are selected again, and the user keeps the moved objects
        // selected.
        data.selection.Clear();
        for (const CV3Place& place : old)
            data.selection.Select(place);
        deleteSelection(data);
        for (const CV3Place& place : moved)
            data.selection.Select(place);
        data.selection.ForgetClosedLayers();
        return S_OK;
    });
}
