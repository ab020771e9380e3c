// Converts a metafile to operations that all targets support: curves become splines, closed shapes figures, clips
// protection regions, and patterns and hatches pictures and lines.
#pragma once

#include <map>
#include <memory>

#include "graphic_filters/driver_support/device_driver.h"
#include "graphic_filters/driver_support/outline_gatherer.h"
#include "graphic_filters/import/wmfimport/font_use.h"
#include "platform/graphics/metafiles/outline_recorder.h"

class Ground;

class PicturePlayer : public OutlineRecorder {
public:
    struct Page {
        double width = 0, height = 0; // in units, which are also the pixels of the recording context
        COLORREF paper = RGB(255, 255, 255);
        bool seesThrough = false, inverts = false; // whether there are translucent objects, and raster operations
        std::function<bool()> goesOn;              // called now and then; false cancels
    };
    PicturePlayer(DeviceDriver& device, FontUse& fonts, Page page);
    ~PicturePlayer() override;
    int finish(); // to be called at the end; returns the first error

    void shape(DrawnShape&& shape) override;
    void picture(DrawnPicture&& picture) override;
    void lostPicture() override;
    bool letters(const DrawnText& text) override;
    bool colors(const DrawnGradient& gradient) override;
    void comment(std::span<const uint8_t> data) override;

private:
    void writeLetters(const DrawnText& text, int font);
    using Value = std::variant<int, double, ColorValue>;
    void send(const Operation& operation);
    void set(Element element, const Value& value); // sends the attribute if it has changed
    void setFillRule(bool isWinding);

    RealPoint pointOf(const RealPoint& point) const { return {point.x, page.height - point.y}; }
    Outline outlineOf(const Outline& drawn) const;
    bool begin(const DrawnClips& wanted); // called before each object; false: the run has ended
    void prepareGround();
    void useClips(const DrawnClips& wanted);
    void withClip(const DrawnClips& clips, const DrawnShape& shape, const std::function<void()>& draw);

    void fill(const DrawnShape& shape, const Outline& outline, bool hasEdges);
    void drawHatch(const DrawnShape& shape, const DrawnFill& hatch);
    void drawPattern(const DrawnShape& shape, const DrawnFill& pattern);
    void drawArea(const Outline& outline);
    void drawFigure(const Outline& outline);
    void markGradient(const Operation& operation);
    void drawLine(const Outline& outline, const DrawnLine& line);
    void drawMixed(const DrawnShape& shape);
    void showGround(const RealPoint& lowerLeft, const RealPoint& upperRight);
    void sendGround();
    void leaveGround(); // called before objects that need no mixing
    void setPen(bool isEdge, const DrawnLine& line);

    DeviceDriver& device;
    const DeviceAbilities abilities;
    FontUse& fonts;
    const Page page;
    int failure = 0, drawn = 0;
    std::map<Element, Value> sent;
    std::vector<double> sentDashes;
    DrawnClips clips;
    std::unique_ptr<Ground> ground;
    std::vector<RECT> mixedAreas; // parts of `ground` that the target needs but hasn't got yet
    double groundSent = 0;        // the total area sent so far
    bool isHidden = false;        // operations go to `ground` only
    enum class Marked { Nothing, Area, Bands } marked = Marked::Nothing; // what comes next belongs to a gradient
};
