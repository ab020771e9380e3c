/*
 * Collects output in `bytes` and hands it to a block writer whenever the next piece would exceed
 * 128 KB, or keeps all of it in memory if there is no file name. `written` counts the bytes of
 * both kinds, so positions don't depend on what is still buffered. A failure stays in `error` and
 * is returned by later calls.
 */
#include "graphic_filters/framework/output_file.h"

#include <algorithm>

namespace {
constexpr size_t bufferSize = 1 << 17;
}

Result<OutputFile> OutputFile::create(const std::string& name) {
    OutputFile output;
    if (name.empty()) return output;
    auto file = ReplaceFile::open(name);
    if (!file) return file.error();
    output.file = std::make_unique<BlockWriter>(std::move(*file));
    return output;
}

int OutputFile::write(const void* data, size_t count) {
    if (error) return error;
    const auto* first = static_cast<const uint8_t*>(data);
    written += count;
    if (file && bytes.size() + count > bufferSize) {
        if (count > bufferSize) {
            // The buffered bytes must reach the file before this large block, or the output would
            // be out of order.
            ReplaceFile* const target = flush();
            return error = target && target->write(data, count) ? 0 : int(driverFile);
        }
        if (!file->add(bytes)) return error = driverFile;
        bytes.reserve(bufferSize);
    }
    bytes.insert(bytes.end(), first, first + count);
    return 0;
}

ReplaceFile* OutputFile::flush() {
    // Blocks that were added earlier come first, hence finish() before the remaining bytes.
    ReplaceFile& target = file->finish();
    if (!target.write(bytes.data(), bytes.size())) error = driverFile;
    bytes.clear();
    return error ? nullptr : &target;
}

int OutputFile::overwrite(uint64_t position, std::string_view text) {
    if (error || position + text.size() > written) return error = error ? error : int(driverFile);
    if (!file) {
        std::copy(text.begin(), text.end(), bytes.begin() + long(position));
        return 0;
    }
    // After the flush, the whole range to replace is in the file.
    ReplaceFile* const target = flush();
    if (!target) return error;
    // The final seek lets later writes append again.
    const bool done =
        target->file().seek(int64_t(position)) && target->write(text) && target->file().seek(0, SeekFrom::end);
    return error = done ? 0 : int(driverFile);
}

int OutputFile::commit() {
    if (!file || error) return error;
    ReplaceFile* const target = flush();
    return error = target && target->commit() ? 0 : int(driverFile);
}
