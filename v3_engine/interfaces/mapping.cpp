#include "v3_engine/interfaces/mapping.h"

#include <algorithm>
#include <cmath>

#include "platform/base/numbers.h"
#include "v3_engine/interfaces/call_part.h"

namespace {
class Fit {
public:
    Fit(const RECT& device, const RulerRect& document) {
        const double width = std::abs(document.right - document.left),
                     height = std::abs(document.bottom - document.top);
        const double across = std::abs(double(device.right) - device.left);
        const double down = std::abs(double(device.bottom) - device.top);
        // Document units per pixel. A device of 200 by 100 pixels and a document of 1000 by 1000
        // give 5 and 10. The larger one is used for both axes, so the whole document fits. The
        // minimum of 1 pixel avoids a division by zero.
        const double scaleX = width / std::max(across, 1.0), scaleY = height / std::max(down, 1.0);
        scale = std::max(scaleX, scaleY);
        if (!(scale > 0)) scale = 1; // the document rectangle is empty
        if (scaleX > scaleY)
            offset.y = cut((down - height / scale) * 0.5);
        else
            offset.x = cut((across - width / scale) * 0.5);
    }

    // With a scale of 10 and `from` = 50, pixel 70 becomes 200, and 200 becomes pixel 70 again.
    void map(LONG& pixel, double& document, LONG from, BOOL toDocument) const {
        if (toDocument)
            document = scale * (double(pixel) - from);
        else
            pixel = cut(document / scale + from);
    }
    POINT offset;

private:
    double scale = 1;
};

class Mapping final : public CallPart<IV3Mapping> {
public:
    using CallPart::CallPart;

    HRESULT MapPoint(const RECT* device, const RulerRect* document, POINT* point, RealPoint* documentPoint,
                     BOOL toDocument) override {
        if (!device || !document || !point || !documentPoint) return E_INVALIDARG;
        const Fit fit(*device, *document);
        fit.map(point->x, documentPoint->x, fit.offset.x, toDocument);
        fit.map(point->y, documentPoint->y, fit.offset.y, toDocument);
        return S_OK;
    }
    HRESULT MapRect(const RECT* device, const RulerRect* document, RECT* rect, RulerRect* documentRect,
                    BOOL toDocument) override {
        if (!device || !document || !rect || !documentRect) return E_INVALIDARG;
        const Fit fit(*device, *document);
        fit.map(rect->left, documentRect->left, fit.offset.x, toDocument);
        fit.map(rect->right, documentRect->right, fit.offset.x, toDocument);
        fit.map(rect->top, documentRect->top, fit.offset.y, toDocument);
        fit.map(rect->bottom, documentRect->bottom, fit.offset.y, toDocument);
        return S_OK;
    }
    HRESULT MapSize(const RECT* device, const RulerRect* document, SIZE* size, RealPoint* documentSize,
                    BOOL toDocument) override {
        if (!device || !document || !size || !documentSize) return E_INVALIDARG;
        const Fit fit(*device, *document);
        // A size has no position, so `from` is 0 and only the scale counts.
        fit.map(size->cx, documentSize->x, 0, toDocument);
        fit.map(size->cy, documentSize->y, 0, toDocument);
        return S_OK;
    }
};
const CallPartClass<IV3Mapping, Mapping> mappings;
} // namespace
