#include "photo_browser/filters/filter_page.h"

#include "imaging/core/image_sources.h"
#include "imaging/core/owned_image.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/previews/double_preview.h"

void CFilterPage::PrepareTemplate(DialogTemplate& description) {
    CCheckPropertyPage::PrepareTemplate(description);
    description.mostWidth = mostWidth;
}

// What was chosen for a few pictures mustn't change all copies of the next conversion. So a conversion's step that is
// used alone has choices of its own, which begin as those for conversions.
bool CFilterPage::OnInitDialog() {
    const bool isStepAlone = text.starts_with("Dialogs\\Convert\\") && !GetSheet();
    const std::string own = isStepAlone ? text + "\\Alone" : text;
    if (SettingsReadDword(own, "Enabled", 0)) text = own; // steps always store this value
    LoadSettings();
    text = own;
    return CCheckPropertyPage::OnInitDialog();
}

void CFilterPage::OnOK() {
    SaveSettings();
    CCheckPropertyPage::OnOK();
}

void CFilterPage::SetAutoPreview(bool on) {
    autoPreview = on;
    if (on) UpdatePreview(true);
}

void CFilterPage::UpdatePreview(bool force) {
    if (!preview || (!autoPreview && !force)) return;
    HIMAGE result = 0;
    if (const HIMAGE source = preview->GetSourceImage()) ApplyToImage(source, &result, 1);
    preview->SetResult(result);
}

// Frees the old image if it was replaced, also when the new one is 0.
static void free(HIMAGE old, HIMAGE now) {
    if (old && old != now) KBLDeleteImage(old);
}

bool CFilterPage::ApplyToImage(HIMAGE source, HIMAGE* target, float scale) {
    if (!*target && !CreatesOwnImage()) *target = KBLCreateImageFrom(source, 0);
    const HIMAGE old = *target;
    const bool isNew = Apply(source, target, scale);
    if (isNew) free(old, *target);
    return isNew;
}

PictureChange CFilterPage::MakePictureChange() {
    PreviewFilter filter = MakePreviewFilter();
    if (!filter.run) return {};
    return [run = std::move(filter.run)](HIMAGE picture) { return OwnedImage(run(picture, 1, {})); };
}

bool CFilterPage::ApplyFinalToImage(HIMAGE source, HIMAGE* target) {
    if (!*target && !CreatesOwnImage()) *target = KBLCreateImageFrom(source, 0);
    const HIMAGE old = *target;
    const bool isNew = ApplyFinal(source, target);
    if (isNew) free(old, *target);
    return isNew;
}
