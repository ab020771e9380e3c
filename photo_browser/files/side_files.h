// What the suite keeps beside a picture: texts where its format has no place for them, a backup of its camera data, a
// spoken note. They go where the picture goes. Left behind they would be lost to it, and tell of the next picture that
// gets its name.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "platform/shell/file_operation.h"

// Photographs and films, also those that this program doesn't offer: negatives and new kinds.
bool IsFromCamera(std::string_view file);

std::string CameraDataBackupOf(const std::string& picture);

// Runs the operation and takes along what lies beside its pictures. Of a deleted one the sound goes only where the
// question has told of it. The owner, if there is one, hears what couldn't follow.
int RunWithSideFiles(SHFILEOPSTRUCT& operation);

// Whose places others have taken, and the sound file that each had.
using ReplacedPictures = std::map<std::string, std::string>;

// After files were copied or moved in another way.
void TakeSideFilesAlong(HWND owner, FileFunction how, const std::vector<MovedFile>& brought,
                        const ReplacedPictures& replaced = {});
