// Scanner access for windows that import pictures. The module that supports scanners registers a function for it.
#pragma once

#include <functional>

#include "imaging/core/owned_image.h"

// Lets the user choose the scanner and its settings. The receiver gets each picture as MSG_IMAGE_SCANNED.
using Scanning = std::function<void(HWND receiver)>;
void RegisterScanner(Scanning scanner);
bool HasScanner(); // false if no function is registered or a scan is running
void ScanPicture(HWND receiver);
// Converts the page, a packed bitmap, and frees it. Keeps its resolution, so that it can be printed in its original
// size.
OwnedImage TakeScannedPage(HGLOBAL page);

extern bool TwainAcquireActive; // true while any window is scanning
