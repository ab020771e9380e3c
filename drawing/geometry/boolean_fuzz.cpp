// Fuzz test of boolean operations. The outlines may be self-intersecting, flat or identical.
#include "drawing/geometry/boolean.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // Each node consists of three bytes: its kind, and its position on a coarse grid, so that many nodes coincide.
    std::vector<Path> paths[2];
    Path path;
    const int scale = size > 0 && data[0] % 2 ? 1000 : 30'000'000;
    auto at = [&](size_t i) { return POINT{int8_t(data[i + 1]) / 16 * scale, int8_t(data[i + 2]) / 16 * scale}; };
    for (size_t i = 0; i + 2 < std::min<size_t>(size, 150); i += 3) {
        const int kind = data[i] % 8;
        if (kind < 2 && !path.points.empty()) {
            path.closed = kind == 0;
            path.add(path.closed ? path.points[0] : at(i), nodeEnd);
            paths[data[i] / 8 % 2].push_back(std::exchange(path, {}));
        } else if (kind == 2 && i + 8 < size) {
            path.addCurve(at(i), at(i + 3), at(i + 6));
        } else {
            path.add(at(i), nodeLine);
        }
    }
    const OutlineHolder a = toOutline(paths[0]), b = toOutline(paths[1]);
    std::vector<OutlineHolder> each;
    std::vector<tagMEGAPPLINE*> all;
    for (const std::vector<Path>& some : paths)
        for (const Path& one : some)
            all.push_back(each.emplace_back(toOutline(one)).get());
    for (MPLOP_OP operation : {opIntersect, opSubtract, opUnite}) {
        Delete(MegaPPLineBoolean(a.get(), b.get(), operation));
        Delete(MEGAPPLINE_Operator().CreateOutput(all.data(), int(all.size()), all.data(), int(all.size()), operation));
    }
    return 0;
}
