// The passwords of transfers. They never stand in the settings: the desktop keeps them, when the user wants it.
#pragma once

#include <functional>
#include <string>

#include "platform/base/types.h"

inline constexpr const char* ftpSection = "Dialogs\\FTP"; // of the settings

struct RememberedPassword {
    const char* name; // where older versions kept it, readable for everybody
    const char* flag; // whether it is kept
    UINT title;
    const char *user, *host; // it is for these, as they stand in the settings
    const char* section = ftpSection;
};
extern const RememberedPassword serverPassword, proxyPassword;

bool IsPasswordKept(const RememberedPassword& which);
std::string LoadPassword(const RememberedPassword& which); // may wait for the user: on a thread without windows
// In the background, when its user and host stand in the settings. Tells the owner when it isn't possible.
void KeepPassword(HWND owner, const RememberedPassword& which, const std::string& password, bool isWanted);

// The field that shows one. It is taken away from all other servers; what the user types himself stays.
class CPasswordField {
public:
    void Attach(HWND field, const std::string& itsServer);
    void Show(const std::string& password); // once it is known, unless the user was quicker
    void SetServer(const std::string& name);

private:
    HWND field = nullptr;
    std::string owner, server, remembered;
};
