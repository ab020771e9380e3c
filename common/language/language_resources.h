// Loads the texts of a program or library. Call LoadLanguageResources() once at the start, and keep the module until
// the end.
#pragma once

#include <string>

#include "platform/base/types.h"

// The module whose name appears in error messages. Libraries set their own before they load anything; null = the
// program.
void SetLanguageModule(HMODULE module);

// `name` is that of the resource library, for example "KPX5Res". Programs can't run without texts, so any failure shows
// a message and ends the process with exit code -1.
HRESULT LoadLanguageResources(const std::string& name, HMODULE* out);
// Loads the resources that belong to a program or library: those of "KVect5.exe" are "KVect5Res".
HRESULT LoadModuleLanguageResources(const std::string& modulePath, HMODULE* out);
HRESULT FreeLanguageResources(HMODULE module); // null is ignored

// `detail` replaces "%s" in the message.
enum class AfterError { goOn, endProcess };
void ShowLanguageError(int code, AfterError after, const std::string& detail = {});
std::string languageErrorText(int code, const std::string& detail = {});
