// The location, capacity, size and format of stored thumbnails. Any change starts a new, empty cache file.
#pragma once

#include "browser_core/contexts.h"
#include "interface/ext_slider.h"
#include "photo_browser/preferences/setup_page.h"

struct CacheValues {
    std::string folder; // ends with "/"
    int capacity = 2000;
    int width = 92, height = 69; // at 96 dpi
    bool jpeg = false;
    int quality = 75;
    bool operator==(const CacheValues&) const = default;
};

class CSetupCachePage : public CSetupPageOf<CacheValues> {
public:
    explicit CSetupCachePage(CAppContext& context);

private:
    void DoDataExchange(CDataExchange& data) override;
    void PrepareControls() override;
    void ReadValues() override;
    void UseDefaults() override;
    bool ApplyValues() override;
    void OnValuesChanged() override;
    void OnUserChange(int control) override;

    void chooseSize(int place);
    void browseForFolder();
    void emptyCache();
    bool changeCache(const CacheValues& to) const;
    void showUsage();

    CImageButton browse;
    CNumberEdit capacity, quality;
    CComboBox sizes;
    CExtSlider width, height;
    // The user has chosen to set the size with the sliders, even if they show one of the usual sizes.
    bool ownSize = false;
};
