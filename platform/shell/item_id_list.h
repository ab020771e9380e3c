// A place in the namespace of folders: a list of elements, each beginning with its 16-bit size, and a 16-bit zero at
// the end. The empty list is the desktop, which is the user's home folder. Lists contain only names, so the same place
// always has the same bytes.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#pragma GCC visibility push(default)

enum class ItemKind : uint8_t {
    Name = 1,     // a file or folder, by its unmodified name
    Computer = 2, // on the desktop; contains the volumes
    Volume = 3,   // by its mount point; within Trash: the trash of that volume
    Trash = 4,    // on the desktop
};

struct ItemId {
    ItemKind kind = ItemKind::Name;
    std::string_view text;
};

class ItemIdList {
public:
    ItemIdList() = default;
    explicit ItemIdList(ItemId element);
    // For bytes from settings. Returns nothing if an element exceeds them or is no possible place.
    static std::optional<ItemIdList> fromBytes(std::span<const uint8_t> bytes);

    std::span<const uint8_t> bytes() const; // including the zero at the end
    bool isDesktop() const { return content.size() == endSize; }
    std::vector<ItemId> elements() const; // they refer to this list's memory
    size_t count() const { return elements().size(); }

    ItemIdList parent() const; // the desktop's parent is the desktop
    ItemIdList last() const;   // the last element alone, relative to parent()
    ItemIdList first(size_t elements) const;
    // The part of this list behind `folder`: empty if both are equal, nothing if this list doesn't begin with it.
    std::optional<ItemIdList> below(const ItemIdList& folder) const;
    friend ItemIdList operator+(const ItemIdList& folder, const ItemIdList& child);

    bool operator==(const ItemIdList&) const = default;

private:
    static constexpr size_t endSize = 2;
    std::string content = std::string(endSize, '\0');
};

ItemIdList operator+(const ItemIdList& folder, const ItemIdList& child);

template <>
struct std::hash<ItemIdList> {
    size_t operator()(const ItemIdList& list) const {
        auto bytes = list.bytes();
        return std::hash<std::string_view>()({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    }
};

#pragma GCC visibility pop
