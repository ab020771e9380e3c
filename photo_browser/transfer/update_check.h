// Whether there is a newer version of the program, by what a server announces.
#pragma once

#include <array>
#include <string>

#include "photo_browser/transfer/get_web_file_thread.h"

// Major, minor, build, and what was built from it.
using ProgramVersion = std::array<int, 4>;
inline constexpr ProgramVersion ownVersion{5, 0, 3200, 4};
std::string VersionText(const ProgramVersion& version);

struct UpdateAnswer {
    enum Kind { NotChecked, UpToDate, Newer } kind = NotChecked;
    ProgramVersion newest = {};
};

// Anything but a complete announcement of this program, in that language, leaves it unchecked.
UpdateAnswer ReadVersionFile(const std::string& file, const std::string& language);

// The answer is complete when it has ended; nobody has to wait for that. Address: with "/" at its end.
std::unique_ptr<CGetWebFileThread> StartUpdateCheck(const std::string& address, std::shared_ptr<UpdateAnswer> answer,
                                                    std::function<void()> ended);

std::string GetUpdateLanguage(); // "us" when the user hasn't chosen any
// What the server shows about versions. FS and FL are the transfer clients that are installed.
std::string UpdatePageAddress(const std::string& address, const std::string& language, bool hasFS, bool hasFL);
