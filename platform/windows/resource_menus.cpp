// Menus and shortcuts from resource libraries.
#include <map>
#include <tuple>
#include <vector>

#include "platform/graphics/gdi.h"
#include "platform/windows/menu.h"
#include "platform/windows/resource_file.h"
#include "platform/windows/resources.h"
#include "platform/windows/theme.h"

namespace {
// Limits the recursion of readMenu(), since a damaged file could nest submenus endlessly. The menu
// itself has depth 0.
constexpr int deepest = 8;

// Menu items don't own their icons, so these are cached for the lifetime of the program.
HBITMAP itemIcon(HMODULE module, UINT id) {
    static std::map<std::tuple<HMODULE, UINT, COLORREF>, HBITMAP> kept;
    // The colour is part of the key, so after a change of theme the icon is loaded again, while
    // menus made earlier keep their bitmap. A failed load is kept as null and not tried again.
    auto [place, missing] = kept.try_emplace({module, id, themeColor(Color::IconQuiet)});
    if (missing) place->second = LoadBitmap(module, id);
    return place->second;
}

HMENU readMenu(HMODULE module, ByteReader& reader, int depth) {
    HMENU menu = CreatePopupMenu();
    int count = depth > deepest ? 0 : reader.u16();
    for (int i = 0; i < count; ++i) {
        MenuItem item;
        item.flags = reader.u32();
        item.id = reader.u32();
        UINT icon = reader.u32();
        item.text = readText(reader);
        // Checked once all fields are read, so a truncated item is never inserted. The items
        // before it stay in the menu.
        if (reader.failed()) break;
        if (icon) item.icon = itemIcon(module, icon);
        // The items of a submenu directly follow the item that opens it, so the same reader goes
        // on.
        if (item.flags & MF_POPUP) item.subMenu = readMenu(module, reader, depth + 1);
        InsertMenuItem(menu, UINT(-1), item);
    }
    return menu;
}
} // namespace

HMENU LoadMenu(HMODULE module, UINT id) {
    auto file = resourceFile(module);
    auto bytes = file ? file->find(ResourceFile::Menu, id) : std::span<const uint8_t>();
    if (bytes.empty()) return nullptr;
    ByteReader reader(bytes);
    return readMenu(module, reader, 0);
}

HACCEL LoadAccelerators(HMODULE module, UINT id) {
    auto file = resourceFile(module);
    auto bytes = file ? file->find(ResourceFile::Keys, id) : std::span<const uint8_t>();
    if (bytes.empty()) return nullptr;
    ByteReader reader(bytes);
    // The count has 16 bits, so even a damaged one asks for 65535 keys at most.
    std::vector<ACCEL> keys(reader.u16());
    for (ACCEL& key : keys) {
        key.fVirt = BYTE(reader.u16());
        key.key = reader.u16();
        key.cmd = reader.u16();
    }
    // Unlike a menu, a truncated table is dropped as a whole.
    return reader.failed() ? nullptr : CreateAcceleratorTable(keys);
}
