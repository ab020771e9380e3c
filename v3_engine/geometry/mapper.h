// Relates three spaces: the document's units, the pixels of a device, and the rulers' measures from their origin.
#pragma once

#include <span>
#include <vector>

#include "v3_engine/geometry/measure.h"
#include "v3_engine/geometry/unit.h"

// Told while it is registered; keeps itself alive until then.
class CV3MapperListener {
public:
    virtual ~CV3MapperListener() = default;
    virtual void OnMapperChanged() {} // another scale, place or device
    virtual void OnOriginChanged(POINT /*before*/, POINT /*now*/) {}
};

// A position on the rulers; mind the order.
struct RulerRect {
    double left = 0, right = 0, top = 0, bottom = 0;
    bool operator==(const RulerRect&) const = default;
};

// Lengths become pixels by adding a little less than a half and cutting, and are cut on the way back: places of old
// drawings on the screen rest on it. Copies have no listeners.
class CV3Mapper {
public:
    enum class Margin { none, wide };             // around what is fitted into the device
    enum class Points { all, noRepeats, merged }; // merged: without those that fall beside both their neighbours
    struct ViewState {
        RECT view;
        bool fitted = false;
        bool operator==(const ViewState&) const = default;
    };

    CV3Mapper() = default;
    CV3Mapper(const CV3Measure& measure, const CV3Unit& unit, const RECT& device = {0, 0, 1, 1});
    CV3Mapper(const CV3Mapper& other);
    CV3Mapper& operator=(const CV3Mapper& other);

    const CV3Measure& GetMeasure() const { return measure; }
    const CV3Unit& GetUnit() const { return *unit; }
    POINT GetRulerOrigin() const { return rulerOrigin; }
    void SetRulerOrigin(POINT origin);
    const RECT& GetDeviceRect() const { return device; }
    const RECT& GetShownRect() const { return shown; }
    void SetShownRect(const RECT& rect) { shown = rect; } // tells nobody
    RECT GetDocumentDeviceRect() const;
    RECT GetPageDeviceRect() const { return DocToDeviceRect(measure.page); }

    void AddListener(CV3MapperListener* listener);
    void RemoveListener(CV3MapperListener* listener);

    // Lengths
    int DocToDeviceLengthX(int length) const;
    int DocToDeviceLengthY(int length) const;
    int DeviceToDocLengthX(int pixels) const;
    int DeviceToDocLengthY(int pixels) const;
    SIZE DocToDeviceSize(SIZE size) const { return {DocToDeviceLengthX(size.cx), DocToDeviceLengthY(size.cy)}; }
    SIZE DeviceToDocSize(SIZE size) const { return {DeviceToDocLengthX(size.cx), DeviceToDocLengthY(size.cy)}; }

    // Places
    int DocToDeviceX(int x) const;
    int DocToDeviceY(int y) const;
    int DeviceToDocX(int x) const;
    int DeviceToDocY(int y) const;
    POINT DocToDevicePoint(POINT point) const { return {DocToDeviceX(point.x), DocToDeviceY(point.y)}; }
    POINT DeviceToDocPoint(POINT point) const { return {DeviceToDocX(point.x), DeviceToDocY(point.y)}; }
    RECT DocToDeviceRect(const RECT& rect) const; // corner by corner: a mirrored one stays so
    RECT DeviceToDocRect(const RECT& rect) const;
    // Whole paths; the first offset is added to what goes in, the second to what comes out.
    std::vector<POINT> DocToDevicePoints(std::span<const POINT> points, Points which = Points::all, POINT offset = {},
                                         POINT deviceOffset = {}) const;

    // Measures, in the mapper's own unit if no other is named
    int FromUnitsX(double value, const CV3Unit* in = nullptr) const;
    int FromUnitsY(double value, const CV3Unit* in = nullptr) const;
    double ToUnitsX(int length, const CV3Unit* in = nullptr) const;
    double ToUnitsY(int length, const CV3Unit* in = nullptr) const;
    int FromUnitsToDeviceY(double value, const CV3Unit* in = nullptr) const;
    double DeviceToUnitsX(int pixels, const CV3Unit* in = nullptr) const;
    int FromRulerX(double value, const CV3Unit* in = nullptr) const;
    int FromRulerY(double value, const CV3Unit* in = nullptr) const;
    double ToRulerX(int x, const CV3Unit* in = nullptr) const;
    double ToRulerY(int y, const CV3Unit* in = nullptr) const;
    RECT FromRulerRect(const RulerRect& rect, const CV3Unit* in = nullptr) const;

    // The finest clean step of the unit that a pixel shows: 1, 2 or 5 times a power of ten. 0 where that is no length.
    int GetRoundingStep() const { return roundingStep; }
    // Moves the point on to the next step from the rulers' origin; false when nothing was asked for.
    bool SnapToStep(POINT& point, bool snapX, bool snapY) const;

    // The scale is a fraction: device pixels to the inch.
    void SetScale(uint32_t numerator, uint32_t denominator);
    void MulScale(uint32_t a, uint32_t b);
    uint32_t GetScaleNumerator() const { return numerator; }
    uint32_t GetScaleDenominator() const { return denominator; }

    // What is shown. All but the fits let go of the fit, which follows a window's new size.
    void SetView(const RECT& rect, Margin margin);
    ViewState GetViewState() const { return {view, fitted}; }
    void SetViewState(const ViewState& state);
    void ZoomIn();
    void ZoomInAt(POINT point); // it comes to the middle
    void ZoomOut();
    void FitPage();
    void FitAll();
    void SetDeviceRect(const RECT& rect);
    void Scroll(int dx, int dy);

    // Shows the same on another device.
    CV3Mapper ForDevice(const RECT& rect) const;
    // Four times as fine, with the document's point near the device's origin. Its scale must stay as it is.
    CV3Mapper Supersampled(POINT point) const;

private:
    void fitView(Margin margin);
    void changeView(const RECT& rect);
    void updateScale();
    void tellChanged() const;

    CV3Measure measure;
    const CV3Unit* unit = &CV3Unit::Of(CV3Unit::millimetres);
    uint32_t numerator = 1, denominator = 1;
    double zoomX = 1, zoomY = 1; // pixels for one document unit
    RECT shown, view;            // what the device shows; what was asked for
    RECT device{0, 0, 1, 1};
    POINT rulerOrigin;
    bool fitted = false;
    int roundingStep = 1;
    std::vector<CV3MapperListener*> listeners;
};
