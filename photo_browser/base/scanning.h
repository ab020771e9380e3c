// Scanners, for windows that take a picture from one. Whoever can read them registers how.
#pragma once

#include <functional>

#include "platform/base/types.h"

// Asks the user which one and how. Each picture comes to the receiver as MSG_IMAGE_SCANNED.
using Scanner = std::function<void(HWND receiver)>;
void RegisterScanner(Scanner scanner);
bool HasScanner(); // false: nobody has
void ScanPicture(HWND receiver);
