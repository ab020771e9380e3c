// Commands in configuration files: "Provider::Operation(argument, argument);", one after another.
#pragma once

#include <string>
#include <vector>

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

class IVnxCommandProvider : public IUnknown {
public:
    static constexpr IID iid = {0x7651E418, 0xED22, 0x4554, {0xAF, 0xA0, 0x3E, 0xD2, 0xB1, 0x57, 0x53, 0x77}};
    // Empty arguments are null. `data` and `buffer` are those of runCommands().
    virtual HRESULT Invoke(const char* name, const char* const* arguments, uint32_t count, intptr_t data,
                           intptr_t buffer) = 0;
};

#pragma GCC visibility pop

struct CommandProvider {
    std::string name;
    CLSID id;
    Holder<IUnknown> component = {}; // created on first use
};
void setCommandProviders(std::vector<CommandProvider> providers);

// Returns the result of the last command, or S_FALSE if none was run. Commands without a closing ";" and commands of
// unknown providers are ignored.
HRESULT runCommands(std::string_view text, intptr_t data, intptr_t buffer);
