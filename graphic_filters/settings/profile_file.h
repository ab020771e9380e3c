// The profiles of a filter while a window changes them. They reach the disk only with save(), into the user's own file.
#pragma once

#include "graphic_filters/framework/profile.h"

class ProfileFile {
public:
    // The section names the current profile and lists all of them. An error when the file can't be read.
    static Result<ProfileFile> open(const std::string& filter, std::string section);
    bool isMissing() const { return path.empty(); }

    std::string title() const { return file.value(section, "~Header").value_or(""); }
    std::vector<std::string> profiles() const;
    const std::string& current() const { return profile; }
    void choose(const std::string& name);

    std::optional<std::string> value(std::string_view key) const { return file.value(profile, key); }
    void set(std::string_view key, std::string_view value) { file.set(profile, key, value); }

    // Those of the user begin with a star.
    bool isOwn() const { return profile.starts_with('*'); }
    enum class Refusal { None, Empty, Used, Signs };
    Refusal add(const std::string& name, const std::string& pattern); // it is the current one then
    void remove();                                                    // if it is the user's own

    // The fonts that the written files may name, in their order; none: the usual ones.
    std::vector<Profile::FontPair> fonts() const;
    void setFonts(const std::vector<Profile::FontPair>& fonts);

    Result<void> save();

private:
    std::string filter, section, path, profile, before;
    IniText file;
};
