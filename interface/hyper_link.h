// A text that opens an address when it is clicked.
#pragma once

#include "platform/classes/basic_controls.h"
#include "platform/classes/tool_tip_ctrl.h"
#include "platform/graphics/text.h"

enum LinkStyle : unsigned {
    LinkUnderlined = 0x01,
    LinkHot = 0x02,         // has another colour under the pointer
    LinkFitsText = 0x04,    // the window is resized to the text
    LinkOnPress = 0x08,     // opens when the button is pressed, not when it is released
    LinkTakesFocus = 0x10,  // takes the focus when it is clicked
    LinkPlainCursor = 0x20, // shows the normal cursor instead of a hand
    LinkPlainFocus = 0x40,  // shows no focus frame
    LinkTellsParent = 0x80  // sends its command instead of opening the address
};

class CHyperLink : public CStatic {
public:
    // If either the text or the address is empty, the other one is used for both.
    void SetURL(const std::string& address);
    bool ModifyLinkStyle(unsigned remove, unsigned add, bool redraw = true); // false if a bit is in both arguments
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
