// A filter page that is built from a PictureFilter.
#pragma once

#include <memory>

#include "photo_browser/filters/filter_page.h"
#include "photo_browser/filters/picture_filter.h"

class CPictureFilterPage : public CFilterPage {
public:
    explicit CPictureFilterPage(const PictureFilter& description);

    bool CreatesOwnImage() const override { return true; }
    bool WantsZoomedPreview() const override { return filter.followsZoom; }
    void UpdatePreview(bool force) override;
    void LoadSettings() override;
    void SaveSettings() override;
    void ResetDefaults() override;
    bool Apply(HIMAGE source, HIMAGE* target, float scale) override;
    bool ApplyFinal(HIMAGE source, HIMAGE* target) override { return Apply(source, target, 1); }
    PreviewFilter MakePreviewFilter() override;
    bool OnInitDialog() override;

protected:
    // Applies the present values to a picture and returns a new image. Owns all data that it needs.
    using Change = std::function<HIMAGE(HIMAGE source, float scale)>;
    virtual Change MakeChange();

    void DoDataExchange(CDataExchange& data) override;
    Answer OnCommand(UINT id, int code, HWND control) override;
    // Called with each typed letter, so that Enter applies what the preview shows.
    virtual void OnValueChanged(int control);
    void TakeValues() { UpdateData(Exchange::Save); }
    void ShowValues();                           // also updates the preview
    void LimitNumber(int control, int farthest); // sets the range from -farthest to farthest
    void ShowNumber(int control, int number);    // changes this field only
    template <typename Control>
    Control& GetControl(int id) const {
        return static_cast<Control&>(*controls.at(id));
    }

    PictureFilter filter;
    FilterValues values;

private:
    void attach(const FilterValue& value);

    std::map<int, std::unique_ptr<CWnd>> controls;
    bool showing = false; // ignore notifications: the program sets the controls
};
