// Writes pages as a PDF file: shapes and texts as text, pictures as objects between them.
#pragma once

#include <map>
#include <optional>

#include "graphic_filters/driver_support/vector_driver.h"
#include "graphic_filters/export/pdfexport/content.h"
#include "graphic_filters/export/pdfexport/page_tree.h"
#include "graphic_filters/export/pdfexport/pdf_fonts.h"
#include "graphic_filters/export/pdfexport/pdf_pictures.h"
#include "graphic_filters/framework/export_run.h"
#include "graphic_filters/geometry/point_lists.h"
#include "graphic_filters/geometry/transform.h"

class PdfDriver : public VectorDriver {
public:
    DeviceAbilities abilities() const override { return {.gradients = true}; }
    int open(const OpenRecord& record) override;
    int close() override;

private:
    std::span<const Row> rows() const override;

    // The document and its pages.
    void beginMetafile(const Operation&);
    void endMetafile(const Operation&);
    void beginPicture(const Operation&);
    void takeExtent(const Operation& operation);
    void takeUnit(const Operation& operation);
    void takeBackground(const Operation& operation);
    void beginBody(const Operation&);
    void endPicture(const Operation&);
    void takeColors(const Operation& operation);
    void escape(const Operation& operation);
    void tellSupport(int element, int identifier);
    void tellExtent(const Operation&) { reply = Points{extent.first, extent.last}; }
    void tellPage(const Operation&);
    void tellBackground(const Operation&) { reply = ColorValue::rgb(indexed[0]); }
    void tellFont(const Operation&);
    void tellTextBox(const Operation& operation);
    void findScale();
    void paintBackground();
    void beginContent();
    void endContent();

    // Shapes.
    void line(const Operation& operation);
    void pairs(const Operation& operation);
    void polygon(const Operation& operation);
    void polygonSet(const Operation& operation);
    void rectangle(const Operation& operation);
    void primitive(const Operation& operation);
    void markers(const Operation& operation);
    void beginFigure(const Operation&);
    void endFigure(const Operation&);
    void newRegion(const Operation&) { gathered.closeContour(); }
    bool gathers(const Operation& operation);

    void paintArea(const Outline& outline);
    void paintGradient(const Outline& outline);
    void stroke(const Points& points, const LineAttributes& line);
    void paint(std::string_view plain, std::string_view evenOdd);
    void layPath(const Outline& outline);
    void layLine(const Points& points);
    void setStroke(const LineAttributes& line);
    void setColor(const ColorValue& color, bool isStroke);
    LineAttributes edgeAsLine() const;
    ColorValue fillColor() const;

    // Clips.
    void beginRegion(const Operation& operation);
    void endRegion(const Operation&);
    void switchRegion(const Operation& operation);
    void clipTo(int index);
    void unclip(int index);

    void pictureCells(const Operation& operation);
    void beginPictureObject(const Cells& cells);
    void endPictureObject();

    void drawText(std::span<const TextRun> runs) override;
    void setTextStyle(const TextRun& run, const PdfFonts::Font& font, double size, double stretch, bool isShadow);
    void writeTexts(std::span<const TextRun> runs, bool isShadow);

    RealPoint onPage(const RealPoint& point) const {
        const RealPoint moved = transform.point(point);
        return {moved.x * scale, moved.y * scale};
    }

    PdfSettings settings;
    std::optional<PdfFile> file;
    std::optional<PageTree> tree;
    std::optional<PdfPictures> pictures;
    PdfFonts pageFonts;
    Content content;

    int catalog = 0, information = 0, page = 0;
    std::vector<int> contents; // of the page
    int contentLength = 0;     // the object with the length of the last one

    Corners extent{{0, 0}, {32767, 32767}};
    ViewportUnit unit{0, 0};
    double scale = 1; // from units to those of the file, 72 to the inch
    Transform transform;
    Palette indexed{}, palette{}; // for shapes, and for pictures
    bool hasIndexed = false, hasBackground = false, isWinding = false, isComplete = false;

    Outline gathered; // of the figure or region
    int region = 0;
    struct ClipRegion {
        Outline outline;
        bool isWinding = false;
    };
    std::map<int, ClipRegion> regions;
    std::vector<int> clips; // those that are used, the innermost last
};
