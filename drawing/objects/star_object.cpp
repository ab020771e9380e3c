// Stars and regular polygons: one period of the rim that is repeated around the ellipse in the frame.
#include <cmath>

#include "drawing/document/object_data.h"
#include "drawing/geometry/path.h"
#include "drawing/geometry/star.h"
#include "drawing/objects/shape.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/class_table.h"

namespace {
const ShapeClass starClass = {CLSID_VnxStar, classIds::object(0x1BE7FFD9), ObjectKind::star, recordStar,
                              recordSimpleStar};

// Loading refuses larger values, so a small record can't ask for an enormous outline. The limit
// for nodes is checked before they are read.
constexpr uint32_t mostArms = 10'000, mostNodes = 1'000;

// Follows the period segment by segment and requires that the walk stops exactly at the last node,
// which must be the end mark. A simple star has line, line, end: the walk goes from 0 to 1 to 2,
// and 2 is count - 1. A segment that is cut off fails this.
bool isSound(const FPath& period) {
    const tagFMEGAPLINE line = period.line();
    // Written as a negated "within" so that NaN, for which both comparisons are false, is refused
    // too.
    for (const tagFPOINT node : period.points)
        if (!(std::abs(node.x) <= 1000 && std::abs(node.y) <= 1000)) return false;
    int at = 0;
    while (const int step = segmentLength(line, at))
        at += step;
    return line.count >= 2 && at == line.count - 1 && line.flags[at] == nodeEnd;
}

class CStar final : public CShape {
public:
    CStar()
        : CShape(starClass) {}

private:
    static constexpr uint32_t nodesStart = bodyStart + sizeof(StarBody);

    void getOutline(Outline& outline) const override {
        const tagFMEGAPLINE line = period.line();
        outline.made.reset(CreateMegaPPLineAsStar(&frame[0], &frame[1], &frame[2], &frame[3], &line, arms));
    }

    void publish(const ObjectCells& cells) const override {
        const tagFMEGAPLINE line = period.line();
        cells.put(ObjectCell::starArms, int32_t(arms));
        cells.put(ObjectCell::starSharpness, GetStarSharpness(&line));
    }

    uint32_t bodySize() const override { return arms ? uint32_t(sizeof(StarBody) + period.points.size() * 12) : 0; }
    // Points come first, then flags, and the offsets count from the start of the record. With
    // three nodes from 116 on, the flags start at 116 + 24 = 140 and the record ends at 152, as
    // bodySize() announces.
    void writeBody(RecordWriter& record) const override {
        const auto nodes = uint32_t(period.points.size());
        record.put(bodyStart, StarBody{arms, nodes, nodesStart, nodesStart + nodes * 8});
        record.putBytes(nodesStart, period.points.data(), nodes * 8);
        record.putBytes(nodesStart + nodes * 8, period.flags.data(), nodes * 4);
    }
    // Reads into local variables and sets the members only after all checks, so a refused record
    // leaves the star as it was.
    HRESULT readBody(const tagVNXTRANSPORTHEADER& record, uint32_t end) override {
        FPath read;
        uint32_t readArms = 0;
        if ((record.type & recordCodeMask) == recordSimpleStar) {
            SimpleStarBody simple;
            if (end < bodyStart + sizeof simple || !readRecord(record, bodyStart, simple)) return E_INVALIDARG;
            readArms = simple.arms;
            // The simple form becomes a period from x = 0 to x = 1 with the rim at y = 1. A star
            // gets an extra node halfway at its inner radius; a polygon goes straight to the next
            // corner.
            read.add({0, 1}, nodeLine);
            if (!simple.isPolygon) read.add({0.5f, simple.inner}, nodeLine);
            read.add({1, 1}, nodeEnd);
        } else {
            StarBody body;
            if (end < nodesStart || !readRecord(record, bodyStart, body) || body.nodes > mostNodes) return E_INVALIDARG;
            readArms = body.arms;
            for (uint32_t i = 0; i < body.nodes; ++i) {
                tagFPOINT point;
                int32_t flag = 0;
                // The offsets come from the record. In 64 bits a large one can't wrap around to a
                // small, seemingly valid place.
                if (!readRecord(record, uint64_t(body.points) + i * 8, point) ||
                    !readRecord(record, uint64_t(body.flags) + i * 4, flag))
                    return E_INVALIDARG;
                read.add(point, flag);
            }
        }
        if (readArms < 1 || readArms > mostArms || !isSound(read)) return E_INVALIDARG;
        period = std::move(read);
        arms = readArms;
        return S_OK;
    }

    FPath period;
    uint32_t arms = 0; // 0 before a record is loaded
};

const LibraryClasses classes{{CLSID_VnxStar, makeComponent<CStar>}};
} // namespace
