// Lists scanners, changes their settings and scans pages. The functions wait for the device and can be cancelled from
// other threads, so call them on a worker thread.
#pragma once

#include <memory>
#include <stop_token>
#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

struct ScannerInfo {
    std::string device, name; // device: for openScanner(); name: for the user
};

// A setting with a list of values; empty if the device doesn't offer a choice.
struct ScanChoice {
    std::vector<std::string> values;
    std::string value;
};

struct ScanSettings {
    ScanChoice source, mode, resolution; // with the device's own names; resolutions in dots per inch
    double widest = 0, longest = 0;      // in mm; 0: unknown
    double width = 0, height = 0;        // the scanned area, from the upper left corner
};

struct ScanFrame {
    enum Samples { Grey, Colours, Red, Green, Blue } samples = Grey; // Red, Green and Blue are sent as separate frames
    int bits = 8;                                                    // per sample: 1 (1 is black), 8 or 16
    int width = 0, height = 0;                                       // height -1: only known at the end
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
    MayHaveMore, // the device feeds the next page itself; call scan() again
    NoMorePaper  // nothing was scanned
};

class Scanner {
public:
    virtual ~Scanner() = default;
    virtual ScanSettings settings() = 0;
    virtual Result<void> set(const ScanSettings& wanted) = 0; // selects the nearest possible values
    virtual Result<ScanEnd> scan(ScanReceiver& receiver, const std::stop_token& stop) = 0;
};

bool canScan(); // false: the plug-in or its library is missing
Result<std::vector<ScannerInfo>> findScanners();
Result<std::unique_ptr<Scanner>> openScanner(const std::string& device);

#pragma GCC visibility pop

// The interface of the plug-in that accesses the devices.
class ScannerService {
public:
    virtual ~ScannerService() = default;
    virtual Result<std::vector<ScannerInfo>> find() = 0;
    virtual Result<std::unique_ptr<Scanner>> open(const std::string& device) = 0;
};
// The type of the function "scannerService", which the plug-in exports. The service exists as long as the process.
using GetScannerService = ScannerService*();
