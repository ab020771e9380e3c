// A page on its way from a scanner: what comes in frames and samples becomes one packed bitmap.
#pragma once

#include "platform/media/scanner.h"

#pragma GCC visibility push(default)

class ScannedPage : public ScanReceiver {
public:
    ScannedPage() = default;
    ~ScannedPage() override;
    ScannedPage(const ScannedPage&) = delete;
    ScannedPage& operator=(const ScannedPage&) = delete;

    Result<void> begin(const ScanFrame& next, int resolution) override;
    Result<void> add(const uint8_t* bytes, size_t count) override;
    // With 1, 8 or 24 bits; the caller's own. An error when the page has no complete row.
    Result<HGLOBAL> take();

private:
    Result<void> makeRoom(int rows);
    Result<void> addRow();

    HGLOBAL block = nullptr;
    ScanFrame frame;
    int dpi = 0, depth = 0, rows = 0, row = 0; // rows: there is room for so many; row: of this frame
    size_t headBytes = 0, rowBytes = 0;
    std::vector<uint8_t> pending; // the beginning of a row
};

#pragma GCC visibility pop
