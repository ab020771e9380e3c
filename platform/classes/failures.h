// Handles exceptions that leave a message handler or a callback: the user gets one message, and the exception ends
// here.
#pragma once

#include "platform/base/message.h"

void tellFailure();                    // to be called in a catch block
LRESULT answerFailure(const MSG& all); // the result for the sender of a message whose handler has failed

// Calls the function; false if it has thrown.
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
