// All steps of a conversion as one page of the filter dialog: a sheet whose tabs switch them on and off. The first
// step, the format, is always on and is applied after all others.
#pragma once

#include <memory>

#include "interface/resize_property_sheet.h"
#include "photo_browser/filters/filter_page.h"

class CFormatPage;
class TargetNames;

class CConversionPage : public CFilterPage {
public:
    explicit CConversionPage(std::vector<std::unique_ptr<CFilterPage>> steps);

    const std::vector<std::unique_ptr<CFilterPage>>& GetSteps() const { return steps; }

    bool CreatesOwnImage() const override { return true; }
    bool StripMetadata() const override { return steps.front()->StripMetadata(); }
    void UpdatePreview(bool force) override; // only with force: all steps together take their time
    void SaveSettings() override;
    void ResetDefaults() override; // of the step that is open
    void SetFileName(const std::string& path) override;
    bool Validate() override; // opens the step that refuses
    bool Apply(HIMAGE source, HIMAGE* target, float scale) override;
    bool ApplyFinal(HIMAGE source, HIMAGE* target) override { return Apply(source, target, 1); }
    PictureChange MakePictureChange() override;
    bool TurnPages(const MSG& key); // false: it means something else
    bool OnInitDialog() override;

private:
    const MessageMap& GetMessageMap() const override;
    void OnDestroy();

    std::vector<std::unique_ptr<CFilterPage>> steps; // in the order of their tabs
    CResizePropertySheet sheet;
};

CFormatPage* FormatOf(CFilterPage& page); // the page itself, or the step of a conversion; null: it keeps formats
TargetNames* NamesOf(CFilterPage& page);  // the same; null: files keep their names
