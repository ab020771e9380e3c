#include "photo_browser/filters/border_page.h"

#include <algorithm>
#include <utility>

#include "KPX5Res_conversion_steps_ids.h"
#include "imaging/batch/batch_steps.h"
#include "interface/number_edit.h"

using namespace KPX5Res_ids;

namespace {
struct Band {
    int widths[4]; // left, top, right, bottom
    int color, clear;
    std::string names[5]; // names of the four widths and the colour in the settings
    int usualColor;
};
const Band whole{{WholeLeft, WholeTop, WholeRight, WholeBottom},
                 WholeColour,
                 ClearWhole,
                 {"PBCanvasL", "PBCanvasT", "PBCanvasR", "PBCanvasB", "PBColorCanvas"},
                 0xFFFFFF};
const Band inner{{InnerLeft, InnerTop, InnerRight, InnerBottom},
                 InnerColour,
                 ClearInner,
                 {"PBInnerL", "PBInnerT", "PBInnerR", "PBInnerB", "PBColorInner"},
                 0};
const Band outer{{OuterLeft, OuterTop, OuterRight, OuterBottom},
                 OuterColour,
                 ClearOuter,
                 {"PBOuterL", "PBOuterT", "PBOuterR", "PBOuterB", "PBColorOuter"},
                 0};
const Band* const bands[] = {&whole, &inner, &outer};

PictureFilter ownFilter() {
    PictureFilter filter = {.page = BorderPage,
                            .section = "Dialogs\\Convert\\Borders",
                            .values = {{FilterValue::Check, SameSides, "PBSymmetric", 1}},
                            .change = nullptr,
                            .reach = PreviewFilter::Picture};
    for (const Band* band : bands) {
        for (int side = 0; side < 4; ++side)
            filter.values.push_back({FilterValue::Number, band->widths[side], band->names[side], 0, 0, 9999, "%.0f"});
        filter.values.push_back({FilterValue::Color, band->color, band->names[4], band->usualColor, 0, 0xFFFFFF});
    }
    return filter;
}

bool belongsTo(const Band& band, int control) {
    return control == band.clear || std::ranges::count(band.widths, control);
}

// Makes the two lines fit into the whole border: reduces the lines if the user has changed the whole border, else
// widens the border.
void fit(FilterValues& values, bool wholeWins) {
    for (int side = 0; side < 4; ++side) {
        int &all = values[whole.widths[side]], &in = values[inner.widths[side]], &out = values[outer.widths[side]];
        if (wholeWins) {
            in = std::min(in, all);
            out = std::min(out, all - in);
        } else {
            all = std::max(all, in + out);
        }
    }
}

RECT widthsOf(const Band& band, const FilterValues& values, float scale) {
    const auto width = [&](int side) { return LONG(float(values[band.widths[side]]) * scale + 0.5F); };
    return {width(0), width(1), width(2), width(3)};
}
} // namespace

CBorderPage::CBorderPage()
    : CStepPage(ownFilter()) {}

CBorderPage::Change CBorderPage::MakeChange() {
    return [values = values](HIMAGE source, float scale) {
        RECT all = widthsOf(whole, values, scale);
        const RECT in = widthsOf(inner, values, scale), out = widthsOf(outer, values, scale);
        for (const auto side : {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom})
            all.*side = std::max(all.*side, in.*side + out.*side); // rounding may make it too small in previews
        return KblConvertAddBorder(source, all, out, in, COLORREF(values[WholeColour]), COLORREF(values[InnerColour]),
                                   COLORREF(values[OuterColour]));
    };
}

bool CBorderPage::IsUsable(int control) const {
    return !values[SameSides] || std::ranges::none_of(bands, [&](const Band* band) {
        return control != band->widths[0] && std::ranges::count(band->widths, control);
    });
}

// Called with each typed digit. All widths are fitted to those from before the user began to type: typing 30 passes 3,
// and the lines that fit into 30 mustn't be reduced to 3.
void CBorderPage::OnValueChanged(int control) {
    const FilterValues shown = values;
    TakeValues();
    if (std::ranges::any_of(bands, [&](const Band* band) { return std::ranges::count(band->widths, control) > 0; })) {
        const int width = values[control];
        if (std::exchange(typed, control) != control) beforeTyping = shown;
        values = beforeTyping;
        values[control] = width;
        if (GetControl<CNumberEdit>(control).GetReason() == LeftReason) typed = 0;
    } else {
        typed = 0;
    }
    for (const Band* band : bands) {
        for (const int width : band->widths) {
            if (control == band->clear) values[width] = 0;
            if (values[SameSides]) values[width] = values[band->widths[0]];
        }
    }
    fit(values, belongsTo(whole, control));
    for (const Band* band : bands)
        for (const int width : band->widths)
            if (width != control) ShowNumber(width, values[width]); // the field that the user types in isn't rewritten
    ShowState();
    Refresh();
}

void CBorderPage::SaveSettings() {
    CStepPage::SaveSettings();
    typed = 0; // these widths were applied, so typing begins anew
}

void CBorderPage::ResetDefaults() {
    TakeValues();
    typed = 0;
    for (const FilterValue& value : filter.values)
        if (value.kind != FilterValue::Color) values[value.control] = value.usual;
    ShowValues();
    ShowState();
}
