// Gradients whose colours depend on both coordinates: meshes of triangles and of curved patches, and functions of the
// position.
#pragma once

#include <atomic>

#include "graphic_filters/import/psimport/area_picture.h"
#include "graphic_filters/import/psimport/event_line.h"
#include "graphic_filters/import/psimport/transfer.h"

class MeshShading {
public:
    static bool isOne(const Value& shading);
    explicit MeshShading(const Value& shading);

    const RealBox& bounds() const { return box; } // in the gradient's own coordinates
    // Ends early when `stops` becomes true.
    void paint(AreaPicture& picture, const Matrix& toPixels, const Transfer* transfer,
               const std::atomic<bool>& stops) const;

private:
    const Value& shading;
    RealBox box;
    double lowest = 0, highest = 1; // the range of the function's input
};
