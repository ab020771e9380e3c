// Looks for scanners, which takes a while where some are in the network. Nothing: the user didn't want to wait.
#pragma once

#include <optional>

#include "platform/media/scanner.h"

std::optional<Result<std::vector<ScannerInfo>>> SearchScanners(HWND owner);
