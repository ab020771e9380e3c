// New messages in the e-mail program that the user has chosen.
#pragma once

#include <string>
#include <vector>

#include "platform/base/process.h"

#pragma GCC visibility push(default)

bool canComposeMail();
// Opens a message with these files. The process ends when the program has taken it: 0 = it has.
Result<Process> composeMail(const std::vector<std::string>& attachments);

#pragma GCC visibility pop
