// A horizontal or vertical line for aligning objects, either across the whole page or, along a margin, with two ends.
#pragma once

#include <array>

#include "drawing/services/node_list.h"

class IVnxMapper;

#pragma GCC visibility push(default)

struct tagVNXGUIDELINE { // format of files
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

    void Draw(HDC dc, IVnxMapper& mapper, const RECT& visible, bool highlight) const; // `visible` is in document units
    // Snaps if the distance is below the tolerance and the best distance on that axis so far; then updates both
    // results.
    bool SnapTest(POINT point, POINT* snapped, POINT* distances, int tolerance) const;
    int Distance(POINT point) const; // -1 for bounded ones, which can't be picked
    tagVNXGUIDELINE GetData() const;
    void SetData(const tagVNXGUIDELINE& data);

    bool bounded = false;
    bool horizontal = false;
    int position = 0; // the constant coordinate
    int from = 0, to = 0;
};

// The guidelines of the margins: top, right, bottom, left.
inline std::array<tagVNXGUIDELINE, 4> guidelinesAround(const RECT& inner) {
    constexpr uint32_t vertical = tagVNXGUIDELINE::isBounded, horizontal = vertical | tagVNXGUIDELINE::isHorizontal;
    return {{{horizontal, inner.top, inner.left, inner.right},
             {vertical, inner.right, inner.top, inner.bottom},
             {horizontal, inner.bottom, inner.right, inner.left},
             {vertical, inner.left, inner.bottom, inner.top}}};
}

inline CGuideLine* guidelineOf(const CStdNode* node) { return node ? static_cast<CGuideLine*>(node->data()) : nullptr; }

#pragma GCC visibility pop
