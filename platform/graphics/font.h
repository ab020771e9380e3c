// The object behind a font handle. The font file and its glyphs are looked up when a context draws with it, for the
// scale of that context.
#pragma once

#include <memory>
#include <mutex>

#include "platform/graphics/text.h"

class SizedFont;

struct DeviceScale {
    double x = 1, y = 1; // pixels per unit of the font's description; both positive
    bool operator==(const DeviceScale&) const = default;
};

class Font {
public:
    explicit Font(LOGFONT description)
        : request(std::move(description)) {}
    const LOGFONT& description() const { return request; }
    std::shared_ptr<SizedFont> at(DeviceScale scale) const;

private:
    LOGFONT request;
    mutable std::mutex lock; // guards the cached result below: most fonts are used at one scale only
    mutable DeviceScale lastScale;
    mutable std::shared_ptr<SizedFont> last;
};

std::shared_ptr<const Font> interfaceFont();
