#include "browser_core/thumbnails/format_table.h"

#include <algorithm>
#include <optional>

#include "browser_core/thumbnails/drawings.h"
#include "imaging/core/formats.h"
#include "platform/base/text.h"
#include "platform/media/player.h"

namespace {
constexpr size_t mostEntries = 256, longestName = 7;
std::optional<std::vector<FormatTable::Entry>> table;
} // namespace

void FormatTable::add(std::string_view name, KpxFormatKind kind) {
    const std::string upper = upperText(name.substr(0, longestName));
    const auto isSame = [&](const Entry& entry) { return entry.name == upper; };
    if (!upper.empty() && all.size() < mostEntries && std::ranges::none_of(all, isSame)) all.push_back({upper, kind});
}

void FormatTable::addList(const std::string& extensions, KpxFormatKind kind) {
    std::string name;
    for (char letter : extensions) {
        if (letter == ';') {
            if (!equalAsciiNoCase(name, "kms")) add(name, kind); // only used by the drawing library itself
            name.clear();
        } else if (letter != '*' && letter != '.') {
            name += letter;
        }
    }
}

const std::vector<FormatTable::Entry>& FormatTable::entries() {
    if (table) return *table;
    FormatTable made;
    made.addList("fli;flc;", KpxFlicFormat);
    if (mediaAvailable()) {
        made.addList(videoExtensions, KpxVideoFormat);
        made.addList(audioExtensions, KpxAudioFormat);
    }
    KblFormatRecord format;
    for (int i = 0; KBLEnumerateImportFormats(i, &format); ++i)
        made.add(format.extension + 1, KpxBitmapFormat);
    made.addList(Drawings::shared().extensions(), KpxDrawingFormat);
    return table.emplace(std::move(made.all));
}

void FormatTable::forget() { table.reset(); }
