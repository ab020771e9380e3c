// The coefficients of a photograph as blocks that can be reached by row and column.
#pragma once

#include <vector>

#include "imaging/codecs/jpeg_library.h"
#include "imaging/core/image_store.h"
#include "imaging/metadata/jpeg_turn.h"

// Of one component.
struct BlockPlane {
    std::vector<JBLOCKROW> rows;
    int columns = 0;
};

// How the blocks of a turned picture are found: each axis may run backwards, and both may change places.
struct BlockTurn {
    explicit BlockTurn(Turn turn);
    bool exchanged = false, backwardsX = false, backwardsY = false;
};

// The whole blocks are those that the picture fills: only they change sides.
void turnBlocks(const BlockPlane& from, const BlockPlane& to, BlockTurn turn, int wholeColumns, int wholeRows);

// The picture at an eighth of its size, from the blocks' averages. Null for colours that thumbnails don't have.
Pixels smallPicture(const jpeg_compress_struct& info, const std::vector<BlockPlane>& planes);
