// Scanners: which there are, how each can be set, and its pages. Calls wait for the device and may be stopped from
// other threads, so they belong on a worker.
#pragma once

#include <memory>
#include <stop_token>
#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

struct ScannerInfo {
    std::string device, name; // for openScanner(), for people
};

// One of several values; none where the device has no choice.
struct ScanChoice {
    std::vector<std::string> values;
    std::string value;
};

struct ScanSettings {
    ScanChoice source, mode, resolution; // as the device names them; dots per inch
    double widest = 0, longest = 0;      // in mm; 0: the device doesn't say
    double width = 0, height = 0;        // what is scanned, from the upper left corner
};

struct ScanFrame {
    enum Samples { Grey, Colours, Red, Green, Blue } samples = Grey; // the last three come as frames of their own
    int bits = 8;                                                    // of each sample: 1 (set is black), 8 or 16
    int width = 0, height = 0;                                       // height -1: known at the end
    size_t rowBytes = 0;
};

class ScanReceiver {
public:
    virtual ~ScanReceiver() = default;
    virtual Result<void> begin(const ScanFrame& frame, int resolution) = 0;
    virtual Result<void> add(const uint8_t* bytes, size_t count) = 0;
};

enum class ScanEnd {
    LastPage,
    MayHaveMore, // the device takes the next page by itself, with the next call
    NoMorePaper  // and nothing has been scanned
};

class Scanner {
public:
    virtual ~Scanner() = default;
    virtual ScanSettings settings() = 0;
    virtual Result<void> set(const ScanSettings& wanted) = 0; // takes the nearest that is possible
    virtual Result<ScanEnd> scan(ScanReceiver& receiver, const std::stop_token& stop) = 0;
};

bool canScan(); // false: the part that knows scanners is missing
Result<std::vector<ScannerInfo>> findScanners();
Result<std::unique_ptr<Scanner>> openScanner(const std::string& device);

#pragma GCC visibility pop

// The border to the plug-in that knows the devices.
class ScannerService {
public:
    virtual ~ScannerService() = default;
    virtual Result<std::vector<ScannerInfo>> find() = 0;
    virtual Result<std::unique_ptr<Scanner>> open(const std::string& device) = 0;
};
// What the plug-in exports, under the name "scannerService". It lives as long as the process.
using GetScannerService = ScannerService*();
