// A dialog whose template contains pages, with tabs to select them. The base class is CDialog or a dialog that gets
// additional pages.
#pragma once

#include <span>

#include "platform/classes/choice_controls.h"
#include "platform/classes/dialog.h"
#include "platform/windows/dialogs/property_sheet.h"
#include "platform/windows/resources.h"

template <typename Base = CDialog>
class PagedDialog : public Base {
public:
    using Base::Base;

protected:
    // To be called at the end of OnInitDialog(), which returns its result. The titles are ids of texts in the dialog's
    // own resources.
    bool addPages(int tabControl, std::span<const UINT> titles, int first) {
        tabs.Attach(GetDlgItem(*this, tabControl));
        for (const UINT title : titles)
            tabs.InsertItem(tabs.GetItemCount(), LoadString(this->resources(), title));
        showPage(first);
        return false;
    }
    void showPage(int index) {
        tabs.SetCurSel(index);
        openPage(index);
        focusControl(GetNextDlgTabItem(*this, tabs, false));
    }
    virtual void OnPageShown() {}

    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{Base::GetMessageMap(), notify(TCN_SELCHANGE, &PagedDialog::OnTab)};
        return map;
    }
    bool PreTranslateMessage(MSG& message) override { // handles the keys that switch pages in property sheets
        const int step = PageStepOf(message), count = tabs.GetItemCount();
        if (!step) return Base::PreTranslateMessage(message);
        showPage((page + step + count) % count);
        return true;
    }

    int page = 0;

private:
    void OnTab() { openPage(tabs.GetCurSel()); }
    void openPage(int index) {
        page = index;
        ShowDialogPage(*this, index);
        OnPageShown();
    }

    CTabCtrl tabs;
};
