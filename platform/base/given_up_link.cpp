/*
 * Chains each thread's living objects through `before`, newest first, for isAt() to search. They
 * must be destroyed in reverse order.
 */
#include "platform/base/given_up_link.h"

#include <utility>

static thread_local const GivenUpLink* newest = nullptr;

GivenUpLink::GivenUpLink(std::string path)
    : path(std::move(path))
    , before(std::exchange(newest, this)) {}

GivenUpLink::~GivenUpLink() { newest = before; }

bool GivenUpLink::isAt(const std::string& path) {
    for (const GivenUpLink* link = newest; link; link = link->before)
        if (link->path == path) return true;
    return false;
}
