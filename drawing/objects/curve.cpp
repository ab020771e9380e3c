// Curves: outlines of any kind, drawn by hand or converted from other shapes.
#include "drawing/document/object_data.h"
#include "drawing/geometry/matrix.h"
#include "drawing/geometry/shapes.h"
#include "drawing/objects/outline_pack.h"
#include "drawing/objects/shape.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/class_table.h"

namespace {
const ShapeClass curveClass = {CLSID_VnxCurve, classIds::object(0x1BE7FFDC), ObjectKind::curve, recordCurve,
                               recordForeignCurve};

class CCurve final : public CShape {
public:
    CCurve()
        : CShape(curveClass) {}

private:
    void getOutline(Outline& outline) const override { outline.own.emplace(pack.get()); }

    uint32_t bodySize() const override { return pack ? pack->size : 0; }
    void writeBody(RecordWriter& record) const override {
        if (pack) record.putBytes(bodyStart, pack.get(), pack->size);
    }
    HRESULT readBody(const tagVNXTRANSPORTHEADER& record, uint32_t end) override {
        Pack read = readPack(record, bodyStart, end);
        if (!read) return E_INVALIDARG;
        pack = std::move(read);
        original.reset();
        return S_OK;
    }

    // Always maps from the original frame, so that a shape that was flattened can be restored.
    void mapFrame(const Frame& to) override {
        if (pack && !original) original = std::make_unique<Original>(copyOf(pack), frame);
        if (original) {
            Pack mapped = copyOf(original->pack);
            PackedOutline outline(mapped.get());
            if (to != original->frame)
                for (tagMEGAPLINE& line : *outline.get())
                    for (int i = 0; i < line.count; ++i)
                        line.points[i] = MapPointBetweenFrames(original->frame.data(), to.data(), &line.points[i]);
            pack = std::move(mapped);
        }
        frame = to;
    }
    void transformBody(const tagTRANSFORMMATRIX2D& matrix) override {
        PackedOutline outline(pack.get());
        mtTransformMegalineInplace(outline, &matrix);
        original.reset();
    }

    struct Original {
        Original(Pack pack, const Frame& frame)
            : pack(std::move(pack))
            , frame(frame) {}
        Pack pack;
        Frame frame;
    };
    Pack pack;                          // null before a record is loaded
    std::unique_ptr<Original> original; // outline and frame before the first call of mapFrame()
};

const LibraryClasses classes{{CLSID_VnxCurve, makeComponent<CCurve>}};
} // namespace
