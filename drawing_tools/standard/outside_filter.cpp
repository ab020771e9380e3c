/*
 * Passes pictures to an optional library through the function table that it fills in. If the
 * library is missing or declines, the table stays empty and offer() registers no command. apply()
 * calls the table without testing it, so it may only follow a successful isCommand() or operator
 * bool.
 */
#include "drawing_tools/standard/outside_filter.h"

#include "drawing_tools/base/tool_commands.h"
#include "imaging/core/images.h"
#include "imaging/effects/colors/depths.h"
#include "platform/base/module.h"

namespace {
constexpr GUID filterState = UIStates::state(0xD0A0A0F5);
constexpr int changePicture = 0;
} // namespace

OutsideFilter::OutsideFilter() {
    const auto found = loadModule("PsLink5");
    if (!found) return;
    module = *found;
    connect(procAddress<GetInterface>(module, "PsLinkGetInterface"));
}

void OutsideFilter::connect(GetInterface* get) {
    if (!get || !get(&library)) library = {};
}

// The table points into the module, so it is cleared before the module is freed.
OutsideFilter::~OutsideFilter() {
    if (commands.manager()) commands.manager()->UnregisterState(commands.index());
    library = {};
    if (module) freeModule(module);
}

void OutsideFilter::offer(const Holder<IVnxUIManager>& manager) {
    int state = -1;
    if (!library.change || FAILED(manager->RegisterState(&filterState, 1, nullptr, false, &state))) return;
    manager->SetItemValue(state, changePicture, IVnxUIManager::enabled, false);
    commands = CommandSet(manager, filterState);
}

bool OutsideFilter::isCommand(const InvokedItem& command) const {
    return isOf(command, commands.manager(), filterState) && command.item == changePicture;
}

// Works on a 24-bit copy, so the given image stays unchanged even if the library writes pixels and
// then returns 0.
OwnedImage OutsideFilter::apply(HIMAGE image) const {
    OwnedImage copy = convertColors(image, 24);
    if (!copy) return {};
    Picture picture = {KBLWidth(copy.get()), KBLHeight(copy.get()), KBLGetBits(copy.get())};
    return library.change(&picture) ? std::move(copy) : OwnedImage();
}
