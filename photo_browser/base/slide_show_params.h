// Parameters of a full-screen slide show, which the browser starts. The module that implements slide shows registers a
// function for it.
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

    std::string path; // path of the picture
    std::string item; // the folder's entry if that is a link to the picture, otherwise empty
};
using SlideList = CFlagList<Slide>;

enum class SlideSide { Left, Middle, Right };

// A text shown over the pictures. It may contain placeholders: see info_template.h.
struct SlideCaptionParams {
    bool shown = false;
    std::string text;
    SlideSide place = SlideSide::Middle, alignment = SlideSide::Middle;
    LOGFONT font;
    COLORREF ground = 0, color = 0xFFFFFF;
};

struct SlideShowParams {
    bool loop = false;
    UINT advanceDelay = 0;    // milliseconds until the next slide is shown automatically; 0 = never
    UINT cursorHideDelay = 0; // milliseconds until an idle pointer is hidden; 0 = never
    bool rightClickGoesBack = false;
    bool sound = false; // plays the pictures' audio notes
    bool stripShown = false;
    int startIndex = 0;
    SlideCaptionParams header, footer;
};

// Returns when the show has ended, with the path of the last picture shown. If the user deletes files, they are also
// removed from the list.
using SlideShowRunner =
    std::function<std::string(CAppContext& context, SlideList& slides, const SlideShowParams& params)>;
void RegisterSlideShow(SlideShowRunner runner);
SlideShowRunner GetSlideShow(); // empty if none is registered
