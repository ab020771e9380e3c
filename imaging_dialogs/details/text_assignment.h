// The texts that many pictures get. Values that aren't set stay unchanged in each picture.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "imaging_dialogs/details/picture_texts.h"
#include "platform/base/result.h"

struct TextAssignment {
    std::optional<std::string> title, author, description, photographer, editor;
    std::optional<Moment> taken, digitised;
    bool replacesKeywords = false; // replaces all keywords by keywordsToAdd; ignores keywordsToRemove
    std::vector<std::string> keywordsToAdd, keywordsToRemove;

    // Can be called on any thread. Doesn't decode the picture.
    Result<void> ApplyTo(const std::string& path) const;
};
