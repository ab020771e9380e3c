#include "photo_browser/filters/filter_pages.h"

#include "KPX5Res_filters_ids.h"
#include "photo_browser/filters/crop_page.h"
#include "photo_browser/filters/envelope_page.h"
#include "photo_browser/filters/rotate_page.h"

std::unique_ptr<CFilterPage> MakeFilterPage(int id) {
    switch (id) {
    case KPX5Res_ids::CropPage: return std::make_unique<CCropPage>();
    case KPX5Res_ids::EnvelopePage: return std::make_unique<CEnvelopePage>();
    case KPX5Res_ids::RotatePage: return std::make_unique<CRotatePage>();
    }
    const PictureFilter* filter = FindPictureFilter(id);
    return filter ? std::make_unique<CPictureFilterPage>(*filter) : nullptr;
}
