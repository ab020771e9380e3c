// The profiles of a filter while a dialog changes them. Only save() writes them to the disk, into the user's own file.
#pragma once

#include "graphic_filters/framework/profile.h"

class ProfileFile {
public:
    // The section contains the name of the current profile and a list of all profiles. Fails if the file can't be read.
    static Result<ProfileFile> open(const std::string& filter, std::string section);
    bool isMissing() const { return path.empty(); }

    std::string title() const { return file.value(section, "~Header").value_or(""); }
    std::vector<std::string> profiles() const;
    const std::string& current() const { return profile; }
    void choose(const std::string& name);

    std::optional<std::string> value(std::string_view key) const { return file.value(profile, key); }
    void set(std::string_view key, std::string_view value) { file.set(profile, key, value); }

    // The names of profiles that the user made begin with a star.
    bool isOwn() const { return profile.starts_with('*'); }
    enum class Refusal { None, Empty, Used, Signs };
    Refusal add(const std::string& name, const std::string& pattern); // the new profile becomes the current one
    void remove();                                                    // deletes the current profile if isOwn()

    // The fonts that exported files may use, in their order; empty: the default fonts.
    std::vector<Profile::FontPair> fonts() const;
    void setFonts(const std::vector<Profile::FontPair>& fonts);

    Result<void> save();

private:
    std::string filter, section, path, profile, before;
    IniText file;
};
