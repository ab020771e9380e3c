// The window with the open list of a combo box. It never takes the focus: keys are handled by the combo box, and a
// click elsewhere closes the list.
#pragma once

#include "platform/windows/window.h"

class ComboPopup {
public:
    HWND create(HWND combo, DWORD listStyle); // returns the list box inside the window
    void destroy();

    RECT placeFor(const RECT& field, int leastWidth) const; // below the field, or above it if there is no room
    void open(const RECT& place);
    void close();
    bool isOpen() const { return opened; }

private:
    HWND frame = nullptr, list = nullptr;
    bool opened = false;
};

void registerComboPopup();
