// What stands in front of the pictures in photographs, saved before another program edits the file and merged back
// afterwards: shooting data, profiles, comments.
#pragma once

#pragma GCC visibility push(default)

extern "C" {
int KxlJPGMarkerBackup(const char* path, const char* backupPath); // JPEG, and the Exif data of TIFF files
// Silent takes all; else a dialog lets the user choose. 1 also when there was nothing to do or he cancelled.
int KxlJPGMarkerRestore(const char* path, const char* backupPath, int silent);
}

#pragma GCC visibility pop
