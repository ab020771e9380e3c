// What the host needs of the X server beyond Qt's classes. On Qt's own connection; without one everything answers no.
#pragma once

#include <QWindow>

#include <cstdint>
#include <vector>

#include "platform/base/types.h"

struct xcb_connection_t;

namespace x11 {

xcb_connection_t* connection();  // null: another kind of display
uint32_t atom(const char* name); // 0: nobody has used the name yet

// Qt holds some requests back until the next event.
void flush();
// Shown where a growing window has no pixels yet.
void setBackground(QWindow& window, COLORREF color);
void removeBackground(QWindow& window); // such places keep the pixels that were on the screen
// Qt doesn't tell when another program holds the pointer already.
bool holdsPointer(QWindow& window);
bool hasWindowManager();
bool keyIsDown(int keyCode);
int keyCodeOf(uint32_t keySymbol);                    // on this keyboard; 0: no key writes it
std::vector<uint8_t> screenPixels(const RECT& place); // 32 bits, rows from the top; black outside the screen

} // namespace x11
