// Renaming files whose names aren't valid UTF-8. An edit field shows U+FFFD for each invalid byte and returns it, too.
#pragma once

#include <string>
#include <string_view>

#pragma GCC visibility push(default)
// The new file name for the text from the edit field. Each U+FFFD that the user has left in it becomes the original
// byte again.
std::string editedName(std::string_view name, std::string_view text);
#pragma GCC visibility pop
