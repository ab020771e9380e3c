// Samsung phones append named blocks to a photograph: films, sounds, data of the camera, and pictures from which the
// photograph was made. A directory at the end of the file lists them.
#pragma once

#include <cstdint>
#include <vector>

// To be called if the pixels have changed, with the data that follow the photograph: removes blocks that show the old
// pixels, such as pictures and depth maps. Films keep their distance from the end of the file.
void dropPictureBlocks(std::vector<uint8_t>& trailer);
