// Runs the program of a PostScript document in Ghostscript, as a separate process, and returns its output.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/base/process.h"

namespace interpreter {
bool isInstalled();

// Limits for a document's program, which may come from anywhere and may never end.
struct Limits {
    unsigned seconds = 60; // of processor time
    uint64_t memory = 4ull << 30;
    uint64_t output = 4ull << 30;
};

// Both return false to end the interpreter.
using Output = std::function<bool(std::string_view bytes)>;
using Progress = std::function<bool(int percent)>;

class Ghostscript {
public:
    // Starts the process at once, so that it gets ready while the caller reads the document.
    explicit Ghostscript(const Limits& limits = {});
    // The error code is outOfTime if the program exceeded its time limit.
    Result<void> run(std::string_view program, const Output& output, const Progress& progress);

private:
    const Limits limits;
    Result<Process> process;
};

// Converts a PDF file to PostScript.
Result<std::vector<uint8_t>> programFromPdf(std::string_view file, const Progress& progress, const Limits& limits = {});
} // namespace interpreter
