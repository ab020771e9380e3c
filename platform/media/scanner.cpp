/*
 * Forwards the scanner functions to a plug-in that is loaded at the first call; without it,
 * canScan() is false and the others return an error.
 */
#include "platform/media/scanner.h"

#include "platform/base/module.h"

namespace {
ScannerService* service() {
    // Initialized once, even with several threads calling; a failed load is remembered too and not
    // retried.
    static ScannerService* const opened = []() -> ScannerService* {
        const auto module = loadModule("ScannerService");
        auto* get = module ? procAddress<GetScannerService>(*module, "scannerService") : nullptr;
        return get ? get() : nullptr;
    }();
    return opened;
}
const Error missing{-1, "the part of the program that knows scanners is missing"};
} // namespace

bool canScan() { return service(); }

Result<std::vector<ScannerInfo>> findScanners() {
    if (!service()) return missing;
    return service()->find();
}

Result<std::unique_ptr<Scanner>> openScanner(const std::string& device) {
    if (!service()) return missing;
    return service()->open(device);
}
