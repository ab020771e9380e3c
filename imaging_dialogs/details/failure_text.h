#pragma once

#include <string>

#include "platform/base/result.h"

std::string NotSavedText(const std::string& path, const Error& error); // of KblPictureExif, for the user
