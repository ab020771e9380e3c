#include "graphic_filters/import/psimport/interpreter.h"

#include "graphic_filters/framework/filter_results.h"
#include "platform/base/bytes.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/base/process.h"

namespace interpreter {
namespace {
std::string ghostscript() { return findProgram("gs"); }
std::string converter() { return findProgram("pdftops"); }

// Starts a program that can't create temporary files and ignores the user's options.
Result<Process> start(const std::string& program, const std::vector<std::string>& arguments, const Limits& limits) {
    return Process::start(program, arguments,
                          {.environment = {"TMPDIR=/nonexistent", "TEMP=/nonexistent", "GS_OPTIONS=", "LC_ALL=C"},
                           .talks = true,
                           .memory = limits.memory,
                           .seconds = limits.seconds});
}

// Writes the input to a process and passes its output on. Progress is reported by the part of the input that was read.
Result<void> filter(Result<Process>& process, std::string_view input, const Output& output, const Progress& progress,
                    const Limits& limits) {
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
    if (process->ranOutOfTime()) return Error{outOfTime, "The interpreter worked too long"};
    if (process->exitCode() < 0) return Error{-1, "The interpreter didn't come to an end"};
    return {};
}

// pdftops draws gradients as stripes side by side, and the background shines through between them. With these changes
// of its procedures, each stripe continues to the gradient's end, and the next one covers that. Other versions of these
// procedures stay as they are. False: the program's beginning isn't complete yet.
bool joinStripes(std::vector<uint8_t>& program) {
    const std::string text(asText(program));
    const size_t end = text.find("%%EndProlog");
    if (end == text.npos) return false;
    std::string prolog = text.substr(0, end);
    for (const auto& [place, addition] :
         {std::pair<std::string, std::string>("\n  dup 0 eq {", " 1 index /lastShade exch def"),
          {"ialCol sc", " pop lastShade"}}) {
        size_t at = prolog.find(place);
        if (at == prolog.npos) return true;
        for (; at != prolog.npos; at = prolog.find(place, at))
            prolog.insert(at += place.size(), addition);
    }
    prolog += text.substr(end);
    program.assign(prolog.begin(), prolog.end());
    return true;
}
} // namespace

bool isInstalled() { return !ghostscript().empty(); }

Ghostscript::Ghostscript(const Limits& limits)
    : limits(limits)
    , process(start(ghostscript(),
                    {
                        "-q",
                        "-dSAFER",
                        "-dNODISPLAY",
                        "-dBATCH",
                        "-dNOPAUSE",
                        "-dWRITESYSTEMDICT", // until psimport.ps makes systemdict read-only
                        "-r144", // at this resolution, coordinates have steps of 1/512 point; higher ones are slower
                        "-K" + std::to_string(limits.memory / 2 >> 10),
                        "-sstdout=%stderr",
                        "--permit-file-read=/dev/stdin",
                        "--permit-file-write=/dev/stdout",
                        path::join(programFolder(), "psimport.ps"),
                    },
                    limits)) {}

Result<void> Ghostscript::run(std::string_view program, const Output& output, const Progress& progress) {
    return filter(process, program, output, progress, limits);
}

Result<std::vector<uint8_t>> programFromPdf(std::string_view file, const Progress& progress, const Limits& limits) {
    std::vector<uint8_t> program;
    bool isJoined = false;
    const auto append = [&](std::string_view bytes) {
        program.insert(program.end(), bytes.begin(), bytes.end());
        isJoined = isJoined || joinStripes(program);
        return true;
    };
    auto process = start(converter(), {"-level3", "-", "-"}, limits);
    const auto done = filter(process, file, append, progress, limits);
    if (!done) return done.error();
    return program;
}
} // namespace interpreter
