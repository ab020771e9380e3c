// The files of a slide show and where it stands among them. Steps tell whether there is a slide; without one the show
// is over.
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
    bool Previous(); // without a loop the first slide stays
    bool GoTo(int index);
    // Takes the slide out of the list: the next one has its place then, else the one before.
    bool Remove();
    void End() { current = nullptr; }

    const SlideList& GetSlides() const { return slides; }
    const Slide* GetCurrent() const { return current ? &current->item : nullptr; }
    const Slide* GetFollowing() const;     // what the next step forward shows, to be loaded meanwhile
    int GetIndex() const { return index; } // from 0
    int GetCount() const { return int(slides.size()); }

private:
    bool stand(SlideList::Node* node, int place);

    SlideList& slides;
    const bool loop;
    SlideList::Node* current = nullptr;
    int index = 0;
};
