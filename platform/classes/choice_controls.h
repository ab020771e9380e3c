// Controls that let the user choose from a list. Each item can store a value for the caller.
#pragma once

#include "platform/classes/gdi_objects.h"
#include "platform/classes/wnd.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/controls/control_styles.h"
#include "platform/windows/controls/list_box.h"
#include "platform/windows/controls/tab_control.h"

#pragma GCC visibility push(default)

// The messages of combo boxes and list boxes are the same, apart from their numbers.
struct ChoiceMessages {
    // Both tables below fill these members by position. As all have the same type, a number in the
    // wrong place would still compile and send the wrong message, so a new member needs its value
    // at the same place in both tables.
    UINT add, insert, remove, reset, count, getSelection, setSelection, getText, findExact, getData, setData;
};
constexpr ChoiceMessages comboBoxMessages{CB_ADDSTRING,       CB_INSERTSTRING, CB_DELETESTRING, CB_RESETCONTENT,
                                          CB_GETCOUNT,        CB_GETCURSEL,    CB_SETCURSEL,    CB_GETLBTEXT,
                                          CB_FINDSTRINGEXACT, CB_GETITEMDATA,  CB_SETITEMDATA};
constexpr ChoiceMessages listBoxMessages{LB_ADDSTRING,       LB_INSERTSTRING, LB_DELETESTRING, LB_RESETCONTENT,
                                         LB_GETCOUNT,        LB_GETCURSEL,    LB_SETCURSEL,    LB_GETTEXT,
                                         LB_FINDSTRINGEXACT, LB_GETITEMDATA,  LB_SETITEMDATA};

// The table is a template argument, so the numbers are fixed at compile time and the objects store
// nothing extra. Each table makes a separate base class, so combo boxes and list boxes have no
// common type below CWnd.
template <ChoiceMessages messages>
class ChoiceControl : public CWnd { // index -1 = no item
public:
    // Returns the index of the new item, which in a sorted control needn't be the last one.
    int AddString(const std::string& item) { return int(SendMessage(*this, messages.add, 0, LPARAM(item.c_str()))); }
    int AddString(const std::string& item, intptr_t data) {
        // The value can be stored only after adding, since the control decides the position. In a
        // sorted list with "a" and "c", adding "b" gives the index 1, and the value goes there.
        int index = AddString(item);
        SetItemData(index, data);
        return index;
    }
    // -1 appends the item. Unlike AddString, this keeps to the given position even in a sorted
    // control.
    int InsertString(int index, const std::string& item) {
        return int(SendMessage(*this, messages.insert, WPARAM(intptr_t(index)), LPARAM(item.c_str())));
    }
    // Later items move up by one, so delete several items from the last to the first, or their
    // indexes no longer fit.
    void DeleteString(int index) { SendMessage(*this, messages.remove, WPARAM(intptr_t(index))); }
    void ResetContent() { SendMessage(*this, messages.reset); }
    int GetCount() const { return int(SendMessage(*this, messages.count)); }
    int GetCurSel() const { return int(SendMessage(*this, messages.getSelection)); }
    // Doesn't notify the parent.
    void SetCurSel(int index) { SendMessage(*this, messages.setSelection, WPARAM(intptr_t(index))); }
    std::string GetText(int index) const {
        std::string item;
        // The control writes straight into the string, so no length has to be asked for and no
        // buffer provided.
        SendMessage(*this, messages.getText, WPARAM(intptr_t(index)), LPARAM(&item));
        return item;
    }
    // Compares the whole text and ignores case.
    int FindStringExact(const std::string& item, int behind = -1) const {
        // The search begins with the item after behind and goes on from the top when it reaches
        // the end. So -1 starts at the first item, and passing the last result finds the next
        // match, or the same item again if it is the only one.
        return int(SendMessage(*this, messages.findExact, WPARAM(intptr_t(behind)), LPARAM(item.c_str())));
    }
    // Wide enough for a pointer, but the class only passes the number on and frees nothing. A
    // stored -1 can't be told from the result for an invalid index.
    intptr_t GetItemData(int index) const { return SendMessage(*this, messages.getData, WPARAM(intptr_t(index))); }
    void SetItemData(int index, intptr_t data) { SendMessage(*this, messages.setData, WPARAM(intptr_t(index)), data); }

protected:
    using CWnd::CWnd;
};

class CComboBox : public ChoiceControl<comboBoxMessages> {
public:
    CComboBox()
        : ChoiceControl("ComboBox") {}
    HWND GetEdit() const; // null if the control has no edit field
    bool GetDroppedState() const { return SendMessage(*this, CB_GETDROPPEDSTATE); }
};

class CListBox : public ChoiceControl<listBoxMessages> {
public:
    CListBox()
        : ChoiceControl("ListBox") {}
    // An invalid index gives a negative result, which would count as true without the comparison.
    bool GetSel(int index) const { return SendMessage(*this, LB_GETSEL, WPARAM(intptr_t(index))) > 0; }
    // Here the state comes first and the index second, the reverse of the other messages. It is
    // meant for lists with multiple selection; use SetCurSel for the others.
    void SetSel(int index, bool on = true) { SendMessage(*this, LB_SETSEL, on, index); }
};

class CCheckListBox : public CListBox { // a list box with LBS_CHECKBOXES
public:
    int GetCheck(int index) const { return int(SendMessage(*this, LB_GETCHECK, WPARAM(intptr_t(index)))); }
    void SetCheck(int index, int state) { SendMessage(*this, LB_SETCHECK, WPARAM(intptr_t(index)), state); }

private:
    // The style must be there when the window is created, so it is added here and callers needn't
    // pass it. Returning true lets the creation go on.
    bool PreCreateWindow(CREATESTRUCT& create) override {
        create.style |= LBS_CHECKBOXES;
        return true;
    }
};

class CTabCtrl : public CWnd {
public:
    CTabCtrl()
        : CWnd("TabControl") {}
    int GetItemCount() const { return int(SendMessage(*this, TCM_GETITEMCOUNT)); }
    int InsertItem(int index, const TCITEM& item) {
        return int(SendMessage(*this, TCM_INSERTITEM, WPARAM(intptr_t(index)), LPARAM(&item)));
    }
    // The mask names only the text, so the picture and the value of the new tab aren't taken from
    // the item.
    int InsertItem(int index, const std::string& text) { return InsertItem(index, TCITEM{TCIF_TEXT, text}); }
    // Changes only the fields named in the item's mask; for example, TCIF_TEXT alone renames a tab
    // and leaves the rest as it was.
    void SetItem(int index, const TCITEM& item) {
        SendMessage(*this, TCM_SETITEM, WPARAM(intptr_t(index)), LPARAM(&item));
    }
    // -1 if no tab is selected, as for the lists above.
    int GetCurSel() const { return int(SendMessage(*this, TCM_GETCURSEL)); }
    // Doesn't notify the parent.
    void SetCurSel(int index) { SendMessage(*this, TCM_SETCURSEL, WPARAM(intptr_t(index))); }
    RECT GetItemRect(int index) const {
        RECT rect;
        SendMessage(*this, TCM_GETITEMRECT, WPARAM(intptr_t(index)), LPARAM(&rect));
        return rect;
    }
    void SetImageList(HIMAGELIST images) { SendMessage(*this, TCM_SETIMAGELIST, 0, LPARAM(images)); }
};

#pragma GCC visibility pop
