#include "browser_core/folders/user_order.h"

#include <cerrno>
#include <mutex>
#include <unordered_set>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/text.h"

namespace {
constexpr std::string_view heading = "[SortIndex]";
constexpr size_t mostNames = 10'000; // with missing files; the list would grow for ever where files come and go
std::mutex writing;                  // held from reading the stored order until the new one is written

std::string fileIn(const std::string& folder) { return path::join(folder, "_@KpxSortData.kpx"); }

bool store(const std::string& folder, const std::vector<std::string>& names) {
    std::string text(heading);
    text += "\r\n";
    for (const std::string& name : names)
        text += name + "\r\n";
    const std::string file = fileIn(folder), next = file + ".new";
    if (fileExists(file)) (void)setFileAttributes(file, FILE_ATTRIBUTE_NORMAL);
    const auto written = replaceFile(file, text);
    // In a shared folder, the file may belong to another user: it can't be written, but replaced. After other failures,
    // rename() might delete both files, if a server still waits to delete the old one.
    const bool isOfOther = !written && written.error().code == EACCES;
    if (!written && (!isOfOther || !replaceFile(next, text) || rename(next.c_str(), file.c_str()) != 0)) {
        (void)deleteFile(next);
        return false;
    }
    (void)setFileAttributes(file, FILE_ATTRIBUTE_HIDDEN | FILE_ATTRIBUTE_SYSTEM);
    return true;
}
} // namespace

std::optional<FileStamp> UserOrder::stamp(const std::string& folder) { return FileStamp::of(fileIn(folder)); }

std::vector<std::string> UserOrder::read(const std::string& folder) {
    std::vector<std::string> names;
    const std::string text = readTextFile(fileIn(folder)).valueOr({});
    for (size_t at = 0; at < text.size();) {
        const size_t end = std::min(text.find('\n', at), text.size());
        std::string_view line(text.data() + at, end - at);
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (at == 0 && line != heading) return {};
        if (at > 0 && !line.empty()) names.emplace_back(line);
        at = end + 1;
    }
    return names;
}

bool UserOrder::write(const std::string& folder, const std::vector<std::string>& names) {
    const std::unordered_set<std::string> listed(names.begin(), names.end());
    const std::lock_guard guard(writing);
    std::vector<std::string> all;
    size_t next = 0;
    for (std::string& old : read(folder)) {
        if (listed.contains(old)) {
            if (next < names.size()) all.push_back(names[next++]);
        } else if (all.size() + names.size() - next < mostNames || fileExists(path::join(folder, old)) ||
                   folderExists(path::join(folder, old))) {
            all.push_back(std::move(old));
        }
    }
    all.insert(all.end(), names.begin() + ptrdiff_t(next), names.end());
    return store(folder, all);
}

void UserOrder::rename(const std::string& folder, const std::unordered_map<std::string, std::string>& newNames) {
    if (newNames.empty()) return;
    const std::lock_guard guard(writing);
    std::vector<std::string> names = read(folder);
    std::unordered_set<std::string> taken;
    for (const std::string& name : names)
        if (const auto found = newNames.find(name); found != newNames.end()) taken.insert(found->second);
    if (taken.empty()) return;
    // Files that had these names before were deleted.
    std::erase_if(names, [&](const std::string& name) { return taken.contains(name) && !newNames.contains(name); });
    for (std::string& name : names)
        if (const auto found = newNames.find(name); found != newNames.end()) name = found->second;
    store(folder, names);
}

void UserOrder::remove(const std::string& folder) { (void)deleteFile(fileIn(folder)); }
