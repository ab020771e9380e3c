/*
 * Stores a place as one flat string of bytes and finds its elements by stepping from size to size.
 * Elements are checked on the way in, by the constructor and fromBytes(). The other methods rely
 * on that: they cut and join at element borders and keep exactly one zero size at the end.
 */
#include "platform/shell/item_id_list.h"

#include "platform/base/bytes.h"
#include "platform/base/path.h"

namespace {
constexpr size_t headSize = 3; // the bytes in front of an element's text: its size and kind

// The low byte comes first: 0x2C 0x01 is 300. The casts keep bytes from 0x80 up from turning
// negative where char is signed.
size_t sizeAt(std::string_view content, size_t at) {
    return uint8_t(content[at]) | size_t(uint8_t(content[at + 1])) << 8;
}

bool isPossible(ItemId element) {
    if (element.text.find('\0') != element.text.npos) return false;
    switch (element.kind) {
    case ItemKind::Computer:
    case ItemKind::Trash: return element.text.empty();
    case ItemKind::Volume: return path::isAbsolute(element.text);
    case ItemKind::Name:
        return !element.text.empty() && element.text.find('/') == element.text.npos && element.text != "." &&
               element.text != "..";
    }
    return false;
}

// Has no bounds check, so the content must end with a zero size. The visitor gets each element's
// offset and its size including the head.
template <typename Visitor>
void forEachElement(std::string_view content, Visitor visit) {
    for (size_t at = 0; size_t size = sizeAt(content, at); at += size)
        visit(at, size);
}
} // namespace

ItemIdList::ItemIdList(ItemId element) {
    size_t size = headSize + element.text.size();
    // A refused element leaves the default content, so the result is the desktop. The text can
    // have up to 65532 bytes.
    if (size > 0xFFFF || !isPossible(element)) return;
    // The name "a" becomes 4 0 1 'a' 0 0.
    content = {char(size & 0xFF), char(size >> 8), char(element.kind)};
    content.append(element.text).append(endSize, '\0');
}

std::optional<ItemIdList> ItemIdList::fromBytes(std::span<const uint8_t> bytes) {
    std::string_view text = asText(bytes);
    size_t at = 0;
    while (at + endSize <= text.size()) {
        size_t size = sizeAt(text, at);
        if (size == 0) {
            ItemIdList list;
            // Bytes behind the end are dropped, or equal places could compare as different.
            list.content = text.substr(0, at + endSize);
            return list;
        }
        // Sizes 1 and 2 must be refused here, since `size - headSize` would wrap around below.
        if (size < headSize || size > text.size() - at) return std::nullopt;
        if (!isPossible({ItemKind(text[at + 2]), text.substr(at + headSize, size - headSize)})) return std::nullopt;
        at += size;
    }
    return std::nullopt;
}

std::span<const uint8_t> ItemIdList::bytes() const { return asBytes(content); }

std::vector<ItemId> ItemIdList::elements() const {
    std::vector<ItemId> result;
    std::string_view text = content;
    forEachElement(text, [&](size_t at, size_t size) {
        result.push_back({ItemKind(text[at + 2]), text.substr(at + headSize, size - headSize)});
    });
    return result;
}

ItemIdList ItemIdList::parent() const {
    size_t elements = count();
    return elements ? first(elements - 1) : ItemIdList();
}

ItemIdList ItemIdList::last() const {
    size_t start = 0;
    forEachElement(content, [&](size_t at, size_t) { start = at; });
    ItemIdList result;
    result.content = content.substr(start);
    return result;
}

ItemIdList ItemIdList::first(size_t elements) const {
    size_t end = 0;
    forEachElement(content, [&](size_t at, size_t size) {
        // Asking for more elements than there are gives the whole list.
        if (elements > 0) end = at + size, --elements;
    });
    ItemIdList result;
    result.content = content.substr(0, end).append(endSize, '\0');
    return result;
}

std::optional<ItemIdList> ItemIdList::below(const ItemIdList& folder) const {
    // Both lists are compared element by element, so equal bytes can't end within an element.
    std::string_view start = std::string_view(folder.content).substr(0, folder.content.size() - endSize);
    // The size in front of each text prevents false matches: "Pic" begins with 6 and "Pictures"
    // with 11, so they differ in the first byte.
    if (!content.starts_with(start)) return std::nullopt;
    ItemIdList result;
    result.content = content.substr(start.size());
    return result;
}

ItemIdList operator+(const ItemIdList& folder, const ItemIdList& child) {
    ItemIdList result = folder;
    result.content.resize(result.content.size() - ItemIdList::endSize);
    result.content += child.content;
    return result;
}
