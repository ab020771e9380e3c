// Rectangles and ellipses: shapes that are defined by their frame and a few numbers.
#include <cmath>

#include "drawing/document/object_data.h"
#include "drawing/geometry/shapes.h"
#include "drawing/objects/shape.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/class_table.h"
#include "platform/base/numbers.h"

namespace {
const ShapeClass rectangleClass = {CLSID_VnxRectangle, classIds::object(0x1BE7FFD6), ObjectKind::rectangle,
                                   recordRectangle};
const ShapeClass ellipseClass = {CLSID_VnxEllipse, classIds::object(0x1BE7FFD7), ObjectKind::ellipse, recordEllipse};

// The bounds are inclusive. A roundness that is not a number fails both comparisons and is
// therefore rejected too.
bool isSound(const RectangleBody& body) {
    return body.corner >= cornerPlain && body.corner <= cornerChamfer && body.roundness >= 0 && body.roundness <= 1;
}
// The angles may have any finite value; neither their range nor their order is checked.
bool isSound(const EllipseBody& body) { return std::isfinite(body.start) && std::isfinite(body.end); }

// The body in records is identical to that in memory.
template <typename Body>
class CBoxShape : public CShape {
protected:
    using CShape::CShape;
    uint32_t bodySize() const final { return sizeof(Body); }
    void writeBody(RecordWriter& record) const final { record.put(bodyStart, body); }
    // Reads into a local copy and assigns it only after the length and the values have passed, so
    // a bad record leaves the shape as it was.
    HRESULT readBody(const tagVNXTRANSPORTHEADER& record, uint32_t end) final {
        Body read;
        if (end < bodyStart + sizeof read || !readRecord(record, bodyStart, read) || !isSound(read))
            return E_INVALIDARG;
        body = read;
        return S_OK;
    }
    Body body;
};

class CRectangle final : public CBoxShape<RectangleBody> {
public:
    CRectangle()
        : CBoxShape(rectangleClass) {}

private:
    void publish(const ObjectCells& cells) const override {
        // The length of an edge of the frame, which is also right for turned frames. The
        // differences are taken in double so that they can't overflow.
        const auto side = [&](int from, int to) {
            return std::hypot(double(frame[to].x) - frame[from].x, double(frame[to].y) - frame[from].y);
        };
        cells.put(ObjectCell::cornerKind, int32_t(body.corner));
        // The roundness is relative to half of the shorter side: sides of 400 and 200 with a
        // roundness of 0.5 give 50.
        cells.put(ObjectCell::cornerSize, cutHalf(body.roundness * std::min(side(0, 1), side(0, 3)) / 2));
    }
    // Passes the corners of the frame rather than a bounding box, so the outline can follow a
    // turned frame.
    void getOutline(Outline& outline) const override {
        outline.made.reset(
            CreateMegaPPLineAsRectangle(&frame[0], &frame[1], &frame[2], &frame[3], body.corner, body.roundness));
    }
};

class CEllipse final : public CBoxShape<EllipseBody> {
public:
    CEllipse()
        : CBoxShape(ellipseClass) {}

private:
    void publish(const ObjectCells& cells) const override {
        cells.put(ObjectCell::arcStart, body.start);
        cells.put(ObjectCell::arcEnd, body.end);
        cells.put(ObjectCell::arcKind, body.open);
    }
    void getOutline(Outline& outline) const override {
        outline.made.reset(
            CreateMegaPPLineAsCircle(&frame[0], &frame[1], &frame[2], &frame[3], body.start, body.end, body.open));
    }
};

// Uses the same class ids as the ShapeClass constants, so an object created for an id also reports
// that id.
const LibraryClasses classes{{CLSID_VnxRectangle, makeComponent<CRectangle>},
                             {CLSID_VnxEllipse, makeComponent<CEllipse>}};
} // namespace
