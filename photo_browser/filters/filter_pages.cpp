/*
 * Makes a new page for an id and hands it to the caller. Ids with a page class of their own go
 * through a switch, and other ids are looked up among the picture filters, which share one class.
 * The page for a whole conversion is put together from step pages made by the same function, so
 * the two functions here call each other.
 */
#include "photo_browser/filters/filter_pages.h"

#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_convert_ids.h"
#include "KPX5Res_filters_ids.h"
#include "photo_browser/filters/adjust_page.h"
#include "photo_browser/filters/border_page.h"
#include "photo_browser/filters/conversion_page.h"
#include "photo_browser/filters/crop_page.h"
#include "photo_browser/filters/envelope_page.h"
#include "photo_browser/filters/format_page.h"
#include "photo_browser/filters/overlay_page.h"
#include "photo_browser/filters/rename_page.h"
#include "photo_browser/filters/rotate_page.h"
#include "photo_browser/filters/size_page.h"
#include "photo_browser/filters/text_page.h"

// The recursion ends after one level because conversionSteps doesn't contain conversionPage;
// adding it there would never end. An id without a page is left out, so there can be fewer steps
// than ids, still in the order of the tabs.
static std::unique_ptr<CFilterPage> makeConversion() {
    std::vector<std::unique_ptr<CFilterPage>> steps;
    for (const int id : conversionSteps)
        if (auto step = MakeFilterPage(id)) steps.push_back(std::move(step));
    return std::make_unique<CConversionPage>(std::move(steps));
}

std::unique_ptr<CFilterPage> MakeFilterPage(int id) {
    switch (id) {
    case KPX5Res_ids::AdjustPage: return std::make_unique<CStepPage>(AdjustFilter());
    case KPX5Res_ids::BorderPage: return std::make_unique<CBorderPage>();
    case conversionPage: return makeConversion();
    case KPX5Res_ids::FormatPage: return std::make_unique<CFormatPage>();
    case KPX5Res_ids::CropPage: return std::make_unique<CCropPage>();
    case KPX5Res_ids::EnvelopePage: return std::make_unique<CEnvelopePage>();
    case KPX5Res_ids::OverlayPage: return std::make_unique<COverlayPage>();
    case KPX5Res_ids::RenamePage: return std::make_unique<CPathPage>();
    case KPX5Res_ids::RotatePage: return std::make_unique<CRotatePage>();
    case KPX5Res_ids::SizePage: return std::make_unique<CSizePage>();
    case KPX5Res_ids::TextPage: return std::make_unique<CTextPage>();
    }
    // Only ids without a case get here.
    const PictureFilter* filter = FindPictureFilter(id);
    return filter ? std::make_unique<CPictureFilterPage>(*filter) : nullptr;
}
