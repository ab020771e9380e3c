// How each kind of file is shown. All give null for what can't be.
#pragma once

#include "photo_browser/viewer/shown_item.h"

struct FLICSTREAM;
class IMediaPlayer;

std::unique_ptr<ShownItem> ShowBitmap(HIMAGE image, SIZE wholeSize, const ShownItemOptions& options);
std::unique_ptr<ShownItem> ShowAnimatedGif(HIMAGE animation);
std::unique_ptr<ShownItem> ShowFlic(FLICSTREAM* flic); // only when it moves
std::unique_ptr<ShownItem> ShowAudio(IUnknown* player, const std::string& path);
std::unique_ptr<ShownItem> ShowVideo(IUnknown* player, const ShownItemOptions& options);
std::unique_ptr<ShownItem> ShowDrawing(IUnknown* document, const ShownItemOptions& options);
