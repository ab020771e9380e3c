/*
 * Keeps a filter's profile file in memory while a dialog changes it: open() reads it, the other
 * methods work on the copy, and save() writes the copy out. One section lists the profiles and
 * names the current one under ~Mode, while the settings of a profile are in a section with its
 * name. Adding and removing must therefore change both places.
 */
#include "graphic_filters/settings/profile_file.h"

#include <algorithm>

#include <fmt/format.h>

#include "graphic_filters/framework/filter_results.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/text.h"

namespace {
constexpr const char *currentKey = "~Mode", *usualKey = "~Default Mode", *driverKey = "Driver";
std::string fontKey(size_t number) { return fmt::format("Font[{:03}]", number); }
} // namespace

Result<ProfileFile> ProfileFile::open(const std::string& filter, std::string section) {
    ProfileFile opened;
    opened.filter = filter;
    opened.section = std::move(section);
    opened.path = Profile::fileOf(filter);
    if (opened.path.empty()) return opened;
    auto text = readTextFile(opened.path);
    if (!text) return Error{noSetup, text.error().text};
    opened.file = IniText(*text);
    // Taken from the parsed file rather than from the text read, so that a different layout alone
    // doesn't count as a change in save().
    opened.before = opened.file.text();
    opened.profile = opened.file.value(opened.section, currentKey).value_or("");
    return opened;
}

std::vector<std::string> ProfileFile::profiles() const {
    std::vector<std::string> names = file.keys(section);
    std::erase_if(names, [](const std::string& name) { return name.starts_with('~'); });
    return names;
}

void ProfileFile::choose(const std::string& name) {
    profile = name;
    file.set(section, currentKey, name);
}

ProfileFile::Refusal ProfileFile::add(const std::string& wanted, const std::string& pattern) {
    const std::string_view bare = trimText(wanted);
    if (bare.empty()) return Refusal::Empty;
    if (bare.find_first_of("=[]") != bare.npos) return Refusal::Signs; // characters with a meaning in the file
    const std::string name = "*" + std::string(bare);
    // Looks in the whole file, not just in this list, because lists in the same file share the
    // sections of the profiles.
    if (file.value(name, driverKey)) return Refusal::Used;
    for (const IniText::Entry& entry : file.entries(pattern))
        file.set(name, entry.key, entry.value);
    file.set(section, name, file.value(name, driverKey).value_or(filter + ".1"));
    choose(name);
    return Refusal::None;
}

void ProfileFile::remove() {
    if (!isOwn()) return;
    file.removeKey(section, profile);
    file.removeSection(profile);
    // Read after the removal, so that the deleted profile can't be chosen again. If the default is
    // gone too, the first one left becomes current.
    const std::vector<std::string> left = profiles();
    const std::string usual = file.value(section, usualKey).value_or("");
    const bool isThere = std::ranges::find(left, usual) != left.end();
    choose(isThere || left.empty() ? usual : left.front());
}

std::vector<Profile::FontPair> ProfileFile::fonts() const { return Profile(file, profile).fonts(); }

void ProfileFile::setFonts(const std::vector<Profile::FontPair>& fonts) {
    // Deletes Font[001], Font[002] and so on up to the first missing number; otherwise a shorter
    // list would keep old fonts at its end.
    for (size_t number = 1; file.removeKey(profile, fontKey(number)); ++number) {
    }
    for (size_t i = 0; i < fonts.size(); ++i)
        file.set(profile, fontKey(i + 1), fmt::format("\"{}\", \"{}\"", fonts[i].wanted, fonts[i].used));
}

Result<void> ProfileFile::save() {
    std::string text = file.text();
    if (text == before) return {};
    const auto saved = replaceFile(path::join(configFolder(), filter + ".ini"), text);
    // After a failure the old text stays, so that the next save() tries again.
    if (saved) before = std::move(text);
    return saved;
}
