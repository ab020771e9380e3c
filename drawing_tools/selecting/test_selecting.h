// A page on which the selecting tool is active.
#pragma once

#include "drawing_tools/standard/standard_page.h"

class SelectingPage : public StandardPage {
public:
    SelectingPage() { commands.invoke(ObjectCommands::defaultTool); }

    void drag(POINT from, POINT to, int key = 0) const { // `key` is pressed during the drag
        if (key) memoryHost().holdKey(key);
        memoryHost().drag(window, from, to);
        if (key) memoryHost().releaseKey(key);
    }
};
