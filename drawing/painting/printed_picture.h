// Pictures on paper. They keep their resolution up to a limit; photographs are sent as files. The limit also applies to
// metafiles.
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

// The corners and the visible area are in pixels of the printer. False: the device needs pixels or a lower resolution.
bool PrintPhotograph(const PaintDevice& device, const LaidPicture& picture, const tagFPOINT (&corners)[4],
                     const RECT& visible);
enum class Enlarged { smoothly, sharply };
bool PrintPixels(const PaintDevice& device, const LaidPicture& picture, const tagFPOINT (&corners)[4],
                 const RECT& visible, Enlarged enlarged = Enlarged::smoothly);

// Returns the resolution for pictures relative to that of the device. Files may hold finer pictures than that.
double printedScale(const PaintDevice& device);
double printedScale(IVnxDrawContext& context);
double recordedScale(const DrawDevice& state, IVnxMapper* mapper); // the same for metafiles; 1 for all other devices
