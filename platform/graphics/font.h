// What a font handle stands for. Its face and letters are found when a context draws with it, at the context's scale.
#pragma once

#include <memory>
#include <mutex>

#include "platform/graphics/text.h"

class SizedFont;

struct DeviceScale {
    double x = 1, y = 1; // pixels for one unit of the font's description, both positive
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
    mutable std::mutex lock; // of the two below: the last answer, as most fonts are drawn at one scale only
    mutable DeviceScale lastScale;
    mutable std::shared_ptr<SizedFont> last;
};

std::shared_ptr<const Font> interfaceFont();
