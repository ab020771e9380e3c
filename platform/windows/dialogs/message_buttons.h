// The buttons and icon of MessageBox(), for message boxes with an additional button.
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
