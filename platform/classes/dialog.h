// The base class of dialogs: a template describes the controls, the class their behaviour.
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
    // Without an owner, the active window is used; without a module, the program's own resources.
    explicit CDialog(UINT templateId, HWND owner = nullptr, HMODULE module = nullptr);
    explicit CDialog(DialogTemplate description, HWND owner = nullptr, HMODULE module = nullptr);

    // Returns the value that was passed to EndDialog(), or -1 if the dialog couldn't be created.
    int DoModal();
    // Creates a modeless dialog, which is hidden at first. If the template is a page, it becomes a child of `parent`.
    bool Create(HWND parent);
    SIZE GetNaturalSize(); // size of the window; can be called before the window exists
    // True if all values were valid. Otherwise the user has seen a message.
    bool UpdateData(Exchange direction);

    const MessageMap& GetMessageMap() const override;
    bool PreTranslateMessage(MSG& message) override;

    virtual bool OnInitDialog(); // transfers the members to the controls; true: the focus goes to the first control
    virtual void OnOK();         // reads the values and ends the dialog if they are valid
    virtual void OnCancel();
    virtual void DoDataExchange(CDataExchange&) {}
    virtual void PrepareTemplate(DialogTemplate&) {} // can add and change controls before the window is created

protected:
    std::optional<DialogTemplate> description(); // the template after PrepareTemplate()
    HMODULE resources() const;

private:
    std::variant<UINT, DialogTemplate> source;
    HWND owner;
    HMODULE module;
};

#pragma GCC visibility pop
