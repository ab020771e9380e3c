// Saves the metadata of photographs before another program edits the file, and merges them back afterwards: Exif data,
// profiles, comments.
#pragma once

#pragma GCC visibility push(default)

extern "C" {
int KxlJPGMarkerBackup(const char* path, const char* backupPath); // of a JPEG or TIFF file
// Whether KxlExifRemove() would remove anything from the file that a backup can contain.
int KblHasRemovableData(const char* path);
// silent: restores everything; otherwise the user selects the data in a dialog. Also returns 1 if there was nothing to
// do or the user has cancelled.
int KxlJPGMarkerRestore(const char* path, const char* backupPath, int silent);
}

#pragma GCC visibility pop
