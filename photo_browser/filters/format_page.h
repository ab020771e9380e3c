// The first page of a conversion: the format of the new files, its options and the colours. Its preview shows the
// picture as it comes back from a file, and what it costs.
#pragma once

#include <memory>

#include "photo_browser/filters/filter_page.h"
#include "photo_browser/filters/format_options_panel.h"
#include "photo_browser/filters/format_settings.h"
#include "platform/base/latest_request.h"

class CFormatPage : public CFilterPage {
public:
    CFormatPage();

    bool IsEnabled() const override { return true; }
    bool CreatesOwnImage() const override { return true; }
    bool StripMetadata() const override { return settings.dropsData; }
    void UpdatePreview(bool force) override;
    void LoadSettings() override;
    void SaveSettings() override;
    void ResetDefaults() override;
    void SetFileName(const std::string& path) override { file = path; }
    bool Apply(HIMAGE source, HIMAGE* target, float scale) override;
    bool ApplyFinal(HIMAGE source, HIMAGE* target) override { return Apply(source, target, 1); }
    PictureChange MakePictureChange() override;
    bool OnInitDialog() override;

    tagKxlFormatInfo GetExportSettings();
    std::string GetFormatExtension() const; // ".jpg"
    // Instead of what was kept; 0 forces nothing. Before the window is made.
    void ForceSettings(int format, int depth, int dithering, int palette);
    void EnableFormatChoice(bool on);
    void SetForOneFile() { isForOneFile = true; } // before the window is made; conversions keep their mark for the data
    const FormatSettings& GetSettings() const { return settings; }

    // With what other steps do before. The answer comes later.
    void ShowPreview(PictureChange before);
    void ShowSizes(int64_t newSize = 0); // below the preview; 0: not known yet

private:
    void DoDataExchange(CDataExchange& data) override;
    Answer OnCommand(UINT id, int code, HWND control) override;
    void showAll();
    void fillFormats();
    void fillDepths();
    void fillDithering();
    void showOptions();

    FormatSettings settings;
    struct {
        int format, depth, dithering, palette;
    } forced{};
    bool canChooseFormat = true, isForOneFile = false;
    std::string file;
    std::unique_ptr<CFormatOptionsPanel> options;
    LatestRequest request;
};
