// A horizontal or vertical line to align objects with: across the whole page, or between two ends along a margin.
#pragma once

#include <array>

#include "drawing/services/node_list.h"

class IVnxMapper;

#pragma GCC visibility push(default)

struct tagVNXGUIDELINE { // as it stands in files
    enum Flags : uint32_t { isHorizontal = 1, isBounded = 2 };
    uint32_t flags = 0;
    int32_t position = 0;
    int32_t from = 0, to = 0;
};
static_assert(sizeof(tagVNXGUIDELINE) == 16);

class CGuideLine final : public CObjBase {
public:
    CGuideLine() = default;
    CGuideLine(int position, bool horizontal)
        : horizontal(horizontal)
        , position(position) {}
    CGuideLine(int position, int from, int to, bool horizontal)
        : bounded(true)
        , horizontal(horizontal)
        , position(position)
        , from(from)
        , to(to) {}

    void Draw(HDC dc, IVnxMapper& mapper, const RECT& visible, bool highlight) const; // the area in document units
    // Better than both the tolerance and the best distance of its axis so far: takes its place.
    bool SnapTest(POINT point, POINT* snapped, POINT* distances, int tolerance) const;
    int Distance(POINT point) const; // -1: bounded ones aren't picked
    tagVNXGUIDELINE GetData() const;
    void SetData(const tagVNXGUIDELINE& data);

    bool bounded = false;
    bool horizontal = false;
    int position = 0; // of the coordinate that is the same all along
    int from = 0, to = 0;
};

// Along the margins: at the top, on the right, at the bottom, on the left.
inline std::array<tagVNXGUIDELINE, 4> guidelinesAround(const RECT& inner) {
    constexpr uint32_t vertical = tagVNXGUIDELINE::isBounded, horizontal = vertical | tagVNXGUIDELINE::isHorizontal;
    return {{{horizontal, inner.top, inner.left, inner.right},
             {vertical, inner.right, inner.top, inner.bottom},
             {horizontal, inner.bottom, inner.right, inner.left},
             {vertical, inner.left, inner.bottom, inner.top}}};
}

inline CGuideLine* guidelineOf(const CStdNode* node) { return node ? static_cast<CGuideLine*>(node->data()) : nullptr; }

#pragma GCC visibility pop
