// Converts between document units, the pixels of a device, and the coordinates of the rulers.
#pragma once

#include <span>
#include <vector>

#include "v3_engine/geometry/measure.h"
#include "v3_engine/geometry/unit.h"

// Notified while it is registered. It must be removed before it is destroyed.
class CV3MapperListener {
public:
    virtual ~CV3MapperListener() = default;
    virtual void OnMapperChanged() {} // the scale, the visible part or the device has changed
    virtual void OnOriginChanged(POINT /*before*/, POINT /*now*/) {}
};

// A rectangle in the coordinates of the rulers. Mind the order of the fields.
struct RulerRect {
    double left = 0, right = 0, top = 0, bottom = 0;
    bool operator==(const RulerRect&) const = default;
};

// Lengths in pixels are rounded by adding slightly less than a half and truncating; lengths in document units are
// truncated. The positions of old drawings on the screen depend on that. Copies of a mapper have no listeners.
class CV3Mapper {
public:
    enum class Margin { none, wide };             // around a part that is fitted into the device
    enum class Points { all, noRepeats, merged }; // merged: without points that make no visible difference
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
    void SetShownRect(const RECT& rect) { shown = rect; } // doesn't notify the listeners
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

    // Positions
    int DocToDeviceX(int x) const;
    int DocToDeviceY(int y) const;
    int DeviceToDocX(int x) const;
    int DeviceToDocY(int y) const;
    POINT DocToDevicePoint(POINT point) const { return {DocToDeviceX(point.x), DocToDeviceY(point.y)}; }
    POINT DeviceToDocPoint(POINT point) const { return {DeviceToDocX(point.x), DeviceToDocY(point.y)}; }
    RECT DocToDeviceRect(const RECT& rect) const; // converts each corner, so a mirrored rectangle stays mirrored
    RECT DeviceToDocRect(const RECT& rect) const;
    // For whole paths. `offset` is added before the conversion, `deviceOffset` after it.
    std::vector<POINT> DocToDevicePoints(std::span<const POINT> points, Points which = Points::all, POINT offset = {},
                                         POINT deviceOffset = {}) const;

    // Values in a unit; null: in the mapper's own unit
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

    // A round value of the unit, about as large as a pixel: 1, 2 or 5 times a power of ten. In document units; 0 if it
    // is less than one.
    int GetRoundingStep() const { return roundingStep; }
    // Moves the coordinates to the next multiple of the rounding step, counted from the rulers' origin. Returns false
    // if no coordinate was moved.
    bool SnapToStep(POINT& point, bool snapX, bool snapY) const;

    // The scale in pixels per inch, as a fraction.
    void SetScale(uint32_t numerator, uint32_t denominator);
    void MulScale(uint32_t a, uint32_t b);
    uint32_t GetScaleNumerator() const { return numerator; }
    uint32_t GetScaleDenominator() const { return denominator; }

    // These choose the visible part. FitPage() and FitAll() stay in effect when the size of the device changes, until
    // one of the others is called.
    void SetView(const RECT& rect, Margin margin);
    ViewState GetViewState() const { return {view, fitted}; }
    void SetViewState(const ViewState& state);
    void ZoomIn();
    void ZoomInAt(POINT point); // the point becomes the centre
    void ZoomOut();
    void FitPage();
    void FitAll();
    void SetDeviceRect(const RECT& rect);
    void Scroll(int dx, int dy);

    // A mapper that shows the same part on another device.
    CV3Mapper ForDevice(const RECT& rect) const;
    // A mapper with four times the resolution, with the given point near the device's origin. Its scale must not be
    // changed.
    CV3Mapper Supersampled(POINT point) const;

private:
    void fitView(Margin margin);
    void changeView(const RECT& rect);
    void updateScale();
    void tellChanged() const;

    CV3Measure measure;
    const CV3Unit* unit = &CV3Unit::Of(CV3Unit::millimetres);
    uint32_t numerator = 1, denominator = 1;
    double zoomX = 1, zoomY = 1; // pixels per document unit
    RECT shown, view;            // the part that the device shows; the part that was requested
    RECT device{0, 0, 1, 1};
    POINT rulerOrigin;
    bool fitted = false;
    int roundingStep = 1;
    std::vector<CV3MapperListener*> listeners;
};
