// A property sheet with a check box in each tab, which switches the page on and off. A page hears MSG_TAB_SWITCHED with
// 1 or 0 in wParam. The first page is always on.
#pragma once

#include <functional>
#include <vector>

#include "platform/classes/choice_controls.h"
#include "platform/classes/property_sheet.h"

class CResizePropertySheet : public CPropertySheet {
public:
    using CPropertySheet::CPropertySheet;

    bool IsPageOn(int index) const;
    void SwitchPage(int index, bool on); // not the first

    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;

protected:
    void OnPageCreated(int index) override;

private:
    enum TabState : int { Off, On, AlwaysOn };

    class Tabs : public CTabCtrl {
    public:
        std::function<void(int index)> boxClicked;

    private:
        const MessageMap& GetMessageMap() const override;
        void OnLButtonDown(UINT keys, POINT point);
    };

    void showState(int index);
    void loadBoxes();
    void OnColorChange();

    Tabs tabs;
    CImageList images; // of the states
    std::vector<TabState> states;
};
