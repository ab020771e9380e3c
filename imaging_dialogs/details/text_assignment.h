// One text for many pictures. What isn't set stays as each picture has it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

struct TextAssignment {
    std::optional<std::string> title, author, description, photographer, editor;
    std::optional<SYSTEMTIME> taken, digitised;
    bool replacesKeywords = false; // else the second list leaves and the first comes
    std::vector<std::string> keywordsToAdd, keywordsToRemove;

    // On any thread. The picture isn't decoded.
    Result<void> ApplyTo(const std::string& path) const;
};
