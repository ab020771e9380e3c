// Steps through the files of a slide show. The functions return whether there is a current slide afterwards; if not,
// the slide show has ended.
#pragma once

#include "photo_browser/base/slide_show_params.h"

class SlideWalk {
public:
    SlideWalk(SlideList& slides, bool loop)
        : slides(slides)
        , loop(loop) {}

    bool First();
    bool Last();
    bool Next();
    bool Previous(); // without a loop, stays at the first slide
    bool GoTo(int index);
    // Removes the current slide from the list. The next slide or, after the last one, the previous slide becomes the
    // current one.
    bool Remove();
    void End() { current = nullptr; }

    const SlideList& GetSlides() const { return slides; }
    const Slide* GetCurrent() const { return current ? &current->item : nullptr; }
    const Slide* GetFollowing() const;     // the slide that Next() would show, for loading it in advance
    int GetIndex() const { return index; } // counts from 0
    int GetCount() const { return int(slides.size()); }

private:
    bool stand(SlideList::Node* node, int place);

    SlideList& slides;
    const bool loop;
    SlideList::Node* current = nullptr;
    int index = 0;
};
