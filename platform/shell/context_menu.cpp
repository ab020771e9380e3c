/*
 * Builds the context menu for shell items and runs what is chosen from it. QueryContextMenu() adds
 * the entries and stores a command for each; InvokeCommand() finds a command by its offset and so
 * needs a query before it, whereas InvokeVerb() doesn't. Items found in the trash get a command
 * that puts them back instead of those that open them. Programs add or replace verbs with
 * setVerb(), in a table that all menus share.
 */
#include "platform/shell/context_menu.h"

#include <algorithm>
#include <functional>
#include <map>
#include <ranges>

#include "Platform_shell_ids.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/graphics/gdi.h"
#include "platform/objects/component.h"
#include "platform/shell/associations.h"
#include "platform/shell/failure_reason.h"
#include "platform/shell/operation_window.h"
#include "platform/shell/properties_dialog.h"
#include "platform/shell/shell_items.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/trash.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/menu.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

namespace {
constexpr size_t mostApplications = 12, mostNotes = 100;

std::string text(UINT id) { return LoadString(platformResources(), id); }

// The map is never destroyed, so it stays usable while static objects are torn down at exit.
// std::less<> lets InvokeVerb() search by string_view without making a string.
std::map<std::string, VerbAction, std::less<>>& verbs() {
    static auto* const actions = new std::map<std::string, VerbAction, std::less<>>;
    return *actions;
}

// The stored commands capture this, so they are valid only as long as the object, whose items they
// act on.
class ContextMenu : public Component<IContextMenu> {
public:
    explicit ContextMenu(std::vector<ShellItem> items)
        : items(std::move(items))
        , openSign(LoadBitmap(platformResources(), Platform_ids::OpenSign))
        , propertiesSign(LoadBitmap(platformResources(), Platform_ids::PropertiesSign)) {}
    ~ContextMenu() override {
        DeleteObject(openSign);
        DeleteObject(propertiesSign);
    }

    HRESULT QueryContextMenu(HMENU menu, UINT position, UINT first, UINT last, UINT flags) override {
        if (!IsMenu(menu) || first > last) return E_INVALIDARG;
        commands.clear();
        firstId = first;
        lastId = last;
        // A position past the end, such as UINT(-1), appends to the menu.
        position = std::min(position, UINT(std::max(0, GetMenuItemCount(menu))));
        const bool isFirst = position == 0;
        if (!isFirst) InsertMenu(menu, position++, MF_BYPOSITION | MF_SEPARATOR, 0);
        // The menu must open at once, so it doesn't read the notes of thousands of files; putBack() passes over those
        // without one.
        const bool isThrownAway = std::ranges::all_of(items | std::views::take(mostNotes), [](const ShellItem& item) {
            // The cheap look at the path comes first and spares files elsewhere the search in the
            // trash.
            return item.path.find("/files/") != item.path.npos && findInTrash(item.path);
        });
        if (isThrownAway)
            add(menu, position++, Platform_ids::PutBackText, nullptr, [this](HWND owner) { return putBack(owner); });
        else
            add(menu, position++, Platform_ids::OpenItemText, openSign, [this](HWND owner) { return open(owner, {}); });
        // Entry 0 is this menu's own only if it began there; otherwise the default is left to
        // whoever filled the menu before.
        if (isFirst) SetMenuDefaultItem(menu, 0, true);
        if (flags & CMF_DEFAULTONLY) return HRESULT(commands.size());

        // The submenu's commands draw on the same range of ids, so the properties get the id after
        // them.
        if (HMENU applications = isThrownAway ? nullptr : applicationMenu())
            InsertMenuItem(menu, position++, {0, MF_POPUP, text(Platform_ids::OpenWithText), applications});
        InsertMenu(menu, position++, MF_BYPOSITION | MF_SEPARATOR, 0);
        add(menu, position++, Platform_ids::PropertiesText, propertiesSign, [this](HWND owner) {
            showProperties(owner, items);
            return S_OK;
        });
        // The count tells the caller which ids are taken: with first = 100 and 5 commands, 100 to
        // 104.
        return HRESULT(commands.size());
    }

    HRESULT InvokeCommand(HWND owner, UINT offset) override {
        if (offset >= commands.size()) return E_INVALIDARG;
        Holder<IContextMenu> self(this); // the owner may release the menu while a command runs
        return commands[offset](owner);
    }

    HRESULT InvokeVerb(HWND owner, std::string_view verb) override {
        // Looked up first, so a program can replace even "open" and "properties".
        if (const auto own = verbs().find(verb); own != verbs().end()) {
            std::vector<std::string> paths;
            for (const ShellItem& item : items)
                paths.push_back(item.target);
            // Runs a copy, since the action may call setVerb() and so destroy the entry in which
            // it was found.
            return VerbAction(own->second)(owner, paths);
        }
        if (verb == "open" || verb == "edit") return open(owner, {});
        if (verb != "properties") return E_NOTIMPL;
        showProperties(owner, items);
        return S_OK;
    }

private:
    using Command = std::function<HRESULT(HWND owner)>;

    bool add(HMENU menu, UINT position, UINT name, HBITMAP icon, Command command) {
        return add(menu, position, text(name), icon, std::move(command));
    }
    bool add(HMENU menu, UINT position, const std::string& name, HBITMAP icon, Command command) {
        // Ids run in step with the indices in commands: with firstId = 100, the third command gets
        // 102, and InvokeCommand() finds it by offset 2. When the ids run out, nothing is stored
        // or inserted, so the two stay in step.
        const UINT id = firstId + UINT(commands.size());
        if (id > lastId) return false;
        commands.push_back(std::move(command));
        return InsertMenuItem(menu, position, {id, MF_STRING, name, nullptr, icon});
    }

    HMENU applicationMenu() {
        // The first item decides which programs are offered, although open() then passes the files
        // of all items.
        if (items.empty() || items[0].target.empty()) return nullptr;
        auto applications = applicationsFor(items[0].target);
        if (applications.size() < 2) return nullptr; // no choice to offer
        applications.resize(std::min(applications.size(), mostApplications));
        HMENU menu = CreatePopupMenu();
        // Each command copies its id, because the list of applications ends with this function.
        for (UINT position = 0; const Application& each : applications)
            add(menu, position++, MenuText(each.name), nullptr,
                [this, id = each.id](HWND owner) { return open(owner, id); });
        return menu;
    }

    // Items without a target are left out; if none remains, this fails without a message.
    HRESULT open(HWND owner, const std::string& application) const {
        std::vector<std::string> files;
        for (const ShellItem& item : items)
            if (!item.target.empty()) files.push_back(item.target);
        return files.empty() ? E_FAIL : tell(owner, openFiles(files, application));
    }

    HRESULT putBack(HWND owner) const {
        FileOperation operation{FileTask::putBack, {}, {}};
        for (const ShellItem& item : items)
            operation.sources.push_back(item.path);
        // The errors are collected here instead of being shown one by one, and told in a single
        // message below.
        const std::vector<FileFailure> left = OperationWindow(owner, operation, FOF_NOERRORUI).run().failures;
        if (left.empty()) return S_OK;
        std::vector<std::string> lines;
        for (const FileFailure& each : left)
            lines.push_back(NameAndReason(each.file, each.error));
        const std::string message =
            lines.size() > 1 ? FailureList(text(Platform_ids::PutBacksFailedText), lines)
                             : FormatString(platformResources(), Platform_ids::PutBackFailedText,
                                            displayText(path::fileName(left[0].file)), FailureReason(left[0].error));
        MessageBox(owner, message, text(Platform_ids::TrashText), MB_OK | MB_ICONWARNING);
        return E_FAIL;
    }

    static HRESULT tell(HWND owner, const Result<void>& result) {
        if (result) return S_OK;
        MessageBox(owner, result.error().text, text(Platform_ids::OpenTitle), MB_OK | MB_ICONWARNING);
        return E_FAIL;
    }

    const std::vector<ShellItem> items;
    HBITMAP openSign, propertiesSign;
    std::vector<Command> commands; // by command id minus firstId
    UINT firstId = 0, lastId = 0;
};
} // namespace

HRESULT createContextMenu(const ItemIdList& folder, const std::vector<ItemIdList>& children, IContextMenu** out) {
    if (!out) return E_POINTER;
    *out = nullptr;
    const bool areMany = children.size() > ServerList::mostQuestions;
    // For many children, one list of the folder is made and shared by all calls of shellItem();
    // otherwise they get an empty one.
    const ServerList listed = areMany ? ServerList(SHGetPathFromIDList(folder)) : ServerList();
    std::vector<ShellItem> items;
    // Without children, a single empty id list makes the folder itself the item, so the menu has
    // at least one.
    for (const ItemIdList& child : children.empty() ? std::vector{ItemIdList()} : children) {
        auto item = shellItem(folder + child, listed);
        // One bad item fails the whole call, so a menu can't act on just a part of the selection
        // unnoticed.
        if (!item) return E_FAIL;
        items.push_back(std::move(*item));
    }
    *out = new ContextMenu(std::move(items));
    return S_OK;
}

// An empty action removes the verb, after which a built-in one of the same name applies again.
void setVerb(const std::string& verb, VerbAction action) {
    if (action)
        verbs()[verb] = std::move(action);
    else
        verbs().erase(verb);
}
