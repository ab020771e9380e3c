// The settings of paper, page and rulers as other programs read and change them.
#include "v3_engine/document/change.h"
#include "v3_engine/geometry/unit.h"

CV3DocumentValues CV3DocData::GetValues() const {
    const CV3PageSetup& page = settings.page;
    // The values are matched by position, so their order must follow the members of
    // CV3DocumentValues.
    return {settings.paper.GetRGB(),   int32_t(page.unit),  float(page.width),  float(page.height),
            int32_t(page.isLandscape), float(page.left),    float(page.right),  float(page.top),
            float(page.bottom),        float(page.originX), float(page.originY)};
}

void CV3DocData::SetValues(uint32_t chosen, const CV3DocumentValues& values) {
    using Values = CV3DocumentValues;
    const CV3Change change(*this);
    CV3PageSetup& page = settings.page;
    if (chosen & Values::chosenPaper) {
        // The colour is kept twice, and both copies have to change together.
        settings.paper = CV3Color(values.paper);
        page.paper = values.paper;
    }
    if (chosen & Values::chosenUnit) page.unit = uint32_t(CV3Unit::Of(values.unit).code);
    if (chosen & Values::chosenLandscape) {
        page.isLandscape = values.isLandscape != 0;
        if (!(chosen & Values::chosenSize)) return;
    }
    if (chosen & Values::chosenSize) {
        page.width = soundInches(double(values.width));
        page.height = soundInches(double(values.height));
        // The page has to have its new size before it is laid out. The rulers come after that,
        // since they take the origin from the page.
        settings.LayOutPage(CV3DocumentSettings::Area::stays);
        settings.SetRulerOffset(page.originX, page.originY);
    }
    if (chosen & Values::chosenMargins) {
        page.left = soundInches(double(values.left));
        page.right = soundInches(double(values.right));
        page.top = soundInches(double(values.top));
        page.bottom = soundInches(double(values.bottom));
        placeMarginGuides();
    }
    // This comes last, so that a chosen origin replaces the one that a new size has just set.
    if (chosen & Values::chosenOrigin)
        settings.SetRulerOffset(soundInches(double(values.originX)), soundInches(double(values.originY)));
}

void CV3DocData::ShowGrid(bool shown) {
    // An unchanged state tells the listeners nothing, which SetGridStyle() relies on.
    if (settings.showsGrid == shown) return;
    settings.showsGrid = shown;
    tell(Notify::listeners, &CV3DocumentListener::OnGridShown, shown, settings.gridStyle);
}

void CV3DocData::SetGridStyle(uint32_t style) {
    if (settings.gridStyle == style) return;
    const bool isShown = settings.showsGrid;
    // A visible grid is hidden in the old style and shown in the new one, so listeners get two
    // calls: false with the old style, then true with the new. For a hidden grid both calls return
    // early, and only the stored style changes.
    ShowGrid(false);
    settings.gridStyle = style;
    ShowGrid(isShown);
}
