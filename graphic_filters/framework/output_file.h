// The output of an export filter. An existing file is replaced only by commit(), so it remains unchanged after an
// error. Without a file name, the bytes stay in memory.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "graphic_filters/framework/block_writer.h"
#include "graphic_filters/framework/filter_results.h"

class OutputFile {
public:
    static Result<OutputFile> create(const std::string& name);

    // Each returns 0 or driverFile. After an error, all further calls fail.
    int write(const void* bytes, size_t count);
    int write(std::string_view text) { return write(text.data(), text.size()); }
    // Replaces bytes that were written before, such as lengths that are known later.
    int overwrite(uint64_t position, std::string_view bytes);
    uint64_t position() const { return written; }

    int commit();
    const std::vector<uint8_t>& memory() const { return bytes; } // the output without a file name

private:
    ReplaceFile* flush(); // null if that failed

    std::unique_ptr<BlockWriter> file;
    std::vector<uint8_t> bytes; // with a file name: the bytes that aren't written yet
    uint64_t written = 0;
    int error = 0;
};
