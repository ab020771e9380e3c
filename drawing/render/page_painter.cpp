/*
 * Gathers the objects of a page into a flat list in the order of painting and hands it to the
 * scene painter, or measures it. The constructor of the scene does the choosing: it walks the
 * layers and drops what the pass excludes, so the other methods only work with indexes into that
 * list. A blend takes one entry there, while tests such as the one for transparency also look at
 * its members. Bounds, coverage and painting each build a scene of their own by the same rules,
 * and so they agree about which objects count.
 */
#include "drawing/render/page_painter.h"

#include <algorithm>
#include <map>

#include "common/picture_marks.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/style.h"
#include "drawing/document/virtual_layers.h"
#include "drawing/objects/pen_pack.h"
#include "drawing/painting/picture.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/color.h"

namespace {
// Only a, b and d are compared, so mirrored frames count as straight too. The corners (0,0),
// (10,0), (10,5), (0,5) are upright; after a quarter turn to (0,0), (0,10), (-5,10), (-5,0) they
// lie on their side; after a turn by 30 degrees both tests fail. An object without a frame isn't
// askew.
bool isAskew(IVnxDrawObject& object) {
    POINT frame[4];
    if (object.GetFrame(frame) != S_OK) return false;
    const auto& [a, b, c, d] = frame;
    const bool isUpright = a.y == b.y && a.x == d.x, isOnItsSide = a.x == b.x && a.y == d.y;
    return !isUpright && !isOnItsSide;
}

class PageScene final : public PaintedScene {
public:
    explicit PageScene(const PagePass& pass) {
        const auto owner = Holder<IUnknown>::take(pass.document.GetKWDocIUnknown());
        if (const auto document = Holder<IVnxDocument>::query(owner.get())) document->GetStyleTable(styles.out());
        const CKWDoc& document = pass.document;
        const bool hasMaster = !pass.onlySelected && pass.page != 0 && document.GetMPVisible() &&
                               (!pass.onlyPrintable || document.GetMPPrintable());
        // Every page has the same layers.
        const auto next = [](const CStdNode* layer) { return layer ? layer->next() : nullptr; };
        const CStdNode* master = hasMaster ? firstLayerOf(document.GetMasterPage()) : nullptr;
        // The layers are paired by their position in the two lists, and the walk goes on until
        // both have ended. Without a master page, master is null from the start and collect
        // ignores it.
        for (const CStdNode* own = firstLayerOf(document.GetPage(pass.page)); master || own; own = next(own)) {
            collect(pass, layerOf(master));
            collect(pass, layerOf(own));
            master = next(master);
        }
    }
    size_t size() const override { return objects.size(); }
    void draw(size_t part, IVnxDrawContext& context) const override { objects[part]->Draw(&context); }
    bool getBounds(size_t part, RECT& bounds) const override {
        return objects[part]->GetBounds(&bounds, IVnxDrawObject::withShadow) == S_OK;
    }
    bool isTransparent(size_t part) const override {
        return hasObject(
            part, [](IVnxDrawObject& object) { return object.GetStyle(transparencyRole) != IVnxStyleList::noStyle; });
    }
    const Picture* getPicture(size_t part, POINT (&corners)[4]) const override {
        return objects[part]->GetFrame(corners) == S_OK ? pictureOf(*objects[part]) : nullptr;
    }
    bool hasClearPixels(size_t part) const override {
        return hasObject(part, [this](IVnxDrawObject& object) {
            const Picture* picture = pictureOf(object);
            return picture && !picture->photographWithoutFile() && picture->pixels({1, 1})->opacity;
        });
    }
    bool hasClippedPicture(size_t part) const override {
        return hasObject(part, [this](IVnxDrawObject& object) {
            // An object with a bitmap of its own counts only if it is askew. Other objects count
            // as soon as one of their shapes is filled with a bitmap.
            if (object.GetStyle(bitmapRole) != IVnxStyleList::noStyle) return isAskew(object);
            std::vector<StyledShape> shapes;
            object.GetShapes(&shapes);
            return std::ranges::any_of(shapes, [this](const StyledShape& shape) {
                // Roles count from 1, the styles of a shape from 0.
                const auto style = styleOfClass(styles.get(), shape.styles[fillRole - 1], CLSID_VnxFillStyle);
                const auto* fill = dataOf<tagVNXFILLSTYLEDATA>(style);
                return fill && fill->kind == tagVNXFILLSTYLEDATA::bitmap;
            });
        });
    }
    // For programs that write files with layers from the metafile.
    void markLayers(HDC dc, size_t next) const override {
        // The layer of the object about to be drawn is compared with that of the object before it;
        // null means that there is none. With layers 1, 1, 2 the call for 0 begins 1, the call for
        // 1 writes nothing, the call for 2 ends 1 and begins 2, and the call for 3 ends 2.
        const CLayerData* const old = next > 0 && next <= layers.size() ? layers[next - 1] : nullptr;
        const CLayerData* const layer = next < layers.size() ? layers[next] : nullptr;
        // The master page's layer and the page's have the same number, and are one layer there.
        const bool isSame = old && layer ? old->number == layer->number : old == layer;
        if (isSame) return;
        if (old) PictureMark(PictureMark::LayerEnds).write(dc);
        if (!layer) return;
        // collect takes objects only from visible layers, so this flag needs no test.
        uint32_t flags = PictureMark::Visible;
        if (layer->has(CLayerData::locked)) flags |= PictureMark::Locked;
        (PictureMark(PictureMark::LayerBegins) << layer->number << flags << displayName(layer->name)).write(dc);
    }

private:
    const Picture* pictureOf(IVnxDrawObject& object) const { // its style keeps it
        return dataOf<Picture>(styleOfClass(styles.get(), object.GetStyle(bitmapRole), CLSID_VnxBitmapStyle));
    }
    // Whether the object or, in a blend, one of its members fulfils the condition.
    template <typename Condition>
    bool hasObject(size_t part, const Condition& holds) const {
        if (holds(*objects[part])) return true;
        const auto blend = blends.find(part);
        if (blend == blends.end()) return false;
        const auto [first, last] = blend->second;
        for (const CStdNode* node = first; node != last; node = node->next())
            if (IVnxDrawObject* const member = objectOf(node)->implementation(); member && holds(*member)) return true;
        return false;
    }
    static const CStdNode* firstLayerOf(const CStdNode* page) {
        return page ? pageOf(page)->layers()->GetFirst() : nullptr;
    }
    void collect(const PagePass& pass, const CLayerData* layer) {
        if (!layer || !layer->has(CLayerData::visible)) return;
        if (pass.onlyPrintable && !layer->has(CLayerData::printable)) return;
        for (CStdNode* node = layer->objects()->GetFirst(); node; node = node->next()) {
            IVnxDrawObject* const object = objectOf(node)->implementation();
            const bool isShown = object && (!pass.onlySelected || isSelected(node));
            if (isShown) {
                objects.push_back(object);
                layers.push_back(layer);
            }
            if (objectOf(node)->kind() != ObjectKind::blendBegin) continue;
            // For the nodes B, m1, m2, E the list gets only B, blends keeps {B, E}, and the loop
            // goes on after E. The jump is also made for a blend that isn't shown, so its members
            // don't appear alone even if they are selected.
            CStdNode* const last = lastNodeOf(node); // the blend draws its members
            if (isShown) blends[objects.size() - 1] = {node, last};
            node = last;
        }
    }
    Holder<IVnxStyleList> styles;
    // Bare pointers: the document must keep its objects and layers as long as the scene lives.
    std::vector<IVnxDrawObject*> objects;
    std::vector<const CLayerData*> layers; // the layer of each object
    // For each blend: its first and its last node.
    std::map<size_t, std::pair<const CStdNode*, const CStdNode*>> blends;
};
} // namespace

bool hasAllPictures(const CKWDoc& document) {
    const auto owner = Holder<IUnknown>::take(document.GetKWDocIUnknown());
    Holder<IVnxStyleList> styles;
    if (const auto component = Holder<IVnxDocument>::query(owner.get())) component->GetStyleTable(styles.out());
    if (!styles) return true;
    // The table stays locked during the walk, so leave the loop by its condition and don't return
    // from inside. A style without picture data counts as present, and the first lost file ends
    // the search.
    styles->Lock();
    bool hasAll = true;
    int32_t position = 0, id = 0;
    while (hasAll && styles->NextStyle(CLSID_VnxBitmapStyle, &position, &id) == S_OK) {
        const auto* picture = dataOf<Picture>(styleOf(styles.get(), id));
        hasAll = !picture || picture->isThere();
    }
    styles->Unlock();
    return hasAll;
}

std::optional<RECT> paintedBounds(const PagePass& pass) {
    std::optional<RECT> all;
    const PageScene scene(pass);
    // Objects without bounds are skipped. {0,0,10,10} and {5,-5,20,8} give {0,-5,20,10}.
    for (size_t i = 0; i < scene.size(); ++i)
        if (RECT box; scene.getBounds(i, box))
            all = all ? RECT{std::min(all->left, box.left), std::min(all->top, box.top),
                             std::max(all->right, box.right), std::max(all->bottom, box.bottom)}
                      : box;
    return all;
}

bool isPageCovered(const PagePass& pass) {
    const RECT& page = *pass.document.GetPageRect();
    const PageScene scene(pass);
    // One object must do it alone: two halves side by side don't count, although together they
    // reach all edges.
    for (size_t i = 0; i < scene.size(); ++i)
        if (RECT box; scene.getBounds(i, box) && box.left <= page.left && box.top <= page.top &&
                      box.right >= page.right && box.bottom >= page.bottom)
            return true;
    return false;
}

bool paintPage(const PagePass& pass, HDC dc, const PagePlace& place, const RECT& area) {
    ScenePass painted{pass.state};
    // Without a replacement colour the optional stays empty.
    if (pass.replacement) pass.replacement->GetCDLite(&painted.replacement.emplace());
    painted.resolution = pass.resolution;
    painted.onObject = pass.onObject;
    painted.goesOn = pass.goesOn;
    return paintScene(PageScene(pass), painted, dc, place, area);
}
