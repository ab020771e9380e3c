#include "platform/base/module.h"

#include <dlfcn.h>
#include <link.h>

#include "platform/base/handle_table.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace {
struct Module {
    void* library = nullptr;
    std::string file;
    int users = 0;
};

struct Modules {
    std::recursive_mutex lock; // recursive, since the initialization of a library may load another one
    HandleTable<HMODULE, Module> handles;
    std::vector<std::pair<HMODULE, std::shared_ptr<Module>>> loaded;
};
Modules& modules() {
    static auto* all = new Modules;
    return *all;
}

// "KXL5", "kxl5.dll" and "libKXL5.so" give the same file. Names with a folder are refused.
std::string libraryFile(std::string_view name) {
    if (name.empty() || name.find_first_of("/\\") != name.npos) return {};
    std::string bare =
        path::hasExtension(name, ".dll") || path::hasExtension(name, ".so") ? path::baseName(name) : std::string(name);
    if (bare.starts_with("lib")) bare.erase(0, 3);
    return path::findInFolder(libraryFolder(), "lib" + bare + ".so");
}
} // namespace

Result<HMODULE> loadModule(std::string_view name) {
    std::string file = libraryFile(name);
    if (file.empty()) return Error{ENOENT, "There is no library \"" + displayText(name) + "\" in the suite's folder"};
    Modules& all = modules();
    std::lock_guard guard(all.lock);
    for (auto& [handle, module] : all.loaded) {
        if (module->file != file) continue;
        ++module->users;
        return handle;
    }
    // RTLD_NODELETE: the code stays loaded after the last user has freed it, since other threads may still run
    // callbacks or use objects of the library.
    void* library = dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE);
    if (!library) {
        const char* why = dlerror();
        return Error{ENOEXEC, why ? why : "The library can't be loaded"};
    }
    auto module = std::make_shared<Module>(Module{library, file, 1});
    HMODULE handle = all.handles.add(module);
    all.loaded.emplace_back(handle, module);
    return handle;
}

HMODULE findModule(std::string_view name) {
    std::string file = libraryFile(name);
    Modules& all = modules();
    std::lock_guard guard(all.lock);
    for (auto& [handle, module] : all.loaded)
        if (!file.empty() && module->file == file) return handle;
    return nullptr;
}

void* procAddress(HMODULE module, const char* name) {
    auto found = modules().handles.find(module);
    return found ? dlsym(found->library, name) : nullptr;
}

std::string modulePath(HMODULE module) {
    if (!module) return programPath();
    auto found = modules().handles.find(module);
    return found ? found->file : "";
}

void freeModule(HMODULE module) {
    Modules& all = modules();
    std::lock_guard guard(all.lock);
    auto found = all.handles.find(module);
    if (!found || --found->users > 0) return;
    all.handles.remove(module);
    std::erase_if(all.loaded, [&](const auto& entry) { return entry.first == module; });
    dlclose(found->library);
}
