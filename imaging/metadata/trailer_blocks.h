// Samsung's phones put named blocks behind a photograph, and a directory that is looked for from the file's end: films,
// sounds, notes of the camera, and pictures that the photograph was made from.
#pragma once

#include <cstdint>
#include <vector>

// For new pixels, from what stands behind the photograph: takes out blocks that show the old ones, as pictures or depth
// maps do. Films stay as far from the end as they were.
void dropPictureBlocks(std::vector<uint8_t>& trailer);
