#include "photo_browser/base/scanning.h"

namespace {
Scanner& registered() {
    static Scanner scanner;
    return scanner;
}
} // namespace

void RegisterScanner(Scanner scanner) { registered() = std::move(scanner); }
bool HasScanner() { return bool(registered()); }
void ScanPicture(HWND receiver) {
    if (HasScanner()) registered()(receiver);
}
