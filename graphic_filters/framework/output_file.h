// What an export filter writes. The target changes only with commit(), so whatever fails before leaves the old file as
// it was. Without a name the bytes stay in memory.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "graphic_filters/framework/block_writer.h"
#include "graphic_filters/framework/filter_results.h"

class OutputFile {
public:
    static Result<OutputFile> create(const std::string& name);

    // Each gives 0, or driverFile; that it happened is remembered.
    int write(const void* bytes, size_t count);
    int write(std::string_view text) { return write(text.data(), text.size()); }
    // Over what stands there already, for lengths that are known later.
    int overwrite(uint64_t position, std::string_view bytes);
    uint64_t position() const { return written; }

    int commit();
    const std::vector<uint8_t>& memory() const { return bytes; } // without a name

private:
    ReplaceFile* flush(); // null: it failed

    std::unique_ptr<BlockWriter> file;
    std::vector<uint8_t> bytes; // of a file: those that aren't written yet
    uint64_t written = 0;
    int error = 0;
};
