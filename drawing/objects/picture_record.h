// Records of bitmap styles.
#pragma once

#include <span>

#include "drawing/document/transport_record.h"

// The source of the picture in the record of a bitmap style. Only `record` is accepted from files.
enum class PictureSource : uint32_t { image, path, record };
// Size of a PictureSource::record with a file of that many bytes.
uint32_t pictureRecordSize(size_t bytes);
void writePictureRecord(void* record, std::span<const uint8_t> file);

inline PictureSource pictureSource(const tagVNXTRANSPORTHEADER& record) { return PictureSource(record.reserved); }
