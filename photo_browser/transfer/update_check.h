// Checks on a server whether there is a newer version of the program.
#pragma once

#include <array>
#include <string>

#include "photo_browser/transfer/get_web_file_thread.h"

// Major and minor version, major and minor build number.
using ProgramVersion = std::array<int, 4>;
inline constexpr ProgramVersion ownVersion{5, 0, 3200, 4};
std::string VersionText(const ProgramVersion& version);

struct UpdateAnswer {
    enum Kind { NotChecked, UpToDate, Newer } kind = NotChecked;
    ProgramVersion newest = {};
};

// The result is NotChecked unless the file contains a complete entry for this program and language.
UpdateAnswer ReadVersionFile(const std::string& file, const std::string& language);

// Starts the check in the background. *answer is valid when `ended` is called. address: ends with "/".
std::unique_ptr<CGetWebFileThread> StartUpdateCheck(const std::string& address, std::shared_ptr<UpdateAnswer> answer,
                                                    std::function<void()> ended);

std::string GetUpdateLanguage(); // returns "us" if the user hasn't chosen a language
// The web page about new versions. hasFS and hasFL: the installed transfer clients.
std::string UpdatePageAddress(const std::string& address, const std::string& language, bool hasFS, bool hasFL);
