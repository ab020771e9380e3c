// A place in the namespace of folders: elements that begin with their 16-bit size, and a 16-bit zero at the end. No
// element means the desktop, which is the user's home folder. Lists hold names and nothing that changes, so the same
// place always has the same bytes.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#pragma GCC visibility push(default)

enum class ItemKind : uint8_t {
    Name = 1,     // a file or folder by its raw name
    Computer = 2, // below the desktop; its children are the volumes
    Volume = 3,   // by the folder where it is mounted; below the trash: what was deleted there
    Trash = 4,    // below the desktop
};

struct ItemId {
    ItemKind kind = ItemKind::Name;
    std::string_view text;
};

class ItemIdList {
public:
    ItemIdList() = default;
    explicit ItemIdList(ItemId element);
    // For bytes from settings: nothing when an element doesn't end inside them or names no possible place.
    static std::optional<ItemIdList> fromBytes(std::span<const uint8_t> bytes);

    std::span<const uint8_t> bytes() const; // with the zero at the end
    bool isDesktop() const { return content.size() == endSize; }
    std::vector<ItemId> elements() const; // views into this list
    size_t count() const { return elements().size(); }

    ItemIdList parent() const; // the desktop is its own
    ItemIdList last() const;   // the last element alone, relative to parent()
    ItemIdList first(size_t elements) const;
    // The rest behind a folder that this list begins with: empty for the folder itself, nothing when it doesn't.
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
