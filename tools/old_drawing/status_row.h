// The status bar: the selection and the position of the pointer. All windows show the same texts.
#pragma once

#include "platform/classes/bars.h"

class StatusRow final : public CStatusBar {
public:
    ~StatusRow() override;
    int open(HWND window); // returns the height
};
