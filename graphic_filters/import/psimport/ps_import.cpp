// Imports PostScript, EPS and Illustrator files.
#include <fmt/format.h>

#include "graphic_filters/framework/import_format.h"
#include "graphic_filters/import/psimport/document_comments.h"
#include "graphic_filters/import/psimport/event_reader.h"
#include "graphic_filters/import/psimport/illustrator_procedures.h"
#include "graphic_filters/import/psimport/interpreter.h"
#include "graphic_filters/import/psimport/page_recorder.h"
#include "graphic_filters/import/psimport/ps_page_list.h"
#include "platform/base/bytes.h"
#include "platform/base/exported.h"
#include "platform/base/text.h"

namespace {
// Documents that aren't EPS files and have no bounding box get the size of their paper.
PageRecorder::Box boxFor(const DocumentComments& comments, const Profile& profile) {
    const std::string check = lowerText(profile.text("ExtentCheck"));
    if (check == "always") return PageRecorder::Box::Painted;
    // A setting other than "always" or "conditional" keeps the document's box, and so does
    // "conditional" if the comments give one.
    if (check != "conditional" || comments.box) return PageRecorder::Box::Document;
    return comments.isEncapsulated ? PageRecorder::Box::Painted : PageRecorder::Box::Paper;
}

interpreter::Limits limitsOf(const ImportRun& run) {
    const auto& [seconds, memory] = run.limits();
    return {seconds, memory, memory};
}

int resultOf(const Error& failure) { return failure.code == outOfTime ? outOfTime : interpreterFailed; }

int runProgram(ImportRun& run, interpreter::Ghostscript& ghostscript, Bytes file) {
    const std::string_view program = programOf(file);
    const DocumentComments comments = readComments(program);
    // Must be declared before `pages`, and so be destroyed after it: the events that workers may
    // still be drawing point to objects of the reader.
    EventReader reader(run.memory());
    PageRecorder pages(run, comments, boxFor(comments, run.profile()));
    reader.tell(pages);
    const bool mayKeepSource = lowerText(run.profile().text("PS_Preference")) == "gdsf_foreign_data";
    // The source is stored in the first page, so it is kept only if the comments count exactly one
    // page.
    if (run.keepsSource() && mayKeepSource && comments.pages == 1) pages.keepSource(program);
    // The missing procedures go in front of the program. If there are none, the program is run
    // from `file` without a copy.
    std::string completed = missingProcedures(program);
    if (!completed.empty()) completed += program;
    // Stops reading after the last event, without waiting until the interpreter has ended.
    const auto done = ghostscript.run(
        completed.empty() ? program : completed,
        [&](std::string_view bytes) {
            // take() comes first, because it may be what makes the other conditions change.
            return reader.take(asBytes(bytes)) && !reader.hasEnded() && !pages.hasAllWanted() && pages.hasRoom();
        },
        [&](int percent) { return run.progress(percent) == 0; });
    completed = {};
    // `program` points into this memory and must not be read from here on; keepSource() has made a
    // copy.
    file = {}; // frees memory, which finish() may need for large photographs
    if (run.pollCancel()) return cancelledByUser;
    reader.finish();
    // If all wanted pages have come, a problem later in the document doesn't matter.
    const bool isWhole = pages.hasAllWanted() || (reader.hasEnded() && reader.problem().empty());
    pages.finish(isWhole);
    if (run.pollCancel()) return cancelledByUser;
    if (isWhole) return filterDone;
    // Tested before the other outcomes, so that a document that is too large isn't reported as one
    // with missing data.
    if (!pages.hasRoom() || reader.problem().starts_with("VMerror")) return run.report(tooLarge);
    // `done` has an error to read only if it is false, which the condition ensures.
    return run.report(done || reader.hasEnded() ? missingData : resultOf(done.error()));
}

int importFile(ImportRun& run) {
    interpreter::Ghostscript ghostscript(limitsOf(run));
    Bytes file = run.readSource();
    if (file.empty()) return run.firstError();
    if (!isPdf(file)) return runProgram(run, ghostscript, std::move(file));
    // A PDF file is first converted to a PostScript program, which then runs like any other.
    // Progress stays at 0 meanwhile, so that it needn't go back when the second run begins.
    auto program = interpreter::programFromPdf(
        programOf(file), [&](int) { return run.progress(0) == 0; }, limitsOf(run));
    // Asked before the result is looked at, so that a cancellation isn't reported as a failure of
    // the interpreter.
    if (run.progress(0)) return cancelledByUser;
    if (!program) return run.report(resultOf(program.error()));
    if (program->empty()) return run.report(interpreterFailed);
    return runProgram(run, ghostscript, std::move(*program));
}
} // namespace

int GetPageList(const FilterRequest& request, std::vector<std::string>& out) {
    return exported([&] {
        constexpr int mostPages = 100'000; // the number in the comment may be wrong
        const Profile profile;
        ImportRun run(request, profile);
        const std::vector<uint8_t> file = run.readSource();
        const int pages = std::min(readComments(programOf(file)).pages, mostPages);
        // The heading takes index 0, so page n stands at index n. The returned number doesn't
        // include the heading.
        out = {"PostScript File"};
        for (int page = 1; page <= pages; ++page)
            out.push_back(fmt::format("Page {}", page));
        return pages;
    });
}

const char FileDescription[] = "PS Graphic Import Filter";
const char FilterDefinitions[] = "PS Format,0,.PS.AI.EPS";

const ImportFormat importFormat{"psimport", importFile, interpreter::isInstalled};
