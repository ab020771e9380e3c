// The fonts whose texts remain texts if the system has them. Texts in other fonts are drawn as outlines.
#pragma once

#include <array>
#include <atomic>
#include <optional>

#include "graphic_filters/framework/profile.h"
#include "graphic_filters/import/psimport/paint_events.h"

// Thread-safe.
class ListedFonts {
public:
    // Uses the profile's fonts. If it has none: those of the document that are installed, then the standard fonts of
    // printers.
    ListedFonts(const Profile& profile, const std::vector<std::string>& ofDocument);
    const Names& faces() const { return used; } // their names in the picture

    // Returns the position of the text's font in the list, from 0. Returns nothing if the system would replace the font
    // by one whose letters have other widths.
    std::optional<int> find(const TextEvent& text) const;

private:
    bool hasWidths(size_t index, const TextEvent& text) const;

    static constexpr size_t most = 32;
    Names wanted, used;
    enum Answer : char { Unknown, Fits, Differs };
    mutable std::array<std::atomic<Answer>, most> answers{};
};
