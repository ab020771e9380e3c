// The preview in a vector file, for programs that can't draw the file itself. The driver of "tiffexport" makes it from
// the same operations.
#pragma once

#include "graphic_filters/framework/export_run.h"
#include "graphic_filters/framework/export_settings.h"

class TiffPreview {
public:
    static Result<std::unique_ptr<TiffPreview>> open(const PsSettings& settings, HostSession* session);

    // Each returns 0 or the first error.
    int perform(const Operation& operation) { return driver->perform(operation); }
    int close() { return driver->close(); }
    const std::vector<uint8_t>& file() const { return output.memory(); } // valid after close()

private:
    TiffPreview(OutputFile output, std::unique_ptr<DeviceDriver> driver)
        : output(std::move(output))
        , driver(std::move(driver)) {}

    OutputFile output;
    Profile profile;
    std::unique_ptr<DeviceDriver> driver;
};
