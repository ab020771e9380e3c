/*
 * Moves through the list node by node. Each step finds its node and passes it to stand(), which
 * keeps `current` and `index` in agreement. A null node ends the walk and leaves `index`
 * unchanged; First(), Last() or GoTo() can start it again.
 */
#include "photo_browser/slides/slide_walk.h"

#include <algorithm>

bool SlideWalk::stand(SlideList::Node* node, int place) {
    current = node;
    if (node) index = place;
    return node;
}

bool SlideWalk::First() { return stand(slides.GetFirst(), 0); }
bool SlideWalk::Last() { return stand(slides.GetLast(), GetCount() - 1); }

bool SlideWalk::Next() {
    if (!current) return false;
    SlideList::Node* next = slides.GetNext(current);
    return next || !loop ? stand(next, index + 1) : First();
}

bool SlideWalk::Previous() {
    if (!current) return false;
    if (SlideList::Node* previous = slides.GetPrevious(current)) return stand(previous, index - 1);
    return loop ? Last() : First();
}

bool SlideWalk::GoTo(int wanted) {
    SlideList::Node* node = slides.GetFirst();
    for (int i = 0; node && i < wanted; ++i)
        node = slides.GetNext(node);
    return node || !loop ? stand(node, std::max(wanted, 0)) : First();
}

bool SlideWalk::Remove() {
    SlideList::Node* removed = current;
    if (!removed) return false;
    SlideList::Node *next = slides.GetNext(removed), *previous = slides.GetPrevious(removed);
    // Moving first keeps `current` from pointing to a removed node. With three slides, removing
    // the second leaves index 1 for the former third one; removing the third leads to index 1.
    stand(next ? next : previous, next ? index : index - 1);
    slides.remove(removed);
    return current;
}

const Slide* SlideWalk::GetFollowing() const {
    SlideList::Node* next = current ? slides.GetNext(current) : nullptr;
    if (!next && current && loop) next = slides.GetFirst();
    return next && next != current ? &next->item : nullptr;
}
