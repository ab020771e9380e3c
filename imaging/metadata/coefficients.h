// The DCT coefficients of a JPEG picture as blocks in rows and columns.
#pragma once

#include <vector>

#include "imaging/codecs/jpeg_library.h"
#include "imaging/core/image_store.h"
#include "imaging/metadata/jpeg_turn.h"

// The blocks of one component.
struct BlockPlane {
    std::vector<JBLOCKROW> rows;
    int columns = 0;
};

// How to find the blocks of a rotated or mirrored picture: each axis may be reversed, and the axes may be swapped.
struct BlockTurn {
    explicit BlockTurn(Turn turn);
    bool exchanged = false, backwardsX = false, backwardsY = false;
};

// wholeColumns and wholeRows: the number of blocks that the picture fills completely. Only these are mirrored.
void turnBlocks(const BlockPlane& from, const BlockPlane& to, BlockTurn turn, int wholeColumns, int wholeRows);

// Returns the picture at an eighth of its size, computed from the average of each block. Null if thumbnails don't
// support its colour space.
Pixels smallPicture(const jpeg_compress_struct& info, const std::vector<BlockPlane>& planes);
