// Texts in these fonts stay texts, as far as the system has them; those in others are drawn as outlines.
#pragma once

#include <array>
#include <atomic>
#include <optional>

#include "graphic_filters/framework/profile.h"
#include "graphic_filters/import/psimport/paint_events.h"

// Any thread may ask.
class ListedFonts {
public:
    // The profile's fonts, or else those of the document that the system has, and the usual ones of printers.
    ListedFonts(const Profile& profile, const std::vector<std::string>& ofDocument);
    const Names& faces() const { return used; } // as the picture names them

    // The place in the list, from 0, of the font that can set this text. The system may have none that looks like it
    // and would take another one: its letters have other widths.
    std::optional<int> find(const TextEvent& text) const;

private:
    bool hasWidths(size_t index, const TextEvent& text) const;

    static constexpr size_t most = 32;
    Names wanted, used;
    enum Answer : char { Unknown, Fits, Differs };
    mutable std::array<std::atomic<Answer>, most> answers{};
};
