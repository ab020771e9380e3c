// Classes for simple controls, which hold a text, a state or a number. Their messages and notifications are defined in
// platform/windows; these classes add types and can be derived from.
#pragma once

#include "platform/classes/gdi_objects.h"
#include "platform/classes/wnd.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/control_styles.h"
#include "platform/windows/controls/date_picker.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/controls/progress_bar.h"
#include "platform/windows/controls/static_control.h"
#include "platform/windows/controls/track_bar.h"
#include "platform/windows/controls/up_down.h"

#pragma GCC visibility push(default)

// Like the other classes here, it has no fields of its own: values live in the control and are
// reached by messages, so the window must exist before the methods are of use.
class CStatic : public CWnd {
public:
    CStatic()
        : CWnd("Static") {}
    // The caller keeps the ownership.
    void SetBitmap(HBITMAP bitmap) { SendMessage(*this, STM_SETIMAGE, 0, LPARAM(bitmap)); }
};

class CButton : public CWnd {
public:
    CButton()
        : CWnd("Button") {}
    // The state is a number rather than a bool, since a button with three states can also be
    // undetermined: 0 is unchecked, 1 checked and 2 undetermined.
    int GetCheck() const { return int(SendMessage(*this, BM_GETCHECK)); }
    void SetCheck(int state) { SendMessage(*this, BM_SETCHECK, WPARAM(state)); }
    // The caller keeps the ownership.
    void SetBitmap(HBITMAP bitmap) { SendMessage(*this, BM_SETIMAGE, 0, LPARAM(bitmap)); }
};

class CEdit : public CWnd {
public:
    CEdit()
        : CWnd("Edit") {}
    // Positions in the text, where end lies behind the last selected character. If both are equal,
    // nothing is selected and they give the place of the caret.
    struct Selection {
        int start = 0, end = 0;
        bool operator==(const Selection&) const = default;
    };
    Selection GetSel() const {
        Selection selection;
        // The control writes both positions through these pointers; the message's own result isn't
        // needed.
        SendMessage(*this, EM_GETSEL, WPARAM(&selection.start), LPARAM(&selection.end));
        return selection;
    }
    void SetSel(int start, int end) { SendMessage(*this, EM_SETSEL, WPARAM(intptr_t(start)), end); }
    // -1 stands for the end of the text, so its length needn't be asked for first.
    void SelectAll() { SetSel(0, -1); }
    // Without a selection, the text is inserted at the caret. By default the user can't undo the
    // change, so pass true for edits that should behave like typing.
    void ReplaceSel(const std::string& text, bool canUndo = false) {
        SendMessage(*this, EM_REPLACESEL, canUndo, LPARAM(text.c_str()));
    }
    void SetLimitText(int characters) { SendMessage(*this, EM_LIMITTEXT, WPARAM(characters)); }
};

class CSliderCtrl : public CWnd {
public:
    CSliderCtrl()
        : CWnd("TrackBar") {}
    int GetPos() const { return int(SendMessage(*this, TBM_GETPOS)); }
    // The true asks the control to redraw itself with the new position.
    void SetPos(int position) { SendMessage(*this, TBM_SETPOS, true, position); }
    void SetRange(int least, int most) {
        // The first message doesn't redraw, so the control is painted once, when both ends of the
        // range are set.
        SendMessage(*this, TBM_SETRANGEMIN, false, least);
        SendMessage(*this, TBM_SETRANGEMAX, true, most);
    }
};

class CSpinButtonCtrl : public CWnd {
public:
    CSpinButtonCtrl()
        : CWnd("UpDown") {}
    // The buddy is the field that shows the number and whose text GetPos reads.
    void SetBuddy(HWND field) { SendMessage(*this, UDM_SETBUDDY, WPARAM(field)); }
    // least is widened with its sign before it becomes an unsigned WPARAM, so negative limits
    // survive; for example, -5 arrives as -5.
    void SetRange(int least, int most) { SendMessage(*this, UDM_SETRANGE32, WPARAM(intptr_t(least)), most); }
    // If badText is given, the control reports there whether the field's text was no valid number.
    // Pass null if that doesn't matter.
    int GetPos(bool* badText = nullptr) const { return int(SendMessage(*this, UDM_GETPOS32, 0, LPARAM(badText))); }
    void SetPos(int position) { SendMessage(*this, UDM_SETPOS32, 0, position); }
};

class CProgressCtrl : public CWnd {
public:
    CProgressCtrl()
        : CWnd("Progress") {}
    // Positions are relative to this range, so a bar from 0 to 200 is half full at 100.
    void SetRange(int least, int most) { SendMessage(*this, PBM_SETRANGE32, WPARAM(intptr_t(least)), most); }
    void SetPos(int position) { SendMessage(*this, PBM_SETPOS, WPARAM(intptr_t(position))); }
    int GetPos() const { return int(SendMessage(*this, PBM_GETPOS)); }
};

class CDateTimeCtrl : public CWnd {
public:
    CDateTimeCtrl()
        : CWnd("DatePicker") {}
    // The control fills in the local structure, and the caller gets its own copy, which doesn't
    // follow later changes.
    SYSTEMTIME GetTime() const {
        SYSTEMTIME time;
        SendMessage(*this, DTM_GETSYSTEMTIME, 0, LPARAM(&time));
        return time;
    }
};

class CScrollBar : public CWnd { // for other operations, use SetScrollInfo(bar, SB_CTL, ...) and similar functions
public:
    CScrollBar()
        : CWnd("ScrollBar") {}
};

#pragma GCC visibility pop
