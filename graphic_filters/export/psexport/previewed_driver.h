// Writes a PostScript file, with a small TIFF picture behind it for programs that can't draw PostScript.
#pragma once

#include "graphic_filters/export/psexport/ps_driver.h"
#include "graphic_filters/framework/tiff_preview.h"

class PreviewedDriver : public DeviceDriver {
public:
    DeviceAbilities abilities() const override { return driver.abilities(); }
    int open(const OpenRecord& record) override;
    int perform(const Operation& operation) override;
    int close() override;

private:
    int paintBackground(); // fills the page in the preview

    PsDriver driver;
    OutputFile* output = nullptr;
    std::unique_ptr<TiffPreview> preview; // only for EPS files, if the settings want it
    Operation extent, paper;              // size and colour of the page
};
