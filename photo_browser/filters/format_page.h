// The first page of a conversion: the format of the new files, its options and the colours. The preview shows the
// picture as it would be read from the saved file, and the size of that file.
#pragma once

#include <memory>
#include <optional>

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
    std::string GetFormatExtension() const; // for example ".jpg"
    // Replaces stored settings; values of 0 or less don't. To be called before Create().
    void ForceSettings(int format, int depth, int dithering, int palette);
    void StartWith(const FormatSettings& given) { start = given; } // instead of stored ones; call it before Create()
    void EnableFormatChoice(bool on);
    // To be called before Create(). The choice to drop metadata and the JPEG quality are then neither read nor stored:
    // they may have been chosen for small copies, and are for conversions only. The format and the colours aren't
    // stored either, since the next small copies would get them. A TIFF file that is saved as TIFF keeps its own
    // lossless compression, which doesn't replace the stored one.
    void SetForOneFile(const tagKxlFormatInfo& ofFile = {}) {
        isForOneFile = true;
        own = ofFile;
    }
    const FormatSettings& GetSettings() const { return settings; }

    // Applies the changes of all steps, saves the result in memory and shows it. Works in the background.
    void ShowPreview(PictureChange before);
    void ShowSizes(int64_t newSize = 0); // shows the sizes of old and new file below the preview; 0: not known yet

private:
    void DoDataExchange(CDataExchange& data) override;
    Answer OnCommand(UINT id, int code, HWND control) override;
    void showAll();
    void suitPicture();
    bool keepsCompression() const;
    void fillFormats();
    void fillDepths();
    void fillDithering();
    void showOptions();

    FormatSettings settings, loaded; // loaded: as they were stored
    std::optional<FormatSettings> start;
    struct {
        int format, depth, dithering, palette;
    } forced{};
    bool canChooseFormat = true, isForOneFile = false;
    tagKxlFormatInfo own; // of the file that the picture comes from
    std::string file;
    std::unique_ptr<CFormatOptionsPanel> options;
    LatestRequest request;
};
