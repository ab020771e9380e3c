// Companion files of pictures: texts that the picture's format can't store, a backup of its camera data, and an audio
// note. They must follow the picture; otherwise they would be lost for it and be taken for those of the next picture
// with that name.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "platform/shell/file_operation.h"

// True for photographs and films, also for formats that the program can't open, such as raw files.
bool IsFromCamera(std::string_view file);
bool IsPictureOrFilm(const std::string& file); // also pictures that no camera makes, such as PNG files

std::string CameraDataBackupOf(const std::string& picture);

// Other files of the camera, such as raw files, that belong to these pictures by their names. "IMG_1.xmp" may describe
// the raw file, so it counts as well.
std::vector<std::string> CameraFilesBeside(const std::vector<std::string>& pictures);
// Only those that the program can't open, such as raw files and their ".xmp". Alone, they look like the rest of deleted
// photographs.
std::vector<std::string> RawFilesBeside(const std::vector<std::string>& pictures);

// Runs the operation also for companion files. The sound of a deleted picture is deleted only if the confirmation has
// mentioned it. If there is an owner window, the user is told which files couldn't follow.
int RunWithSideFiles(SHFILEOPSTRUCT& operation);

// Pictures that were replaced by others, with the sound file that each had.
using ReplacedPictures = std::map<std::string, std::string>;

// To be called after files were copied or moved by other means.
void TakeSideFilesAlong(HWND owner, FileFunction how, const std::vector<MovedFile>& brought,
                        const ReplacedPictures& replaced = {});
