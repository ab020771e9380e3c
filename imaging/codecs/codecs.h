// Every codec by name, for the table.
#pragma once

#include "imaging/core/codec.h"

const RowCodec& bmpRows();
const StreamReader& bmpReader();
const RowCodec& jpegRows();
const StreamReader& jpegReader();
const StreamWriter& jpegWriter();
const RowCodec& pngRows();
const StreamReader& pngReader();
const StreamWriter& pngWriter();
const RowCodec& tiffRows();
const StreamReader& tiffReader();
const StreamWriter& tiffWriter();
const RowCodec& pcxRows();
const StreamWriter& pcxWriter();
const RowCodec& tgaRows();
const RowCodec& wpgRows();
const RowCodec& macRows();
const RowCodec& bmiRows();
const RowCodec& icoRows();
const StreamReader& icoReader();
const StreamWriter& icoWriter();
const RowCodec& psdRows();
const StreamReader& psdReader();
const RowCodec& gifRows();
const StreamReader& gifReader();
const StreamWriter& gifWriter();
const RowCodec& pcdRows();
