// Which kind of picture, drawing, sound or film a file is.
#pragma once

#include <string>

#include "browser_core/events.h"

KpxImageType typeOfName(const std::string& path); // KpxBitmap: perhaps one, its content tells
// A GIF is KpxUnseenGif until its frames are counted, which reads all of it. From any thread.
KpxImageType imageTypeOf(const std::string& path);
KpxImageType countFrames(const std::string& gif); // KpxAnimatedGif or KpxBitmap

// ".jpg" in "*.gif;*.jpg;": the extension in lower case, with its dot. Nothing is in no list.
bool isListed(const std::string& extension, const std::string& extensions);
