// Outlines: sets of polylines whose points carry flags that tell straight segments from curves.
//
// They are apart from Outline (platform/geometry) because callers and files know them, and painting runs on floats:
// conversions.h leads from there to here.
//
// Every outline of the drawing library is a tagMEGAPPLINE (whole document units) or a tagFMEGAPPLINE (floats). The
// records only point at their arrays. Results of this library own them: free them with Delete or DestroyMegaPPLine, or
// keep them in an OutlineHolder. A record may as well look at arrays that something else owns (PackedOutline does).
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

// The role of a point. A segment ends where the next one starts; a closed polyline repeats its first point at the end.
enum NodeFlag : int32_t {
    nodeLine = 1,             // a straight segment starts here
    nodeCurve = 2,            // a cubic curve starts here; its two control points follow, then its end
    nodeControl1 = 3,         // first control point of a cubic
    nodeControl2 = 4,         // second control point of a cubic
    nodeQuadratic = 5,        // a chain of quadratic curves starts here; only foreign outlines have them
    nodeQuadraticControl = 6, // between two of these lies an implied point of the curve, halfway
    nodeEnd = 100,            // the last point
};

// One polyline.
struct tagMEGAPLINE {
    using Point = POINT;
    POINT* points = nullptr;
    int32_t* flags = nullptr; // a NodeFlag for each point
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

// An outline: polylines one after another.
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

// Free the arrays and the record itself. Null is fine.
void Delete(tagMEGAPPLINE* outline);
void Delete(tagFMEGAPPLINE* outline);
void Delete(tagMEGAPLINE* line);
void Delete(tagFMEGAPLINE* line);
void DestroyMegaPPLine(tagMEGAPPLINE* outline);

// Free the arrays and leave the record empty.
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
