#include "v3_engine/base/persistent.h"

#include <map>

namespace {
// Filled before main() or while the library is loaded, and only read afterwards.
std::map<uint16_t, PersistentRow>& table() {
    static std::map<uint16_t, PersistentRow> rows;
    return rows;
}
} // namespace

void addPersistentClass(const PersistentRow& row) { table().emplace(row.code, row); }

const PersistentRow* findPersistentClass(uint32_t code) {
    const auto found = table().find(uint16_t(code));
    return found == table().end() ? nullptr : &found->second;
}

std::unique_ptr<CV3Persistent> CreatePersistentObject(uint32_t code) {
    const PersistentRow* row = findPersistentClass(code);
    return row ? row->make() : nullptr;
}
