// Reads the members of a ZIP archive. Not for several threads at once.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

struct ZipMember {
    std::string name;  // UTF-8, with "/" between folders; entries of folders end with "/"
    uint64_t size = 0; // as stated in the archive; the actual size may differ
};

class ZipArchive {
public:
    static constexpr int damagedContent = -105; // error code if a checksum doesn't match

    static Result<ZipArchive> open(const std::string& path);
    ZipArchive(ZipArchive&&) noexcept;
    ZipArchive& operator=(ZipArchive&&) noexcept;
    ~ZipArchive();

    // In the order of the archive, without names that would lead out of the target folder when unpacked.
    const std::vector<ZipMember>& members() const;
    const ZipMember* find(std::string_view name) const; // ignores case; null = not found
    // Returns the content, truncated at the limit. The checksum is verified only if the whole member is read.
    Result<std::string> read(const ZipMember& member, uint64_t limit = 1u << 30) const;

private:
    struct State;
    explicit ZipArchive(std::unique_ptr<State> state);
    std::unique_ptr<State> state;
};

#pragma GCC visibility pop
