// A sink that draws nothing and reports success, for contexts that only record.
#pragma once

#include "platform/graphics/context.h"

class SilentSink : public Sink {
public:
    explicit SilentSink(DeviceInfo info)
        : info(info) {
        // Overrides what the caller passed, so the context always reports a metafile while size
        // and resolution stay as given. The parameter hides the member, hence `this->`.
        this->info.technology = DT_METAFILE;
    }
    DeviceInfo device() const override { return info; }
    bool draw(const DrawState&, const Figure&, Paint) override { return true; }
    bool draw(const DrawState&, const RoundBox&, Paint) override { return true; }
    bool fill(const DrawState&, std::span<const RECT>, const Brush&, BinaryTable) override { return true; }
    bool copy(const DrawState&, const BlockCopy&) override { return true; }
    bool blend(const DrawState&, const BlockCopy&) override { return true; }
    // PostScript and reading pixels keep the base class's answers: not supported.
    bool text(const DrawState&, const TextRun&) override { return true; }

private:
    DeviceInfo info;
};
