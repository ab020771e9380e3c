// Pictures on paper: they keep the pixels that they have, up to a limit, and photographs their files. In metafiles the
// limit holds as well.
#pragma once

#include <memory>
#include <vector>

#include "drawing/painting/draw_context.h"
#include "drawing/painting/styled_outline.h"
#include "imaging/metadata/stored_picture.h"

struct StoredPhotograph {
    std::shared_ptr<const std::vector<uint8_t>> file;
    KblStoredPhotograph form;
    SIZE uprightSize() const {
        return form.upperLeft.y == form.upperRight.y ? form.size : SIZE{form.size.cy, form.size.cx};
    }
};

// The corners in pixels of the printer. False: the device wants pixels, or fewer than there are.
bool PrintPhotograph(const PaintDevice& device, const LaidPicture& picture, const tagFPOINT (&corners)[4]);
bool PrintPixels(const PaintDevice& device, const LaidPicture& picture, const tagFPOINT (&corners)[4]);

// Pixels that pictures get for each one of the device, up to 1.
double printedScale(IVnxDrawContext& context);
double recordedScale(const DrawDevice& state, IVnxMapper* mapper); // the same for metafiles; 1 for everything else
