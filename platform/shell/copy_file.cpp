#include "platform/shell/copy_file.h"

#include <cerrno>
#include <memory>

#include "platform/base/other_writers.h"
#include "platform/base/parallel.h"
#include "platform/shell/folder_tree.h"

bool wasJustWritten(const std::string& file) {
    constexpr time_t longestPause = 120;
    const auto now = fileStatus(file);
    return now && time(nullptr) - now->st_mtim.tv_sec < longestPause;
}

Result<ReplaceFile> prepareCopy(const FileWay& way, std::span<char> buffer, bool startsSync,
                                const std::function<bool(uint64_t bytes)>& hear) {
    auto from = File::open(way.source);
    if (!from) return from.error();
    auto to = ReplaceFile::openCopy(*from, way.target, Existing::keep);
    if (!to) return to;
    to->skipSync(); // Transfer calls syncVolumeOf() once for all files
    for (size_t count = buffer.size(); count == buffer.size();) {
        auto read = from->read(buffer.data(), buffer.size());
        if (!read) return read.error();
        if (auto written = to->write(buffer.data(), *read); !written) return written.error();
        if (startsSync) to->file().startSync();
        count = *read;
        if (!hear(count)) return Error{ECANCELED, "Stopped"};
    }
    to->keepOf(*from);
    return to;
}

std::vector<std::optional<PreparedCopy>> prepareSmallCopies(std::span<const FileWay> ways, bool startsSync) {
    constexpr size_t room = 256 << 10;
    std::vector<std::optional<PreparedCopy>> copies(ways.size());
    inParallel(int(ways.size()), threadsFor(ways.size(), 32), [&](int from, int to) {
        const auto buffer = std::make_unique_for_overwrite<char[]>(room);
        for (size_t i = size_t(from); i < size_t(to); ++i) {
            const auto status = fileStatus(ways[i].source);
            if (!status || !S_ISREG(status->st_mode) || status->st_size >= off_t(room)) continue;
            auto copy = prepareCopy(ways[i], {buffer.get(), room}, startsSync, [](uint64_t) { return true; });
            if (!copy || (wasJustWritten(ways[i].source) && isBeingWritten(ways[i].source))) continue;
            copies[i] = PreparedCopy{*status, std::move(*copy)};
        }
    });
    return copies;
}
