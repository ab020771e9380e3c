// Stores passwords in the desktop's own store, which is encrypted with the user's login. The desktop may ask the user
// to unlock it, so these functions must not be called on the main thread.
#pragma once

#include <string>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

// `title` is what users see in the store. An empty password deletes the entry. Fails if the desktop has no store or the
// user doesn't unlock it.
Result<void> keepPassword(const std::string& name, const std::string& title, const std::string& password);
Result<std::string> keptPassword(const std::string& name); // returns "" if there is none

#pragma GCC visibility pop

// The interface of the plug-in that uses the desktop's store.
class PasswordService {
public:
    virtual ~PasswordService() = default;
    virtual Result<void> keep(const std::string& name, const std::string& title, const std::string& password) = 0;
    virtual Result<std::string> kept(const std::string& name) = 0;
};
// Exported by the plug-in under the name "passwordService". The object lives as long as the process.
using GetPasswordService = PasswordService*();
