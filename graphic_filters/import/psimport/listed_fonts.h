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
    explicit ListedFonts(const Profile& profile); // its fonts, or else the usual ones of printers
    const Names& faces() const { return used; }   // as the picture names them

    // The place in the list, from 0, of the font that can set this text. The system may have none that looks like it
    // and would take another one: its letters have other widths.
    std::optional<int> find(const TextEvent& text) const;

private:
    bool hasWidths(size_t index, const TextEvent& text) const;

    Names wanted, used;
    enum Answer : char { Unknown, Fits, Differs };
    mutable std::array<std::atomic<Answer>, 32> answers{};
};
