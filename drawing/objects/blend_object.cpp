// Blends: containers that show steps between their first and last member. If there are three members, the middle one is
// the path of the steps.
#include <cmath>

#include "drawing/document/grouping.h"
#include "drawing/document/object_records.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/path.h"
#include "drawing/objects/blend_steps.h"
#include "drawing/objects/fill_pack.h"
#include "drawing/objects/pen_pack.h"
#include "drawing/objects/shape.h"
#include "drawing/objects/styles.h"
#include "drawing/painting/draw_context.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/class_table.h"
#include "drawing/services/color.h"
#include "platform/base/exported.h"
#include "platform/geometry/matrix.h"

namespace {
const ShapeClass blendClass = {CLSID_VnxBlendBegin, classIds::object(0x1BE7FFE4), ObjectKind::blendBegin,
                               recordBlendBegin};
// Both limits are inclusive. They bound the work and memory that a record can ask for.
constexpr int32_t mostSteps = 1000;
constexpr uint32_t mostColors = 1000;

// A member as a single outline with its styles.
struct Member {
    // Takes the styles of the first shape for the entire member, even if it has several, because a
    // blend has only one fill and one pen at each end.
    explicit Member(IVnxStyleList* styles, IVnxDrawObject& object)
        : shapes(shapesOf(object))
        , fill(styles, shapes.empty() ? IVnxStyleList::noStyle : shapes[0].styles[fillRole - 1])
        , pen(styles, shapes.empty() ? IVnxStyleList::noStyle : shapes[0].styles[penRole - 1]) {
        // A single outline is moved out of `shapes`, which avoids a copy; several are copied into
        // one.
        if (shapes.size() == 1) outline = std::move(shapes[0].outline);
        if (shapes.size() > 1) outline = joined();
    }
    // Lends pointers to the outline and styles, so the member must outlive the result.
    BlendEnd end() const { return {outline.get(), fill.get()->fill, pen.get(), fill.get()->image}; }

    // Must stay declared before `fill` and `pen`, whose initializers read it.
    std::vector<StyledShape> shapes;
    OutlineHolder outline; // null: the object has no outlines
    FillPack fill;
    PenPack pen;

private:
    static std::vector<StyledShape> shapesOf(IVnxDrawObject& object) {
        std::vector<StyledShape> shapes;
        object.GetShapes(&shapes);
        return shapes;
    }
    OutlineHolder joined() const {
        // The lines are counted first, since the joined outline is allocated in one piece.
        int32_t count = 0;
        for (const StyledShape& shape : shapes)
            count += shape.outline->count;
        OutlineHolder all = newOutline<tagMEGAPPLINE>(count);
        tagMEGAPLINE* out = all->lines;
        for (const StyledShape& shape : shapes)
            for (const tagMEGAPLINE& line : *shape.outline)
                copyLine(*out++, line);
        return all;
    }
};

// Draws the object and then everything inside it, depth first, so that members appear above their
// container. Works for groups as the end of a blend.
void drawMember(CStdNode* node, IVnxDrawContext& context) {
    if (IVnxDrawObject* object = objectOf(node)->implementation()) object->Draw(&context);
    for (CStdNode* member = objectOf(node)->isContainer() ? firstMember(node) : nullptr; member;
         member = nextMember(member))
        drawMember(member, context);
}

// Stores only the number of steps, the angle and the colors between the ends. The shapes are
// derived from the members whenever the blend is drawn, measured or hit, so there is no copy to
// update when a member changes.
class CBlendObject final : public CShape {
public:
    CBlendObject()
        : CShape(blendClass) {}

    HRESULT GetFrame(POINT*) override { return S_FALSE; }
    HRESULT SetFrame(const POINT*) override { return S_FALSE; }
    HRESULT Transform(const tagTRANSFORMMATRIX2D*) override { return S_OK; } // its members are transformed instead

    HRESULT WriteData(const tagVNXTRANSPORTHEADER* record) override {
        if (!record || !hasSoundReferences(*record)) return E_INVALIDARG;
        // Records of other kinds are left to the base class.
        if ((record->type & recordCodeMask) != recordBlendBegin) return CShape::WriteData(record);
        return write(0, ObjectChange::News::told, [&] {
            // Everything is read into locals and checked before the first field is set, so a
            // rejected record changes nothing.
            tagVNXBLENDDATA read;
            if (!readRecord(*record, start, read) || read.steps < 0 || read.steps > mostSteps) return E_INVALIDARG;
            if (!std::isfinite(read.angle) || read.colors > mostColors) return E_INVALIDARG;
            std::vector<tagFILLSTOP> readColors(read.colors);
            for (uint32_t i = 0; i < read.colors; ++i) {
                // The offset of the colors counts from the end of the header. The sum has 64 bits,
                // so that a large offset from the record can't wrap around to a valid place.
                const uint64_t at = start + uint64_t(read.firstColor) + i * sizeof(tagFILLSTOP);
                if (!readRecord(*record, at, readColors[i])) return E_INVALIDARG;
                // Written as a negated range because NaN fails both comparisons and is thus
                // rejected as well.
                if (!(readColors[i].position >= 0 && readColors[i].position <= 1)) return E_INVALIDARG;
                detachFromPalette(readColors[i].color);
            }
            steps = read.steps;
            angle = read.angle;
            colors = std::move(readColors);
            takeStyles(*record);
            return S_OK;
        });
    }
    HRESULT GetDataSize(uint32_t recordKind, uint32_t* size, uint32_t flags) override {
        // Must match the layout that ReadData writes: header, blend data, colors, then the
        // references unless these are left out.
        if (!size || CanGiveRecord(recordKind, flags) != S_OK) return E_INVALIDARG;
        *size = start + dataSize() + (flags & withoutStyles ? 0 : uint32_t(std::size(rolesOfOutlines)) * referenceSize);
        return S_OK;
    }
    HRESULT ReadData(uint32_t recordKind, uint32_t size, void* record, uint32_t flags) override {
        uint32_t needed = 0;
        if (const HRESULT result = GetDataSize(recordKind, &needed, flags); FAILED(result)) return result;
        if (!record || size < needed) return E_INVALIDARG;
        RecordWriter writer(record, recordBlendBegin, needed);
        const auto count = uint32_t(colors.size());
        constexpr uint32_t head = sizeof(tagVNXBLENDDATA);
        // The colors directly follow the fixed data, so their offset is its size; without colors
        // it is 0. With two colors, dataSize() is head + 2 * sizeof(tagFILLSTOP), which is where
        // the references start.
        writer.put(start, tagVNXBLENDDATA{dataSize(), 0, count, count ? head : 0, steps, angle});
        if (count) writer.putBytes(start + head, colors.data(), count * sizeof(tagFILLSTOP));
        if (!(flags & withoutStyles)) putReferences(writer, start + dataSize(), references(rolesOfOutlines));
        return S_OK;
    }

    HRESULT GetBounds(RECT* bounds, int extent) override {
        if (!bounds) return E_INVALIDARG;
        return exported(
            [&] {
                RECT sum;
                auto add = [&](const BlendEnd& shape) {
                    RECT own, stroke;
                    // Steps without lines would add nothing but an undefined rectangle. Returning
                    // true continues with the next step.
                    if (!shape.outline || shape.outline->count == 0) return true;
                    GetMPPLineBounds(shape.outline, shape.pen, &own, &stroke);
                    // The width of the pen counts only if there is a pen and the caller asked for
                    // it.
                    addRect(sum, shape.pen && extent >= withPen ? stroke : own);
                    return true;
                };
                // With no two shapes to blend, the caller's rectangle remains untouched. After
                // success both first() and last() exist, so the loop below needs no check.
                if (!forEachShape(add)) return S_FALSE;
                for (CStdNode* member : {first(), last()}) // includes the shadows of the ends
                    objectOf(member)->GetBounds(&sum, extent | CCustomObject::unite);
                *bounds = sum;
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT HitTest(const POINT* point, int tolerance, int mode, intptr_t* detail) override {
        if (!point) return E_INVALIDARG;
        return exported(
            [&] {
                // Remains 0 if nothing is hit. `detail` is optional and is set only on a hit.
                int hit = 0;
                const bool found = withBlend([&](const Blend& blend) {
                    HitTestBlend(blend, *point, tolerance, &hit, mode == wholeArea ? uint32_t(alsoUnfilled) : 0);
                });
                if (!found || !hit) return S_FALSE;
                if (detail) *detail = hit == blendOutline ? intptr_t(hitOutline) : intptr_t(hitInside);
                return S_OK;
            },
            E_OUTOFMEMORY);
    }

private:
    static constexpr uint32_t start = sizeof(tagVNXTRANSPORTHEADER);
    uint32_t dataSize() const { return uint32_t(sizeof(tagVNXBLENDDATA) + colors.size() * sizeof(tagFILLSTOP)); }

    void publish(const ObjectCells& cells) const override {
        cells.put(ObjectCell::blendSteps, steps);
        cells.put(ObjectCell::blendAngle, angle);
    }

    // A blend has no outline of its own.
    void getOutline(Outline&) const override {}
    bool isMadeOfOutlines() const override { return false; }
    uint32_t bodySize() const override { return 0; }
    void writeBody(RecordWriter&) const override {}
    HRESULT readBody(const tagVNXTRANSPORTHEADER&, uint32_t) override { return E_INVALIDARG; }

    // Without a place in a document the blend has no members, and all that depends on them finds
    // nothing.
    CStdNode* first() const { return place ? firstMember(place->node) : nullptr; }
    CStdNode* last() const {
        CStdNode* found = nullptr;
        for (CStdNode* member = first(); member; member = nextMember(member))
            found = member;
        return found;
    }

    // Returns false if there are no two shapes to blend.
    template <typename Use>
    bool withBlend(Use use) const {
        // No members give null, and a single one is both first and last; neither can be blended.
        CStdNode *const begin = first(), *const end = last();
        if (!begin || begin == end) return false;
        // The second member is the path unless it is also the last. Of four or more members, those
        // after the second and before the last have no effect on the steps.
        CStdNode* const middle = nextMember(begin);
        IVnxDrawObject *const from = objectOf(begin)->implementation(), *const to = objectOf(end)->implementation();
        IVnxDrawObject* const between = middle == end ? nullptr : objectOf(middle)->implementation();
        if (!from || !to) return false;
        // The blend passed to `use` only points into a, b, `way` and `ramp`, so it must not be
        // kept after the call.
        const Member a(styles.get(), *from), b(styles.get(), *to);
        if (!a.outline || !b.outline) return false;
        std::optional<Member> way;
        if (between) way.emplace(styles.get(), *between);

        std::vector<tagFILLSTOP> ramp;
        // The extra colors apply only between two solid fills. The ends supply the stops at 0 and
        // 1, so one color at 0.5 makes a ramp of three stops; otherwise the ramp is empty.
        if (!colors.empty() && isSolid(a) && isSolid(b)) {
            ramp.push_back({a.fill.get()->fill->color(), 0});
            ramp.insert(ramp.end(), colors.begin(), colors.end());
            ramp.push_back({b.fill.get()->fill->color(), 1});
        }
        use(Blend{a.end(), b.end(), way ? way->outline.get() : nullptr, steps, angle, ramp});
        return true;
    }
    static bool isSolid(const Member& member) {
        // The fill is null if the member has none.
        const tagVNXFILLSTYLEDATA* fill = member.fill.get()->fill;
        return fill && fill->kind == tagVNXFILLSTYLEDATA::solid;
    }
    template <typename Visit>
    bool forEachShape(Visit visit) const {
        return withBlend([&](const Blend& blend) { BlendSteps(blend, visit); });
    }

    // The two ends draw themselves, unless a shadow is painted (with an offset), for which outlines are sufficient.
    HRESULT paint(IVnxDrawContext& context, const POINT* offset) const override {
        // The order makes the stack: first member, steps, last member on top. The ends are drawn
        // outside withBlend, so they appear even if there is nothing to blend.
        CStdNode *const begin = first(), *const end = last();
        if (begin && !offset) drawMember(begin, context);
        withBlend([&](const Blend& blend) {
            BlendSteps(blend, [&](const BlendEnd& shape) {
                // The ends are recognised by the address of their outline. Without an offset they
                // are skipped here, since drawMember draws them with all their details.
                const bool isEnd = shape.outline == blend.start.outline || shape.outline == blend.end.outline;
                const tagFillStylePack fill = {shape.fill, shape.image};
                if (!isEnd || offset) context.DrawOutline(shape.outline, &fill, shape.pen, offset);
                return true;
            });
        });
        // A single member is both first and last and was drawn above. If there are none, both are
        // null and this is skipped as well.
        if (end != begin && !offset) drawMember(end, context);
        return S_OK;
    }

    // A new blend takes its number of steps from the default of the record, so the two can't
    // differ.
    int32_t steps = tagVNXBLENDDATA().steps;
    float angle = 0;
    std::vector<tagFILLSTOP> colors;
};

const LibraryClasses classes{{CLSID_VnxBlendBegin, makeComponent<CBlendObject>}};
} // namespace
