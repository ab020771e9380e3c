// A property sheet with a check box in each tab, which switches the page on and off. A page hears MSG_TAB_SWITCHED with
// 1 or 0 in wParam. At the start all are off but the first, which is always on.
#pragma once

#include <functional>

#include "interface/check_property_page.h"
#include "platform/classes/choice_controls.h"

class CResizePropertySheet : public CPropertySheet {
public:
    using CPropertySheet::CPropertySheet;

    void AddPage(CCheckPropertyPage& page) { CPropertySheet::AddPage(page); }
    bool IsPageOn(int index) const;
    void SwitchPage(int index, bool on); // not the first
    bool ShowState(int index) const;     // in the tab, after the page itself has changed it

    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;

protected:
    void OnPageCreated(int index) override;

private:
    class Tabs : public CTabCtrl {
    public:
        std::function<void(int index)> boxClicked;

    private:
        const MessageMap& GetMessageMap() const override;
        void OnLButtonDown(UINT keys, POINT point);
    };

    CCheckPropertyPage* pageAt(int index) const { return static_cast<CCheckPropertyPage*>(GetPage(index)); }
    void loadBoxes();
    void OnColorChange();

    Tabs tabs;
    CImageList images; // of the states
};
