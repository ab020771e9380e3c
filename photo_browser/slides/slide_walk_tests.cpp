// Compares SlideWalk with a simple model, step by step.
#include <gmock/gmock.h>

#include "photo_browser/slides/slide_walk.h"

namespace {
// Holds one letter per slide, so that `at` is simply a position in the string. Commands: F and L
// go to the ends, a digit to that index, n and p step, d removes.
struct Model {
    std::string slides;
    bool loop;
    int at = -1; // -1 after the end

    void step(char command) {
        const int last = int(slides.size()) - 1;
        if (command == 'F') at = slides.empty() ? -1 : 0;
        if (command == 'L') at = last;
        if (command >= '0' && command <= '9') at = command - '0' <= last ? command - '0' : loop && last >= 0 ? 0 : -1;
        // After the end, n, p and d change nothing; only F, L or a digit can start again.
        if (at < 0) return;
        if (command == 'n') at = at < last ? at + 1 : loop ? 0 : -1;
        if (command == 'p') at = at > 0 ? at - 1 : loop ? last : 0;
        if (command == 'd') {
            slides.erase(size_t(at), 1);
            // `last` is from before the removal. Removing c from "abc" gives min(2, 1) = 1, and
            // removing the only slide gives -1, the end.
            at = std::min(at, last - 1);
        }
    }
    std::string following() const {
        // A single slide has no follower even in a loop, since it would be the slide itself.
        if (at < 0 || slides.size() < 2) return {};
        const size_t next = size_t(at) + 1;
        return next < slides.size() ? slides.substr(next, 1) : loop ? slides.substr(0, 1) : "";
    }
};

void act(SlideWalk& walk, char command) {
    switch (command) {
    case 'F': walk.First(); break;
    case 'L': walk.Last(); break;
    case 'n': walk.Next(); break;
    case 'p': walk.Previous(); break;
    case 'd': walk.Remove(); break;
    default: walk.GoTo(command - '0');
    }
}

TEST(SlideWalk, StandsWhereAPlainListStands) {
    // In a loop of "abcde", the commands "3n9n" visit the indexes 3, 4, 0 and 1; without a loop,
    // the 9 ends the walk.
    for (const std::string slides : {"", "a", "abc", "abcde"})
        for (const bool loop : {false, true})
            for (const std::string commands :
                 {"Fnnnnnn", "FppLp", "Lnpn", "3n9n", "FnddpdFd", "Ldddddd", "FdLdn", "0pdnd", "LpdpdnF", "n"}) {
                SlideList list;
                for (const char slide : slides)
                    list.append(std::string(1, slide));
                SlideWalk walk(list, loop);
                Model model{slides, loop};
                std::string done = slides + (loop ? " in a loop: " : ": ");
                for (const char command : commands) {
                    act(walk, command);
                    model.step(command);
                    SCOPED_TRACE(done += command);
                    ASSERT_EQ(walk.GetCurrent() != nullptr, model.at >= 0);
                    ASSERT_EQ(walk.GetFollowing() ? walk.GetFollowing()->path : "", model.following());
                    ASSERT_EQ(walk.GetCount(), int(model.slides.size()));
                    // The loop goes on, as the following commands must be checked after the end
                    // too.
                    if (model.at < 0) continue;
                    ASSERT_EQ(walk.GetCurrent()->path, model.slides.substr(size_t(model.at), 1));
                    ASSERT_EQ(walk.GetIndex(), model.at);
                }
            }
}
} // namespace
