/*
 * Collects the codecs of the formats in one table, which is built on the first call and shared by
 * later ones.
 */
#include "imaging/core/codec.h"

using Codec = FormatCodec();
// These are declarations of functions, not of objects, since Codec is a function type.
Codec bmiCodec, pngCodec, jpegCodec, pcxCodec, gifCodec, tiffCodec, bmpCodec, wpgCodec, icoCodec, macCodec, tgaCodec,
    pcdCodec, psdCodec;

const std::vector<FormatCodec>& formatTable() {
    static const std::vector<FormatCodec> table = {bmiCodec(),  pngCodec(), jpegCodec(), pcxCodec(), gifCodec(),
                                                   tiffCodec(), bmpCodec(), wpgCodec(),  icoCodec(), macCodec(),
                                                   tgaCodec(),  pcdCodec(), psdCodec()};
    return table;
}
