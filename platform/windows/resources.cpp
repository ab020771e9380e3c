/*
 * Loads and frees resource libraries and reads texts from them. The table holds each parsed file
 * under a handle of its own, which callers only see after marked() has changed it, so each lookup
 * passes through marked() again. The shared pointer from resourceFile() keeps a file alive for its
 * user even if the library is freed meanwhile.
 */
#include "platform/windows/resources.h"

#include "platform/base/file.h"
#include "platform/base/handle_table.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/windows/resource_file.h"

namespace {
HandleTable<HMODULE, const ResourceFile>& libraries() {
    static HandleTable<HMODULE, const ResourceFile> table;
    return table;
}

// Program libraries have handles of their own. The highest bit marks those of resource libraries, so that they are
// never confused.
HMODULE marked(HMODULE module) {
    // Flipping the bit instead of setting it lets the same function mark a handle and remove the
    // mark.
    return reinterpret_cast<HMODULE>(reinterpret_cast<uintptr_t>(module) ^ (uintptr_t(1) << 63));
}
} // namespace

std::shared_ptr<const ResourceFile> resourceFile(HMODULE module) { return libraries().find(marked(module)); }

HMODULE LoadResourceLibrary(const std::string& name) {
    std::string file = name;
    if (!path::isAbsolute(file)) {
        // The name "german" thus becomes german.res in the program folder, while an absolute path
        // is used unchanged.
        if (path::extension(file).empty()) file += ".res";
        file = path::join(programFolder(), file);
    }
    auto bytes = readFile(file);
    if (!bytes) return nullptr;
    auto library = ResourceFile::parse(std::move(*bytes));
    return library ? marked(libraries().add(std::move(library))) : nullptr;
}

bool FreeResourceLibrary(HMODULE module) { return libraries().remove(marked(module)) != nullptr; }

std::string LoadString(HMODULE module, UINT id) {
    auto file = resourceFile(module);
    if (!file) return {};
    ByteReader reader(file->find(ResourceFile::String, id));
    reader.skip(reader.u8()); // skips the types of the arguments
    return std::string(reader.text(reader.left()));
}

int LoadString(HMODULE module, UINT id, char* buffer, int size) {
    // This also keeps the size_t(size) - 1 below from wrapping at 0.
    if (!buffer || size <= 0) return 0;
    std::string text = LoadString(module, id);
    // Leaves room for the final zero: a buffer of 8 takes up to 7 bytes of text, and the result
    // doesn't count the zero.
    std::string_view part = cutText(text, size_t(size) - 1);
    part.copy(buffer, part.size());
    buffer[part.size()] = 0;
    return int(part.size());
}
