// The base of the command bars: a rebar that keeps the user's arrangement of its bands.
#pragma once

#include "platform/classes/bars.h"

class CPersistentReBar : public CReBarCtrl {
public:
    explicit CPersistentReBar(std::string section)
        : section(std::move(section)) {}

    bool Create(const RECT& place, HWND parent, int id);
    void LoadLayout(); // once, when all bands are there
    void SaveLayout();
    virtual void ReloadImages() {} // of the toolbars in the bands, in the colours of the skin

protected:
    const MessageMap& GetMessageMap() const override;
    void OnDestroy();
    // At the end, in bands with that id. A toolbar is never narrower than its buttons.
    void InsertChild(HWND child, UINT id, int leastWidth, int width);
    void InsertToolBar(const CToolBar& toolbar, UINT id, int leastWidth, int width);

    const std::string section; // of the settings

private:
    void OnHeightChange();
    void OnPaint();
    void OnSkinChanged();
};
