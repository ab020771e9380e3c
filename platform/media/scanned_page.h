// Assembles the frames and samples that a scanner sends into one packed bitmap.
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
    // With 1, 8 or 24 bits; the caller owns it. An error if there isn't one complete row.
    Result<HGLOBAL> take();

private:
    Result<void> makeRoom(int rows);
    Result<void> addRow();

    HGLOBAL block = nullptr;
    ScanFrame frame;
    int dpi = 0, depth = 0, rows = 0, row = 0; // rows: allocated rows; row: the current one of this frame
    size_t headBytes = 0, rowBytes = 0;
    std::vector<uint8_t> pending; // an incomplete row
};

#pragma GCC visibility pop
