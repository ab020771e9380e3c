// Creates objects of the suite's own modules by class identifier, and converts identifiers to text.
#pragma once

#include <string>
#include <string_view>

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

// Registers a module that exports DllGetClassObject(). Modules are searched in the order of registration, and loaded
// when they are searched for the first time. Registering a module twice has no effect.
void addComponentModule(std::string_view module);
// Returns CLASS_E_CLASSNOTAVAILABLE if no module provides the class.
HRESULT CoCreateInstance(const CLSID& classId, IUnknown* outer, const IID& interfaceId, void** out);

HRESULT CoCreateGuid(GUID* out); // creates a random identifier
// The text has exactly 38 characters, like "{83D40FC6-18B7-11D2-9FDB-000044050E60}", with letters in either case.
// For any other text it returns CO_E_CLASSSTRING and clears *out.
HRESULT CLSIDFromString(std::string_view text, GUID* out);
std::string StringFromGUID(const GUID& guid);

constexpr HRESULT CO_E_CLASSSTRING = HRESULT(0x800401F3);

#pragma GCC visibility pop
