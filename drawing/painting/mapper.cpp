/*
 * Converts points, rectangles, outlines and single coordinates between document and view. A
 * Mapping keeps the relation in two forms: as matrices, which GetMatrix joins with the steps of a
 * route for the Transform methods, and as a zoom with two origins, which the Scale methods use
 * directly. Mappers can form a tree in which SetMapping and SetRoundingOrigin pass their values
 * down to registered children, while ModifyMapping and SaveRestoreState change one mapper alone.
 * RoundPoint is independent of the mapping and uses its own step and origin.
 */
#include "drawing/painting/mapper.h"

#include <algorithm>
#include <cmath>
#include <new>
#include <type_traits>

#include "drawing/geometry/outline.h"
#include "drawing/painting/draw_context.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"

namespace {
// A zoom of 0 becomes 1, since ScaleCoordinates divides by the zoom. The vector matrices have no
// origins, so widths and distances are scaled but not moved.
XVnxMapper::Mapping makeMapping(double zoom, POINT viewOrigin, POINT documentOrigin) {
    XVnxMapper::Mapping m;
    m.zoom = zoom == 0 ? 1 : zoom;
    m.viewOrigin = viewOrigin;
    m.documentOrigin = documentOrigin;
    mtMakeZoomMatrix(&m.forward, &m.inverse, m.zoom, viewOrigin.x, viewOrigin.y, documentOrigin.x, documentOrigin.y);
    mtMakeZoomMatrix(&m.vector, &m.inverseVector, m.zoom, 0, 0, 0, 0);
    return m;
}

// append() applies the step after the matrix, prepend() before it.
void append(tagTRANSFORMMATRIX2D& matrix, const tagTRANSFORMMATRIX2D* step) {
    // The old value is copied because the result is written into the same matrix.
    const tagTRANSFORMMATRIX2D before = matrix;
    mtCombineTransformMatrix2D(&matrix, &before, step);
}
void prepend(tagTRANSFORMMATRIX2D& matrix, const tagTRANSFORMMATRIX2D* step) {
    const tagTRANSFORMMATRIX2D after = matrix;
    mtCombineTransformMatrix2D(&matrix, step, &after);
}

// The sums are made in double, as two large coordinates can exceed an int. A null `by` leaves the
// origin alone.
void shift(POINT& origin, const POINT* by) {
    if (by) origin = {cut(double(origin.x) + by->x), cut(double(origin.y) + by->y)};
}

// Common code for integer and float rectangles.
template <typename Point, typename Rect, typename MapPoints, typename MapRects>
HRESULT mapRects(const RECT* source, Rect* target, uint32_t count, uint32_t flags, MapPoints mapPoints,
                 MapRects mapRects) {
    if (!source || !target) return E_INVALIDARG;
    if (count == 0) return S_OK;
    HRESULT result;
    if (flags & IVnxMapper::boundingBox) {
        // Two opposite corners wouldn't do if the matrix turns: all four are mapped and their
        // extremes taken. They are copied first, so source and target may be the same rectangle.
        const POINT corners[4] = {{source->left, source->top},
                                  {source->right, source->top},
                                  {source->right, source->bottom},
                                  {source->left, source->bottom}};
        Point p[4];
        result = mapPoints(corners, p);
        const auto [left, right] = std::minmax({p[0].x, p[1].x, p[2].x, p[3].x});
        const auto [top, bottom] = std::minmax({p[0].y, p[1].y, p[2].y, p[3].y});
        *target = {left, top, right, bottom};
    } else {
        result = mapRects();
    }
    // Only the way back to the document is enlarged, by one unit on each side: left 10 and right
    // 20 become 9 and 21. On the way to the view the flag has no effect.
    if ((flags & IVnxMapper::enlarge) && (flags & IVnxMapper::toDocument)) {
        auto moved = [](auto side, int by) {
            // Integer sides are summed in double to avoid an overflow at the ends of the range.
            if constexpr (std::is_integral_v<decltype(side)>)
                return cut(double(side) + by);
            else
                return side + float(by);
        };
        *target = {moved(target->left, -1), moved(target->top, -1), moved(target->right, 1), moved(target->bottom, 1)};
    }
    return result;
}

// Calls `scale` with the index of each value and the POINT member of its axis.
template <typename Scale>
void eachCoordinate(uint32_t count, uint32_t flags, Scale scale) {
    // With both flags the order is y, x, y, x; without alternateXY all values belong to the axis
    // of the first.
    bool isY = flags & IVnxMapper::firstIsY;
    for (uint32_t i = 0; i < count; ++i) {
        scale(i, isY ? &POINT::y : &POINT::x);
        if (flags & IVnxMapper::alternateXY) isY = !isY;
    }
}
} // namespace

XVnxMapper::XVnxMapper(double zoom, POINT viewOrigin, POINT documentOrigin, int roundingStep, POINT roundingOrigin,
                       bool readOnly)
    : XVnxMapper(makeMapping(zoom, viewOrigin, documentOrigin), roundingStep, roundingOrigin, readOnly) {}

XVnxMapper::XVnxMapper(const Mapping& mapping, int roundingStep, POINT roundingOrigin, bool readOnly)
    : mapping(mapping)
    , roundingStep(roundingStep)
    , roundingOrigin(roundingOrigin)
    , readOnly(readOnly) {}

XVnxMapper::~XVnxMapper() {
    Unregister();
    // Children aren't destroyed with their parent. Their link is cleared, or their own destructors
    // would call a parent that is gone.
    children.forEach([](XVnxMapper* child) { child->parent = nullptr; });
}

// Replaces what the children have changed in their own mappings, too. States saved earlier remain
// and can still be restored.
void XVnxMapper::SetMapping(double zoom, POINT viewOrigin, POINT documentOrigin, int step) {
    mapping = makeMapping(zoom, viewOrigin, documentOrigin);
    roundingStep = step;
    children.forEach([&](XVnxMapper* child) { child->SetMapping(zoom, viewOrigin, documentOrigin, step); });
}

void XVnxMapper::SetRoundingOrigin(POINT origin) {
    roundingOrigin = origin;
    children.forEach([&](XVnxMapper* child) { child->SetRoundingOrigin(origin); });
}

void XVnxMapper::RegisterChild(XVnxMapper* child) {
    // A mapper has one parent at most; leaving the old one first keeps it out of two lists.
    child->Unregister();
    children.append(child);
    child->parent = this;
}
void XVnxMapper::UnregisterChild(XVnxMapper* child) {
    // The test also ensures that find() looks for a child which is in the list.
    if (child->parent != this) return;
    children.remove(children.find(child));
    child->parent = nullptr;
}
void XVnxMapper::Unregister() {
    if (parent) parent->UnregisterChild(this);
}

tagTRANSFORMMATRIX2D XVnxMapper::GetMatrix(const MapRoute& route) const {
    const bool back = route.flags & toDocument;
    Matrix matrix = route.flags & vectors ? (back ? mapping.inverseVector : mapping.vector)
                                          : (back ? mapping.inverse : mapping.forward);
    if (route.before) prepend(matrix, route.before);
    if (route.after) append(matrix, route.after);
    return matrix;
}

// The child starts with the present mapping and rounding and can be modified even if this mapper
// is read-only. An independent one isn't registered and doesn't follow later calls of SetMapping.
HRESULT XVnxMapper::CreateChildMapper(IVnxMapper** child, bool independent) {
    if (!child) return E_INVALIDARG;
    auto* mapper = new (std::nothrow) XVnxMapper(mapping, roundingStep, roundingOrigin, false);
    *child = mapper;
    if (!mapper) return E_OUTOFMEMORY;
    if (!independent) RegisterChild(mapper);
    return S_OK;
}

HRESULT XVnxMapper::TransformPoints(const POINT* source, POINT* target, uint32_t count, const MapRoute& route) {
    const Matrix matrix = GetMatrix(route);
    // Equal pointers need the function that works in place.
    return source == target ? mtTransformPointInplace(target, count, &matrix)
                            : mtTransformPoint(source, target, count, &matrix);
}
HRESULT XVnxMapper::TransformPointsToFloat(const POINT* source, tagFPOINT* target, uint32_t count,
                                           const MapRoute& route) {
    const Matrix matrix = GetMatrix(route);
    return mtTransformPointToFloat(source, target, count, &matrix);
}

HRESULT XVnxMapper::TransformRects(const RECT* source, RECT* target, uint32_t count, const MapRoute& route) {
    const Matrix matrix = GetMatrix(route);
    return mapRects<POINT>(
        source, target, count, route.flags,
        [&](const POINT* from, POINT* to) { return mtTransformPoint(from, to, 4, &matrix); },
        [&] {
            return source == target ? mtTransformRectInplace(target, count, &matrix)
                                    : mtTransformRect(source, target, count, &matrix);
        });
}
HRESULT XVnxMapper::TransformRectsToFloat(const RECT* source, tagFRECT* target, uint32_t count, const MapRoute& route) {
    const Matrix matrix = GetMatrix(route);
    return mapRects<tagFPOINT>(
        source, target, count, route.flags,
        [&](const POINT* from, tagFPOINT* to) { return mtTransformPointToFloat(from, to, 4, &matrix); },
        [&] { return mtTransformRectToFloat(source, target, count, &matrix); });
}

HRESULT XVnxMapper::TransformMegaline(const tagMEGAPPLINE* source, tagMEGAPPLINE** copy, const MapRoute& route) {
    const Matrix matrix = GetMatrix(route);
    return DuplicateMegaPPLine(source, copy, &matrix);
}
HRESULT XVnxMapper::TransformMegalineInplace(tagMEGAPPLINE* outline, const MapRoute& route) {
    const Matrix matrix = GetMatrix(route);
    return mtTransformMegalineInplace(outline, &matrix);
}
HRESULT XVnxMapper::TransformMegalineToFloat(const tagMEGAPPLINE* source, tagFMEGAPPLINE** copy,
                                             const MapRoute& route) {
    const Matrix matrix = GetMatrix(route);
    return mtTransformMegalineToFloat(source, copy, &matrix);
}
HRESULT XVnxMapper::TransformFMegalineInplace(tagFMEGAPPLINE* outline, const MapRoute& route) {
    const Matrix matrix = GetMatrix(route);
    return mtTransformFMegalineInplace(outline, &matrix);
}
HRESULT XVnxMapper::FreeMegaline(tagMEGAPPLINE* copy) {
    Delete(copy);
    return S_OK;
}
HRESULT XVnxMapper::FreeMegaline(tagFMEGAPPLINE* copy) {
    Delete(copy);
    return S_OK;
}

HRESULT XVnxMapper::ScaleCoordinates(const int32_t* source, int32_t* target, uint32_t count, uint32_t flags) {
    if (!source || !target) return E_INVALIDARG;
    const bool back = flags & toDocument;
    // With a zoom of 0.5, a document origin of 100 and a view origin of 10, the value 300 maps to
    // 10 + 0.5 * (300 - 100) = 110. Back, the origins change places and the factor is 2: 100 + 2 *
    // (110 - 10) = 300.
    const double factor = back ? 1 / mapping.zoom : mapping.zoom;
    const POINT from = back ? mapping.viewOrigin : mapping.documentOrigin;
    const POINT to = back ? mapping.documentOrigin : mapping.viewOrigin;
    eachCoordinate(count, flags, [&](uint32_t i, LONG POINT::*axis) {
        const double value = source[i];
        // Each value is read before its result is written, so source and target may be the same
        // array.
        target[i] = roundHalfAway(flags & vectors ? factor * value : to.*axis + factor * (value - from.*axis));
    });
    return S_OK;
}

HRESULT XVnxMapper::ScaleCoordinatesToFloat(const int32_t* source, float* target, uint32_t count, uint32_t flags) {
    if (!source || !target || (flags & toDocument)) return E_INVALIDARG;
    eachCoordinate(count, flags, [&](uint32_t i, LONG POINT::*axis) {
        const double value = source[i];
        target[i] =
            float(flags & vectors ? mapping.zoom * value
                                  : mapping.viewOrigin.*axis + mapping.zoom * (value - mapping.documentOrigin.*axis));
    });
    return S_OK;
}

HRESULT XVnxMapper::RoundPoint(const POINT* in, POINT* out, POINT* delta, bool roundX, bool roundY) {
    // A step of 0 turns rounding off. S_FALSE means that neither `out` nor `delta` has been
    // written.
    if (roundingStep == 0 || !(roundX || roundY)) return S_FALSE;
    auto round = [&](LONG POINT::*axis) {
        // A point on a grid line moves to the next one, for compatibility with stored drawings.
        const int64_t value = in->*axis, origin = roundingOrigin.*axis, next = roundingStep + value - origin;
        const LONG rounded = cut(double(next + origin - next % roundingStep));
        if (delta) delta->*axis = cut(double(rounded - value));
        out->*axis = rounded;
    };
    // An axis that isn't asked for keeps its old value in `out` and `delta`, so the caller must
    // have set it.
    if (roundX) round(&POINT::x);
    if (roundY) round(&POINT::y);
    return S_OK;
}

HRESULT XVnxMapper::GetRoundingOrigin(POINT* origin) {
    if (!origin) return E_INVALIDARG;
    *origin = roundingOrigin;
    return S_OK;
}

HRESULT XVnxMapper::ModifyMapping(const Matrix* before, const Matrix* after, const POINT* documentShift,
                                  const POINT* viewShift, float factor) {
    if (readOnly) return E_UNEXPECTED;
    if (before) prepend(mapping.forward, before);
    if (after) append(mapping.forward, after);
    shift(mapping.documentOrigin, documentShift);
    shift(mapping.viewOrigin, viewShift);
    if (factor == 1) return S_OK;
    double scale = factor;
    if (mapping.zoom * scale == 0) scale = 1 / mapping.zoom; // the zoom must not become 0, so it is set to 1
    mapping.zoom *= scale;
    Matrix step, inverse;
    mtMakeScaleMatrix(&step, &inverse, 0, 0, scale, scale);
    append(mapping.vector, &step);
    // Steps are undone in reverse order: the inverse of the new scale comes first, then the old
    // inverse.
    prepend(mapping.inverseVector, &inverse);
    return S_OK;
}

HRESULT XVnxMapper::SaveRestoreState(bool push) {
    if (readOnly) return E_UNEXPECTED;
    if (push) {
        // Saves the mapping alone; the rounding step and origin aren't part of a state. Calls can
        // be nested, and the last state saved is the first restored.
        saved.push_back(mapping);
    } else {
        // Without a saved state the mapping stays as it is.
        if (saved.empty()) return E_FAIL;
        mapping = saved.back();
        saved.pop_back();
    }
    return S_OK;
}

HRESULT KmfCreateMapper(IVnxMapper** out, const tagTRANSFORMMATRIX2D* matrix) {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    XVnxMapper::Mapping mapping;
    // The way back needs the inverse, so a matrix that has none is refused, and the caller's
    // pointer stays null.
    if (!matrix || !mtInvertMatrix(&mapping.inverse, matrix)) return E_INVALIDARG;
    // Takes the matrix by value, so clearing the offsets leaves the original whole.
    auto withoutOrigin = [](tagTRANSFORMMATRIX2D m) { return m.dx = m.dy = 0, m; };
    mapping.forward = *matrix;
    mapping.vector = withoutOrigin(mapping.forward);
    mapping.inverseVector = withoutOrigin(mapping.inverse);
    // The root of the determinant is the mean scale, also for a turned matrix: factors of 2 and 8
    // give a zoom of 4. The Scale methods then use 4 for both axes, while the Transform methods
    // keep 2 and 8.
    mapping.zoom = std::sqrt(std::abs(matrix->m11 * matrix->m22 - matrix->m12 * matrix->m21));
    mapping.viewOrigin = {cutHalf(matrix->dx), cutHalf(matrix->dy)};
    return exported(
        [&] {
            *out = new XVnxMapper(mapping, 0, {}, false);
            return S_OK;
        },
        E_OUTOFMEMORY);
}
