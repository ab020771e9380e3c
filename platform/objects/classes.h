// Creating objects of the suite's own modules by class identifier, and the identifiers' text forms.
#pragma once

#include <string>
#include <string_view>

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

// Modules that export DllGetClassObject are asked in the order in which they were named here. A module is loaded when
// a class is first looked for in it; a name given twice counts once.
void addComponentModule(std::string_view module);
// CLASS_E_CLASSNOTAVAILABLE when no module makes it.
HRESULT CoCreateInstance(const CLSID& classId, IUnknown* outer, const IID& interfaceId, void** out);
void CoFreeUnusedLibraries(); // modules stay loaded: their objects and callbacks may still be in use somewhere

HRESULT CoCreateGuid(GUID* out); // a random one
// "{83D40FC6-18B7-11D2-9FDB-000044050E60}": exactly these 38 characters, letters in either case.
HRESULT CLSIDFromString(std::string_view text, GUID* out); // CO_E_CLASSSTRING, and *out cleared, for anything else
std::string StringFromGUID(const GUID& guid);

constexpr HRESULT CO_E_CLASSSTRING = HRESULT(0x800401F3);

#pragma GCC visibility pop
