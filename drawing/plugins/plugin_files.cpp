#include "drawing/plugins/plugin_files.h"

#include <optional>

#include "drawing/plugins/command_texts.h"
#include "drawing/plugins/element_file.h"
#include "drawing/plugins/tool_providers.h"
#include "drawing/plugins/tools_menu.h"
#include "drawing/services/host.h"
#include "platform/base/exported.h"
#include "platform/base/file.h"
#include "platform/objects/classes.h"

namespace {
using Files = std::vector<ElementTokens>;

Files readFiles(const std::string& folder) {
    constexpr uint64_t mostBytes = 4 << 20;
    Files files;
    const auto found = listFolder(folder, "*.idc");
    if (!found) return files;
    for (const FileInfo& file : *found) {
        if (file.isFolder()) continue;
        if (const auto text = readTextFile(folder + "/" + file.name, mostBytes)) files.push_back(readElements(*text));
    }
    return files;
}

std::optional<CLSID> classIn(const std::string& text) {
    constexpr size_t length = 38;
    CLSID id;
    if (text.size() != length || FAILED(CLSIDFromString(text, &id))) return {};
    return id;
}

void loadPlugIns(const Files& files, std::string_view category) {
    for (const ElementTokens& tokens : files) {
        OpenElements open;
        for (const ElementToken& token : tokens) {
            open.take(token);
            if (token.kind != ElementToken::text || !open.are({"ID", category, "CLSID"})) continue;
            if (const auto id = classIn(token.value)) loadToolProvider(*id);
        }
    }
}

// An identifier without a name is used for the next name.
void readCommandProviders(const ElementTokens& tokens, std::vector<CommandProvider>& providers) {
    OpenElements open;
    std::string name;
    std::optional<CLSID> id;
    for (const ElementToken& token : tokens) {
        if (token.kind == ElementToken::end && token.value == "CommandProvider" &&
            open.are({"ID", "CommandProviderList", "CommandProvider"})) {
            if (!name.empty() && id && *id != CLSID()) {
                providers.push_back({name, *id});
                id.reset();
            }
            name.clear();
        }
        open.take(token);
        if (token.kind != ElementToken::text) continue;
        if (open.are({"ID", "CommandProviderList", "CommandProvider", "Name"})) name = token.value;
        if (open.are({"ID", "CommandProviderList", "CommandProvider", "CLSID"}))
            if (const auto read = classIn(token.value)) id = read;
    }
}

void readMenu(const ElementTokens& tokens, std::vector<ToolsMenuItem>& menu) {
    constexpr std::pair<std::string_view, std::string ToolsMenuItem::*> texts[] = {
        {"Name", &ToolsMenuItem::name},
        {"Hint", &ToolsMenuItem::hint},
        {"CommandEnabler", &ToolsMenuItem::enabler},
        {"Command", &ToolsMenuItem::command}};
    constexpr size_t deepest = 64;
    OpenElements open;
    std::vector<ToolsMenuItem> begun; // open entries; the innermost is the last one
    for (const ElementToken& token : tokens) {
        const bool ends = token.kind == ElementToken::end && token.value == "MenuItem" && !begun.empty();
        open.take(token);
        if (token.kind == ElementToken::start && open.are({"ID", "ToolMenu", "MenuItem"})) {
            if (begun.size() == deepest) return;
            begun.emplace_back();
        }
        for (const auto& [element, text] : texts)
            if (token.kind == ElementToken::text && open.are({"ID", "ToolMenu", "MenuItem", element}) &&
                (begun.back().*text).empty())
                begun.back().*text = token.value;
        if (!ends) continue;
        const ToolsMenuItem item = std::move(begun.back());
        begun.pop_back();
        if (!item.name.empty()) (begun.empty() ? menu : begun.back().items).push_back(item);
    }
}

std::string userLanguage() {
    const char* extension = KmfGetResourceLngExt();
    return extension && *extension == '.' ? extension + 1 : "";
}
} // namespace

HRESULT LoadConfiguration(const std::string& folder) {
    return exported(
        [&] {
            const Files files = readFiles(folder);
            std::vector<CommandProvider> providers;
            std::vector<ToolsMenuItem> menu;
            for (const ElementTokens& tokens : files) {
                readCommandProviders(tokens, providers);
                readMenu(chooseLanguage(tokens, userLanguage()), menu);
            }
            setCommandProviders(std::move(providers));
            setToolsMenu(std::move(menu));
            loadPlugIns(files, "CorePlugin");
            if (KmfIsVionexRunning()) loadPlugIns(files, "ToolPlugin");
            return S_OK;
        },
        E_OUTOFMEMORY);
}

void UnloadConfiguration() {
    unloadToolProviders();
    setToolsMenu({});
    setCommandProviders({});
}

HRESULT loadPluginCategory(const std::string& category, const std::string& folder) {
    return exported(
        [&] {
            loadPlugIns(readFiles(folder), category);
            return S_OK;
        },
        E_OUTOFMEMORY);
}
