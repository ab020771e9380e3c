// Property sheets: pages with tabs, as a dialog or embedded in one.
//
//     class SizePage : public CPropertyPage {
//     public:
//         SizePage() : CPropertyPage(KPX5Res_ids::SizePage) {}
//         void OnOK() override { ... } // the user has accepted: apply the values
//     };
//     CPropertySheet sheet("Preferences", *this);
//     sheet.AddPage(sizePage);
//     sheet.DoModal();
#pragma once

#include "platform/classes/dialog.h"
#include "platform/windows/dialogs/property_sheet.h"

#pragma GCC visibility push(default)

class CPropertySheet;

// Its window is created when it is shown for the first time. The title of its template becomes the text of the tab.
class CPropertyPage : public CDialog {
public:
    explicit CPropertyPage(UINT templateId, std::string caption = {}, HMODULE module = nullptr);
    explicit CPropertyPage(DialogTemplate description, HMODULE module = nullptr);

    CPropertySheet* GetSheet() const;      // null before it was shown
    void SetModified(bool changed = true); // enables or disables Apply

    virtual bool OnSetActive() { return true; }
    virtual bool OnKillActive() { return UpdateData(Exchange::Save); } // returns false if the page can't be left
    virtual bool OnApply(); // for OK and Apply; calls OnOK(). False: the page contains an error and is shown
    virtual bool OnQueryCancel() { return true; }
    virtual void OnReset() { OnCancel(); }
    void OnOK() override {}
    void OnCancel() override {}
    Answer OnNotify(NMHDR& notice) override;

protected:
    void PrepareTemplate(DialogTemplate& description) override;

private:
    friend CPropertySheet;
    std::string caption;
};

class CPropertySheet : public CWnd {
public:
    explicit CPropertySheet(std::string caption = {}, HWND owner = nullptr, int firstPage = 0);

    void AddPage(CPropertyPage& page); // to be called before the window is created; the caller keeps the ownership
    int DoModal();                     // returns IDOK or IDCANCEL
    bool Create(HWND parent);          // embedded in another dialog, without buttons

    int GetPageCount() const { return int(pages.size()); }
    CPropertyPage* GetPage(int index) const;
    int GetPageIndex(const CPropertyPage& page) const; // -1 if it isn't in this sheet
    CPropertyPage* GetActivePage() const;
    int GetActiveIndex() const;
    bool SetActivePage(int index) { return SendMessage(*this, PSM_SETCURSEL, WPARAM(index)); }
    HWND GetTabControl() const { return HWND(SendMessage(*this, PSM_GETTABCONTROL)); }
    bool Apply() { return SendMessage(*this, PSM_APPLY); } // false: a page has refused
    void PressButton(SheetButton button) { SendMessage(*this, PSM_PRESSBUTTON, button); }

    UINT flags = 0; // SheetFlag

    const MessageMap& GetMessageMap() const override;
    bool PreTranslateMessage(MSG& message) override;
    virtual bool OnInitDialog() { return false; } // called when tabs, buttons and the first page exist

protected:
    virtual void OnPageCreated(int) {} // called when a page is to be shown for the first time

private:
    bool create(HWND parent, UINT moreFlags);
    bool OnInit();

    std::string caption;
    HWND owner;
    int firstPage;
    std::vector<CPropertyPage*> pages;
};

#pragma GCC visibility pop
