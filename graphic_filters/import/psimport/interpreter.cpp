#include "graphic_filters/import/psimport/interpreter.h"

#include "platform/base/bytes.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/base/process.h"

namespace interpreter {
namespace {
std::string ghostscript() { return findProgram("gs"); }
std::string converter() { return findProgram("pdftops"); }

// Through the program and back. It is part of the progress how much of the input it has taken.
Result<void> filter(const std::string& program, const std::vector<std::string>& arguments, std::string_view input,
                    const Output& output, const Progress& progress, const Limits& limits) {
    // It has no folder for temporary files, and the user's own options don't count here.
    auto process =
        Process::start(program, arguments,
                       {.environment = {"TMPDIR=/nonexistent", "TEMP=/nonexistent", "GS_OPTIONS=", "LC_ALL=C"},
                        .talks = true,
                        .memory = limits.memory,
                        .seconds = limits.seconds});
    if (!process) return process.error();
    constexpr size_t piece = 1 << 18;
    size_t given = 0;
    uint64_t taken = 0;
    const auto give = [&] {
        const std::string_view next = input.substr(given, piece);
        given += next.size();
        return asBytes(next);
    };
    const auto take = [&](std::span<const uint8_t> bytes) {
        taken += bytes.size();
        return taken <= limits.output && output(asText(bytes));
    };
    const auto goesOn = [&] { return progress(int(given * 100 / std::max<size_t>(input.size(), 1))); };
    const auto talked = process->talk({.input = give, .output = take, .goesOn = goesOn});
    if (!talked) return talked.error();
    if (process->exitCode() < 0) return Error{-1, path::baseName(program) + " didn't come to an end"};
    return {};
}
} // namespace

bool isInstalled() { return !ghostscript().empty(); }

Result<void> run(std::string_view program, const Output& output, const Progress& progress, const Limits& limits) {
    const std::vector<std::string> arguments = {
        "-q",
        "-dSAFER",
        "-dNODISPLAY",
        "-dBATCH",
        "-dNOPAUSE",
        "-dWRITESYSTEMDICT", // for a moment: the prolog closes it
        "-r144",             // places come in steps of 1/512 point; more makes it slower
        "-K" + std::to_string(limits.memory / 2 >> 10),
        "-sstdout=%stderr",
        "--permit-file-read=/dev/stdin",
        "--permit-file-write=/dev/stdout",
        path::join(programFolder(), "psimport.ps"),
    };
    return filter(ghostscript(), arguments, program, output, progress, limits);
}

Result<std::string> programFromPdf(std::string_view file, const Progress& progress, const Limits& limits) {
    std::string program;
    const auto append = [&](std::string_view bytes) {
        program += bytes;
        return true;
    };
    const auto done = filter(converter(), {"-level3", "-", "-"}, file, append, progress, limits);
    if (!done) return done.error();
    return program;
}
} // namespace interpreter
