/*
 * Builds up transformation matrices step by step and enumerates the copies of an object in a grid
 * or along a curve. The enumerators create a new transform path on each successful Next(). It
 * holds the change from the previous copy, not from the source, so the results have to be applied
 * one after the other. Places remembers the last position for this, and the curve also remembers
 * the last angle.
 */
#include "drawing/geometry/transform_path.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "drawing/geometry/conversions.h"
#include "drawing/geometry/measure.h"
#include "drawing/geometry/path.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/objects/component.h"

namespace {
constexpr double radiansPerDegree = 0.017453292519943295;

class CTransformPath final : public Component<IVnxTransformPath> {
public:
    // Works directly on the caller's matrix if there is one, overwriting its contents at once. It
    // must then live as long as this object. Otherwise the object's own matrix is used.
    explicit CTransformPath(tagTRANSFORMMATRIX2D* callers)
        : matrix(callers ? callers : &own) {
        *matrix = {};
    }

    // Returns the matrix in use, not a copy, so later steps show through the pointer.
    HRESULT GetMatrix(tagTRANSFORMMATRIX2D** out) override {
        *out = matrix;
        return S_OK;
    }
    HRESULT SetMatrix(const tagTRANSFORMMATRIX2D* from) override {
        *matrix = *from;
        return S_OK;
    }
    HRESULT Reset() override {
        *matrix = {};
        return S_OK;
    }
    HRESULT Translate(double dx, double dy) override {
        // A translation after all the earlier steps just adds to the offsets, so no matrix product
        // is needed.
        matrix->dx += dx;
        matrix->dy += dy;
        return S_OK;
    }
    HRESULT Rotate(double degrees) override { return RotateRad(degrees * radiansPerDegree); }
    HRESULT RotateRad(double angle) override {
        return append([&](auto* step) { mtMakeRotationMatrixRad(step, nullptr, 0, 0, angle); });
    }
    HRESULT Scale(double sx, double sy) override {
        return append([&](auto* step) { mtMakeScaleMatrix(step, nullptr, 0, 0, sx, sy); });
    }
    HRESULT Skew(double degreesX, double degreesY) override {
        return SkewRad(degreesX * radiansPerDegree, degreesY * radiansPerDegree);
    }
    HRESULT SkewRad(double angleX, double angleY) override {
        // The tangents turn the angles into slopes: 45 degrees give -1 for x and 1 for y.
        return append([&](auto* step) { mtMakeSkewMatrix(step, nullptr, std::tan(-angleX), std::tan(angleY), 0, 0); });
    }
    HRESULT Multiply(const tagTRANSFORMMATRIX2D* step) override {
        // Both operands are copied because the result overwrites one of them, and `step` may point
        // to the same matrix if it comes from GetMatrix().
        const tagTRANSFORMMATRIX2D before = *matrix, after = *step;
        mtCombineTransformMatrix2D(matrix, &before, &after);
        return S_OK;
    }

private:
    // Lets `make` fill a separate matrix, so that the steps collected so far are kept until
    // Multiply() combines the two.
    template <typename Make>
    HRESULT append(Make make) {
        tagTRANSFORMMATRIX2D step;
        make(&step);
        return Multiply(&step);
    }

    tagTRANSFORMMATRIX2D own;
    tagTRANSFORMMATRIX2D* const matrix;
};

// The output is cleared first, so it is null whenever an error is returned.
template <typename Interface, typename Make>
HRESULT create(Interface** out, Make make) {
    *out = nullptr;
    *out = exported(make);
    return *out ? S_OK : E_OUTOFMEMORY;
}

// Moves each copy from the position of the previous one.
class Places {
public:
    explicit Places(POINT start)
        : last(start) {}
    HRESULT moveTo(POINT place, IVnxTransformPath* path) {
        // Subtracting as double avoids an integer overflow between distant positions.
        path->Translate(double(place.x) - last.x, double(place.y) - last.y);
        last = place;
        return S_OK;
    }

private:
    POINT last;
};

// Goes through the grid row by row. With two columns and steps of 100 and 50 the copies are at
// (100, 0), (0, 50) and (100, 50), so the moves are (100, 0), (-100, 50) and (100, 0).
class CGridTransformPathEnum final : public Component<IVnxTransformPathEnum> {
public:
    CGridTransformPathEnum(int columns, int rows, int stepX, int stepY)
        : columns(std::max(columns, 0))
        , rows(std::max(rows, 0))
        , stepX(stepX)
        , stepY(stepY) {}

    HRESULT Next(IVnxTransformPath** out) override {
        *out = nullptr;
        // Also protects the division by `columns` below: if it is 0, so is the product, and the
        // enumeration ends here.
        if (index >= columns * rows) return S_FALSE;
        if (const HRESULT result = CreateEmptyTransformPath(out); FAILED(result)) return result;
        const POINT place = {cut(double(index % columns) * stepX), cut(double(index / columns) * stepY)};
        ++index;
        return places.moveTo(place, *out);
    }
    HRESULT Reset() override {
        index = 1;
        return S_OK;
    }
    HRESULT GetCount(int32_t* count) override {
        *count = cut(double(std::max<int64_t>(columns * rows - 1, 0)));
        return S_OK;
    }

private:
    // 64 bits, so that the product of two int values can't overflow.
    const int64_t columns, rows;
    const int stepX, stepY;
    int64_t index = 1; // copy 0 is the source
    Places places{POINT{}};
};

class CCurveTransformPathEnum final : public Component<IVnxTransformPathEnum> {
public:
    CCurveTransformPathEnum(POINT start, int count, bool rotate, bool halfTurn, const tagMEGAPPLINE& outline)
        : count(std::max(count, 0))
        , lastAngle(halfTurn ? 180.0f : 0)
        , places(start) {
        // On a closed line the last position equals the first one, so one more position is computed and not used.
        const bool closed = outline.count > 0 && outline.lines->closed;
        // Four copies on a closed line need five positions; Next() stops after `count`. The
        // vectors get their size here because the call below writes straight into them.
        positions.resize(this->count + (closed ? 1 : 0));
        if (rotate) angles.resize(positions.size());
        const FOutlineHolder exact(MegaPPLineToFMegaPPLine(&outline));
        GeneratePointsOnFMPPL(exact.get(), uint32_t(positions.size()), positions.data(),
                              rotate ? angles.data() : nullptr);
    }

    HRESULT Next(IVnxTransformPath** out) override {
        *out = nullptr;
        if (index >= count) return S_FALSE;
        if (const HRESULT result = CreateEmptyTransformPath(out); FAILED(result)) return result;
        if (!angles.empty()) {
            // Converts radians to degrees for Rotate(). The rotation comes before the move; the
            // other way round it would turn the offset too.
            const float angle = float(angles[index] * 57.29577951308232);
            (*out)->Rotate(double(angle) - lastAngle);
            lastAngle = angle;
        }
        return places.moveTo(positions[index++], *out);
    }
    HRESULT Reset() override {
        index = 0;
        return S_OK;
    }
    HRESULT GetCount(int32_t* out) override {
        *out = int32_t(count);
        return S_OK;
    }

private:
    const size_t count;
    size_t index = 0;
    // The direction of the previous copy in degrees.
    float lastAngle;
    Places places;
    std::vector<POINT> positions;
    std::vector<float> angles; // in radians; empty if the copies aren't rotated
};
} // namespace

// `matrix` may be null; the path then has its own.
HRESULT CreateTransformPath(IVnxTransformPath** out, tagTRANSFORMMATRIX2D* matrix) {
    return create(out, [&] { return new CTransformPath(matrix); });
}
HRESULT CreateEmptyTransformPath(IVnxTransformPath** out) { return CreateTransformPath(out, nullptr); }

HRESULT mtGetArrayCopyTransformPath(IVnxTransformPathEnum** out, int columns, int rows, int stepX, int stepY) {
    return create(out, [&] { return new CGridTransformPathEnum(columns, rows, stepX, stepY); });
}

// The outline must not be null. It is read during construction and not kept.
HRESULT CreateCurveTransformPathEnum(IVnxTransformPathEnum** out, POINT start, int count, bool rotate, bool halfTurn,
                                     const tagMEGAPPLINE* outline) {
    return create(out, [&] { return new CCurveTransformPathEnum(start, count, rotate, halfTurn, *outline); });
}
