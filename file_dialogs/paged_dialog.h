// A dialog of this library whose template has pages, and tabs to choose one.
#pragma once

#include <span>

#include "platform/classes/choice_controls.h"
#include "platform/classes/dialog.h"

class PagedDialog : public CDialog {
protected:
    PagedDialog(UINT templateId, HWND owner);

    // At the end of OnInitDialog(), which gives the answer back.
    bool addPages(int tabControl, std::span<const UINT> titles, int first);
    const MessageMap& GetMessageMap() const override;
    bool PreTranslateMessage(MSG& message) override;

    int page = 0;

private:
    void showPage(int index);
    void OnTab();

    CTabCtrl tabs;
};
