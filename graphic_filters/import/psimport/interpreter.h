// Ghostscript, as a process of its own: it runs a document's program and tells what that paints.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/base/process.h"

namespace interpreter {
bool isInstalled();

// What a document may take. Its program comes from anywhere and could go on for ever.
struct Limits {
    unsigned seconds = 60; // of work
    uint64_t memory = 4ull << 30;
    uint64_t output = 4ull << 30;
};

// Gives false to end it at once.
using Output = std::function<bool(std::string_view bytes)>;
using Progress = std::function<bool(int percent)>;

class Ghostscript {
public:
    // It begins at once, which takes it as long as reading a document takes others.
    explicit Ghostscript(const Limits& limits = {});
    // The error's code is outOfTime when the program worked too long.
    Result<void> run(std::string_view program, const Output& output, const Progress& progress);

private:
    const Limits limits;
    Result<Process> process;
};

// PDF as PostScript.
Result<std::vector<uint8_t>> programFromPdf(std::string_view file, const Progress& progress, const Limits& limits = {});
} // namespace interpreter
