#include "photo_browser/base/scanning.h"

bool TwainAcquireActive = false;

namespace {
Scanning& registered() {
    static Scanning scanner;
    return scanner;
}
} // namespace

void RegisterScanner(Scanning scanner) { registered() = std::move(scanner); }
bool HasScanner() { return registered() && !TwainAcquireActive; }
void ScanPicture(HWND receiver) {
    if (HasScanner()) registered()(receiver);
}
