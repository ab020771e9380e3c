// Maker's notes: the Exif data that only the manufacturer of a camera documents. Most are directories whose addresses
// are relative to the whole Exif block, so a note can't simply be moved.
#pragma once

#include <cstdint>
#include <span>

// Whether all addresses in the note at position `at` refer to data inside it. Also false for notes in unknown formats.
bool isWholeMakerNote(std::span<const uint8_t> note, uint32_t at);

// Adjusts the addresses in a note that was moved. Notes in unknown formats, and those with addresses relative to their
// own beginning, don't change.
void moveMakerNote(std::span<uint8_t> note, uint32_t from, uint32_t to);
