// Searches for scanners, which may take some time in a network. Returns nothing if the user has cancelled.
#pragma once

#include <optional>

#include "platform/media/scanner.h"

std::optional<Result<std::vector<ScannerInfo>>> SearchScanners(HWND owner);
