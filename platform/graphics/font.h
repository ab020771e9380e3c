// What a font handle stands for. Its face and letters are found when a context draws with it, at the context's scale.
#pragma once

#include "platform/graphics/text.h"

class Font {
public:
    explicit Font(LOGFONT description)
        : request(std::move(description)) {}
    const LOGFONT& description() const { return request; }

private:
    LOGFONT request;
};
