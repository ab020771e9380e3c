// The records that bitmap styles are made of.
#pragma once

#include <span>

#include "drawing/document/transport_record.h"

// Where a bitmap style's record says that the picture is. Only the last form may come from a file.
enum class PictureSource : uint32_t { image, path, record };
// Of the last form.
uint32_t pictureRecordSize(size_t bytes);
void writePictureRecord(void* record, std::span<const uint8_t> file);

inline PictureSource pictureSource(const tagVNXTRANSPORTHEADER& record) { return PictureSource(record.reserved); }
