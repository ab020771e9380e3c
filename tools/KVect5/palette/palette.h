// The palette beside the page: the tools, the options of the current tool, and the style of new shapes. Its parts are
// arranged from top to bottom, with lines between groups.
#pragma once

#include <memory>
#include <vector>

#include "platform/classes/wnd.h"
#include "tools/KVect5/palette/text_page.h"
#include "tools/KVect5/style/style_page.h"

class Palette : public CWnd {
public:
    StylePage style;

    int widthFor(int height); // in pixels, including the scroll bar if the height isn't sufficient
    void connect(const Holder<HostState>& commandsOfDocument, const LengthUnit& unit);
    void itemChanged(int item);

private:
    const MessageMap& GetMessageMap() const override;
    int OnCreate();
    void OnSize() { arrange(); }
    void OnPaint();
    void OnVScroll(int code, int position);
    Answer OnMouseWheel(UINT keys, int delta);

    bool chooseParts(); // shows the parts for the current tool; returns true if others were visible before
    void arrange();
    void scrollTo(int y);
    struct Place {
        PalettePage* part;
        RECT area;
    };
    std::vector<Place> places(); // of the visible parts, without scrolling
    static int heightOf(const std::vector<Place>& places);

    Holder<HostState> commands;
    std::vector<std::unique_ptr<PalettePage>> ownParts;
    std::vector<PalettePage*> parts; // including `style`, from top to bottom
    std::vector<int> lines;          // y positions of the lines between groups
    int scrolled = 0;
};
