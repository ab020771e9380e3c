// Dialogs as classes: a template gives the controls, the class their meaning.
//
//     class SizeDialog : public CDialog {
//     public:
//         SizeDialog() : CDialog(KPX5Res_ids::SizeDialog) {}
//         int width = 100;
//     private:
//         void DoDataExchange(CDataExchange& data) override { DDX_Text(data, KPX5Res_ids::WidthField, width); }
//     };
//     if (SizeDialog dialog; dialog.DoModal() == IDOK) resize(dialog.width);
#pragma once

#include <variant>

#include "platform/classes/data_exchange.h"
#include "platform/classes/wnd.h"
#include "platform/windows/dialogs/dialog.h"

#pragma GCC visibility push(default)

class CDialog : public CWnd {
public:
    // No owner: the active window. No module: the program's own resources.
    explicit CDialog(UINT templateId, HWND owner = nullptr, HMODULE module = nullptr);
    explicit CDialog(DialogTemplate description, HWND owner = nullptr, HMODULE module = nullptr);

    // What EndDialog() was called with; -1 when it could not be opened.
    int DoModal();
    // Stays until it is destroyed; hidden until it is shown. A page becomes a child of the parent.
    bool Create(HWND parent);
    SIZE GetNaturalSize(); // of its window, also before there is one
    // True when all values could be taken. The user has been told otherwise.
    bool UpdateData(Exchange direction);

    const MessageMap& GetMessageMap() const override;
    bool PreTranslateMessage(MSG& message) override;

    virtual bool OnInitDialog(); // shows the members; true: the focus may go to the first control
    virtual void OnOK();         // takes the values, and ends the dialog if they are good
    virtual void OnCancel();
    virtual void DoDataExchange(CDataExchange&) {}
    virtual void PrepareTemplate(DialogTemplate&) {} // may add and change controls before there are any

protected:
    std::optional<DialogTemplate> description(); // as it is built from
    HMODULE resources() const;

private:
    std::variant<UINT, DialogTemplate> source;
    HWND owner;
    HMODULE module;
};

#pragma GCC visibility pop
