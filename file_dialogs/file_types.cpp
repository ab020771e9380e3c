#include "file_dialogs/file_types.h"

#include <algorithm>

#include "FileDlg5Res_file_dialog_ids.h"
#include "file_dialogs/state.h"
#include "imaging/core/formats.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/windows/resources.h"

namespace ids = FileDlg5Res_ids;

namespace {
std::vector<std::string> masksOf(std::string_view filter) {
    std::vector<std::string> all;
    for (size_t number = 0; !filter.empty(); ++number) {
        const size_t end = std::min(filter.find('|'), filter.size());
        if (end == 0) break;
        if (number % 2) all.emplace_back(filter.substr(0, end));
        filter.remove_prefix(std::min(end + 1, filter.size()));
    }
    return all;
}

// Ignores different extensions of the same format, like .jpeg and .jpg.
bool sameKind(const std::string& file, std::string_view mask) {
    const int format = KBLGetFormatFileNDA(file.c_str());
    return path::hasExtension(file, path::extension(mask)) ||
           (format && format == KBLGetFormatFileExt(std::string(mask).c_str()));
}
} // namespace

std::string withAllTypes(std::string filter) {
    filter.erase(filter.find_last_not_of('|') + 1);
    if (!filter.empty()) filter += '|';
    std::string together;
    for (const std::string& masks : masksOf(filter))
        together += (together.empty() ? "" : ";") + masks;
    if (together.empty()) return LoadString(ownTexts(), ids::AllFiles);
    return FormatString(ownTexts(), ids::AllTypes, lowerText(together), filter);
}

int typeOfExtension(const std::string& filter, const std::string& file) {
    if (path::extension(file).empty()) return 0;
    const std::vector<std::string> types = masksOf(filter);
    const auto found = std::ranges::find_if(
        types, [&](std::string_view masks) { return sameKind(file, masks.substr(0, masks.find(';'))); });
    return found == types.end() ? 0 : int(found - types.begin()) + 1;
}
