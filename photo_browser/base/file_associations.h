// The program's registration with the desktop, and which types of files the user has assigned to it.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

// Registers the program if its entry is missing or outdated; tells the user if that fails.
void EnsureFileRegistration(HWND owner);

// Extensions include the dot.
void ClearFileExtAssociation(std::string_view extension); // removes the user's choice of a program, whichever it is
bool SetFileExtApplication(std::string_view extension);   // makes this program the default for the type
void RemoveOwnFileExtAssociation(std::string_view extension);
bool IsFileExtOverridden(std::string_view extension); // returns whether another program is the default

// Whether files are passed to a running instance instead of a new one.
void SetDdeExecRegistration(bool on);
bool IsDdeExecRegistered();

// Extensions of the desktop's file manager don't exist on this platform.
inline bool RegisterShellHook() { return false; }
inline bool UnregisterShellHook() { return false; }
inline bool IsShellHookRegistered() { return false; }
