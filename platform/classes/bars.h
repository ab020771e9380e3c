// Toolbars, rebars and status bars.
#pragma once

#include <string>
#include <vector>

#include "platform/classes/cmd_ui.h"
#include "platform/classes/wnd.h"
#include "platform/windows/controls/re_bar.h"
#include "platform/windows/controls/status_bar.h"
#include "platform/windows/controls/tool_bar.h"
#include "platform/windows/controls/tool_tip.h"

#pragma GCC visibility push(default)

// The base class of toolbars and status bars: they display commands of their owner, and update their state in idle
// time.
class CControlBar : public CWnd {
public:
    void SetOwner(HWND window) { owner = window; }
    HWND GetOwner() const { return owner ? owner : GetParent(*this); }
    virtual void OnUpdateCmdUI(CCmdTarget& target, bool disableWithoutHandler) = 0;

protected:
    using CWnd::CWnd;
    const MessageMap& GetMessageMap() const override;

private:
    void OnIdleUpdateCmdUI(WPARAM disableWithoutHandler);

    HWND owner = nullptr;
};

class CToolBar : public CControlBar {
public:
    CToolBar()
        : CControlBar("ToolBar") {}
    // Creates a button for each item of a menu, with its picture; the item's text becomes the tooltip. module null: the
    // program's own resources. False if there is no such menu.
    bool LoadToolBar(UINT menuId, HMODULE module = nullptr);

    int GetButtonCount() const { return int(SendMessage(*this, TB_BUTTONCOUNT)); }
    int CommandToIndex(UINT command) const { return int(SendMessage(*this, TB_COMMANDTOINDEX, command)); }
    TBBUTTON GetButton(int index) const;
    void InsertButton(int index, const TBBUTTON& button) {
        SendMessage(*this, TB_INSERTBUTTON, WPARAM(index), LPARAM(&button));
    }
    void SetButtonInfo(int index, UINT command, BYTE style, int imageOrWidth); // width of a separator
    void SetButtonState(int index, BYTE state);
    RECT GetItemRect(int index) const; // empty for hidden buttons

    void OnUpdateCmdUI(CCmdTarget& target, bool disableWithoutHandler) override;

protected:
    const MessageMap& GetMessageMap() const override;

private:
    Answer OnCommandOfButton(UINT id);
    Answer OnNeedText(NMTTDISPINFO& notice);

    std::vector<std::pair<UINT, std::string>> names;
};

class CReBarCtrl : public CWnd { // bands with one control each that the user can rearrange
public:
    CReBarCtrl()
        : CWnd("ReBar") {}
    int GetBandCount() const { return int(SendMessage(*this, RB_GETBANDCOUNT)); }
    bool InsertBand(int index, const REBARBANDINFO& band) {
        return SendMessage(*this, RB_INSERTBAND, WPARAM(intptr_t(index)), LPARAM(&band));
    }
    bool GetBandInfo(int index, REBARBANDINFO& band) const { // the mask names the requested fields
        return SendMessage(*this, RB_GETBANDINFO, WPARAM(index), LPARAM(&band));
    }
    bool SetBandInfo(int index, const REBARBANDINFO& band) {
        return SendMessage(*this, RB_SETBANDINFO, WPARAM(index), LPARAM(&band));
    }
    int IDToIndex(UINT id) const { return int(SendMessage(*this, RB_IDTOINDEX, id)); }
    bool MoveBand(int from, int to) { return SendMessage(*this, RB_MOVEBAND, WPARAM(intptr_t(from)), to); }
    bool ShowBand(int index, bool on) { return SendMessage(*this, RB_SHOWBAND, WPARAM(index), on); }
    RECT GetBandRect(int index) const {
        RECT rect;
        SendMessage(*this, RB_GETRECT, WPARAM(index), LPARAM(&rect));
        return rect;
    }
    int GetBarHeight() const { return int(SendMessage(*this, RB_GETBARHEIGHT)); }
};

// The first pane gets the remaining width.
class CStatusBar : public CControlBar {
public:
    struct Pane {
        UINT id = 0; // update handlers can set the text and the state of a pane by its id
        int width = 0;
        std::string text;
        bool disabled = false;
    };
    CStatusBar()
        : CControlBar("StatusBar") {}
    void SetPanes(std::vector<Pane> newPanes);
    const std::vector<Pane>& GetPanes() const { return panes; }
    void SetPaneText(int index, std::string_view text);
    void EnablePane(int index, bool on); // the text of a disabled pane is hidden
    void SetPaneWidth(int index, int width);

    void OnUpdateCmdUI(CCmdTarget& target, bool disableWithoutHandler) override;

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnSize();
    void showPane(size_t index);
    void placePanes();

    std::vector<Pane> panes;
};

#pragma GCC visibility pop
