// Reads the members of a ZIP archive. For one thread at a time.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

struct ZipMember {
    std::string name;  // UTF-8, with "/" between folders; a folder's own entry ends with it
    uint64_t size = 0; // as the archive tells it: the content may be shorter or longer
};

class ZipArchive {
public:
    static constexpr int damagedContent = -105; // the error's code when a checksum doesn't match

    static Result<ZipArchive> open(const std::string& path);
    ZipArchive(ZipArchive&&) noexcept;
    ZipArchive& operator=(ZipArchive&&) noexcept;
    ~ZipArchive();

    // In the archive's order. Names that lead out of a folder into which they are unpacked are left out.
    const std::vector<ZipMember>& members() const;
    const ZipMember* find(std::string_view name) const; // without regard to case; null = missing
    // The content, cut at the limit. The checksum counts only for a member that is read whole.
    Result<std::string> read(const ZipMember& member, uint64_t limit = 1u << 30) const;

private:
    struct State;
    explicit ZipArchive(std::unique_ptr<State> state);
    std::unique_ptr<State> state;
};

#pragma GCC visibility pop
