/*
 * Changes single colours and 24-bit images by the same settings: a replacement colour, then
 * brightness, negative and the choice of a plate. TransformColor applies these steps itself with
 * CColor. TransformImage fills the target with one colour if there is a replacement and otherwise
 * leaves the work to IPLTransformColor. The settings form one struct, which is cloned, saved and
 * restored as a whole.
 */
#include "drawing/services/color_transform.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "drawing/services/color.h"
#include "imaging/core/images.h"
#include "imaging/effects/processing.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/objects/component.h"

namespace {
struct Settings {
    int plate = ColorPlate::all;
    float brightness = 0;
    bool replaces = false, negative = false;
    tagCOLORDATALITE replacement;
};

// Serves getters and setters alike: a null `out` is skipped and still counts as success.
template <typename T>
HRESULT tell(T* out, const T& value) {
    if (out) *out = value;
    return S_OK;
}

// TransformImage copies all pixels with a single memcpy, which needs this equality of size and
// depth.
bool haveSameForm(HIMAGE a, HIMAGE b) {
    return a && b && KBLbpp(a) == 24 && KBLbpp(b) == 24 && KBLWidth(a) == KBLWidth(b) && KBLHeight(a) == KBLHeight(b);
}

void fill(HIMAGE image, uint32_t rgb) {
    const int width = KBLWidth(image), rowBytes = KBLGetScanBytes(image);
    uint8_t* row = KBLGetBits(image);
    // Advances by the scan size and not by 3 * width, as rows can end in padding. Within a pixel
    // blue comes first.
    for (int y = KBLHeight(image); y-- > 0; row += rowBytes)
        for (int x = 0; x < width; ++x) {
            row[3 * x] = GetBValue(rgb);
            row[3 * x + 1] = GetGValue(rgb);
            row[3 * x + 2] = GetRValue(rgb);
        }
}

class CColorTransform final : public Component<IVnxColorTransform> {
public:
    explicit CColorTransform(const Settings& settings = {})
        : settings(settings) {}

    HRESULT Clone(IVnxColorTransform** copy) override;
    HRESULT TransformColor(const tagCOLORDATALITE* color, uint32_t* rgb) override;
    HRESULT TransformImage(HIMAGE source, HIMAGE target) override;
    bool IsActive() override {
        // A stored replacement colour that is switched off doesn't count as active.
        return settings.replaces || settings.brightness != 0 || settings.negative || settings.plate != ColorPlate::all;
    }
    HRESULT Reset() override {
        // Fields that aren't named here return to their defaults. The replacement colour and the
        // saved states stay.
        settings = {.replacement = settings.replacement};
        return S_OK;
    }
    HRESULT SetReplaceColor(bool on, const tagCOLORDATALITE* color) override {
        settings.replaces = on;
        // Null keeps the last colour, so replacement can be switched off and on without losing it.
        if (color) settings.replacement = *color;
        return S_OK;
    }
    HRESULT GetReplaceColor(bool* on, tagCOLORDATALITE* color) override {
        if (settings.replaces) tell(color, settings.replacement);
        return tell(on, settings.replaces);
    }
    HRESULT SetSeparation(int plate) override { return tell(&settings.plate, plate); }
    HRESULT GetSeparation(int* plate) override { return tell(plate, settings.plate); }
    HRESULT SetBrightness(float brightness) override {
        // The result is within -1 to 1. NaN fails the comparison and becomes -1.
        return tell(&settings.brightness, brightness > -1 ? std::min(brightness, 1.0f) : -1);
    }
    // The limit applies at each step: 0.8 + 0.5 gives 1, and -0.5 after that gives 0.5, not 0.8.
    HRESULT AddBrightness(float change) override { return SetBrightness(settings.brightness + change); }
    HRESULT GetBrightness(float* brightness) override { return tell(brightness, settings.brightness); }
    HRESULT SetNegative(bool negative) override { return tell(&settings.negative, negative); }
    HRESULT GetNegative(bool* negative) override { return tell(negative, settings.negative); }
    HRESULT PushPopState(bool push) override;

private:
    Settings settings;
    std::vector<Settings> saved;
};

// Creates a transform and returns it.
HRESULT make(IVnxColorTransform** out, const Settings& settings) {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    return exported([&] { return tell<IVnxColorTransform*>(out, new CColorTransform(settings)); }, E_OUTOFMEMORY);
}

// The copy starts without saved states.
HRESULT CColorTransform::Clone(IVnxColorTransform** copy) { return make(copy, settings); }

HRESULT CColorTransform::TransformColor(const tagCOLORDATALITE* color, uint32_t* rgb) {
    if (!rgb || (!color && !settings.replaces)) return E_INVALIDARG;
    CColor work(settings.replaces ? &settings.replacement : color);
    // Turns the fraction into whole percent: 0.125 becomes 12.
    if (settings.brightness != 0) work.AdjustBright(cut(double(settings.brightness) * 100));
    // The mask clears the top byte, which ~ has set: red, 0x0000FF, becomes cyan, 0xFFFF00.
    if (settings.negative) work.SetRGB(~work.GetRGB() & 0xFFFFFF);
    *rgb = work.GetRGB(settings.plate);
    return S_OK;
}

HRESULT CColorTransform::TransformImage(HIMAGE source, HIMAGE target) {
    if (!haveSameForm(source, target)) return E_INVALIDARG;
    // All pixels would get the same result, so one colour is computed and the source pixels aren't
    // read. TransformColor accepts null in this state.
    if (settings.replaces) {
        uint32_t rgb = 0;
        TransformColor(nullptr, &rgb);
        fill(target, rgb);
        return S_OK;
    }
    // The effect works in place on the target, so the source stays unchanged unless both are the
    // same image.
    if (source != target) std::memcpy(KBLGetBits(target), KBLGetBits(source), KBLSizeImage(target));
    return IPLTransformColor(target, settings.brightness, settings.negative, settings.plate) ? S_OK : E_OUTOFMEMORY;
}

HRESULT CColorTransform::PushPopState(bool push) {
    if (push) {
        saved.push_back(settings);
        return S_OK;
    }
    // Popping more often than pushing fails and leaves the settings as they are.
    if (saved.empty()) return E_FAIL;
    settings = saved.back();
    saved.pop_back();
    return S_OK;
}
} // namespace

HRESULT colCreateColorTransform(IVnxColorTransform** out) { return make(out, {}); }
