// The message if a picture's texts couldn't be saved. `error` is that of KblPictureExif.
#pragma once

#include <string>

#include "platform/base/result.h"

std::string NotSavedText(const std::string& path, const Error& error);
