// Passwords that the user wants to have remembered. They lie in the desktop's own store, locked with his login. It may
// ask him to open it first, so these are for threads without windows.
#pragma once

#include <string>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

// The title is what the user sees in the store. An empty password is forgotten. An error: this desktop has no store, or
// the user doesn't open it, and nothing is kept.
Result<void> keepPassword(const std::string& name, const std::string& title, const std::string& password);
Result<std::string> keptPassword(const std::string& name); // "" when there is none

#pragma GCC visibility pop

// The border to the plug-in that knows the desktop's store.
class PasswordService {
public:
    virtual ~PasswordService() = default;
    virtual Result<void> keep(const std::string& name, const std::string& title, const std::string& password) = 0;
    virtual Result<std::string> kept(const std::string& name) = 0;
};
// What the plug-in exports, under the name "passwordService". It lives as long as the process.
using GetPasswordService = PasswordService*();
