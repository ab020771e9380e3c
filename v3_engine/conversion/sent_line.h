// The nodes of a line in the form of the drawing library.
#pragma once

#include "v3_engine/conversion/conversion.h"
#include "v3_engine/geometry/node_path.h"

// Ends before the first node whose links are invalid.
struct SentLine {
    std::vector<POINT> points;
    std::vector<int32_t> flags;

    SentLine(const std::vector<PathNode>& nodes, const V3Conversion& to) {
        for (size_t i = 0; i < nodes.size();) {
            const bool isCurve = nodes[i].out == NodeLink::firstLeg && i + 3 < nodes.size();
            const size_t count = isCurve ? 3 : 1;
            for (size_t part = 0; part < count; ++part) {
                points.push_back(to.Place(nodes[i + part].point));
                flags.push_back(isCurve ? nodeCurve + int32_t(part) : nodeLine);
            }
            if (!isCurve && nodes[i].out != NodeLink::straight) break;
            i += count;
        }
        if (!flags.empty()) flags.back() = nodeEnd;
    }
    tagMEGAPLINE get() {
        return {points.data(), flags.data(), int32_t(points.size()), points.front() == points.back()};
    }
};
