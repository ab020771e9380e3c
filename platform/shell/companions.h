// Files that programs keep beside a picture under its name. They go where it goes, also into the trash and back.
#pragma once

#include <array>

inline constexpr const char* cameraDataEnding = ".exif"; // behind the picture's whole name, like the next one
inline constexpr const char* cameraDataBackupEnding = ".exifbak";
inline constexpr std::array companionEndings{cameraDataEnding, cameraDataBackupEnding};
inline constexpr const char* soundEnding = ".wav"; // in place of the picture's own, in any case
