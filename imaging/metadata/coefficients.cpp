#include "imaging/metadata/coefficients.h"

#include <algorithm>
#include <cstring>

namespace {
// A row of a block at once.
using Row = int16_t __attribute__((vector_size(16)));
static_assert(sizeof(JBLOCK) == 8 * sizeof(Row));
constexpr Row oddColumns = {0, -1, 0, -1, 0, -1, 0, -1}, all = {-1, -1, -1, -1, -1, -1, -1, -1};

struct Signs {
    Row even{}, odd{}; // the coefficients that are negated in even and odd rows
    Signs(bool backwardsX, bool backwardsY)
        : even(backwardsX ? oddColumns : Row{})
        , odd(backwardsY ? even ^ all : even) {}
};

// Three rounds of shuffling pairs of rows exchange rows and columns.
void exchange(Row (&rows)[8]) {
    for (int round = 0; round < 3; ++round) {
        Row next[8];
        for (int i = 0; i < 4; ++i) {
            next[2 * i] = __builtin_shufflevector(rows[i], rows[i + 4], 0, 8, 1, 9, 2, 10, 3, 11);
            next[2 * i + 1] = __builtin_shufflevector(rows[i], rows[i + 4], 4, 12, 5, 13, 6, 14, 7, 15);
        }
        std::copy_n(next, 8, rows);
    }
}

template <bool exchanged>
void turnBlock(const JBLOCK& from, JBLOCK& to, const Signs& signs) {
    Row rows[8];
    std::memcpy(rows, from, sizeof rows);
    if constexpr (exchanged) exchange(rows);
    for (int i = 0; i < 8; ++i) {
        const Row mask = i % 2 ? signs.odd : signs.even;
        rows[i] = (rows[i] ^ mask) - mask;
    }
    std::memcpy(to, rows, sizeof rows);
}

constexpr int tile = 8; // rows at a time: what lies side by side in one picture lies far apart in the other

template <bool exchanged>
void turnAll(const BlockPlane& from, const BlockPlane& to, BlockTurn turn, int wholeColumns, int wholeRows) {
    const int rowCount = int(to.rows.size());
    for (int top = 0; top < rowCount; top += tile)
        for (int x = 0; x < to.columns; ++x) {
            const bool backX = turn.backwardsX && x < wholeColumns;
            const int fromX = backX ? wholeColumns - 1 - x : x;
            for (int y = top; y < std::min(top + tile, rowCount); ++y) {
                const bool backY = turn.backwardsY && y < wholeRows;
                const int fromY = backY ? wholeRows - 1 - y : y;
                const JBLOCK& block = exchanged ? from.rows[size_t(fromX)][fromY] : from.rows[size_t(fromY)][fromX];
                turnBlock<exchanged>(block, to.rows[size_t(y)][x], Signs(backX, backY));
            }
        }
}

} // namespace

BlockTurn::BlockTurn(Turn turn)
    : exchanged(isQuarter(turn))
    , backwardsX(turn == Turn::flipHorizontally || turn == Turn::right || turn == Turn::half ||
                 turn == Turn::transverse)
    , backwardsY(turn == Turn::flipVertically || turn == Turn::left || turn == Turn::half || turn == Turn::transverse) {
}

void turnBlocks(const BlockPlane& from, const BlockPlane& to, BlockTurn turn, int wholeColumns, int wholeRows) {
    (turn.exchanged ? turnAll<true> : turnAll<false>)(from, to, turn, wholeColumns, wholeRows);
}
