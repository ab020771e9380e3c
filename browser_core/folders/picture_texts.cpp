#include "browser_core/folders/picture_texts.h"

std::optional<PictureTexts> readPictureTexts(const std::string&) { return std::nullopt; }
