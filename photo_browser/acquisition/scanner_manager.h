// Provides the computer's scanners as TWAIN sources. Each has a small dialog for its settings.
#pragma once

#include "photo_browser/acquisition/twain_records.h"

TwainEntry* GetScannerManager(); // null if scanners aren't supported
