// The objects that drawings of the earlier version store, and the table that creates them by their type codes.
#pragma once

#include <cstdint>
#include <memory>

class CV3Archive;

class CV3Persistent {
public:
    virtual ~CV3Persistent() = default;
    virtual uint16_t GetTypeCode() const = 0;
    virtual uint16_t GetVersion() const { return 0; } // of the records that are written
    // Reads or writes the fields in the file's order, those of the base class first. Versions other than GetVersion()
    // occur only when reading. No errors are checked here: the archive keeps the first one, and returns 0 from then on.
    virtual void Exchange(CV3Archive& archive, uint32_t version) = 0;

protected:
    CV3Persistent() = default;
    CV3Persistent(const CV3Persistent&) = default;
    CV3Persistent& operator=(const CV3Persistent&) = default;
};

struct PersistentRow {
    uint16_t code;
    const char* name; // for developers
    std::unique_ptr<CV3Persistent> (*make)();
};
// Looks only at the low 16 bits of the code. Null if no class has it.
const PersistentRow* findPersistentClass(uint32_t code);
std::unique_ptr<CV3Persistent> CreatePersistentObject(uint32_t code);
void addPersistentClass(const PersistentRow& row);

// One line beside each class that can be read from files: const PersistentClass<CV3Rectangle> rectangles("rectangle");
template <typename Class>
struct PersistentClass {
    explicit PersistentClass(const char* name) {
        addPersistentClass(
            {Class::typeCode, name, []() -> std::unique_ptr<CV3Persistent> { return std::make_unique<Class>(); }});
    }
};
