// A filter that applies the current settings of a dialog to a picture, for the preview. It is created on the main
// thread and runs on another one, so it must own copies of all values and can't use controls.
//
//     preview.Create(*this, place, "Dialogs\\Filter", [this] {
//         return PreviewFilter{PreviewFilter::Pixels, [settings = readControls()](HIMAGE part, float, auto) {
//             return settings.applied(part); // a new image
//         }};
//     });
//     ...
//     preview.SetResult(0); // to be called when a value has changed
#pragma once

#include <functional>
#include <stop_token>

#include "platform/base/types.h"

struct PreviewFilter {
    enum Reach {
        Pixels, // each pixel depends only on its own colour: filters the visible part in the size on the screen
        // Depends also on the pixels around it: the same, but the whole picture is filtered after a pause without
        // changes.
        Neighbours,
        // Depends on the position, on the size or on all pixels: filters the whole picture, first reduced to the size
        // on the screen.
        Picture
    };
    Reach reach = Pixels;
    // scale: size of the part relative to the original, at most 1. Doesn't change the part, but returns a new image, or
    // 0 for no change. The size may differ only with the reach Picture. Should return early if a stop is requested.
    std::function<HIMAGE(HIMAGE part, float scale, std::stop_token stop)> run;
};
