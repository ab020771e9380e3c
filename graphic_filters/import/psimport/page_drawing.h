// Converts the paint events of one page to operations.
#pragma once

#include <atomic>
#include <optional>

#include "graphic_filters/framework/memory_use.h"
#include "graphic_filters/import/psimport/area_picture.h"
#include "graphic_filters/import/psimport/clip_switch.h"
#include "graphic_filters/import/psimport/listed_fonts.h"
#include "graphic_filters/import/psimport/paint_events.h"

class PageDrawing {
public:
    static constexpr double unitsPerPoint = 400.0 / 72;
    static constexpr Matrix toUnits{unitsPerPoint, 0, 0, unitsPerPoint, 0, 0};
    static constexpr double longestSide = 36000; // of a page, in points

    // `box` is in points. With Edge::Painted, objects outside of it are drawn too, because the page will be fitted to
    // its contents. Long work ends early when `stops` becomes true.
    enum class Edge { Box, Painted };
    PageDrawing(OperationDevice& device, const ListedFonts& fonts, const RealBox& box, MemoryUse& memory,
                const std::atomic<bool>& stops, Edge edge = Edge::Box);

    void begin(const std::string& name);
    void draw(const PaintEvent& event);
    int end(); // returns 0, or the error that makes the page incomplete

    const RealBox& painted() const { return seen; } // the bounding box of everything visible, in the picture's units
    bool isTooLarge() const { return replayed > mostReplayed; }

private:
    // The context in which events are painted: the page itself, a glyph or a pattern.
    struct Place {
        Matrix matrix; // to the picture's units
        int group = 0;
        std::vector<ClipArea> clips = {};
        std::optional<Ink> ink = {}; // replaces the colours of all events
        int depth = 0;
    };
    static constexpr int mostReplayed = 2'000'000; // limit of events within glyphs and patterns

    void draw(const PaintEvent& event, const Place& place);
    void drawFill(const FillEvent& event, const Place& place);
    void drawStroke(const StrokeEvent& event, const Place& place);
    void drawText(const TextEvent& event, const Place& place);
    void drawImage(const ImageEvent& event, const Place& place);
    void drawGradient(const GradientEvent& event, const Place& place);
    void drawPattern(const Cell& cell, const Ink& ink, const RealBox& painted, const Place& place);
    struct Tiles { // a range of tiles, in steps
        double firstX, lastX, firstY, lastY;
        double count() const { return (lastX - firstX + 1) * (lastY - firstY + 1); }
    };
    void drawTiles(const Cell& cell, const Ink& ink, const Tiles& tiles, const Place& place);
    void drawTilesAsPicture(const Cell& cell, const Ink& ink, const RealBox& area, const Place& place);
    Pixels tileOf(const Cell& cell, const Ink& ink, SIZE size, const Place& place) const;
    void drawShading(const Value& shading, const Matrix& matrix, const RealBox& area, const Transfer* transfer);
    void drawPicture(AreaPicture& picture);
    // The part of the area that is visible through the clips.
    RealBox shownPart(RealBox area, const std::vector<ClipArea>& clips) const;
    double mostPixels() const { return std::max(pixelsLeft / 4, 10'000.0); } // limit for the next AreaPicture
    void drawCell(const Cell& cell, const Matrix& matrix, const Ink& ink, const Place& place);
    void fill(const Outline& path, const Matrix& matrix, bool isEvenOdd, const ColorValue& color);

    // Returns the clips of the place and `clip`, or nothing if they hide everything.
    std::optional<std::vector<ClipArea>> clipsOf(const Clip* clip, const Place& place) const;
    enum class Reach { Within, Beyond }; // Beyond: the object may exceed `painted`, and is clipped to it
    bool useClips(const Clip* clip, const Place& place, const RealBox& painted, Reach reach = Reach::Within);
    void perform(Element element, Payload payload = {}) { device.perform({element, std::move(payload)}); }

    OperationDevice& device;
    const ListedFonts& fonts;
    const RealBox box; // in the picture's units
    MemoryUse& memory;
    const std::atomic<bool>& stops;
    const Edge edge;
    RealBox seen;
    int lastGroup = 0, replayed = 0;
    double pixelsLeft = 64e6; // the remaining pixels for all AreaPictures of the page
    ClipSwitch clips;
};
