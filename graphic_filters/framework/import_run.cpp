/*
 * Connects an import filter with the host: it supplies the source bytes, collects the pages and
 * passes progress and errors on. Failures of the recorder go through report(), which keeps the
 * first error. Once the session has cancelled, progress() and report() return cancelledByUser
 * without asking it again.
 */
#include <algorithm>
#include <iterator>
#include <utility>

#include "graphic_filters/framework/import_format.h"
#include "platform/base/file.h"

std::vector<uint8_t> ImportRun::readSource() {
    std::vector<uint8_t> bytes(request.memory.begin(), request.memory.end());
    if (!request.fileName.empty()) {
        auto content = readFile(request.fileName, std::min<uint64_t>(request.limits.memory, 1ull << 31));
        if (!content) {
            report(cannotOpen, content.error().text);
            return {};
        }
        bytes = std::move(*content);
    }
    // A start behind the end removes all bytes, so that 300 bytes with start 500 are reported as
    // missing data.
    bytes.erase(bytes.begin(), bytes.begin() + long(std::min<uint64_t>(request.start, bytes.size())));
    if (bytes.empty()) report(missingData);
    return bytes;
}

bool ImportRun::wants(int page) const {
    return request.pages.empty() || std::ranges::find(request.pages, page) != request.pages.end();
}

int ImportRun::perform(const Operation& operation) {
    const int result = recorder.perform(operation);
    return result ? report(result) : 0;
}

bool ImportRun::wantsBehind(int page) const { return request.pages.empty() || std::ranges::max(request.pages) > page; }

void ImportRun::add(std::vector<GraphicPage> pages) { std::ranges::move(pages, std::back_inserter(added)); }

std::vector<GraphicPage> ImportRun::takePages() {
    // Pages from other recorders come first, whenever they were added.
    add(recorder.takePages());
    return std::exchange(added, {});
}

int ImportRun::progress(int percent) {
    // Never falls, so pollCancel() repeats the highest percentage so far.
    reached = std::max(reached, percent);
    if (!isCancelled && request.session) isCancelled = !request.session->progress(std::clamp(percent, 0, 100));
    return isCancelled ? cancelledByUser : 0;
}

int ImportRun::report(int code, const std::string& text, Severity severity) {
    // Warnings and information don't count as the run's error.
    if (severity == Severity::Error && !error) error = code;
    if (!isCancelled && request.session) isCancelled = !request.session->message(severity, code, text);
    return isCancelled ? cancelledByUser : code;
}
