// What stands beside the page: the tools, what the chosen one can be told, and how new shapes look. Its parts stand
// below each other, with a line between them.
#pragma once

#include <memory>
#include <vector>

#include "platform/classes/wnd.h"
#include "tools/KVect5/palette/palette_page.h"

class Palette : public CWnd {
public:
    static int width(); // in pixels

private:
    const MessageMap& GetMessageMap() const override;
    int OnCreate();
    void OnSize();
    void OnPaint();

    std::vector<std::unique_ptr<PalettePage>> parts;
};
