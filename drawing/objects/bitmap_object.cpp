// Pictures on a page. The frame defines their corners, and thereby rotation and reflection.
#include <cmath>

#include "drawing/document/object_data.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/path.h"
#include "drawing/geometry/shapes.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/pen_pack.h"
#include "drawing/objects/shape.h"
#include "drawing/painting/draw_context.h"
#include "drawing/painting/picture.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/class_table.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"

namespace {
constexpr uint32_t rolesOfBitmaps[] = {transparencyRole, shadowRole, bitmapRole};
const ShapeClass bitmapClass = {CLSID_VnxBitmapObject, classIds::object(0x1BE7FFE2),
                                ObjectKind::bitmap,    recordBitmap,
                                recordBitmap,          rolesOfBitmaps};

// Converts before subtracting, so that coordinates far apart don't overflow.
template <typename Point>
double distance(Point a, Point b) {
    return std::hypot(double(b.x) - a.x, double(b.y) - a.y);
}
// Rounds the resulting coordinates; between() rounds only the distance from `a`.
POINT placeBetween(POINT a, POINT b, double part) {
    return {cutHalf(a.x + (double(b.x) - a.x) * part), cutHalf(a.y + (double(b.y) - a.y) * part)};
}

// Adds to the frame only the choice of how the picture fits into it. Painting and hit testing both
// go through fit(), so clicks match what is seen.
class CBitmapObject final : public CShape {
public:
    CBitmapObject()
        : CShape(bitmapClass) {}

    // Clicks on the part of the frame that the picture leaves empty are meant for the objects below.
    HRESULT HitTest(const POINT* point, int tolerance, int mode, intptr_t* detail) override {
        // The frame is tested first, since the picture never extends beyond it. The finer test
        // below is needed only if the whole picture is shown in its proportions; otherwise it
        // fills the frame.
        const HRESULT result = CShape::HitTest(point, tolerance, mode, detail);
        if (result != S_OK || mode == wholeArea || (body.flags & BitmapBody::fitMask) != BitmapBody::whole)
            return result;
        return exported(
            [&] {
                const Holder<IVnxStyle> style = pictureStyle();
                const auto* picture = dataOf<Picture>(style);
                const SIZE size = picture ? picture->proportions() : SIZE();
                if (size.cx <= 0) return S_OK; // the cross in its place fills the frame
                // Starts with the entire picture on the entire frame, which fit() then narrows.
                // Only the ratio of the sizes matters here, so no pixels are needed.
                LaidPicture drawn{.part = {0, 0, float(size.cx), float(size.cy)}};
                std::ranges::copy(frame, drawn.corners);
                fit(drawn);
                const auto& [a, b, c, d] = drawn.corners;
                // The first corner is repeated so that the line test also covers the side from d
                // back to a.
                const POINT around[] = {a, b, c, d, a};
                // The line test adds clicks that are just outside the picture but within the
                // tolerance.
                const bool isHit = IsPointInPolygon(drawn.corners, int(std::size(drawn.corners)), point) ||
                                   mrIsOnPolyLine(around, int(std::size(around)), *point, tolerance);
                return isHit ? S_OK : S_FALSE;
            },
            E_OUTOFMEMORY);
    }

private:
    void getOutline(Outline& outline) const override {
        outline.made.reset(CreateMegaPPLineAsRectangle(&frame[0], &frame[1], &frame[2], &frame[3], cornerPlain, 0));
    }
    bool isFilled() const override { return true; }
    bool isMadeOfOutlines() const override { return false; }

    uint32_t bodySize() const override { return sizeof(BitmapBody); }
    void writeBody(RecordWriter& record) const override { record.put(bodyStart, body); }
    HRESULT readBody(const tagVNXTRANSPORTHEADER& record, uint32_t end) override {
        BitmapBody read; // keeps its defaults for older records, which have no body
        if (end >= bodyStart + sizeof read) readRecord(record, bodyStart, read);
        // Checked before `body` is assigned, so a rejected record leaves the current one as it
        // was.
        if ((read.flags & BitmapBody::fitMask) > BitmapBody::trimmed) return E_INVALIDARG;
        body = read;
        return S_OK;
    }

    HRESULT paint(IVnxDrawContext& context, const POINT* offset) const override {
        const Holder<IVnxStyle> style = pictureStyle();
        const auto* picture = dataOf<Picture>(style);
        // Passed on as a callback, so that the drawing code can adjust the corners and the visible
        // part without knowing the object.
        const auto fitted = [this](LaidPicture& drawn) { fit(drawn); };
        const HRESULT result = picture ? DrawStoredPicture(context, *picture, frame, offset, fitted) : S_FALSE;
        // S_FALSE stands for "no picture to draw" and leads to the cross; real errors are passed
        // on.
        return result == S_FALSE ? paintCross(context, offset) : result;
    }

    Holder<IVnxStyle> pictureStyle() const {
        // Roles count from 1, the IDs from 0.
        return styleOfClass(styles.get(), ids[bitmapRole - 1], CLSID_VnxBitmapStyle);
    }

    // If the proportions of the picture are kept, it leaves a part of the frame empty, or is cropped.
    void fit(LaidPicture& picture) const {
        // Lengths of two adjacent sides rather than a bounding box, so that rotated and reflected
        // frames give the same result.
        const double width = distance(frame[0], frame[1]), height = distance(frame[0], frame[3]);
        const uint32_t how = body.flags & BitmapBody::fitMask;
        // A side shorter than one unit has no useful ratio and could lead to a division by zero;
        // the picture is then stretched.
        if (how == BitmapBody::stretched || width < 1 || height < 1) return;
        // How much wider the picture is than the frame, in proportion. A picture of 200 x 100 in a
        // frame of 100 x 100 gives 2, so kept is 0.5 and lost, the share at each end, is 0.25.
        const double wider = picture.part.right / picture.part.bottom / (width / height);
        const double kept = wider > 1 ? 1 / wider : wider, lost = (1 - kept) / 2;
        if (how == BitmapBody::trimmed) {
            // Crops the direction in which the picture is too long: in the example, left becomes
            // 200 * 0.25 = 50 and right 200 * 0.75 = 150. This requires a part that starts at 0,
            // and `first` must be set before `last` is overwritten.
            float& first = wider > 1 ? picture.part.left : picture.part.top;
            float& last = wider > 1 ? picture.part.right : picture.part.bottom;
            first = float(last * lost);
            last = float(last * (1 - lost));
            return;
        }
        // A wider picture moves its corners along the sides 0-3 and 1-2, a narrower one along 0-1
        // and 3-2. In the example they end up at 25 and 75 of the height of 100, which leaves
        // equal gaps.
        constexpr int sides[2][4] = {{0, 1, 3, 2}, {0, 3, 1, 2}}; // the corners of two parallel sides
        for (int i = 0; i < 4; i += 2) {
            const int from = sides[wider > 1][i], to = sides[wider > 1][i + 1];
            // Reads the frame and not the corners of the picture, since the first of the two is
            // already moved when the second is calculated.
            picture.corners[from] = placeBetween(frame[size_t(from)], frame[size_t(to)], lost);
            picture.corners[to] = placeBetween(frame[size_t(from)], frame[size_t(to)], 1 - lost);
        }
    }

    // Drawn in place of a missing picture.
    HRESULT paintCross(IVnxDrawContext& context, const POINT* offset) const {
        Path cross;
        // Goes around the frame back to corner 0 and then along one diagonal to corner 2. The
        // other diagonal needs a path of its own.
        for (const size_t corner : {0, 1, 2, 3, 0, 2})
            cross.add(frame[corner], nodeLine);
        cross.flags.back() = nodeEnd;
        Path second;
        second.add(frame[1], nodeLine);
        second.add(frame[3], nodeEnd);
        const Path both[] = {cross, second};
        const PenPack pen(styles.get(), thinPen);
        return context.DrawOutline(toOutline(both).get(), nullptr, pen.get(), offset);
    }

    BitmapBody body;
};

const LibraryClasses classes{{CLSID_VnxBitmapObject, makeComponent<CBitmapObject>}};
} // namespace
