// Create the objects that show each type of file. All return null if the content can't be shown.
#pragma once

#include "photo_browser/viewer/shown_item.h"

struct FLICSTREAM;
class IMediaPlayer;

std::unique_ptr<ShownItem> ShowBitmap(HIMAGE image, SIZE wholeSize, const ShownItemOptions& options);
std::unique_ptr<ShownItem> ShowAnimatedGif(HIMAGE animation);
std::unique_ptr<ShownItem> ShowFlic(FLICSTREAM* flic); // returns null if there is only one frame
std::unique_ptr<ShownItem> ShowAudio(IUnknown* player, const std::string& path);
std::unique_ptr<ShownItem> ShowVideo(IUnknown* player, const ShownItemOptions& options);
std::unique_ptr<ShownItem> ShowDrawing(IUnknown* document, const ShownItemOptions& options);
