// A property sheet with a check box in each tab that enables the page. The page gets MSG_TAB_SWITCHED with 1 or 0 in
// wParam. Initially all pages are disabled except the first, which is always enabled.
#pragma once

#include <functional>

#include "interface/check_property_page.h"
#include "platform/classes/choice_controls.h"

class CResizePropertySheet : public CPropertySheet {
public:
    using CPropertySheet::CPropertySheet;

    void AddPage(CCheckPropertyPage& page) { CPropertySheet::AddPage(page); }
    bool IsPageOn(int index) const;
    void SwitchPage(int index, bool on); // doesn't work for the first page
    bool ShowState(int index) const;     // updates the tab after the page has changed its own state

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
        void OnKeyDown(int key);
    };

    CCheckPropertyPage* pageAt(int index) const { return static_cast<CCheckPropertyPage*>(GetPage(index)); }
    void loadBoxes();
    void OnColorChange();

    Tabs tabs;
    CImageList images; // pictures of the check box states
};
