#include "graphic_filters/framework/output_file.h"

#include <algorithm>

namespace {
constexpr size_t bufferSize = 1 << 16;
}

Result<OutputFile> OutputFile::create(const std::string& name) {
    OutputFile output;
    if (name.empty()) return output;
    auto file = ReplaceFile::open(name);
    if (!file) return file.error();
    output.file = std::move(*file);
    return output;
}

int OutputFile::write(const void* data, size_t count) {
    if (error) return error;
    const auto* first = static_cast<const uint8_t*>(data);
    written += count;
    if (file && bytes.size() + count > bufferSize) {
        if (flush()) return error;
        if (count > bufferSize) return error = file->write(data, count) ? 0 : int(driverFile);
    }
    bytes.insert(bytes.end(), first, first + count);
    return 0;
}

int OutputFile::flush() {
    if (!file || error) return error;
    if (!file->write(bytes.data(), bytes.size())) error = driverFile;
    bytes.clear();
    return error;
}

int OutputFile::overwrite(uint64_t position, std::string_view text) {
    if (error || position + text.size() > written) return error = error ? error : int(driverFile);
    if (!file) {
        std::copy(text.begin(), text.end(), bytes.begin() + long(position));
        return 0;
    }
    if (flush()) return error;
    const bool done = file->file().seek(int64_t(position)) && file->write(text) && file->file().seek(0, SeekFrom::end);
    return error = done ? 0 : int(driverFile);
}

int OutputFile::commit() {
    if (flush() || !file) return error;
    return error = file->commit() ? 0 : int(driverFile);
}
