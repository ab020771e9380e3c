// Commands that are written down in configuration files: "Provider::Operation(argument, argument);", one after another.
#pragma once

#include <string>
#include <vector>

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

class IVnxCommandProvider : public IUnknown {
public:
    static constexpr IID iid = {0x7651E418, 0xED22, 0x4554, {0xAF, 0xA0, 0x3E, 0xD2, 0xB1, 0x57, 0x53, 0x77}};
    // An argument without text is null. The two values are the caller's.
    virtual HRESULT Invoke(const char* name, const char* const* arguments, uint32_t count, intptr_t data,
                           intptr_t buffer) = 0;
};

#pragma GCC visibility pop

struct CommandProvider {
    std::string name;
    CLSID id;
    Holder<IUnknown> component = {}; // from its first use on
};
void setCommandProviders(std::vector<CommandProvider> providers);

// The last result, S_FALSE when nothing ran. What isn't closed by ";" doesn't run; nor does what nobody provides.
HRESULT runCommands(std::string_view text, intptr_t data, intptr_t buffer);
