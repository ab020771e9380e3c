// Opens new messages in the user's e-mail program.
#pragma once

#include <string>
#include <vector>

#include "platform/base/process.h"

#pragma GCC visibility push(default)

bool canComposeMail();
constexpr int noMailProgram = 3; // exit code of composeMail()'s process
// Opens a message with these attachments. The process ends when the e-mail program has taken them; exit code 0 =
// success.
Result<Process> composeMail(const std::vector<std::string>& attachments);

#pragma GCC visibility pop
