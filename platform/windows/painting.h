// What needs painting, and the WM_PAINT messages that come of it when nothing else waits.
#pragma once

#include "platform/base/message_queue.h"
#include "platform/windows/window_tree.h"

class Painting : public MessageSource {
public:
    static Painting& instance();

    // In client coordinates. Children that the window would draw over are painted as well.
    void invalidate(Window& window, const Region& region, bool erase);
    void invalidateFrame(Window& window);
    // In surface coordinates: the window and everything in it that lies there, with frames.
    void expose(Window& window, const Region& region);
    void exposeChildren(Window& window, Region region); // those that the window draws over, in client coordinates
    void validate(Window& window, const Region* region = nullptr); // none: all of it

    void paintNow(Window& window, bool children);

    bool next(const MessageFilter& filter, bool remove, MSG& message) override;
    int timeUntilNext() override { return pending ? 0 : waitForever; }

private:
    Window* findDirty(const std::vector<WindowPointer>& row, const MessageFilter& filter, bool& anyDirty);
    void paint(const WindowPointer& window);

    bool pending = false; // something may be invalid
};

void paintFrame(Window& window); // sends WM_NCPAINT when the frame needs it
