#include "photo_browser/filters/conversion_page.h"

#include <algorithm>

#include "KPX5Res_filters_ids.h"
#include "imaging/core/image_sources.h"
#include "look_tokens.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "platform/graphics/scale.h"

namespace {
constexpr const char* section = "Dialogs\\Convert";
constexpr int belowTabs = 10;

DialogTemplate aroundSteps(const std::vector<std::unique_ptr<CFilterPage>>& steps) {
    DialogTemplate description;
    description.title = GetAppText(KPX5Res_ids::ConvertTitle);
    for (const auto& step : steps) {
        const SIZE size = step->GetNaturalSize();
        description.width = std::max(description.width, int(size.cx / screenScale()) + 2 * look::spaceMarginSheet);
        description.height = std::max(description.height, int(size.cy / screenScale()) + look::tabHeight + belowTabs);
    }
    return description;
}

// The image is used up; empty when the step fails.
OwnedImage applied(CFilterPage& step, OwnedImage image) {
    if (!image || !step.IsEnabled()) return image;
    HIMAGE made = 0;
    step.ApplyToImage(image.get(), &made, 1);
    return OwnedImage(made);
}
} // namespace

CConversionPage::CConversionPage(std::vector<std::unique_ptr<CFilterPage>> given)
    : CFilterPage(aroundSteps(given))
    , steps(std::move(given)) {}

const MessageMap& CConversionPage::GetMessageMap() const {
    static const MessageMap map{CFilterPage::GetMessageMap(), on<WM_DESTROY>(&CConversionPage::OnDestroy)};
    return map;
}

bool CConversionPage::OnInitDialog() {
    CFilterPage::OnInitDialog();
    for (const auto& step : steps) {
        step->SetPreview(preview);
        sheet.AddPage(*step);
    }
    sheet.Create(*this);
    for (int i = 0; i < int(steps.size()); ++i) {
        sheet.SetActivePage(i); // a step has no window before
        steps[size_t(i)]->SetEmbeddedMode(true);
        steps[size_t(i)]->RestoreEnabled();
    }
    sheet.SetActivePage(SettingsReadInt(section, "activePage", 0, 0, int(steps.size()) - 1));
    return true;
}

void CConversionPage::OnDestroy() {
    SettingsWriteInt(section, "activePage", sheet.GetActiveIndex());
    Default();
}

void CConversionPage::SaveSettings() {
    for (const auto& step : steps)
        step->SaveSettings();
}

void CConversionPage::ResetDefaults() { steps[size_t(std::max(sheet.GetActiveIndex(), 0))]->ResetDefaults(); }

void CConversionPage::SetFileName(const std::string& path) {
    for (const auto& step : steps)
        step->SetFileName(path);
}

bool CConversionPage::Validate() {
    const auto wrong = std::ranges::find_if(steps, [](const auto& step) { return !step->Validate(); });
    if (wrong == steps.end()) return true;
    sheet.SetActivePage(int(wrong - steps.begin()));
    return false;
}

OwnedImage CConversionPage::beforeFormat(HIMAGE source) const {
    OwnedImage image(KBLCreateImageFrom(source, true));
    for (size_t i = 1; i < steps.size(); ++i)
        image = applied(*steps[i], std::move(image));
    return image;
}

bool CConversionPage::Apply(HIMAGE source, HIMAGE* target, float) {
    *target = applied(*steps.front(), beforeFormat(source)).release();
    return true;
}

bool CConversionPage::ApplyFinal(HIMAGE source, HIMAGE* target) {
    const OwnedImage image = beforeFormat(source);
    *target = 0;
    if (image) steps.front()->ApplyFinalToImage(image.get(), target);
    return true;
}
