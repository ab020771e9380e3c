// The base class of the command bars: a rebar that saves the user's arrangement of its bands.
#pragma once

#include "platform/classes/bars.h"

class CPersistentReBar : public CReBarCtrl {
public:
    explicit CPersistentReBar(std::string section)
        : section(std::move(section)) {}

    bool Create(const RECT& place, HWND parent, int id);
    void LoadLayout(); // to be called once, after all bands were inserted
    void SaveLayout();
    virtual void ReloadImages() {} // reloads the images of the toolbars in the current skin's colours

protected:
    const MessageMap& GetMessageMap() const override;
    bool PreTranslateMessage(MSG& message) override;
    void OnDestroy();
    // These add a band with that id at the end. A toolbar is never narrower than its buttons.
    void InsertChild(HWND child, UINT id, int leastWidth, int width);
    void InsertToolBar(const CToolBar& toolbar, UINT id, int leastWidth, int width);

    const std::string section; // section of the settings

private:
    void OnHeightChange();
    void OnPaint();
    void OnSkinChanged();
};
