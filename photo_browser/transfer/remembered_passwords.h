// Stores passwords for transfers if the user wants it. They are kept in the desktop's password store, never in the
// settings.
#pragma once

#include <functional>
#include <string>

#include "platform/base/types.h"

inline constexpr const char* ftpSection = "Dialogs\\FTP"; // section of the settings

struct RememberedPassword {
    const char* name; // value in the settings where older versions have stored the password unencrypted
    const char* flag; // value in the settings: whether the password is stored
    UINT title;
    const char *user, *host; // values in the settings that contain the user and the host of the password
    const char* section = ftpSection;
};
extern const RememberedPassword serverPassword, proxyPassword;

bool IsPasswordKept(const RememberedPassword& which);
// May block until the user has unlocked the password store, so don't call it on the main thread.
std::string LoadPassword(const RememberedPassword& which);
struct Login {
    std::string user, host, password;
};
// Writes user and host to the settings, and stores or deletes the password in the background. If it isn't wanted, that
// of the previous user and host is deleted, too. If storing fails, tells the user.
void KeepPassword(HWND owner, const RememberedPassword& which, const Login& login, bool isWanted);

// An edit field for a password. A stored password is shown only for its own server; a password typed by the user stays
// for all.
class CPasswordField {
public:
    void Attach(HWND field, const std::string& itsServer);
    // To be called when the password was loaded; ignored if the user has already typed one.
    void Show(const std::string& password);
    void SetServer(const std::string& name);

private:
    HWND field = nullptr;
    std::string owner, server, remembered;
};
