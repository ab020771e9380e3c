// Pages as pixels in a TIFF file. A page that is nothing but a picture keeps that picture's pixels; any other is
// painted.
#pragma once

#include <optional>

#include "graphic_filters/export/tiffexport/output_size.h"
#include "graphic_filters/export/tiffexport/page_painting.h"
#include "graphic_filters/export/tiffexport/reduced_rows.h"
#include "graphic_filters/export/tiffexport/tiff_writer.h"
#include "graphic_filters/framework/export_run.h"

class TiffDriver : public DeviceDriver {
public:
    DeviceAbilities abilities() const override { return {.gradients = true, .dashes = true, .alpha = true}; }
    int open(const OpenRecord& record) override;
    int perform(const Operation& operation) override;
    int close() override;

private:
    int take(const Operation& operation);
    bool isWholePicture(const Operation& operation) const;
    int beginPainting();
    int endPage();
    int writePicture();
    int write(PixelRows& rows, const OutputSize& size);
    SourceSize sourceSize() const;
    OutputSize sizeOf(const Cells& picture) const;
    TiffImage imageOf(const OutputSize& wanted) const;

    TiffSettings settings;
    HostSession* session = nullptr;
    std::optional<TiffWriter> writer;
    Operation fonts; // they come before the pages

    Corners extent{{0, 0}, {1, 1}};
    ViewportUnit unit{0, 0};
    bool isInside = false, hasPages = false; // of a page's body
    std::vector<Operation> waiting;          // until more comes than one picture
    bool hasPicture = false;                 // among them
    OutputSize size;
    std::optional<PagePainting> painting;
};
