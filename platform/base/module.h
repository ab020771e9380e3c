// Loads the suite's own libraries by name. They are looked for in the suite's folder only, never in a search path or
// the current folder, where a foreign file could lie.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/places.h"
#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

// Takes a name without a folder; "KXL5", "kxl5.dll" and "libKXL5.so" mean the same library. Loads are counted.
Result<HMODULE> loadModule(std::string_view name);
HMODULE findModule(std::string_view name);           // null if the library isn't loaded; doesn't count as a load
void* procAddress(HMODULE module, const char* name); // null if missing
template <typename Function>
Function* procAddress(HMODULE module, const char* name) {
    return reinterpret_cast<Function*>(procAddress(module, name));
}
std::string modulePath(HMODULE module); // null = the running program
void freeModule(HMODULE module);

#pragma GCC visibility pop
