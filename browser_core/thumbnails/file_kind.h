// Distinguishes pictures, drawings, sounds and films.
#pragma once

#include <string>

#include "browser_core/events.h"

KpxImageType typeOfName(const std::string& path); // judges by the extension only, so a KpxBitmap may be none
// Returns KpxUnseenGif for each GIF, since counting its frames takes reading the whole file. Can be called on any
// thread.
KpxImageType imageTypeOf(const std::string& path);
KpxImageType countFrames(const std::string& gif); // returns KpxAnimatedGif or KpxBitmap

// Searches for an extension such as ".jpg" (in lower case, with its dot) in a list such as "*.gif;*.jpg;". False if the
// extension is empty.
bool isListed(const std::string& extension, const std::string& extensions);
