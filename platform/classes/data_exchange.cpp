#include "platform/classes/data_exchange.h"

#include <charconv>
#include <optional>
#include <stdexcept>

#include "Platform_class_texts_ids.h"
#include "platform/base/locale.h"
#include "platform/base/numbers.h"
#include "platform/classes/choice_controls.h"
#include "platform/windows/controls/control_styles.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/controls/track_bar.h"
#include "platform/windows/dialogs/control_order.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

namespace {

std::optional<double> numberIn(std::string_view text) {
    size_t first = text.find_first_not_of(" +"), last = text.find_last_not_of(' ');
    if (first == text.npos) return {};
    text = text.substr(first, last + 1 - first);
    double value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || value - value != 0) return {};
    return value;
}

double savedNumber(CDataExchange& data, int id) {
    if (auto number = numberIn(GetWindowText(data.control(id)))) return *number;
    data.fail(id, LoadString(platformResources(), Platform_ids::NumberWanted));
}

bool isRadio(HWND control) {
    DWORD type = DWORD(GetWindowLong(control, GWL_STYLE)) & BS_TYPEMASK;
    return GetClassName(control) == "Button" && (type == BS_RADIOBUTTON || type == BS_AUTORADIOBUTTON);
}

void exchangeIndex(CDataExchange& data, int id, const ChoiceMessages& kind, int& value) {
    HWND control = data.control(id);
    if (data.saves())
        value = int(SendMessage(control, kind.getSelection));
    else
        SendMessage(control, kind.setSelection, WPARAM(intptr_t(value)));
}

void select(HWND control, const ChoiceMessages& kind, const std::string& text) {
    SendMessage(control, kind.setSelection,
                WPARAM(SendMessage(control, kind.findExact, WPARAM(-1), LPARAM(text.c_str()))));
}

} // namespace

HWND CDataExchange::control(int id) const {
    if (HWND found = GetDlgItem(dialog, id)) return found;
    throw std::logic_error("The dialog has no control " + std::to_string(id));
}

void CDataExchange::fail(int id, std::string_view text) const {
    MessageBox(dialog, text, GetWindowText(GetTopLevel(dialog)), MB_ICONWARNING);
    if (HWND field = GetDlgItem(dialog, id)) {
        SetFocus(field);
        SendMessage(field, EM_SETSEL, 0, -1);
    }
    throw ExchangeFailed();
}

void DDX_Control(CDataExchange& data, int id, CWnd& object) {
    if (!object) object.Attach(data.control(id));
}

void DDX_Text(CDataExchange& data, int id, std::string& value) {
    HWND control = data.control(id);
    if (data.saves())
        value = GetWindowText(control);
    else if (GetWindowText(control) != value)
        SetWindowText(control, value);
}

void DDX_Text(CDataExchange& data, int id, int& value) {
    if (data.saves())
        value = cut(savedNumber(data, id));
    else
        SetWindowText(data.control(id), std::to_string(value));
}

void DDX_Text(CDataExchange& data, int id, double& value) {
    if (data.saves())
        value = savedNumber(data, id);
    else
        SetWindowText(data.control(id), formatNumber("%.15g", value));
}

void DDX_Text(CDataExchange& data, int id, float& value) {
    if (data.saves())
        value = float(savedNumber(data, id));
    else
        SetWindowText(data.control(id), formatNumber("%.6g", value));
}

void DDX_Check(CDataExchange& data, int id, int& value) {
    HWND control = data.control(id);
    if (data.saves())
        value = int(SendMessage(control, BM_GETCHECK));
    else
        SendMessage(control, BM_SETCHECK, WPARAM(value));
}

void DDX_Check(CDataExchange& data, int id, bool& value) {
    int state = value;
    DDX_Check(data, id, state);
    value = state != BST_UNCHECKED;
}

void DDX_Radio(CDataExchange& data, int id, int& value) {
    if (data.saves()) value = -1;
    int index = 0;
    for (HWND button : groupOf(data.control(id))) {
        if (!isRadio(button)) continue;
        if (!data.saves())
            SendMessage(button, BM_SETCHECK, index == value);
        else if (SendMessage(button, BM_GETCHECK) == BST_CHECKED)
            value = index;
        ++index;
    }
}

void DDX_Slider(CDataExchange& data, int id, int& value) {
    HWND control = data.control(id);
    if (data.saves())
        value = int(SendMessage(control, TBM_GETPOS));
    else
        SendMessage(control, TBM_SETPOS, true, value);
}

void DDX_CBIndex(CDataExchange& data, int id, int& value) { exchangeIndex(data, id, comboBoxMessages, value); }

void DDX_LBString(CDataExchange& data, int id, std::string& value) {
    HWND control = data.control(id);
    if (!data.saves()) return select(control, listBoxMessages, value);
    value.clear();
    if (LRESULT chosen = SendMessage(control, LB_GETCURSEL); chosen >= 0)
        SendMessage(control, LB_GETTEXT, WPARAM(chosen), LPARAM(&value));
}

void DDX_CBString(CDataExchange& data, int id, std::string& value) {
    HWND control = data.control(id);
    if (data.saves()) {
        value = GetWindowText(control);
        return;
    }
    select(control, comboBoxMessages, value);
    if (GetWindowText(control) != value) SetWindowText(control, value);
}

void DDV_MinMax(CDataExchange& data, int id, double value, double least, double most) {
    if (!data.saves() || (value >= least && value <= most)) return;
    data.fail(id, FormatString(platformResources(), Platform_ids::RangeWanted, formatNumber("%.6g", least),
                               formatNumber("%.6g", most)));
}
