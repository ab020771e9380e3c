// Bytes that are seldom needed, such as the files of placed photographs: an album has hundreds of them. Large ones wait
// on the disk, in files without names that go with their holders.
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
    Bytes get() const;    // from any thread; empty when the disk refuses them
    bool isThere() const; // as far as its last byte tells

private:
    struct Stored;
    std::shared_ptr<Stored> stored;
};

#pragma GCC visibility pop
