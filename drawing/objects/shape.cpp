/*
 * Implements what shapes have in common: holding styles, exchanging records, measuring, hit
 * testing and painting, based on the outline and the record body that a subclass supplies. Changes
 * of frame, body and styles run inside write(), which records the outermost one and discards
 * cached data. Init() has to supply the style table before styles or records can be set. Each
 * query asks the subclass for the outline again; drawing uses getOutline(), while bounds and hit
 * tests use getArea() and curve records use getCurve(), which may differ.
 */
#include "drawing/objects/shape.h"

#include <algorithm>

#include "common/drawing/document.h"
#include "common/drawing/selection.h"
#include "drawing/document/object_data.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/matrix.h"
#include "drawing/objects/fill_pack.h"
#include "drawing/objects/pen_pack.h"
#include "drawing/objects/styles.h"
#include "drawing/painting/draw_context.h"
#include "drawing/services/color.h"
#include "drawing/services/color_transform.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"

namespace {
void moveRect(RECT& rect, double x, double y) {
    // The sums are computed in double, so they can't overflow before cut() turns them into
    // coordinates again.
    rect = {cut(rect.left + x), cut(rect.top + y), cut(rect.right + x), cut(rect.bottom + y)};
}

void unite(RECT& rect, const RECT& other) {
    rect = {std::min(rect.left, other.left), std::min(rect.top, other.top), std::max(rect.right, other.right),
            std::max(rect.bottom, other.bottom)};
}

// Only closed polylines are filled.
bool isInside(const tagMEGAPPLINE& outline, const POINT& point) {
    bool inside = false;
    for (const tagMEGAPLINE& line : outline) {
        if (!line.closed) continue;
        const std::vector<POINT> polygon = MEGAPLINEToPOLYGON(&line).points;
        // Each closed line around the point flips the result, which makes holes work: a point
        // within both an outer and an inner square is flipped twice and counts as outside.
        inside ^= IsPointInPolygon(polygon.data(), int(polygon.size()), &point) != 0;
    }
    return inside;
}

// The offset of the shadow for a shape with these bounds.
POINT shadowOffset(const tagVNXSHADOWSTYLEDATA& shadow, const RECT& own) {
    if (!(shadow.type & tagVNXSHADOWSTYLEDATA::relative)) return {shadow.x.units, shadow.y.units};
    // A relative offset is a fraction of the shape's size: with x.part 0.25 and bounds from 100 to
    // 300, the shadow moves by 50. The subtraction is done in double, as the difference of two
    // distant coordinates may not fit into a LONG.
    return {cut(shadow.x.part * (double(own.right) - own.left)), cut(shadow.y.part * (double(own.bottom) - own.top))};
}
// Null also if the type bits are zero, which means that no shadow is cast. The result points into
// the style's data, so the caller has to keep the holder while using it.
const tagVNXSHADOWSTYLEDATA* castShadow(const Holder<IVnxStyle>& style) {
    const auto* shadow = dataOf<tagVNXSHADOWSTYLEDATA>(style);
    return shadow && shadow->type & tagVNXSHADOWSTYLEDATA::typeMask ? shadow : nullptr;
}

// Sets up the colours of a shadow: a single colour, or the shape's own ones lightened or darkened.
void useShadowColors(IVnxColorTransform& colors, const tagVNXSHADOWSTYLEDATA& shadow) {
    if ((shadow.type & tagVNXSHADOWSTYLEDATA::typeMask) == tagVNXSHADOWSTYLEDATA::tint) {
        // For this type the colour field holds the bytes of a float, the brightness to add. A cast
        // of the pointer instead of the copy would break the aliasing rules.
        float strength = 0;
        std::memcpy(&strength, &shadow.color, sizeof strength);
        colors.AddBrightness(strength);
    } else {
        colors.SetReplaceColor(true, &shadow.color);
    }
}
} // namespace

// Gives back the references that takeStyle() added, one for each role that has a style.
CShape::~CShape() {
    for (const int32_t id : ids)
        if (id != IVnxStyleList::noStyle) styles->ReleaseStyleRef(id);
}

HRESULT CShape::Init(IUnknown* document) {
    // Refused once there is a style table, since the ids that the shape holds are valid only in
    // that table.
    if (styles) return E_UNEXPECTED;
    const auto owner = Holder<IVnxDocument>::query(document);
    return owner ? owner->GetStyleTable(styles.out()) : E_INVALIDARG;
}

HRESULT CShape::SetPlace(const tagOBJECTDATA* stored) {
    place = stored;
    return S_OK;
}

// The ObjectChange is created before `work` runs and gets done() only after S_OK, so S_FALSE,
// errors and exceptions aren't reported as changes. A nested call just runs its work within the
// outer change: applyStyles() can call SetStyle() for four roles, and still a single change is
// recorded.
HRESULT CShape::write(uint32_t recordFlags, ObjectChange::News news, const std::function<HRESULT()>& work) {
    return exported(
        [&]() -> HRESULT {
            if (isChanging) return work();
            ObjectChange change(place, recordFlags);
            isChanging = true;
            // This inner exported() turns an exception into a result, so that isChanging is reset
            // even if `work` throws. Otherwise each later change would be taken for a nested one
            // and never be recorded.
            const HRESULT result = exported(work, E_OUTOFMEMORY);
            isChanging = false;
            // Comes before done(), so that whoever reads the shape from there on doesn't get
            // cached data from before the change.
            forgetMade();
            if (result == S_OK) change.done(news);
            return result;
        },
        E_OUTOFMEMORY);
}

HRESULT CShape::GetClassID(CLSID* id) {
    if (!id) return E_INVALIDARG;
    *id = description.id;
    return S_OK;
}
HRESULT CShape::GetToolCLSID(CLSID* id) {
    if (id) *id = description.tool;
    return S_OK;
}

// ---- styles ---------------------------------------------------------------------------------------------------------

int32_t CShape::GetStyle(uint32_t role) { return hasRole(role) ? ids[role - 1] : IVnxStyleList::noStyle; }

HRESULT CShape::SetStyle(uint32_t role, int32_t id) {
    if (!hasRole(role) || !styles) return E_INVALIDARG;
    return write(0, ObjectChange::News::told, [&] { return takeStyle(role, id); });
}

HRESULT CShape::takeStyle(uint32_t role, int32_t id) {
    if (hasRole(role) && ids[role - 1] == id) return S_FALSE; // S_FALSE, so that no undo step is recorded
    // The new reference is added before the old one is given back, so an id that the table rejects
    // leaves the shape as it was. Having no style needs no reference.
    if (!hasRole(role) || (id != IVnxStyleList::noStyle && FAILED(styles->AddStyleRef(id)))) return E_INVALIDARG;
    const int32_t old = std::exchange(ids[role - 1], id);
    if (old != IVnxStyleList::noStyle) styles->ReleaseStyleRef(old);
    return S_OK;
}

// Styles that don't exist in the document are replaced by none.
void CShape::takeStyles(const tagVNXTRANSPORTHEADER& record) {
    for (uint32_t i = 0; i < record.references; ++i) {
        const StyleReference reference = referenceAt(record, i);
        // S_FALSE isn't a failure, so a style that the shape already has is kept. For a role that
        // the shape doesn't support, the second call fails too and changes nothing.
        if (FAILED(takeStyle(reference.role, reference.id))) takeStyle(reference.role, IVnxStyleList::noStyle);
    }
}

// Uses SetStyle(), since texts apply styles to their letters. Styles that the object doesn't support are ignored.
HRESULT CShape::applyStyles(const tagVNXTRANSPORTHEADER& record) {
    // Stays S_FALSE unless at least one style really changes, and write() then records nothing. A
    // reference that can't be applied doesn't stop the ones after it.
    HRESULT result = S_FALSE;
    for (uint32_t i = 0; i < record.references; ++i) {
        const StyleReference reference = referenceAt(record, i);
        HRESULT applied = SetStyle(reference.role, reference.id);
        if (FAILED(applied)) applied = SetStyle(reference.role, IVnxStyleList::noStyle);
        if (applied == S_OK) result = S_OK;
    }
    return result;
}

// Roles without a style are listed too, so that the number of references equals the number of
// roles, as GetDataSize() assumes. The roles aren't checked here and must be valid indices into
// `ids` after subtracting 1.
std::vector<StyleReference> CShape::references(std::span<const uint32_t> roles) const {
    std::vector<StyleReference> named;
    for (const uint32_t role : roles)
        named.push_back({ids[role - 1], role});
    return named;
}

// Succeeds only where a single colour describes the style: a pen that draws a stroke, a solid fill
// or transparency, or a solid shadow. Anything else gives S_FALSE and leaves `color` untouched.
HRESULT CShape::GetColor(uint32_t role, tagCOLORDATALITE* color) {
    if (!color) return E_INVALIDARG;
    if (role == penRole) {
        const PenPack pen(styles.get(), GetStyle(role));
        if (!pen.get()) return S_FALSE;
        *color = pen.get()->pen->color;
        return S_OK;
    }
    if (role == shadowRole) {
        const auto style = styleOfClass(styles.get(), GetStyle(role), CLSID_VnxShadowStyle);
        const auto* shadow = castShadow(style);
        if (!shadow || (shadow->type & tagVNXSHADOWSTYLEDATA::typeMask) != tagVNXSHADOWSTYLEDATA::solid) return S_FALSE;
        *color = shadow->color;
        return S_OK;
    }
    if (role != fillRole && role != transparencyRole) return S_FALSE;
    const auto style =
        styleOfClass(styles.get(), GetStyle(role), role == fillRole ? CLSID_VnxFillStyle : CLSID_VnxTransparencyStyle);
    const auto* fill = dataOf<tagVNXFILLSTYLEDATA>(style);
    if (!fill || fill->kind != tagVNXFILLSTYLEDATA::solid) return S_FALSE;
    *color = fill->color();
    return S_OK;
}

// A fill style of the kind `none` counts as unfilled, just like a missing one. HitTest() then
// ignores the inside, unless it is asked for the whole area.
bool CShape::isFilled() const {
    const auto style = styleOfClass(styles.get(), ids[fillRole - 1], CLSID_VnxFillStyle);
    const auto* fill = dataOf<tagVNXFILLSTYLEDATA>(style);
    return fill && fill->kind != tagVNXFILLSTYLEDATA::none;
}

HRESULT CShape::applyColor(const tagVNXTRANSPORTHEADER& record) {
    ApplyColorBody change;
    if (!readRecord(record, sizeof record, change)) return E_INVALIDARG;
    const bool none = change.flags & ApplyColorBody::noColor || change.color.model == ColorModel::none;
    Holder<IVnxStyle> style;
    uint32_t role = fillRole;
    if ((change.flags & ApplyColorBody::targetMask) == ApplyColorBody::pen) {
        role = penRole;
        const PenPack old(styles.get(), GetStyle(role));
        // Only the colour is replaced in a copy of the current pen data, and the new style also
        // gets the old references, so width and arrows survive. A shape without a visible stroke
        // starts from a default pen.
        tagVNXPENSTYLEDATA pen = old.get() ? *old.get()->pen : tagVNXPENSTYLEDATA();
        pen.color = change.color;
        if (!none) style = makeStyle(CLSID_VnxPenStyle, &pen, sizeof pen, old.references());
    } else if (!none) {
        tagVNXFILLSTYLEDATA fill;
        fill.kind = tagVNXFILLSTYLEDATA::solid;
        fill.setColor(change.color);
        style = makeStyle(CLSID_VnxFillStyle, &fill, sizeof fill);
    }
    if (none) return SetStyle(role, IVnxStyleList::noStyle);
    const AddedStyle added(styles.get(), style);
    return FAILED(added.error()) ? added.error() : SetStyle(role, added.id());
}

// ---- records --------------------------------------------------------------------------------------------------------

HRESULT CShape::CanGiveRecord(uint32_t recordKind, uint32_t) {
    return isOwnRecord(recordKind) || (recordKind == recordCurve && isMadeOfOutlines()) ? S_OK : S_FALSE;
}

HRESULT CShape::WriteData(const tagVNXTRANSPORTHEADER* record) {
    if (!record || !hasSoundReferences(*record)) return E_INVALIDARG;
    if (!styles) return E_UNEXPECTED;
    return write(0, ObjectChange::News::told, [&]() -> HRESULT {
        const uint32_t code = record->type & recordCodeMask;
        if (code == recordApplyColor) return applyColor(*record);
        if (code == recordApplyStyles) return applyStyles(*record);
        if (code != description.recordCode && code != description.otherRecordCode) return change(*record);
        Frame corners;
        // The body ends where the references begin, or with the record if there are none: in a
        // record of 152 bytes with references at offset 120, it ends at 120. An end before
        // bodyStart would leave no valid range for readBody().
        const uint32_t end = record->references ? record->referenceIds : record->size;
        if (!readFrame(*record, corners) || end < bodyStart) return E_INVALIDARG;
        // This is the last step that can reject the record. Frame and styles are taken over only
        // after it, because write() requires a shape that is unchanged on failure; that is also
        // why the frame was read into `corners` first.
        if (const HRESULT result = readBody(*record, end); FAILED(result)) return result;
        frame = corners;
        fitFrame();
        takeStyles(*record);
        return S_OK;
    });
}

// The size is the sum of head, body and one reference per role, whether set or not: with a body of
// 100 bytes and four roles, bodyStart + 100 + 4 * referenceSize. ReadData() lays out the record by
// the same sum, so the two must be changed together.
HRESULT CShape::GetDataSize(uint32_t recordKind, uint32_t* size, uint32_t flags) {
    if (!size || CanGiveRecord(recordKind, flags) != S_OK) return E_INVALIDARG;
    return exported(
        [&]() -> HRESULT {
            uint32_t body = 0;
            if (isOwnRecord(recordKind)) {
                body = bodySize();
            } else {
                Outline outline;
                getCurve(outline);
                if (outline.get()) body = uint32_t(mpplMegaPackCalcSizeFromMPPL(outline.get()));
            }
            if (body == 0) return E_UNEXPECTED; // there is no outline yet
            const auto references = uint32_t(rolesIn(recordKind).size()) * referenceSize;
            *size = bodyStart + body + (flags & withoutStyles ? 0 : references);
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CShape::ReadData(uint32_t recordKind, uint32_t size, void* record, uint32_t flags) {
    uint32_t needed = 0;
    if (const HRESULT result = GetDataSize(recordKind, &needed, flags); FAILED(result)) return result;
    if (!record || size < needed) return E_INVALIDARG;
    return exported(
        [&] {
            const uint32_t code = recordKind == 0 ? description.recordCode : recordKind;
            RecordWriter writer = beginObjectRecord(record, code, needed, frame);
            if (isOwnRecord(recordKind)) {
                writeBody(writer);
            } else {
                Outline outline;
                // Has to give an outline of the same size as the one that GetDataSize() measured,
                // since the packed block is written into the space computed there.
                getCurve(outline);
                mpplMegaPackInitFromMPPL(static_cast<mpplMegaPack*>(bodyOf(*writer.header())), outline.get(), 1);
            }
            if (flags & withoutStyles) return S_OK;
            std::vector<StyleReference> named = references(rolesIn(recordKind));
            // A curve record carries the styles from outlineStyles(), which a subclass can
            // override, instead of the shape's own ids. That array has four entries, so each role
            // in rolesOfOutlines must lie between 1 and 4.
            if (!isOwnRecord(recordKind))
                for (StyleReference& reference : named)
                    reference.id = outlineStyles()[reference.role - 1];
            // The references come last in `needed`, so subtracting their size gives the offset at
            // which the body ends.
            putReferences(writer, needed - uint32_t(named.size()) * referenceSize, named);
            return S_OK;
        },
        E_OUTOFMEMORY);
}

// ---- geometry -------------------------------------------------------------------------------------------------------

HRESULT CShape::GetFrame(POINT* corners) {
    if (!corners) return E_INVALIDARG;
    // The caller's array must have room for all four corners.
    std::ranges::copy(frame, corners);
    return S_OK;
}

HRESULT CShape::SetFrame(const POINT* corners) {
    if (!corners) return E_INVALIDARG;
    return write(withoutStyles, ObjectChange::News::told, [&] {
        mapFrame({corners[0], corners[1], corners[2], corners[3]});
        return S_OK;
    });
}

HRESULT CShape::Transform(const tagTRANSFORMMATRIX2D* matrix) {
    if (!matrix) return E_INVALIDARG;
    return write(withoutStyles, ObjectChange::News::untold, [&] {
        // Runs before the frame is transformed, so an override still finds the old corners in
        // `frame`.
        transformBody(*matrix);
        return mtTransformPointInplace(frame.data(), uint32_t(frame.size()), matrix);
    });
}

// For open lines without a pen the bounds don't change.
static void measureExactly(const tagMEGAPPLINE& outline, const tagPenStylePack* pen, RECT& bounds) {
    RECT exact;
    GetMPPLineBoundsPerfect(&outline, pen, &exact);
    if (!exact.empty()) bounds = exact;
}

HRESULT CShape::GetBounds(RECT* bounds, int extent) {
    if (!bounds) return E_INVALIDARG;
    return exported(
        [&] {
            Outline outline;
            getArea(outline);
            // Without any points there is nothing to measure, and `bounds` keeps its previous
            // content.
            if (!outline.get() || CountMegaPPLinePoints(outline.get()) == 0) return S_FALSE;
            GetMPPLineBoundRect(outline.get(), bounds, 0);
            // A relative shadow offset depends on the size of the bare outline, so that is kept
            // before the pen enlarges the bounds. Draw() likewise measures with ownExtent, which
            // keeps the measured and the painted shadow in the same place.
            const RECT own = *bounds;
            if (extent >= withPen) {
                const PenPack pen(styles.get(), GetStyle(penRole));
                if (extent == exactly)
                    measureExactly(*outline.get(), pen.get(), *bounds);
                else if (pen.get())
                    GetMPPLineBounds(outline.get(), pen.get(), nullptr, bounds);
            }
            if (extent < withShadow) return S_OK;
            const auto style = styleOfClass(styles.get(), GetStyle(shadowRole), CLSID_VnxShadowStyle);
            const auto* shadow = castShadow(style);
            if (!shadow) return S_OK;
            const POINT offset = shadowOffset(*shadow, own);
            RECT cast = *bounds;
            moveRect(cast, offset.x, offset.y);
            // The bounds have to enclose both the shape and its shadow: 0 to 100 with an offset of
            // 10 becomes 0 to 110, and with an offset of -10 it becomes -10 to 100.
            unite(*bounds, cast);
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CShape::HitTest(const POINT* point, int tolerance, int mode, intptr_t* detail) {
    if (!point) return E_INVALIDARG;
    return exported(
        [&] {
            const PenPack pen(styles.get(), GetStyle(penRole));
            // Half of the stroke lies on each side of the outline, so a tolerance of 3 and a pen
            // of width 10 give a reach of 8. A negative tolerance counts as 0.
            const int reach = cut(std::max(tolerance, 0) + (pen.get() ? pen.get()->pen->width / 2.0 : 0));
            Outline outline;
            getArea(outline);
            if (!outline.get()) return S_FALSE;
            RECT box;
            GetMPPLineBoundRect(outline.get(), &box, 0);
            const RECT near = {cut(double(point->x) - reach), cut(double(point->y) - reach),
                               cut(double(point->x) + reach), cut(double(point->y) + reach)};
            if (!IntersectRects(nullptr, &box, &near)) return S_FALSE; // a fast test that excludes most objects
            const MSPPOLY polygons = MegaPPLineToMSPPOLY(outline.get());
            intptr_t hit = 0;
            if (IsPointNearPolySet(&polygons, point, reach)) hit |= hitOutline;
            // The inside of an unfilled shape is a hit only in the mode wholeArea. Both flags can
            // be set at once, for a point inside but close to the outline.
            if ((mode == wholeArea || isFilled()) && isInside(*outline.get(), *point)) hit |= hitInside;
            // Written even if nothing was hit, but not after the early returns above, so callers
            // should look at it only after S_OK.
            if (detail) *detail = hit;
            return hit ? S_OK : S_FALSE;
        },
        E_OUTOFMEMORY);
}

// Replaces the frame by an upright one with the same centre and the lengths of the sides at corner
// 0. For the corners (40,0), (40,60), (0,60), (0,0) the centre is (20,30) and the half sides are
// 30 and 20, which gives left -10, right 50, top 10 and bottom 50.
HRESULT CShape::Straighten() {
    return write(withoutStyles, ObjectChange::News::untold, [&] {
        auto length = [&](int from, int to) {
            return std::hypot(double(frame[to].x) - frame[from].x, double(frame[to].y) - frame[from].y) / 2;
        };
        const double x = (double(frame[0].x) + frame[2].x) / 2, halfWidth = length(0, 1);
        const double y = (double(frame[0].y) + frame[2].y) / 2, halfHeight = length(0, 3);
        const LONG left = cut(x - halfWidth), right = cut(x + halfWidth);
        const LONG top = cut(y - halfHeight), bottom = cut(y + halfHeight);
        const Frame upright = {{{left, top}, {right, top}, {right, bottom}, {left, bottom}}};
        // An upright frame needs no change, and S_FALSE keeps write() from recording one.
        if (upright == frame) return S_FALSE;
        mapFrame(upright);
        return S_OK;
    });
}

// ---- its commands ---------------------------------------------------------------------------------------------------

HRESULT CShape::PublishCommands(IVnxSelection* selection, bool shown) {
    const tagSELECTIONINFO* info = nullptr;
    // Commands are published only while exactly one object is selected and the shape has a place
    // in a document, which ObjectCells needs.
    if (!shown || !selection || selection->GetInfo(&info) != S_OK || info->objects != 1 || !place) return S_FALSE;
    return exported(
        [&] {
            const ObjectCells cells(*place);
            if (!cells) return S_FALSE; // there is no host with such commands
            publish(cells);
            return S_OK;
        },
        E_FAIL);
}

HRESULT CShape::GetNodePoint(POINT* point) {
    if (!point) return E_INVALIDARG;
    return exported(
        [&] {
            Outline outline;
            getOutline(outline);
            if (!outline.get() || CountMegaPPLinePoints(outline.get()) == 0) return S_FALSE;
            *point = outline.get()->lines[0].points[0];
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CShape::GetLine(POINT* ends) {
    if (!ends) return E_INVALIDARG;
    if (description.kind != ObjectKind::curve) return S_FALSE;
    return exported(
        [&] {
            Outline outline;
            getOutline(outline);
            const tagMEGAPPLINE* lines = outline.get();
            // A straight line is one polyline with exactly two points. `ends` must have room for
            // both and is written only on S_OK.
            if (!lines || lines->count != 1 || lines->lines[0].count != 2) return S_FALSE;
            std::copy_n(lines->lines[0].points, 2, ends);
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CShape::CanDo(int ability) {
    // The kind that the object would turn into. An object that is already of that kind is refused,
    // so a curve can't become shapes.
    const int other = ability == toBecomeShapes ? ObjectKind::curve : ObjectKind::text;
    return isMadeOfOutlines() && description.kind != other ? S_OK : S_FALSE;
}

// ---- painting -------------------------------------------------------------------------------------------------------

HRESULT CShape::Draw(IVnxDrawContext* context) {
    if (!context) return E_INVALIDARG;
    return exported(
        [&]() -> HRESULT {
            const FillPack clear(styles.get(), GetStyle(transparencyRole), CLSID_VnxTransparencyStyle);
            const auto shadowStyle = styleOfClass(styles.get(), GetStyle(shadowRole), CLSID_VnxShadowStyle);
            const auto* clearness = clear.get()->fill;
            RECT area;
            // The area includes the shadow, because the transparency encloses both shadow and
            // shape. If there are no bounds, neither the beginning nor the end of the transparency
            // is called.
            const bool shinesThrough =
                clearness && clearness->kind != tagVNXFILLSTYLEDATA::none && GetBounds(&area, withShadow) == S_OK;
            if (shinesThrough) context->BeginTransparency(&area, clear.get());
            RECT own;
            DrawDevice device;
            context->GetDeviceType(&device);
            // Shadows aren't drawn in outline mode, where they would look like separate shapes, nor by plotters, which
            // draw texts as lines.
            const auto* shadow = device.qualityLevel() == DrawDevice::onlyOutlines ? nullptr : castShadow(shadowStyle);
            if (shadow && GetBounds(&own, ownExtent) == S_OK) {
                const POINT offset = shadowOffset(*shadow, own);
                IVnxColorTransform* colors = nullptr;
                context->GetColorTransform(&colors);
                // The shadow is painted first, so that the shape covers it. Its colour changes
                // must be popped again before the shape itself is painted, or the shape would
                // appear in the shadow's colours.
                colors->PushPopState(true);
                useShadowColors(*colors, *shadow);
                paint(*context, &offset);
                colors->PushPopState(false);
            }
            const HRESULT result = paint(*context, nullptr);
            if (shinesThrough) context->EndTransparency();
            return result;
        },
        E_OUTOFMEMORY);
}

HRESULT CShape::paint(IVnxDrawContext& context, const POINT* offset) const {
    const PenPack pen(styles.get(), ids[penRole - 1]);
    const FillPack fill(styles.get(), ids[fillRole - 1]);
    // Without a fill and a stroke nothing would be visible, so the outline isn't even made. That
    // counts as success.
    if (!fill.get()->fill && !pen.get()) return S_OK;
    Outline outline;
    getOutline(outline);
    return outline.get() ? context.DrawOutline(outline.get(), fill.get(), pen.get(), offset) : S_OK;
}

HRESULT CShape::GetShapes(std::vector<StyledShape>* shapes) {
    if (!shapes) return E_INVALIDARG;
    if (!isMadeOfOutlines()) return S_FALSE;
    return exported(
        [&] {
            Outline outline;
            getOutline(outline);
            if (!outline.get()) return S_FALSE;
            // The list gets a copy, since `outline` may refer to the shape's own data or own a
            // temporary that is freed on return.
            shapes->push_back({OutlineHolder(CopyMegaPPLine(outline.get())), outlineStyles()});
            return S_OK;
        },
        E_OUTOFMEMORY);
}
