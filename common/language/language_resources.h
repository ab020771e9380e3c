// The texts of a deliverable: call LoadLanguageResources() once at the start and keep the module until the end.
#pragma once

#include <string>

#include "platform/base/types.h"

// The module that error texts name; a library calls it with its own before it loads anything. Null = the program.
void SetLanguageModule(HMODULE module);

// The name is that of the resource library, "KPX5Res". A program without texts can't run: every failure shows a message
// and ends the process with exit code -1.
HRESULT LoadLanguageResources(const std::string& name, HMODULE* out);
// The resources of the program or library with this file: "KVect5.exe" has "KVect5Res".
HRESULT LoadModuleLanguageResources(const std::string& modulePath, HMODULE* out);
HRESULT FreeLanguageResources(HMODULE module); // null does nothing

// With the detail in the place of "%s".
enum class AfterError { goOn, endProcess };
void ShowLanguageError(int code, AfterError after, const std::string& detail = {});
std::string languageErrorText(int code, const std::string& detail = {});
