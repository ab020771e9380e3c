// What becomes of exceptions that reach the edge of the class library: they are told to the user, once, and end there.
#pragma once

#include "platform/base/message.h"

void tellFailure();                    // in a catch block
LRESULT answerFailure(const MSG& all); // what the sender of a message gets whose handler has failed

// False when it has failed.
template <typename Function>
bool guarded(Function&& function) {
    try {
        function();
        return true;
    } catch (...) {
        tellFailure();
        return false;
    }
}
