// Writes pages as PostScript with the operators of Illustrator, so that this program can edit the shapes, texts,
// pictures and layers. All lengths in the file are points.
#pragma once

#include <map>
#include <optional>
#include <set>

#include "graphic_filters/driver_support/letter_widths.h"
#include "graphic_filters/export/psexport/body_file.h"
#include "graphic_filters/export/psexport/document_frame.h"
#include "graphic_filters/export/psexport/hatches.h"
#include "graphic_filters/export/psexport/inks.h"
#include "graphic_filters/export/psexport/ps_pictures.h"
#include "graphic_filters/framework/export_run.h"
#include "graphic_filters/framework/export_settings.h"
#include "graphic_filters/framework/page_driver.h"

class PsDriver : public PageDriver {
public:
    DeviceAbilities abilities() const override;
    int open(const OpenRecord& record) override;
    int close() override;
    // The file is a copy of the PostScript file that the picture was made from.
    bool hasSource() const { return isSource; }

private:
    std::span<const Row> rows() const override;
    ColorTranslation colors() const override { return settings.colors; }
    bool isWinding() const override { return attributes.fill.mode == 1; }

    // The document and its pages.
    void beginMetafile(const Operation&) { mode = InMetafile; }
    void endMetafile(const Operation&);
    void beginPicture(const Operation&);
    void beginBody(const Operation&);
    void endPicture(const Operation&);
    void beginSource(const Operation& operation);
    void takeSource(const Operation& operation);
    void findPage();
    void paintBackground();
    std::string definitions() const;

    // Colours and lines.
    void takeAuxiliary(const Operation& operation);
    void takeTransparency(const Operation& operation);
    void takePattern(const Operation& operation);
    void takeDashes(const Operation& operation);
    COLORREF rgb(const ColorValue& color) const;
    std::string colorLine(const ColorValue& color, ColorUse use) const;
    void setFill();
    void setFillRule(bool isWinding);
    void setStroke(const LineAttributes& line);
    void setCap(int cap);
    bool hatch();
    ColorValue fillColor() const override;

    // Shapes.
    void line(const Operation& operation);
    void pairs(const Operation& operation);
    void area(const Operation& operation);
    void rectangle(const Operation& operation);
    void arc(const Operation& operation);
    void primitive(const Operation& operation);
    void markers(const Operation& operation);
    void paintFigure(const Outline& outline) override { paintArea(outline, true); }
    void paintArea(const Outline& outline, bool isCompound);
    void paintPieces(const Outline& outline, bool isCompound, const std::string& paint);
    std::string areaPaint(const Outline& outline);
    std::string gradientPaint(const Outline& outline);
    void strokeLines(const Outline& outline);
    void drawEnds(Points& points);
    void layPath(const Outline::Contour& contour); // writes points of the page, like layLine()
    void layLine(std::span<const RealPoint> points);

    // Clips and layers.
    void clipTo(int index) override;
    void unclip(int index) override;
    void forget();
    void leaveClips();
    void returnToClips();
    void beginLayer(const Operation& operation);
    void endLayer(const Operation&);
    void takeLayerAttributes(const Operation& operation);

    void pictureCells(const Operation& operation);
    void beginBands(const Shape& shape);

    // Texts.
    struct PsFont {
        std::string name;
        FontStretch stretch;
    };
    const PsFont& fontFor(int textFont);
    std::string letterOutlines() const;
    void drawText(std::span<const TextRun> runs) override;
    void writeTexts(std::span<const TextRun> runs, bool isShadow);
    struct TextPlace {
        RealPoint start, along, up;
        bool isColumn = false; // vertical text
    };
    void beginText(const TextPlace& place, double height);
    void writeLetters(std::span<const TextRun> runs, const TextPlace& place, bool isShadow);
    struct TextLook {
        bool isShadow = false, isLast = true; // the last run of its text object
        double stretch = 1;
    };
    void writeRun(const TextRun& run, std::string_view letters, const TextLook& look);

    RealPoint onPage(const RealPoint& point) const { return transform.point(point); }
    Outline onPage(Outline outline) const;
    double lengthOnPage(double length) const { return transform.length(length); }

    PsSettings settings;
    OutputFile* output = nullptr;
    std::string title;
    bool isPaged = false; // ".ps": has pages; otherwise it is an EPS or Illustrator file
    BodyFile body;
    std::optional<PsPictures> pictures;
    // The bounding box of all pages.
    RealBox documentBox{{INT32_MAX, INT32_MAX}, {INT32_MIN, INT32_MIN}};
    int pages = 0;
    bool isComplete = false, isSource = false;

    Transform transform;
    RealBox page;
    std::optional<ColorValue> auxiliary;
    bool isTransparent = true;
    int patternColor = 0;
    std::map<int, std::vector<double>> ownDashes; // set by LineTypeDefinition, by line type

    // The attributes that were written last; unchanged ones aren't written again.
    struct {
        std::string dashes = " [] 0 d";
        std::optional<std::string> color;
        std::optional<double> width, miterLimit;
        std::optional<int> cap, join;
        std::optional<bool> isWinding;
    } written;
    double textWidth = 1; // the horizontal scale of letters that was written last; it remains valid on the next page

    std::vector<Hatch> hatches;
    std::vector<GradientDefinition> gradients;
    std::map<int, PsFont> textFonts;
    std::map<std::string, std::set<uint8_t>> usedLetters; // by the font's name in the file

    struct WrittenLayer {
        int id = 0;
        uint64_t visible = 0, unlocked = 0; // the positions in `body` of the digits for these states
    };
    std::vector<WrittenLayer> layers;
    int openLayers = 0;
};
