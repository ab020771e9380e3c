// Why a picture couldn't take its texts, for the user. The errors are those of KblPictureExif.
#pragma once

#include <string>

#include "platform/base/result.h"

std::string NotSavedText(const std::string& path, const Error& error);
