// Scanners, for windows that take a picture from one. Whoever can read them registers how.
#pragma once

#include <functional>

#include "imaging/core/owned_image.h"

// Asks the user which one and how. Each picture comes to the receiver as MSG_IMAGE_SCANNED.
using Scanning = std::function<void(HWND receiver)>;
void RegisterScanner(Scanning scanner);
bool HasScanner(); // false: nobody has, or one is at work
void ScanPicture(HWND receiver);
// With its resolution, so that it can be printed at its own size. Frees the page, a packed bitmap.
OwnedImage TakeScannedPage(HGLOBAL page);

extern bool TwainAcquireActive; // a scanner is at work for some window
