// A filter page that is built from its description: picture_filter.h.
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
    // What the present values make of a picture; owns all that it needs. Gives a new image.
    using Change = std::function<HIMAGE(HIMAGE source, float scale)>;
    virtual Change MakeChange();

    void DoDataExchange(CDataExchange& data) override;
    Answer OnCommand(UINT id, int code, HWND control) override;
    virtual void OnValueChanged(int control); // by the user, with each key: Enter applies just what was shown
    void TakeValues() { UpdateData(Exchange::Save); }
    void ShowValues();                           // and lets the preview follow
    void LimitNumber(int control, int farthest); // to both sides of 0
    void ShowNumber(int control, int number);    // in its own field alone
    template <typename Control>
    Control& GetControl(int id) const {
        return static_cast<Control&>(*controls.at(id));
    }

    PictureFilter filter;
    FilterValues values;

private:
    void attach(const FilterValue& value);

    std::map<int, std::unique_ptr<CWnd>> controls;
    bool showing = false; // controls tell the change that they are given
};
