// Keeps track of the areas that need painting, and sends WM_PAINT when there are no other messages.
#pragma once

#include "platform/base/message_queue.h"
#include "platform/windows/window_tree.h"

class Painting : public MessageSource {
public:
    static Painting& instance();

    // In client coordinates. Children that the window would paint over are repainted, too.
    void invalidate(Window& window, const Region& region, bool erase);
    void invalidateFrame(Window& window);
    // In surface coordinates: invalidates the window and everything inside of it, including frames.
    void expose(Window& window, const Region& region);
    // Invalidates the children that the window paints over; in client coordinates.
    void exposeChildren(Window& window, Region region);
    void validate(Window& window, const Region* region = nullptr); // null: the whole window

    void paintNow(Window& window, bool children);
    // To be called when a window stops being minimised: what became invalid before that couldn't be painted.
    void resume() { pending = true; }

    bool next(const MessageFilter& filter, bool remove, MSG& message) override;
    int timeUntilNext() override { return pending ? 0 : waitForever; }

private:
    Window* findDirty(const std::vector<WindowPointer>& row, const MessageFilter& filter, bool& anyDirty);
    void paint(const WindowPointer& window);

    bool pending = false; // there may be invalid areas
};

void paintFrame(Window& window); // sends WM_NCPAINT if the frame needs painting
