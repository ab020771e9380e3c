// Functions of the X server that Qt doesn't offer. They use Qt's connection; on other kinds of displays they return
// false, 0 or nothing.
#pragma once

#include <QWindow>

#include <cstdint>
#include <vector>

#include "platform/base/types.h"

struct xcb_connection_t;

namespace x11 {

xcb_connection_t* connection();  // null on other kinds of displays
uint32_t atom(const char* name); // 0 if no program has created the atom yet

// Sends all pending requests, since Qt holds some back until the next event.
void flush();
// The colour shown where a growing window has no pixels yet.
void setBackground(QWindow& window, COLORREF color);
void removeBackground(QWindow& window); // such areas then keep the pixels that were on the screen
// Whether the window has really captured the pointer: Qt doesn't report if another program has it.
bool holdsPointer(QWindow& window);
bool hasWindowManager();
void minimize(QWindow& window);                 // Qt would end the maximized state for a moment
void endMove(QWindow& window);                  // ends a move or resize that the window manager has taken over
void takeFront(QWindow& window);                // asks as taskbars do, which desktops always grant
bool isOtherInFront();                          // whether the active window is one of another program
void demandNoAttention(QWindow& window);        // ends what desktops show for windows that appear without the keys
void setOwner(QWindow& window, QWindow& owner); // for a window on the screen; Qt names the owner only when showing it
bool keyIsDown(int keyCode);
int keyCodeOf(uint32_t keySymbol);                    // for the current keyboard; 0 if no key produces the symbol
std::vector<uint8_t> screenPixels(const RECT& place); // 32 bits, top row first; black outside of the screen
// The window where a mouse button was pressed, or 0 for other events.
uint32_t windowOfPress(const void* event);

} // namespace x11
