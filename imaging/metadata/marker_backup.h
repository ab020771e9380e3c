// What stands in front of the pictures in photographs, saved before another program edits the file and merged back
// afterwards: shooting data, profiles, comments.
#pragma once

#pragma GCC visibility push(default)

extern "C" {
int KxlJPGMarkerBackup(const char* path, const char* backupPath); // of a JPEG or TIFF file
// Whether KxlExifRemove() would take anything out of the file that a backup can hold.
int KblHasRemovableData(const char* path);
// Whether the backup has tags or texts that the picture no longer has, so that a new one would lose them for good.
int KblBackupHoldsMore(const char* path, const char* backupPath);
// Silent takes all; else a dialog lets the user choose. 1 also when there was nothing to do or he cancelled.
int KxlJPGMarkerRestore(const char* path, const char* backupPath, int silent);
}

#pragma GCC visibility pop
