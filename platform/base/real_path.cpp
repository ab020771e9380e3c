#include "platform/base/real_path.h"

#include <cstdlib>
#include <memory>

#include "platform/base/path.h"

std::string realPath(const std::string& path) {
    const std::string whole = path::normalized(path);
    const std::unique_ptr<char, void (*)(void*)> real(realpath(whole.c_str(), nullptr), std::free);
    if (real) return real.get();
    return path::isRoot(whole) ? whole : path::join(realPath(path::parent(whole)), path::fileName(whole));
}
