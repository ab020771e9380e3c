// Stores passwords in the desktop's "Secret Service".
#include <libsecret/secret.h>

#include "platform/shell/passwords.h"

namespace {
// Lookups match the schema's name as well as the attribute, so with another name here, passwords
// kept before would no longer be found.
const SecretSchema schema{"org.kavex.Password", SECRET_SCHEMA_NONE, {{"name", SECRET_SCHEMA_ATTRIBUTE_STRING}}};

// Takes over `problem`: its code and text are copied before it is freed, so the caller must not
// use it afterwards.
Error errorOf(GError* problem) {
    const Error error{problem->code, problem->message};
    g_error_free(problem);
    return error;
}

class SecretPasswords : public PasswordService {
    Result<void> keep(const std::string& name, const std::string& title, const std::string& password) override {
        GError* problem = nullptr;
        // Clearing an entry that doesn't exist sets no error, so deleting twice succeeds. That is
        // why `problem` is tested and not the returned value.
        if (password.empty())
            secret_password_clear_sync(&schema, nullptr, &problem, "name", name.c_str(), nullptr);
        else
            secret_password_store_sync(&schema, SECRET_COLLECTION_DEFAULT, title.c_str(), password.c_str(), nullptr,
                                       &problem, "name", name.c_str(), nullptr);
        if (problem) return errorOf(problem);
        return {};
    }

    Result<std::string> kept(const std::string& name) override {
        GError* problem = nullptr;
        char* const found = secret_password_lookup_sync(&schema, nullptr, &problem, "name", name.c_str(), nullptr);
        if (problem) return errorOf(problem);
        // If no entry matches, the lookup returns null without an error, which becomes "". The
        // copy must be made before `found` is freed.
        const std::string password = found ? found : "";
        secret_password_free(found);
        return password;
    }
};
} // namespace

extern "C" [[gnu::visibility("default")]] PasswordService* passwordService() {
    static SecretPasswords passwords;
    return &passwords;
}
