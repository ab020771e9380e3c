// Companions: files beside a picture that belong to it and have its name. They are moved, renamed, deleted and restored
// together with the picture. For other cases see this table.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct TrashedFile;

struct Companion {
    const char* ending; // appended to the picture's full name
    // Copied with the picture; false for data that was removed from it, which nobody expects in a copy.
    bool followsCopies;
    bool staysForSuccessor; // remains if another picture without such a file takes the name
};
inline constexpr const char* cameraDataEnding = ".exif";
inline constexpr const char* cameraDataBackupEnding = ".exifbak";
// Edits, stars and keywords of other photo programs. They stay for a successor, because nobody expects that saving or
// replacing a picture throws away the work done in another program, and the successor is often a version of it. Copies
// may be for others, who needn't learn the places and names in them.
inline constexpr const char *foreignDataEnding = ".xmp", *foreignEditsEnding = ".pp3";
inline constexpr std::array companions{
    Companion{cameraDataEnding, true, false}, Companion{cameraDataBackupEnding, false, true},
    Companion{foreignDataEnding, false, true}, Companion{foreignEditsEnding, false, true}};

// Replaces the picture's extension, in upper or lower case. But pictures can also name their sound file. Sounds are
// copied with the picture and remain if another picture takes its name; if several pictures use a sound, it stays with
// each of them.
inline constexpr const char* soundEnding = ".wav";

#pragma GCC visibility push(default)

// To be called after another picture has replaced `picture`: removes the companions that described the old one. Returns
// the files that were moved to the trash.
std::vector<TrashedFile> partFromReplaced(const std::string& picture);

// Tells by the name which files describe their folder, such as the order of its pictures. If two folders are merged,
// the one that stays keeps its own. Set by programs that write such files.
using FolderFileTest = bool (*)(std::string_view name);
void setFolderFileTest(FolderFileTest test);

#pragma GCC visibility pop

bool describesFolder(std::string_view name);

// Returns what the SoundNameReader of trash.h tells, or "" if the program has set none.
std::optional<std::string> soundNameOf(const std::string& picture, const std::string& place);
