/*
 * Turns the bytes of a dialog resource into a tree of elements. The dialog's own values come
 * first, then a list of children with its count in front, and each element ends with such a list
 * of its own. LoadDialogTemplate() finds the bytes, and readDialogTemplate() has readChildren()
 * build the tree; a missing or damaged resource gives nullopt instead of half a tree.
 */
#include "platform/windows/dialogs/dialog_template.h"

#include "platform/windows/resource_file.h"

namespace {
// Elements can be nested 16 deep, at depths 0 to 15: even a control without children has a list,
// which is read one level deeper.
constexpr int deepest = 16;

bool readChildren(ByteReader& reader, std::vector<DialogElement>& children, int depth) {
    if (depth > deepest) return false;
    int count = reader.u16();
    for (int i = 0; i < count && !reader.failed(); ++i) {
        // The reference stays valid during the recursion, which only adds to the element's own
        // children.
        DialogElement& element = children.emplace_back();
        element.kind = DialogElement::Kind(reader.u8());
        // Pages has to remain the last kind, or this check must change with it.
        if (element.kind > DialogElement::Pages) return false;
        element.id = reader.i32();
        element.style = reader.u32();
        element.flags = reader.u32();
        element.width = reader.u16();
        element.height = reader.u16();
        element.lines = reader.u16();
        element.windowClass = readText(reader);
        element.text = readText(reader);
        if (!readChildren(reader, element.children, depth + 1)) return false;
    }
    return !reader.failed();
}
} // namespace

std::optional<DialogTemplate> readDialogTemplate(std::span<const uint8_t> bytes) {
    ByteReader reader(bytes);
    DialogTemplate result;
    result.flags = reader.u32();
    result.width = reader.u16();
    result.height = reader.u16();
    result.title = readText(reader);
    if (!readChildren(reader, result.children, 0)) return std::nullopt;
    return result;
}

std::optional<DialogTemplate> LoadDialogTemplate(HMODULE module, UINT id) {
    auto file = resourceFile(module);
    if (!file) return std::nullopt;
    auto bytes = file->find(ResourceFile::Dialog, id);
    return bytes.empty() ? std::nullopt : readDialogTemplate(bytes);
}
