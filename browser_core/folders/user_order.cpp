#include "browser_core/folders/user_order.h"

#include <unordered_set>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/text.h"

namespace {
constexpr std::string_view heading = "[SortIndex]";
std::string fileIn(const std::string& folder) { return path::join(folder, "_@KpxSortData.kpx"); }
} // namespace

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
    std::string text(heading);
    text += "\r\n";
    size_t next = 0;
    for (const std::string& old : read(folder)) {
        if (listed.contains(old)) {
            if (next < names.size()) text += names[next++] + "\r\n";
        } else if (fileExists(path::join(folder, old)) || folderExists(path::join(folder, old))) {
            text += old + "\r\n";
        }
    }
    for (; next < names.size(); ++next)
        text += names[next] + "\r\n";
    const std::string file = fileIn(folder);
    if (fileExists(file)) (void)setFileAttributes(file, FILE_ATTRIBUTE_NORMAL);
    if (!replaceFile(file, text)) return false;
    (void)setFileAttributes(file, FILE_ATTRIBUTE_HIDDEN | FILE_ATTRIBUTE_SYSTEM);
    return true;
}

void UserOrder::remove(const std::string& folder) { (void)deleteFile(fileIn(folder)); }
