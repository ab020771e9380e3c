/*
 * Joins several filter pages into one tabbed page and chains the changes of the enabled ones into
 * a single function from picture to picture. The dialog is sized from the steps before any window
 * exists; OnInitDialog then creates each step's window by activating its tab once. Apply and the
 * forced preview both run the chain that MakePictureChange builds, while validating and saving go
 * through all steps in tab order. FormatOf and NamesOf let callers treat a single page and a
 * conversion alike.
 */
#include "photo_browser/filters/conversion_page.h"

#include <algorithm>

#include "KPX5Res_filters_ids.h"
#include "look_tokens.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/filters/format_page.h"
#include "photo_browser/filters/target_names.h"
#include "platform/classes/wait_cursor.h"
#include "platform/graphics/scale.h"

namespace {
constexpr const char* section = "Dialogs\\Convert";
constexpr int belowTabs = 10;

// Takes the largest width and height among the steps, so that each fits. Their sizes are in screen
// pixels and are divided by the screen scale for the template: 600 pixels at scale 1.5 count as
// 400, plus the margins.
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
} // namespace

// The base class is initialized before the members, so aroundSteps still sees the full list before
// it is moved.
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
    // The embedded mode and the enabled state are set only once the step has its window.
    for (int i = 0; i < int(steps.size()); ++i) {
        sheet.SetActivePage(i); // creates the window of the step
        steps[size_t(i)]->SetEmbeddedMode(true);
        steps[size_t(i)]->RestoreEnabled();
    }
    // Must follow the loop, which leaves the last tab active.
    sheet.SetActivePage(SettingsReadInt(section, "activePage", 0, 0, int(steps.size()) - 1));
    return true;
}

bool CConversionPage::TurnPages(const MSG& key) {
    const int step = PageStepOf(key), count = sheet.GetPageCount();
    if (!step) return false;
    // Adding the count keeps the sum from going negative: with 5 tabs, one step back from tab 0
    // gives (0 - 1 + 5) % 5 = 4.
    sheet.SetActivePage((sheet.GetActiveIndex() + step + count) % count);
    SetFocus(sheet.GetTabControl()); // the space bar switches the step on there; on the page it might press a button
    return true;
}

void CConversionPage::OnDestroy() {
    // The child windows still exist during WM_DESTROY of their parent, so the sheet can still be
    // asked.
    SettingsWriteInt(section, "activePage", sheet.GetActiveIndex());
    Default();
}

void CConversionPage::SaveSettings() {
    for (const auto& step : steps)
        step->SaveSettings();
}

bool CConversionPage::MakesSmaller() const {
    return std::ranges::any_of(steps, [](const auto& step) { return step->IsEnabled() && step->MakesSmaller(); });
}

// A negative index, when no tab is active, leads to the first step.
CFilterPage& CConversionPage::GetActiveStep() const { return *steps[size_t(std::max(sheet.GetActiveIndex(), 0))]; }

void CConversionPage::ResetDefaults() { GetActiveStep().ResetDefaults(); }

void CConversionPage::SetFileName(const std::string& path) {
    for (const auto& step : steps)
        step->SetFileName(path);
}

bool CConversionPage::Validate() {
    // Stops at the first refusal. Steps that are off are asked too, so each must decide itself
    // whether its values matter then.
    const auto wrong = std::ranges::find_if(steps, [](const auto& step) { return !step->Validate(); });
    if (wrong == steps.end()) return true;
    sheet.SetActivePage(int(wrong - steps.begin()));
    return false;
}

PictureChange CConversionPage::MakePictureChange() {
    std::vector<PictureChange> changes;
    const auto add = [&](CFilterPage& step) {
        if (!step.IsEnabled()) return;
        // A step may return an empty change, which is left out.
        if (PictureChange change = step.MakePictureChange()) changes.push_back(std::move(change));
    };
    for (size_t i = 1; i < steps.size(); ++i)
        add(*steps[i]);
    add(*steps.front());
    return [changes = std::move(changes)](HIMAGE picture) {
        OwnedImage image;
        for (const PictureChange& change : changes) {
            // The previous image is freed only when the result is assigned, so it is still valid
            // while the change reads it. The caller's picture is never owned here.
            image = change(image ? image.get() : picture);
            // A failed change ends the chain, and the result is null.
            if (!image) break;
        }
        return image;
    };
}

bool CConversionPage::Apply(HIMAGE source, HIMAGE* target, float) {
    const CWaitCursor wait;
    *target = MakePictureChange()(source).release();
    return true;
}

void CConversionPage::UpdatePreview(bool force) {
    if (CFormatPage* const format = force ? FormatOf(*this) : nullptr) format->ShowPreview(MakePictureChange());
}

// Returns the page itself, or the active step of a conversion that has this class.
template <typename Role>
static Role* roleOf(CFilterPage& page) {
    // A conversion whose matching step is off falls through to the last cast, which gives null.
    if (const auto* conversion = dynamic_cast<CConversionPage*>(&page)) {
        for (const auto& step : conversion->GetSteps())
            if (auto* role = dynamic_cast<Role*>(step.get()); role && step->IsEnabled()) return role;
    }
    return dynamic_cast<Role*>(&page);
}

CFormatPage* FormatOf(CFilterPage& page) { return roleOf<CFormatPage>(page); }
TargetNames* NamesOf(CFilterPage& page) { return roleOf<TargetNames>(page); }
