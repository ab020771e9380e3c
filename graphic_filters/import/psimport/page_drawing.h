// Records what a document paints as pages.
#pragma once

#include <optional>

#include "graphic_filters/framework/import_format.h"
#include "graphic_filters/import/psimport/clip_switch.h"
#include "graphic_filters/import/psimport/listed_fonts.h"
#include "graphic_filters/import/psimport/paint_events.h"

class PageDrawing : public PaintListener {
public:
    // The box is in points. One that isn't the document's own may be fitted to what is painted.
    PageDrawing(ImportRun& run, const Bounds& box, bool fitsBox);

    void paint(const PaintEvent& event, const PaintTables& tables) override;
    void endPage(double width, double height) override;
    // The last page may have been left open. It is lost when the document broke off.
    void finish(bool isWhole);

private:
    // Where events are painted: on the page itself, or as part of a glyph or a pattern.
    struct Place {
        Affine matrix; // to the picture's units
        int group = 0;
        std::vector<ClipArea> clips = {};
        std::optional<Ink> ink = {}; // for all that is painted there
        int depth = 0;
    };

    void beginPage();
    void draw(const PaintEvent& event, const Place& place);
    void drawFill(const FillEvent& event, const Place& place);
    void drawStroke(const StrokeEvent& event, const Place& place);
    void drawText(const TextEvent& event, const Place& place);
    void drawImage(const ImageEvent& event, const Place& place);
    void drawGradient(const GradientEvent& event, const Place& place);
    void drawPattern(const Cell& cell, const Ink& ink, const Bounds& area, const Place& place);
    void drawShading(const Value& shading, const Affine& matrix, const Bounds& area);
    void drawCell(const Cell& cell, const Affine& matrix, const Ink& ink, const Place& place);
    void fill(const Path& path, const Affine& matrix, bool isEvenOdd, const ColorValue& color);

    // Adds the clip to those of the place. Nothing is seen through an empty one.
    std::optional<std::vector<ClipArea>> clipsOf(int clip, const Place& place) const;
    bool useClips(int clip, const Place& place, const Bounds& painted);
    void perform(Element element, Payload payload = {}) { run.perform({element, std::move(payload)}); }

    ImportRun& run;
    const ListedFonts fonts;
    Bounds box; // in units of the picture
    const bool fitsBox;
    Bounds painted; // on all pages
    int page = 1;
    bool isOpen = false, isWanted = true;
    int lastGroup = 0;
    ClipSwitch clips;
    const PaintTables* tables = nullptr; // while an event is drawn
};
