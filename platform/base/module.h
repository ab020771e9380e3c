// The suite's own libraries, loaded by name from the suite's folder only: never from a search path or the current
// folder, where a stranger's file could lie.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/places.h"
#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

// A bare name without folder; "KXL5", "kxl5.dll" and "libKXL5.so" mean the same library. Counted.
Result<HMODULE> loadModule(std::string_view name);
HMODULE findModule(std::string_view name);           // only when it is loaded already; not counted; null = it isn't
void* procAddress(HMODULE module, const char* name); // null when missing
template <typename Function>
Function* procAddress(HMODULE module, const char* name) {
    return reinterpret_cast<Function*>(procAddress(module, name));
}
std::string modulePath(HMODULE module); // null = the running program
void freeModule(HMODULE module);

#pragma GCC visibility pop
