// Files that programs keep beside a picture under its name. All of them go with a picture that is moved, renamed,
// thrown away or put back. What else becomes of them stands in this table.
#pragma once

#include <array>
#include <string>
#include <vector>

struct TrashedFile;

struct Companion {
    const char* ending;     // behind the picture's whole name
    bool followsCopies;     // not what was taken out of a picture: nobody expects it in a copy
    bool staysForSuccessor; // when another picture takes the place and brings none of its own
};
inline constexpr const char* cameraDataEnding = ".exif";
inline constexpr const char* cameraDataBackupEnding = ".exifbak";
inline constexpr std::array companions{Companion{cameraDataEnding, true, false},
                                       Companion{cameraDataBackupEnding, false, true}};

// In place of the picture's own, in any case, unless the picture names its sound. Sounds follow copies and stay for a
// successor; one that several pictures have stays with each of them.
inline constexpr const char* soundEnding = ".wav";

#pragma GCC visibility push(default)

// After another picture has taken the place of one: what told of the old one would tell of it. Gives what has gone to
// the trash.
std::vector<TrashedFile> partFromReplaced(const std::string& picture);

#pragma GCC visibility pop
