// How values travel between a dialog's controls and its members:
//
//     void SizeDialog::DoDataExchange(CDataExchange& data) {
//         DDX_Text(data, WidthField, width);
//         DDX_Radio(data, FirstUnit, unit); // 0 for the first button of the group
//     }
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

enum class Exchange { Load, Save }; // into the controls, or from them

#pragma GCC visibility push(default)

class CWnd;

class CDataExchange {
public:
    CDataExchange(HWND dialog, Exchange direction)
        : dialog(dialog)
        , direction(direction) {}
    bool saves() const { return direction == Exchange::Save; }
    HWND control(int id) const; // throws where there is none: a mistake in the program
    // Tells the user what is wrong with the content, puts him there and ends the exchange.
    [[noreturn]] void fail(int id, std::string_view text) const;

    const HWND dialog;
    const Exchange direction;
};
struct ExchangeFailed {}; // what fail() throws; UpdateData() catches it

void DDX_Control(CDataExchange& data, int id, CWnd& object); // the object gets the control, the first time
void DDX_Text(CDataExchange& data, int id, std::string& value);
// Numbers are written and read with a point. Whole ones are cut toward zero: "2.9" is 2.
void DDX_Text(CDataExchange& data, int id, int& value);
void DDX_Text(CDataExchange& data, int id, float& value);
void DDX_Text(CDataExchange& data, int id, double& value);
void DDX_Check(CDataExchange& data, int id, int& value); // CheckState
void DDX_Check(CDataExchange& data, int id, bool& value);
// id: the group's first button. The value counts its buttons in the order of the template; -1: none.
void DDX_Radio(CDataExchange& data, int id, int& value);
void DDX_Slider(CDataExchange& data, int id, int& value);
// Selected items, -1: none; or their texts. A text that no item has selects nothing, but stands in a combo's field.
void DDX_LBString(CDataExchange& data, int id, std::string& value);
void DDX_CBIndex(CDataExchange& data, int id, int& value);
void DDX_CBString(CDataExchange& data, int id, std::string& value);

// Directly behind the value's own line. Refuses to save others.
void DDV_MinMax(CDataExchange& data, int id, double value, double least, double most);

#pragma GCC visibility pop
