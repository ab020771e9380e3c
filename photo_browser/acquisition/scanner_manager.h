// The scanners of this computer as image sources. Each has a small dialog with its settings.
#pragma once

#include "photo_browser/acquisition/twain_records.h"

TwainEntry* GetScannerManager(); // null: the program can't use scanners here
