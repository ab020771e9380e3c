// The command "CallProc" of configuration files. It calls an exported function of one of the suite's libraries.
// Arguments have the size of a pointer.
#include <array>
#include <cstdlib>
#include <cstring>
#include <optional>

#include "drawing/plugins/command_texts.h"
#include "drawing/services/class_table.h"
#include "platform/base/exported.h"
#include "platform/base/module.h"
#include "platform/base/text.h"
#include "platform/objects/component.h"

namespace {
struct Call {
    const char* const* texts;
    uint32_t count;
    intptr_t data, buffer;
};
constexpr size_t mostArguments = 5;
struct Arguments {
    std::array<intptr_t, mostArguments> values = {};
    size_t count = 0;
};

// Parses the format of the arguments. Each begins with "%". D and V stand for the caller's `data` and `buffer`, I and S
// with a digit for the text with this index, as a number or as a string. No value: the format is invalid.
std::optional<Arguments> readArguments(const Call& call, std::string_view format) {
    Arguments arguments;
    for (size_t i = 0; i < format.size(); ++i) {
        const char letter = char(std::toupper(format[i]));
        if (letter == '%') {
            if (arguments.count == mostArguments) return {};
            ++arguments.count;
            continue;
        }
        if (!std::strchr("DVIS", letter)) continue;
        if (arguments.count == 0) return {};
        intptr_t& value = arguments.values[arguments.count - 1];
        if (letter == 'D' || letter == 'V') {
            value = letter == 'D' ? call.data : call.buffer;
            continue;
        }
        const int index = i + 1 < format.size() ? format[i + 1] - '0' : -1;
        if (index < 0 || uint32_t(index) >= call.count) return {};
        const char* text = call.texts[index];
        value = letter == 'S' ? reinterpret_cast<intptr_t>(text) : text ? std::strtol(text, nullptr, 10) : 0;
    }
    return arguments;
}

// Keeps the library loaded while its function runs.
class LoadedModule {
public:
    explicit LoadedModule(const char* name)
        : module(loadModule(name).valueOr(nullptr)) {}
    ~LoadedModule() {
        if (module) freeModule(module);
    }
    LoadedModule(const LoadedModule&) = delete;
    operator HMODULE() const { return module; }

private:
    const HMODULE module;
};

HRESULT callProcedure(const Call& call) {
    enum { library, convention, function, format, firstText };
    const auto& texts = call.texts;
    if (call.count < format || !texts[library] || !texts[convention] || !texts[function]) return E_INVALIDARG;
    // Both calling conventions are the same on this system.
    if (!equalAsciiNoCase(texts[convention], "KMFAPI") && !equalAsciiNoCase(texts[convention], "WINAPI"))
        return E_INVALIDARG;
    const LoadedModule module(texts[library]);
    if (!module) return E_FAIL;
    using Procedure = intptr_t(intptr_t, intptr_t, intptr_t, intptr_t, intptr_t);
    auto* procedure = procAddress<Procedure>(module, texts[function]);
    if (!procedure) return E_FAIL;
    const auto arguments = readArguments(call, call.count > format && texts[format] ? texts[format] : "");
    if (!arguments) return E_INVALIDARG;
    const auto& values = arguments->values;
    return HRESULT(procedure(values[0], values[1], values[2], values[3], values[4]));
}

class CProcCallCommand final : public Component<IVnxCommandProvider> {
public:
    HRESULT Invoke(const char* name, const char* const* arguments, uint32_t count, intptr_t data,
                   intptr_t buffer) override {
        if (!name || std::strcmp(name, "CallProc") != 0) return S_OK;
        return exported([&] { return callProcedure({arguments, count, data, buffer}); }, E_FAIL);
    }
};

const LibraryClasses classes{{CLSID_VnxProcedureCall, makeComponent<CProcCallCommand>}};
} // namespace
