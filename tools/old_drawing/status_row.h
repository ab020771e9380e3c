// The line below the page: what is selected, and where somebody draws. All windows show the same.
#pragma once

#include "platform/classes/bars.h"

class StatusRow final : public CStatusBar {
public:
    ~StatusRow() override;
    int open(HWND window); // gives its height
};
