// The buttons and the sign that MessageBox() shows, for who has a button more.
#pragma once

#include "platform/windows/dialogs/dialog.h"

#pragma GCC visibility push(default)

struct MessageButtons {
    std::vector<MessageButton> buttons;
    int defaultId, escapeId;
    MessageSign sign;
};
MessageButtons messageButtons(UINT flags);

#pragma GCC visibility pop
