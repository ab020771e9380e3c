// All steps of a conversion as one page of the filter dialog: a sheet whose tabs switch them on and off. The first
// step, the format, is always on and is applied after all others.
#pragma once

#include <memory>

#include "imaging/core/owned_image.h"
#include "interface/resize_property_sheet.h"
#include "photo_browser/filters/filter_page.h"

class CConversionPage : public CFilterPage {
public:
    explicit CConversionPage(std::vector<std::unique_ptr<CFilterPage>> steps);

    CFilterPage& GetStep(int index) const { return *steps[size_t(index)]; }

    bool CreatesOwnImage() const override { return true; }
    bool StripMetadata() const override { return steps.front()->StripMetadata(); }
    void SaveSettings() override;
    void ResetDefaults() override; // of the step that is open
    void SetFileName(const std::string& path) override;
    bool Validate() override; // opens the step that refuses
    bool Apply(HIMAGE source, HIMAGE* target, float scale) override;
    bool ApplyFinal(HIMAGE source, HIMAGE* target) override;
    bool OnInitDialog() override;

private:
    const MessageMap& GetMessageMap() const override;
    void OnDestroy();
    OwnedImage beforeFormat(HIMAGE source) const; // all steps but the last one

    std::vector<std::unique_ptr<CFilterPage>> steps; // in the order of their tabs
    CResizePropertySheet sheet;
};
