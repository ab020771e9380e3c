// The window in which the list of a combo box opens. It never takes the focus: keys stay with the combo box, and clicks
// elsewhere close it.
#pragma once

#include "platform/windows/window.h"

class ComboPopup {
public:
    HWND create(HWND combo, DWORD listStyle); // gives the list box in it
    void destroy();

    void setHeight(int pixels) { height = pixels; }
    RECT placeFor(const RECT& field, int leastWidth) const; // below the field, above it where the screen ends
    void open(const RECT& place);
    void close();
    bool isOpen() const { return opened; }

private:
    HWND frame = nullptr, list = nullptr;
    int height = 0; // 0: twelve rows
    bool opened = false;
};

void registerComboPopup();
