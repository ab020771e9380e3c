// Converts the drawing calls of a page to outlines, letters and pictures. Operations that combine their colours with
// the background can't be converted: their area is drawn as pixels in the printer's resolution and inserted as a
// picture.
#pragma once

#include "platform/graphics/page_operations.h"
#include "platform/graphics/print_service.h"

class RasterSink;

// Leaves out bytes that aren't valid UTF-8, and noncharacters: after a text with one of these, cairo draws nothing more
// on the page. Texts copied from PDF files have the noncharacter U+FFFE in place of hyphens.
std::string textForPdf(std::string_view text);

class PageWriter {
public:
    PageWriter(PageDocument& document, const DeviceInfo& device)
        : document(document)
        , device(device) {}
    Result<void> write(const std::vector<PageOperation>& operations);

private:
    void emit(const PageOperation& operation);
    void emit(const DrawState& state, const PageFigure& one);
    void emit(const DrawState& state, const PageBox& one);
    void emit(const DrawState& state, const PageFill& one);
    void emit(const DrawState& state, const PageCopy& one);
    void emit(const DrawState& state, const PageLine& one);
    void emit(const DrawState& state, const PageLaidPicture& one);
    void inside(const DrawState& state, const Contours& contours, bool winding, double shift);
    void outline(const DrawState& state, const Contours& contours);
    PagePaint paintOf(const DrawState& state, const Brush& brush, BinaryTable table) const;

    PageDocument& document;
    DeviceInfo device;
};
