// A text that opens an address.
#pragma once

#include "platform/classes/basic_controls.h"
#include "platform/classes/tool_tip_ctrl.h"
#include "platform/graphics/text.h"

enum LinkStyle : unsigned {
    LinkUnderlined = 0x01,
    LinkHot = 0x02,         // changes its colour below the pointer
    LinkFitsText = 0x04,    // the window is as large as the text
    LinkOnPress = 0x08,     // opens when the button goes down, not when it comes up
    LinkTakesFocus = 0x10,  // with a click
    LinkPlainCursor = 0x20, // no hand
    LinkPlainFocus = 0x40,  // the focus doesn't show
    LinkTellsParent = 0x80  // sends its command in place of opening the address
};

class CHyperLink : public CStatic {
public:
    void SetURL(const std::string& address); // none: the text is the address, and the other way round
    bool ModifyLinkStyle(unsigned remove, unsigned add, bool redraw = true); // false: a bit is in both
    void SetLinkFont(const LOGFONT& description);
    void FollowLink(bool redraw = true);
    bool IsVisited() const { return visited; }

protected:
    const MessageMap& GetMessageMap() const override;
    void OnAttach() override;

private:
    HBRUSH OnCtlColor(HDC dc);
    void OnMouseMove();
    void OnMouseLeave();
    void OnLButtonDown();
    void OnLButtonUp();
    Answer OnKeyDown(int key);
    bool OnSetCursor();
    int OnNcHitTest() { return HTCLIENT; }
    void OnSetFocus();
    void OnKillFocus();
    void makeFont(LOGFONT description);
    void fitToText();

    std::string url;
    unsigned linkStyle = LinkUnderlined | LinkFitsText | LinkTakesFocus;
    CFont linkFont;
    CToolTipCtrl toolTip;
    bool hover = false, visited = false, pressed = false, focused = false;
};
