#include "interface/ext_slider.h"

#include "platform/graphics/scale.h"
#include "platform/windows/dialogs/dialog.h"

const MessageMap& CExtSlider::GetMessageMap() const {
    static const MessageMap map{
        CSliderCtrl::GetMessageMap(),
        on<WM_SETFOCUS>(&CExtSlider::OnSetFocus),
        on<WM_ENABLE>(&CExtSlider::OnEnable),
    };
    return map;
}

bool CExtSlider::Attach(int controlId, HWND page, float minimum, float maximum, float editStep, float value,
                        const std::string& editFormat, unsigned flags) {
    constexpr int editId = 1000, editWidth = 70, narrowEditWidth = 58, wideEditWidth = 82, apart = 8;
    const HWND place = GetDlgItem(page, controlId);
    RECT area;
    if (!GetWindowRect(place, &area)) return false;
    ShowWindow(place, SW_HIDE);
    MapWindowPoints(nullptr, page, reinterpret_cast<POINT*>(&area), 2);
    const int width = area.width(), height = area.height();
    const bool hasEdit = flags & ExtSliderEdit;
    const int fieldWidth = px(flags & ExtSliderNarrowEdit ? narrowEditWidth
                              : flags & ExtSliderWideEdit ? wideEditWidth
                                                          : editWidth);

    container.CWnd::Create({.hwndParent = page,
                            .x = area.left,
                            .y = area.top,
                            .cx = width,
                            .cy = height,
                            .style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN,
                            .dwExStyle = WS_EX_CONTROLPARENT,
                            .lpszName = "ExtSliderParent",
                            .id = 1});
    // Takes the placeholder's position in the order of the Tab key.
    SetWindowPos(container, place, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    Create(container, controlId, {0, 0, hasEdit ? width - fieldWidth - px(apart) : width, height},
           WS_CHILD | WS_VISIBLE | TBS_BOTH | TBS_NOTICKS);
    SetRange(int(minimum), int(maximum));
    CSliderCtrl::SetPos(int(value));
    container.slider = this;
    container.live = flags & ExtSliderLive;
    if (!hasEdit) return *this != nullptr;

    edit.CWnd::Create({.hwndParent = container,
                       .x = width - fieldWidth,
                       .cx = fieldWidth,
                       .cy = height,
                       .style = WS_CHILD | WS_TABSTOP | ES_RIGHT | ES_AUTOHSCROLL,
                       .dwExStyle = WS_EX_CLIENTEDGE,
                       .id = editId});
    edit.SetRange(minimum, maximum, editStep, 0, false);
    edit.SetFormat(editFormat);
    edit.SetValue(value);
    ShowWindow(edit, SW_SHOWNA);
    container.edit = &edit;
    return edit != nullptr;
}

void CExtSlider::SetPos(float value) {
    CSliderCtrl::SetPos(int(value));
    container.Show(value);
    container.NotifyPage(value);
}

void CExtSlider::EnableIfWindow(bool on) {
    if (*this) EnableWindow(*this, on);
}

// Passes the focus on, since the slider itself never has it.
void CExtSlider::OnSetFocus(HWND before) {
    Default();
    if (edit) {
        SetFocus(edit);
        edit.SelectAll();
        SendMessage(edit, EM_SCROLLCARET);
    } else if (before) {
        SetFocus(before);
    }
}

void CExtSlider::OnEnable(bool on) {
    Default();
    if (edit) EnableWindow(edit, on);
}

void DDX_ExtSlider(CDataExchange& data, CExtSlider& slider, int& value) {
    if (!slider) return;
    if (data.saves())
        value = int(slider.GetPos());
    else
        slider.SetPos(float(value));
}
