// What stands beside the page: the tools, what the chosen one can be told, and how new shapes look. Its parts stand
// below each other, with a line between them.
#pragma once

#include <memory>
#include <vector>

#include "platform/classes/wnd.h"
#include "tools/KVect5/palette/text_page.h"
#include "tools/KVect5/style/style_page.h"

class Palette : public CWnd {
public:
    StylePage style;

    int widthFor(int height); // in pixels, with a bar where it has to scroll
    void connect(const Holder<HostState>& commandsOfDocument, const LengthUnit& unit);
    void itemChanged(int item);

private:
    const MessageMap& GetMessageMap() const override;
    int OnCreate();
    void OnSize() { arrange(); }
    void OnPaint();
    void OnVScroll(int code, int position);
    Answer OnMouseWheel(UINT keys, int delta);

    bool chooseParts(); // whether others are shown now
    void arrange();
    void scrollTo(int y);
    struct Place {
        PalettePage* part;
        RECT area;
    };
    std::vector<Place> places(); // of those that are shown, before they are scrolled
    static int heightOf(const std::vector<Place>& places);

    Holder<HostState> commands;
    std::vector<std::unique_ptr<PalettePage>> ownParts;
    std::vector<PalettePage*> parts; // with the style, from top to bottom
    std::vector<int> lines;          // between them
    int scrolled = 0;
};
