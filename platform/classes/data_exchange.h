// Transfers values between the controls of a dialog and its members:
//
//     void SizeDialog::DoDataExchange(CDataExchange& data) {
//         DDX_Text(data, WidthField, width);
//         DDX_Radio(data, FirstUnit, unit); // 0 for the first button of the group
//     }
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

enum class Exchange { Load, Save }; // to the controls, or from them

#pragma GCC visibility push(default)

class CWnd;

class CDataExchange {
public:
    CDataExchange(HWND dialog, Exchange direction)
        : dialog(dialog)
        , direction(direction) {}
    bool saves() const { return direction == Exchange::Save; }
    HWND control(int id) const; // throws if there is no such control, which is a programming error
    // Shows the message, sets the focus to the control and ends the exchange.
    [[noreturn]] void fail(int id, std::string_view text) const;

    const HWND dialog;
    const Exchange direction;
};
struct ExchangeFailed {}; // thrown by fail() and caught by UpdateData()

void DDX_Control(CDataExchange& data, int id, CWnd& object); // attaches the object to the control at the first call
void DDX_Text(CDataExchange& data, int id, std::string& value);
// Numbers have a decimal point. Integers are rounded toward zero: "2.9" gives 2.
void DDX_Text(CDataExchange& data, int id, int& value);
void DDX_Text(CDataExchange& data, int id, float& value);
void DDX_Text(CDataExchange& data, int id, double& value);
void DDX_Check(CDataExchange& data, int id, int& value); // value: a CheckState
void DDX_Check(CDataExchange& data, int id, bool& value);
// id: the first button of the group. The value is the index of the checked button in the order of the template; -1:
// none.
void DDX_Radio(CDataExchange& data, int id, int& value);
void DDX_Slider(CDataExchange& data, int id, int& value);
// The selected item as its index (-1: none) or its text. A text that isn't in the list selects nothing, but is
// displayed in the edit field of a combo box.
void DDX_LBString(CDataExchange& data, int id, std::string& value);
void DDX_CBIndex(CDataExchange& data, int id, int& value);
void DDX_CBString(CDataExchange& data, int id, std::string& value);

// To be called directly after the exchange of the value. If the value is out of range, saving fails.
void DDV_MinMax(CDataExchange& data, int id, double value, double least, double most);

#pragma GCC visibility pop
