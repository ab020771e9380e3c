// A slide show over the whole screen, as the browser orders it. Whoever can show one registers how.
#pragma once

#include <functional>
#include <string>

#include "platform/base/guarded_list.h"
#include "platform/graphics/text.h"

class CAppContext;

struct Slide {
    Slide(std::string path, std::string item = {})
        : path(std::move(path))
        , item(std::move(item)) {}
    const std::string& GetItem() const { return item.empty() ? path : item; }

    std::string path; // of the picture
    std::string item; // what stands in the folder, where that is a link to it
};
using SlideList = CFlagList<Slide>;

enum class SlideSide { Left, Middle, Right };

// A text over the pictures, with places for what is known of each: see info_template.h.
struct SlideCaptionParams {
    bool shown = false;
    std::string text;
    SlideSide place = SlideSide::Middle, alignment = SlideSide::Middle;
    LOGFONT font;
    COLORREF ground = 0, color = 0xFFFFFF;
};

struct SlideShowParams {
    bool loop = false;
    UINT advanceDelay = 0;    // milliseconds until the next slide comes by itself; 0 = never
    UINT cursorHideDelay = 0; // the same for the pointer that nobody moves
    bool rightClickGoesBack = false;
    bool sound = false; // plays the pictures' audio notes
    bool stripShown = false;
    int startIndex = 0;
    SlideCaptionParams header, footer;
};

// Returns when the show is over, with the path of the file that was shown last. The user may delete files: they leave
// the list as well.
using SlideShowRunner =
    std::function<std::string(CAppContext& context, SlideList& slides, const SlideShowParams& params)>;
void RegisterSlideShow(SlideShowRunner runner);
SlideShowRunner GetSlideShow(); // empty: nobody has
