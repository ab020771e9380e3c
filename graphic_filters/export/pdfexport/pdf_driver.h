// Writes pages as a PDF file. Shapes and texts form the content streams of a page, which end where a picture needs an
// object of its own.
#pragma once

#include <optional>

#include "graphic_filters/export/pdfexport/content.h"
#include "graphic_filters/export/pdfexport/page_tree.h"
#include "graphic_filters/export/pdfexport/pdf_fonts.h"
#include "graphic_filters/export/pdfexport/pdf_pictures.h"
#include "graphic_filters/framework/export_run.h"
#include "graphic_filters/framework/page_driver.h"
#include "graphic_filters/geometry/point_lists.h"

// Handlers receive one operation at a time and share the state below: the document's objects and
// fonts, and the streams of the current page. An inquiry leaves its result in reply, and the
// caller fetches it with answer() before asking again.
class PdfDriver : public PageDriver {
public:
    DeviceAbilities abilities() const override { return {.gradients = true, .paper = settings.hasBackground}; }
    int open(const OpenRecord& record) override;
    int close() override;

private:
    std::span<const Row> rows() const override;
    ColorTranslation colors() const override { return settings.colors; }
    bool isWinding() const override { return fillsWinding; }

    // The document and its pages.
    void beginMetafile(const Operation&);
    void endMetafile(const Operation&);
    void beginPicture(const Operation&);
    void beginBody(const Operation&);
    void endPicture(const Operation&);
    void escape(const Operation& operation);
    void tellSupport(int element, int identifier);
    void tellExtent(const Operation&) { reply = Points{extent.first, extent.last}; }
    void tellPage(const Operation&);
    // The background is entry 0 of the colour table, so a change of that entry changes this answer
    // too.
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
    // A figure of several areas arrives as one outline and takes the same way as a single polygon,
    // so one fill rule applies to all its areas together.
    void paintFigure(const Outline& outline) override { paintArea(outline); }
    void paintArea(const Outline& outline);
    void paintGradient(const Outline& outline);
    void stroke(const Points& points, const LineAttributes& line);
    // PDF has two operators for each kind of filling: with a star for the even-odd rule, without
    // one for nonzero winding.
    void paint(std::string_view plain, std::string_view evenOdd);
    void layPath(const Outline& outline);
    void layLine(std::span<const RealPoint> points);
    void setStroke(const LineAttributes& line);
    void setColor(const ColorValue& color, bool isStroke);

    // PDF can narrow a clip but not widen it. So q saves the state before a clip, and Q brings it
    // back together with the colours and line settings of that moment.
    void clipTo(int index) override;
    void unclip(int index) override;

    void pictureCells(const Operation& operation);
    void beginPictureObject(const Cells& cells);
    void endPictureObject();

    void drawText(std::span<const TextRun> runs) override;
    void setTextStyle(const TextRun& run, const PdfFonts::Font& font, double size, double stretch, bool isShadow);
    void writeTexts(std::span<const TextRun> runs, bool isShadow);

    // The transform works in the picture's units and therefore comes before the scale. If 1000
    // units fill 720 units of the file, scale is 0.72 and an x of 100 becomes 72.
    RealPoint onPage(const RealPoint& point) const {
        const RealPoint moved = transform.point(point);
        return {moved.x * scale, moved.y * scale};
    }

    PdfSettings settings;
    // These are empty at first because the driver is made before open() brings the output. Tree
    // and pictures stand after the file, so they are destroyed before it.
    std::optional<PdfFile> file;
    std::optional<PageTree> tree;
    std::optional<PdfPictures> pictures;
    PdfFonts pageFonts;
    Content content;

    // PdfFile numbers its objects from 1, so 0 can't be mistaken for one of them.
    int catalog = 0, information = 0, page = 0;
    std::vector<int> contents; // the content streams of the current page
    int contentLength = 0;     // the object with the length of the last content stream

    double scale = 1; // from the picture's units to those of the file (1/72 inch)
    Transform transform;
    bool fillsWinding = false, isComplete = false;
};
