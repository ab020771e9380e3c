// Outlines: lists of polylines whose points have flags for straight segments and curves.
//
// Every outline in the drawing library is a tagMEGAPPLINE (integers, document units) or a tagFMEGAPPLINE (floats),
// because callers and files use these formats. For the class Outline (platform/geometry) see pathsOf() in
// conversions.h.
//
// These structures only point to their arrays. Results of functions own them: free them with Delete or
// DestroyMegaPPLine, or store them in an OutlineHolder. A structure may also refer to arrays of another owner, like
// that of a PackedOutline.
#pragma once

#include <cstdint>
#include <memory>
#include <utility>

#include "platform/base/types.h"

struct tagFPOINT {
    float x = 0, y = 0;
    bool operator==(const tagFPOINT&) const = default;
};

struct tagFRECT {
    float left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const tagFRECT&) const = default;
};

// The role of a point. Each segment ends where the next one starts. A closed polyline repeats its first point at the
// end.
enum NodeFlag : int32_t {
    nodeLine = 1,             // a straight segment starts here
    nodeCurve = 2,            // a cubic curve starts here; its two control points follow, then its end
    nodeControl1 = 3,         // first control point of a cubic
    nodeControl2 = 4,         // second control point of a cubic
    nodeQuadratic = 5,        // a chain of quadratic curves starts here; only in imported outlines
    nodeQuadraticControl = 6, // quadratic control point; halfway between two of these is an implied point of the curve
    nodeEnd = 100,            // the last point
};

// A polyline.
struct tagMEGAPLINE {
    using Point = POINT;
    POINT* points = nullptr;
    int32_t* flags = nullptr; // one NodeFlag for each point
    int32_t count = 0;
    int32_t closed = 0;
};

struct tagFMEGAPLINE {
    using Point = tagFPOINT;
    tagFPOINT* points = nullptr;
    int32_t* flags = nullptr;
    int32_t count = 0;
    int32_t closed = 0;
};

// An outline: a list of polylines.
struct tagMEGAPPLINE {
    using Line = tagMEGAPLINE;
    tagMEGAPLINE* lines = nullptr;
    int32_t count = 0;
    tagMEGAPLINE* begin() const { return lines; }
    tagMEGAPLINE* end() const { return lines + count; }
};

struct tagFMEGAPPLINE {
    using Line = tagFMEGAPLINE;
    tagFMEGAPLINE* lines = nullptr;
    int32_t count = 0;
    tagFMEGAPLINE* begin() const { return lines; }
    tagFMEGAPLINE* end() const { return lines + count; }
};

#pragma GCC visibility push(default)

// Free the arrays and the structure itself. Null is ignored.
void Delete(tagMEGAPPLINE* outline);
void Delete(tagFMEGAPPLINE* outline);
void Delete(tagMEGAPLINE* line);
void Delete(tagFMEGAPLINE* line);
void DestroyMegaPPLine(tagMEGAPPLINE* outline);

// Free the arrays and reset the structure.
void Delete(tagMEGAPPLINE& outline);
void Delete(tagFMEGAPPLINE& outline);
void Delete(tagMEGAPLINE& line);

#pragma GCC visibility pop

struct OutlineDeleter {
    template <typename Record>
    void operator()(Record* record) const {
        Delete(record);
    }
};
using OutlineHolder = std::unique_ptr<tagMEGAPPLINE, OutlineDeleter>;
using FOutlineHolder = std::unique_ptr<tagFMEGAPPLINE, OutlineDeleter>;
