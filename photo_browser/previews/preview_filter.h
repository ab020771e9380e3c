// What a dialog's present settings make of a picture, for its preview. Made on the main thread and run on another one,
// so it owns all that it uses: values, no controls.
//
//     preview.Create(*this, place, "Dialogs\\Filter", [this] {
//         return PreviewFilter{PreviewFilter::Pixels, [settings = readControls()](HIMAGE part, float, std::stop_token)
//         {
//             return settings.applied(part); // a new image
//         }};
//     });
//     ...
//     preview.SetResult(0); // when a value has changed: the newest settings win
#pragma once

#include <functional>
#include <stop_token>

#include "platform/base/types.h"

struct PreviewFilter {
    enum Reach {
        Pixels,     // each pixel comes from its own colour: what is seen, as large as it is seen, is enough
        Neighbours, // and from those around it: the same, but the true picture follows when the settings rest
        Picture     // its place, its size or all others count: gets the whole picture, reduced as it is seen
    };
    Reach reach = Pixels;
    // The part is only read. Scale: how many of its pixels stand for one of the picture, at most 1. Gives a new image,
    // of another size only with the reach Picture; 0: the part stays as it is. Who can, ends early when the token says
    // so.
    std::function<HIMAGE(HIMAGE part, float scale, std::stop_token stop)> run;
};
