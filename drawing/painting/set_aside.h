// Bytes that are rarely needed, for example the files of placed photographs, of which an album has hundreds. Large ones
// are moved to temporary files without a name, which disappear with the last holder, unless the disk is nearly full.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#pragma GCC visibility push(default)

class SetAside {
public:
    using Bytes = std::shared_ptr<const std::vector<uint8_t>>;
    explicit SetAside(std::vector<uint8_t> bytes);

    size_t size() const;
    Bytes get() const;    // may be called on any thread; empty if the file can't be read
    bool isThere() const; // checks only whether the last byte can be read

private:
    struct Stored;
    std::shared_ptr<Stored> stored;
};

#pragma GCC visibility pop
