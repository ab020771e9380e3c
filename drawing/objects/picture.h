// A picture in a drawing. It stays the file that it came from, and is decoded while somebody looks at it.
#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "drawing/document/transport_record.h"
#include "drawing/painting/printed_picture.h"
#include "imaging/metadata/stored_picture.h"

class Picture {
public:
    explicit Picture(std::vector<uint8_t> file);
    ~Picture();
    Picture(const Picture&) = delete;

    std::span<const uint8_t> file() const { return *bytes; }
    const StoredPhotograph* photograph() const; // null: it is something else
    // Not much larger than needed. Without colours when the file is damaged. From any thread.
    std::shared_ptr<const KblStoredPicture> pixels(SIZE atLeast) const;

private:
    const std::shared_ptr<const std::vector<uint8_t>> bytes;
    mutable std::optional<StoredPhotograph> packed;
    mutable bool isExamined = false;
    mutable std::mutex decoding; // once for all threads that wait for it
};

// Where a bitmap style's record says that the picture is. Only the last form may come from a file.
enum class PictureSource : uint32_t { image, path, record };
// Of the last form.
uint32_t pictureRecordSize(std::span<const uint8_t> file);
void writePictureRecord(void* record, std::span<const uint8_t> file);

inline PictureSource pictureSource(const tagVNXTRANSPORTHEADER& record) { return PictureSource(record.reserved); }
