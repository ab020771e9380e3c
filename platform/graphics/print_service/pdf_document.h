// Writes pages as a PDF file.
#pragma once

#include <cstdio>
#include <map>
#include <memory>

#include <cairo.h>

#include "platform/graphics/print_service.h"

class PdfDocument : public PageDocument {
public:
    PdfDocument(const PageShape& shape, std::function<bool(const uint8_t*, size_t)> writer);
    ~PdfDocument() override;
    PdfDocument(const PdfDocument&) = delete;

    void startPage() override;
    void endPage() override;
    Result<void> finish() override;
    void clip(const std::vector<PageArea>& areas) override;
    void fill(const PageArea& area, const PagePaint& paint) override;
    void stroke(const Outline& outline, const PagePen& pen) override;
    void picture(const PagePicture& picture, const PageCorners& to, double opacity) override;
    void text(const PageText& text) override;

private:
    void trace(const Outline& outline);
    void trace(const PageArea& area); // adds the area to cairo's path and sets its fill rule
    void setColor(COLORREF color);
    cairo_font_face_t* fontFace(const PageText& text);

    bool keep(const uint8_t* bytes, size_t count);
    cairo_surface_t* imageOf(const PagePicture& picture); // returns a reference that the caller owns
    void forgetPhotographs();

    std::function<bool(const uint8_t*, size_t)> writer;
    const PdfOptions options;
    // The whole file, if it has to be recompressed at the end. It may be larger than the memory.
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> kept{nullptr, std::fclose};
    cairo_surface_t* surface = nullptr;
    cairo_t* page = nullptr;
    cairo_status_t failure = CAIRO_STATUS_SUCCESS; // the first one of a page
    double scale = 1;
    POINT offset;
    std::map<std::tuple<std::string, int, bool>, cairo_font_face_t*> fonts;
    // The photographs of the page, by what they contain. cairo would copy their pixels if they were released earlier.
    std::map<std::string, cairo_surface_t*> photographs;
};
