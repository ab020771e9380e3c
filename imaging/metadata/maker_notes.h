// The part of Exif data that only the camera's maker understands. Most notes are directories whose addresses count from
// the same place as those around them, so a note can't simply move.
#pragma once

#include <cstdint>
#include <span>

// Whether all that the note at this place points to lies in it. False also for notes of other kinds.
bool isWholeMakerNote(std::span<const uint8_t> note, uint32_t at);

// Sets the addresses inside a note right that lay at one place and lies at another now. Notes of other kinds, and those
// that count from their own beginning, stay as they are.
void moveMakerNote(std::span<uint8_t> note, uint32_t from, uint32_t to);
