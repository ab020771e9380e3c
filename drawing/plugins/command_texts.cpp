/*
 * Runs the commands of a configuration text in order, each through a component of the provider it
 * names. runCommands() cuts the text at "::" and ";" and looks up the provider; runCall() creates
 * the component if needed, splits the arguments and invokes it.
 */
#include "drawing/plugins/command_texts.h"

#include <algorithm>

#include "drawing/services/class_table.h"
#include "platform/base/text.h"

namespace {
std::vector<CommandProvider>& providers() {
    // Is not destroyed at exit, so no component is released then.
    static auto* table = new std::vector<CommandProvider>;
    return *table;
}

// Each argument is followed by "," or ")".
std::vector<std::string> splitArguments(std::string_view list) {
    // "a, ,b)" gives "a", "" and "b"; ")" alone gives one empty argument, and text after the last
    // delimiter is dropped.
    std::vector<std::string> arguments;
    for (size_t end = 0; (end = list.find_first_of(",)")) != list.npos; list.remove_prefix(end + 1))
        arguments.emplace_back(trimText(list.substr(0, end)));
    return arguments;
}

HRESULT runCall(CommandProvider& provider, std::string_view call, intptr_t data, intptr_t buffer) {
    if (!provider.component) {
        const HRESULT result = createObject(provider.id, IUnknown::iid, provider.component.outVoid());
        if (FAILED(result)) return result;
    }
    const auto commands = Holder<IVnxCommandProvider>::query(provider.component.get());
    if (!commands) return E_FAIL;
    const size_t open = call.find('(');
    const std::string name(call.substr(0, open));
    const std::vector<std::string> arguments = splitArguments(open == call.npos ? "" : call.substr(open + 1));
    std::vector<const char*> texts;
    // The pointers refer to `arguments`, which has to live until Invoke() returns.
    for (const std::string& argument : arguments)
        texts.push_back(argument.empty() ? nullptr : argument.c_str());
    return commands->Invoke(name.c_str(), texts.data(), uint32_t(texts.size()), data, buffer);
}
} // namespace

void setCommandProviders(std::vector<CommandProvider> table) { std::swap(providers(), table); }

HRESULT runCommands(std::string_view text, intptr_t data, intptr_t buffer) {
    constexpr std::string_view separator = "::";
    HRESULT result = S_FALSE;
    for (text = trimText(text); !text.empty(); text = trimText(text)) {
        const size_t nameEnd = text.find(separator);
        if (nameEnd == text.npos) break;
        const std::string_view prefix = text.substr(0, nameEnd);
        text.remove_prefix(nameEnd + separator.size());
        const size_t end = text.find(';');
        if (end == text.npos) break;
        const std::string_view call = trimText(text.substr(0, end));
        // The written name may be a beginning of the provider's name; the first match in the table
        // wins.
        const auto provider = std::ranges::find_if(
            providers(), [&](const CommandProvider& each) { return each.name.starts_with(prefix); });
        if (provider != providers().end() && !call.empty()) result = runCall(*provider, call, data, buffer);
        // A failure ends the run; an unknown provider leaves the earlier result as it is.
        if (FAILED(result)) break;
        text.remove_prefix(end + 1);
    }
    return result;
}
