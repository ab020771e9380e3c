// Writes pages as pixels into a TIFF file. If a page consists of a single picture, the pixels of that picture are
// written; other pages are drawn.
#pragma once

#include <atomic>
#include <optional>

#include "graphic_filters/export/tiffexport/output_size.h"
#include "graphic_filters/export/tiffexport/page_painting.h"
#include "graphic_filters/export/tiffexport/tiff_writer.h"
#include "graphic_filters/framework/export_run.h"
#include "graphic_filters/geometry/point_lists.h"

class TiffDriver : public DeviceDriver {
public:
    DeviceAbilities abilities() const override { return {.gradients = true, .dashes = true, .alpha = true}; }
    int open(const OpenRecord& record) override;
    int takePages(std::span<const GraphicPage> pages, const PagePlayer& play) override;
    int perform(const Operation& operation) override;
    int close() override;

private:
    int endPage();
    Cells* onlyPicture();
    bool isWholePicture(const Operation& operation) const;
    int writePicture(Cells picture);
    int writeDrawing();
    int writePage(const GraphicPage& page);
    int paint(const SourceSize& source, const PagePainting::Draw& draw);
    int write(PixelRows& source, const OutputSize& size);
    bool goesOn(int percent = HostSession::asBefore); // asks the host

    SourceSize drawingSize(double width, double height) const; // width and height are in inches
    SourceSize sourceSize() const;
    OutputSize sizeOf(const Cells& picture) const;
    TiffImage imageOf(const OutputSize& size) const;

    TiffSettings settings;
    HostSession* session = nullptr;
    std::optional<TiffWriter> writer;
    int pageCount = 0; // 0: unknown
    int written = 0;
    std::atomic<bool> isWanted = true; // by the host; threads that paint look at it

    Operation fonts; // they come before the pages
    RealBox extent{{0, 0}, {1, 1}};
    ViewportUnit unit{0, 0};
    bool isInside = false; // of a page's body
    std::vector<Operation> operations;
};
