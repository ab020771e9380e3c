// The program as the desktop knows it: what it opens, and which kinds of files the user has given it.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

void EnsureFileRegistration(HWND owner); // repairs it where something differs; says so when it can't

// Extensions with their dot.
void ClearFileExtAssociation(std::string_view extension); // forgets the user's choice, whatever it is
bool SetFileExtApplication(std::string_view extension);   // gives the kind to this program
void RemoveOwnFileExtAssociation(std::string_view extension);
bool IsFileExtOverridden(std::string_view extension); // true: the user has chosen another program

// Whether files are handed to the program that runs already.
void SetDdeExecRegistration(bool on);
bool IsDdeExecRegistered();

// An extension of the desktop's own file manager. There is none here.
inline bool RegisterShellHook() { return false; }
inline bool UnregisterShellHook() { return false; }
inline bool IsShellHookRegistered() { return false; }
