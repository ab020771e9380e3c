/*
 * Shows a modal dialog with one row of label and value for each fact about the chosen items.
 * showProperties() lets factsOf() collect the facts as text, then copies a sample row of the
 * dialog template for each of them. The rows appear in the order in which the facts were added.
 */
#include "platform/shell/properties_dialog.h"

#include <algorithm>

#include "Platform_shell_ids.h"
#include "platform/base/file.h"
#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/shell/size_text.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

namespace {
struct Fact {
    UINT label;
    std::string value;
};

// Up to 1024 bytes, the short text stands alone. From 1025 on, the grouped number of bytes is
// added to it.
std::string exactSize(uint64_t bytes) {
    if (bytes <= 1024) return FormatFileSize(int64_t(bytes));
    return FormatString(platformResources(), Platform_ids::ExactSizeText, FormatFileSize(int64_t(bytes)),
                        FormatByteCountGrouped(bytes));
}

std::string whenText(FILETIME time) {
    SYSTEMTIME local = FileTimeToSystemTime(FileTimeToLocalFileTime(time));
    return dateText(local, DateStyle::longDate) + " " + timeText(local, TimeStyle::withoutSeconds);
}

std::vector<Fact> factsOf(const ShellItem& item) {
    std::vector<Fact> facts = {{Platform_ids::NameLabel, item.name}, {Platform_ids::KindLabel, item.typeName}};
    // Items without a path have no place, size or time to show, so they get just the name and the
    // kind.
    if (item.path.empty()) return facts;
    // An item counts as a volume if its list is empty or starts with something other than a name.
    // Its own path is then shown as the place, not the parent's.
    const bool isVolume = item.id.elements().empty() || item.id.elements()[0].kind != ItemKind::Name;
    facts.push_back({Platform_ids::PlaceLabel, displayText(isVolume ? item.path : path::parent(item.path))});
    if (item.isLink) facts.push_back({Platform_ids::TargetLabel, displayText(item.target)});
    if (!item.isFolder) facts.push_back({Platform_ids::SizeLabel, exactSize(item.size)});
    if (auto space = diskSpace(item.path); isVolume && space)
        facts.push_back({Platform_ids::FreeSpaceLabel,
                         FormatString(platformResources(), Platform_ids::FreeSpaceText,
                                      FormatFileSize(int64_t(space->free)), FormatFileSize(int64_t(space->total)))});
    facts.push_back({Platform_ids::ChangedLabel, whenText(item.written)});
    return facts;
}

// Needs at least one item, because the place is taken from the first one. showProperties() returns
// before this if there are none.
std::vector<Fact> factsOf(const std::vector<ShellItem>& items) {
    if (items.size() == 1) return factsOf(items[0]);
    std::vector<Fact> facts = {
        {Platform_ids::NameLabel, FormatString(platformResources(), Platform_ids::ItemCountText, items.size())},
        {Platform_ids::PlaceLabel, displayText(path::parent(items[0].path))}};
    uint64_t size = 0;
    for (const ShellItem& item : items)
        size += item.size;
    // The sum is left out as soon as one item is a folder, since the contents of folders aren't
    // added up here.
    if (std::ranges::none_of(items, &ShellItem::isFolder)) facts.push_back({Platform_ids::SizeLabel, exactSize(size)});
    return facts;
}

intptr_t procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM) {
    if (message == WM_INITDIALOG) return true;
    if (message != WM_COMMAND || LOWORD(wParam) != IDCANCEL) return false;
    EndDialog(dialog, IDCANCEL);
    return true;
}
} // namespace

void showProperties(HWND owner, const std::vector<ShellItem>& items) {
    auto dialog = LoadDialogTemplate(platformResources(), Platform_ids::PropertiesDialog);
    if (!dialog || items.empty()) return;
    // The template's first child is the sample row, with the label as its first child and the
    // value as its second. It is taken out, so that only its filled copies are shown.
    DialogElement sample = dialog->children.front();
    dialog->children.erase(dialog->children.begin());
    auto place = dialog->children.begin();
    for (const Fact& fact : factsOf(items)) {
        sample.children[0].text = LoadString(platformResources(), fact.label);
        sample.children[1].text = fact.value;
        // Inserting invalidates the old position, so the new one comes from the result. One
        // further keeps the order: name, then kind, and after the last fact the template's other
        // children.
        place = dialog->children.insert(place, sample) + 1;
    }
    DialogBoxIndirectParam(*dialog, platformResources(), owner, procedure, 0);
}
