/*
 * Passes each request to one password service, which is chosen at the first call and then kept for
 * the whole process. Test runs get a map in memory, other runs the plug-in's object, and if that
 * can't be had, an object whose calls all fail.
 */
#include "platform/shell/passwords.h"

#include <map>
#include <mutex>

#include "platform/base/module.h"

namespace {
// Keeps tests from using the user's passwords.
class TestPasswords : public PasswordService {
    Result<void> keep(const std::string& name, const std::string&, const std::string& password) override {
        const std::lock_guard guard(lock);
        passwords[name] = password;
        return {};
    }
    // For an unknown name, the map adds an empty entry, so the answer is "" as with the desktop's
    // store.
    Result<std::string> kept(const std::string& name) override {
        const std::lock_guard guard(lock);
        return passwords[name];
    }

    std::mutex lock;
    std::map<std::string, std::string> passwords;
};

class NoPasswords : public PasswordService {
    Result<void> keep(const std::string&, const std::string&, const std::string&) override { return missing; }
    Result<std::string> kept(const std::string&) override { return missing; }
    const Error missing{-1, "passwords can't be kept on this desktop"};
};

PasswordService& service() {
    // The initialization of a static runs once, even if several threads get here together.
    static PasswordService& opened = []() -> PasswordService& {
        static TestPasswords forTests;
        static NoPasswords none;
        // Tested before the module is loaded, so test runs don't even open the plug-in.
        if (isTestRun()) return forTests;
        const auto module = loadModule("PasswordService");
        auto* get = module ? procAddress<GetPasswordService>(*module, "passwordService") : nullptr;
        return get ? *get() : none;
    }();
    return opened;
}
} // namespace

Result<void> keepPassword(const std::string& name, const std::string& title, const std::string& password) {
    return service().keep(name, title, password);
}
Result<std::string> keptPassword(const std::string& name) { return service().kept(name); }
