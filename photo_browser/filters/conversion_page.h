// All steps of a conversion as one page of the filter dialog: a sheet whose tabs switch the steps on and off. The first
// step, the format, is always on and is applied last.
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
    CFilterPage& GetActiveStep() const;
    HWND GetTabControl() const { return sheet.GetTabControl(); }

    bool CreatesOwnImage() const override { return true; }
    bool StripMetadata() const override { return steps.front()->StripMetadata(); }
    bool MakesSmaller() const override;
    void UpdatePreview(bool force) override; // only with force, since all steps together are slow
    void SaveSettings() override;
    void ResetDefaults() override; // resets the active step only
    void SetFileName(const std::string& path) override;
    bool Validate() override; // shows the first step whose values are wrong
    bool Apply(HIMAGE source, HIMAGE* target, float scale) override;
    bool ApplyFinal(HIMAGE source, HIMAGE* target) override { return Apply(source, target, 1); }
    PictureChange MakePictureChange() override;
    bool TurnPages(const MSG& key); // switches to the next or previous step; false if it's another key
    bool OnInitDialog() override;

private:
    const MessageMap& GetMessageMap() const override;
    void OnDestroy();

    std::vector<std::unique_ptr<CFilterPage>> steps; // in the order of the tabs
    CResizePropertySheet sheet;
};

// The format page: the page itself or a step of the conversion. Null if files keep their format.
CFormatPage* FormatOf(CFilterPage& page);
TargetNames* NamesOf(CFilterPage& page); // the same for names and folders; null if files keep theirs
