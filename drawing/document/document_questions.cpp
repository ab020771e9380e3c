// Queries: page bounds, hit tests, statistics and the like.
#include "drawing/document/document.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/object_enumerator.h"
#include "platform/base/exported.h"
#include "platform/base/parallel.h"
#include "platform/geometry/plane.h"
#include "platform/objects/component.h"

namespace {
// Walks through the objects of one layer. The database stays locked as long as the enumerator
// exists, so callers should release it as soon as they have finished.
class CObjectEnum final : public Component<IVnxEnumObjects> {
public:
    CObjectEnum(CDocUnknown& document, CStdNode* page, CStdNode* layer)
        : document(&document)
        , lock(*document.views())
        , page(page)
        , layer(layer)
        , next(layerOf(layer)->objects()->GetFirst()) {}

    HRESULT Next(tagOBJECTDATA* object) override {
        // Keeps the node alive while `next` moves on to its successor.
        const Holder<CStdNode> current = next;
        if (object) *object = {};
        if (!current) return S_FALSE;
        // The output is optional: with null, a call just skips an object. At the end it has been
        // cleared above, and further calls keep returning S_FALSE.
        if (object) *object = {layer.get(), page.get(), current.get(), objectOf(current.get())};
        next = current->next();
        return S_OK;
    }

private:
    // The order of these members matters. The document comes first, so that it is destroyed last
    // and the views that the lock was taken on outlive it. The lock precedes the nodes, so it is
    // held before the first object is looked up.
    const Holder<CDocUnknown> document;
    const DatabaseLock lock;
    const Holder<CStdNode> page, layer;
    Holder<CStdNode> next;
};
} // namespace

// Returns whether an object that was hit there consists of nothing but texts without letters at this place.
static bool isUnseenText(const CCustomObject& object, const HitPlace& place) {
    IVnxDrawObject* const drawn = object.implementation();
    std::vector<StyledShape> shapes;
    // A text without any shapes to draw counts as unseen. Other single objects don't, whatever
    // they look like.
    if (!object.isContainer()) return object.kind() == ObjectKind::text && drawn->GetShapes(&shapes) == S_FALSE;
    // Only members that are hit at this place matter. One that can be seen there, at any depth of
    // nested groups, makes the whole container visible.
    for (CStdNode* member = firstMember(object.place().node); member; member = nextMember(member))
        if (objectOf(member)->HitTest(place.point, place.tolerance, IVnxDrawObject::visibleParts, nullptr) &&
            !isUnseenText(*objectOf(member), place))
            return false;
    // The container may draw something of its own, apart from its members. If that is hit, the
    // user does see something here.
    return !drawn || drawn->HitTest(&place.point, place.tolerance, IVnxDrawObject::visibleParts, nullptr) != S_OK;
}

HRESULT XVnxDocument::HitTest(const HitPlace& place, tagOBJECTDATA* object, intptr_t* detail) {
    if (!document.data()) return E_UNEXPECTED;
    if (!object) return E_INVALIDARG;
    uint32_t flags = place.flags;
    // With `behindGiven` the object passed in is where the search starts, so it is kept. Otherwise
    // the search begins afresh on the requested page.
    if (!(flags & behindGiven)) *object = {nullptr, document.data()->GetPage(place.page)};
    if (!object->page) return E_INVALIDARG;
    // Without a layer there is no starting point to search behind. Since `isHit` reads the same
    // variable, unseen texts are then passed over again too.
    if (!object->layer) flags &= ~behindGiven;
    // An empty title may lie on a photograph. Clicks are meant for what the user sees there, which includes the frame
    // around a selected title.
    tagOBJECTDATA unseen;
    intptr_t hitPart = 0, partOfUnseen = 0;
    // Decides for each object whether the walk may stop there. Selected objects count at once, and
    // so do all others if the flags ask for unseen texts or for a search behind an object.
    const auto isHit = [&](const tagOBJECTDATA& found) {
        if (!found.object->HitTest(place.point, place.tolerance, IVnxDrawObject::visibleParts, &hitPart)) return false;
        const bool countsAnyway = flags & (behindGiven | unseenTexts) || found.object->selected;
        if (countsAnyway || !isUnseenText(*found.object, place)) return true;
        // Only the first unseen text is remembered. Its part has to be saved as well, because
        // later hits overwrite `hitPart`.
        if (!unseen.object) {
            unseen = found;
            partOfUnseen = hitPart;
        }
        return false;
    };
    const bool isFound = document.data()->WalkPage(object->page, flags, isHit, object);
    // The unseen text is the second choice. An empty title on a photograph yields the photograph,
    // but on bare paper it yields the title. If nothing was hit at all, this clears the result.
    if (!isFound) *object = unseen;
    if (detail) *detail = isFound ? hitPart : partOfUnseen;
    return object->object ? S_OK : S_FALSE;
}

// The estimated bounds of an object, which are never too small.
struct ObjectReach {
    CCustomObject* object = nullptr;
    RECT box;
};

// Exact bounds are slow to compute. So only objects near the edges are measured, beginning with those that extend
// farthest.
static bool measureExactly(std::vector<ObjectReach> reaches, RECT& contents) {
    // The list must not be empty, since the searches below dereference what they find.
    // GetPageBounds() makes sure of that.
    const auto along = [](LONG RECT::*side) { return [=](const ObjectReach& each) { return each.box.*side; }; };
    bool any = false;
    // One object may be farthest on several sides and is then measured again, which is harmless
    // because the bounds are united.
    for (const auto farthest : {std::ranges::min_element(reaches, {}, along(&RECT::left)),
                                std::ranges::min_element(reaches, {}, along(&RECT::top)),
                                std::ranges::max_element(reaches, {}, along(&RECT::right)),
                                std::ranges::max_element(reaches, {}, along(&RECT::bottom))})
        any |= farthest->object->GetBounds(&contents, CCustomObject::exactly | CCustomObject::unite) == S_OK;
    // An estimate is never too small, so an object whose estimate lies within the exact contents
    // can't enlarge them. If the contents reach from 0 to 100, one estimated at 10 to 50 is
    // dropped without being measured.
    if (any) std::erase_if(reaches, [&](const ObjectReach& each) { return holds(contents, each.box); });
    constexpr size_t share = 100;
    // Each thread writes only to the boxes of its own range. They are united afterwards in a
    // single thread, so `contents` needs no lock.
    inParallel(int(reaches.size()), threadsFor(reaches.size(), share), [&](int from, int to) {
        for (ObjectReach& each : std::span(reaches).subspan(size_t(from), size_t(to - from)))
            if (each.object->GetBounds(&each.box, CCustomObject::exactly) != S_OK) each.box = {};
    });
    for (const ObjectReach& each : reaches)
        addRect(contents, each.box);
    return any || contents != RECT{};
}

HRESULT XVnxDocument::GetPageBounds(int page, uint32_t flags, RECT* visual, RECT* bounds, RECT* contents) {
    if (!document.data()) return E_UNEXPECTED;
    // Cleared before the page is looked up, because the bounds are united into these rectangles
    // and old values would enlarge them.
    for (RECT* out : {visual, bounds, contents})
        if (out) *out = {};
    CStdNode* node = document.data()->GetPage(page);
    if (!node) return E_INVALIDARG;
    bool any = false;
    std::vector<ObjectReach> reaches;
    // Returns false for every object so that the walk doesn't stop early. Outputs that are null
    // cost no measuring.
    auto measure = [&](const tagOBJECTDATA& found) {
        auto add = [&](RECT* out, int extent) {
            any |= out && found.object->GetBounds(out, extent | CCustomObject::unite) == S_OK;
        };
        add(visual, CCustomObject::withPen);
        add(bounds, CCustomObject::own);
        ObjectReach reach{found.object};
        // The contents are only estimated here. The exact bounds follow after the walk, when it is
        // known which objects can matter.
        if (contents && found.object->GetBounds(&reach.box, CCustomObject::withShadow) == S_OK)
            reaches.push_back(reach);
        return false;
    };
    tagOBJECTDATA last;
    document.data()->WalkPage(node, flags | wholeGroups, measure, &last);
    if (contents && !reaches.empty()) any |= measureExactly(std::move(reaches), *contents);
    return any ? S_OK : S_FALSE;
}

HRESULT XVnxDocument::GetObjectBounds(const tagOBJECTDATA* object, RECT* own, RECT* withPen, RECT* withShadow) {
    if (!object || !object->object) return E_INVALIDARG;
    if (own) object->object->GetBounds(own, CCustomObject::own);
    if (withPen) object->object->GetBounds(withPen, CCustomObject::withPen);
    if (withShadow) object->object->GetBounds(withShadow, CCustomObject::withShadow);
    return S_OK;
}

// The caller receives a reference of its own and must release it. An object without an
// implementation gives null and E_FAIL.
HRESULT XVnxDocument::GetObjectImplementation(const tagOBJECTDATA* object, IUnknown** implementation) {
    if (!object || !object->object || !implementation) return E_INVALIDARG;
    *implementation = Holder<IUnknown>(object->object->implementation()).release();
    return *implementation ? S_OK : E_FAIL;
}

HRESULT XVnxDocument::GetStatistics(tagVNXDOCSTATISTICS* statistics) {
    if (!document.data()) return E_UNEXPECTED;
    // The caller states the size of its structure, and another size is refused before anything is
    // written.
    if (!statistics || statistics->size != sizeof *statistics) return E_INVALIDARG;
    *statistics = {};
    statistics->pages = GetPageCount();
    statistics->kindCount = ObjectKind::count;
    // Stays -1 if no layer is reported, which makes the number of layers 0. A highest index of 2
    // makes it 3.
    int highest = -1;
    document.layers.GetLayerRange(nullptr, &highest);
    statistics->layers = highest + 1;
    // Starts at the master page, so its objects are counted although `pages` leaves that page out.
    // Members of groups count one by one.
    for (CStdNode* page = document.data()->GetMasterPage(); page; page = page->next())
        for (CStdNode* layer = pageOf(page)->layers()->GetFirst(); layer; layer = layer->next())
            for (CStdNode* node = layerOf(layer)->objects()->GetFirst(); node; node = node->next())
                ++statistics->objects[objectOf(node)->kind()];
    return S_OK;
}

HRESULT XVnxDocument::CreateObjectEnum(int page, int layer, IVnxEnumObjects** objects) {
    return exported(
        [&]() -> HRESULT {
            if (!objects) return E_INVALIDARG;
            *objects = nullptr;
            if (!document.data()) return E_UNEXPECTED;
            // This count includes the master page. With pages 0 to 2 it is 3, so page 3 gives
            // E_FAIL, while page 4 gives E_INVALIDARG.
            const int pages = int(document.data()->GetPageServer()->GetCount());
            if (page == pages) return E_FAIL; // callers stop their loops over the pages at this result
            CStdNode* pageNode = document.data()->GetPage(page);
            CStdNode* layerNode = pageNode ? pageOf(pageNode)->layer(layer) : nullptr;
            if (!layerNode) return E_INVALIDARG;
            *objects = new CObjectEnum(document, pageNode, layerNode);
            return S_OK;
        },
        E_OUTOFMEMORY);
}
