/*
 * Rotates and mirrors JPEG pictures without decoding them to pixels, and computes small previews
 * from the same kind of blocks. BlockTurn describes a turn from the target's point of view,
 * turnBlocks() walks the target and fetches each block from its place in the source, and
 * turnBlock() then transposes and negates the coefficients inside it. The target must already have
 * its rows, since turnBlocks() allocates nothing. smallPicture() needs only the first coefficient
 * of a block.
 */
#include "imaging/metadata/coefficients.h"

#include <algorithm>
#include <cstring>

namespace {
// A row of a block, processed at once.
using Row = int16_t __attribute__((vector_size(16)));
static_assert(sizeof(JBLOCK) == 8 * sizeof(Row));
constexpr Row oddColumns = {0, -1, 0, -1, 0, -1, 0, -1}, all = {-1, -1, -1, -1, -1, -1, -1, -1};

struct Signs {
    Row even{}, odd{}; // masks for the coefficients to be negated in even and odd rows
    // Mirroring a block keeps its even frequencies and negates the odd ones. With both axes
    // reversed, a coefficient in an odd row and an odd column is negated twice, so odd rows negate
    // the even columns instead.
    Signs(bool backwardsX, bool backwardsY)
        : even(backwardsX ? oddColumns : Row{})
        , odd(backwardsY ? even ^ all : even) {}
};

// Transposes a block by interleaving pairs of rows three times.
void exchange(Row (&rows)[8]) {
    for (int round = 0; round < 3; ++round) {
        Row next[8];
        for (int i = 0; i < 4; ++i) {
            // Each round sends row r, column c to row 2 * (r % 4) + c / 4 and column 2 * (c % 4) +
            // r / 4. Row 1, column 6 thus moves to (3, 4), (7, 0) and finally (6, 1).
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
    // Must come before the signs, whose masks refer to the rows and columns of the target.
    if constexpr (exchanged) exchange(rows);
    for (int i = 0; i < 8; ++i) {
        const Row mask = i % 2 ? signs.odd : signs.even;
        // A mask of -1 negates in two's complement: 5 becomes -6, then -5. A mask of 0 changes
        // nothing.
        rows[i] = (rows[i] ^ mask) - mask;
    }
    std::memcpy(to, rows, sizeof rows);
}

// Number of rows processed at once, since adjacent blocks of one picture are far apart in the other.
constexpr int tile = 8;

template <bool exchanged>
void turnAll(const BlockPlane& from, const BlockPlane& to, BlockTurn turn, int wholeColumns, int wholeRows) {
    const int rowCount = int(to.rows.size());
    for (int top = 0; top < rowCount; top += tile)
        for (int x = 0; x < to.columns; ++x) {
            const bool backX = turn.backwardsX && x < wholeColumns;
            // Blocks at the partly filled edge stay in place: with 10 whole columns, column 0
            // comes from 9, but column 10 from 10.
            const int fromX = backX ? wholeColumns - 1 - x : x;
            for (int y = top; y < std::min(top + tile, rowCount); ++y) {
                const bool backY = turn.backwardsY && y < wholeRows;
                const int fromY = backY ? wholeRows - 1 - y : y;
                const JBLOCK& block = exchanged ? from.rows[size_t(fromX)][fromY] : from.rows[size_t(fromY)][fromX];
                turnBlock<exchanged>(block, to.rows[size_t(y)][x], Signs(backX, backY));
            }
        }
}

uint8_t sample(const jpeg_compress_struct& info, const std::vector<BlockPlane>& planes, int component, int x, int y) {
    const jpeg_component_info& about = info.comp_info[component];
    const BlockPlane& plane = planes[size_t(component)];
    const int column = x * about.h_samp_factor / info.comp_info[0].h_samp_factor;
    const int row = y * about.v_samp_factor / info.comp_info[0].v_samp_factor;
    const JBLOCK& block = plane.rows[std::min(size_t(row), plane.rows.size() - 1)][std::min(column, plane.columns - 1)];
    // The first coefficient is eight times the block's average, which is stored less 128: 10 with
    // a quantizer of 16 gives 160 / 8 + 128 = 148.
    const int average = block[0] * int(info.quant_tbl_ptrs[about.quant_tbl_no]->quantval[0]) / 8 + 128;
    return uint8_t(std::clamp(average, 0, 255));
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

Pixels smallPicture(const jpeg_compress_struct& info, const std::vector<BlockPlane>& planes) {
    const bool grey = info.jpeg_color_space == JCS_GRAYSCALE;
    if (!grey && info.jpeg_color_space != JCS_YCbCr) return {};
    const jpeg_component_info& first = info.comp_info[0];
    for (int i = 1; i < info.num_components; ++i) // chroma must not have a higher resolution than luminance
        if (info.comp_info[i].h_samp_factor > first.h_samp_factor ||
            info.comp_info[i].v_samp_factor > first.v_samp_factor)
            return {};
    const Pixels pixels = newPixels((info.image_width + 7) / 8, (info.image_height + 7) / 8, 24);
    for (int y = 0; y < pixels->height; ++y)
        for (int x = 0; x < pixels->width; ++x) {
            const int light = sample(info, planes, 0, x, y);
            const int blue = grey ? 0 : sample(info, planes, 1, x, y) - 128;
            const int red = grey ? 0 : sample(info, planes, 2, x, y) - 128;
            uint8_t* pixel = pixels->row(y) + x * 3;
            // The factors are in thousandths, and pixels are stored as blue, green, red.
            pixel[0] = uint8_t(std::clamp(light + 1772 * blue / 1000, 0, 255));
            pixel[1] = uint8_t(std::clamp(light - (344 * blue + 714 * red) / 1000, 0, 255));
            pixel[2] = uint8_t(std::clamp(light + 1402 * red / 1000, 0, 255));
        }
    return pixels;
}
