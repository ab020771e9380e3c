#include "photo_browser/editor_views/drawing_settings.h"

#include <algorithm>
#include <bit>

#include "drawing/services/global_ui.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
constexpr int count = 64;
constexpr int changing[] = {3, 4, 8, 9, 10, 14, 15, 19, 20, 22, 23, 24, 25, 27, 28, 30, 31, 32, 33};

struct Value {
    int item, value;
};
constexpr int half = std::bit_cast<int>(0.5F);
constexpr Value values[] = {
    // Dialogs: the user gave up.
    {0, IDCANCEL},
    {5, IDCANCEL},
    {11, IDCANCEL},
    {16, IDCANCEL},
    {21, IDCANCEL},
    {26, IDCANCEL},
    {29, IDCANCEL},
    {52, IDCANCEL},
    {57, IDCANCEL},
    {14, 5},
    {15, half},
    {19, 5},
    {20, half},
    {22, 100000},
    {23, 100000},
    {24, 7},
    {25, 9},
    // How far keys move and copies lie, in document units.
    {34, 1000},
    {35, 10000},
    {36, 10000},
    {37, 10000},
    {38, 5},
    {39, 2},
    // What goes to the clipboard besides the objects. Other programs here know pictures best.
    {43, 1},
    {44, 1},
    {45, 1},
    {46, 96},
    {47, 1},
    {48, 1},
    {50, 1},
    {51, 1},
    {55, 2},
    {61, 2},
    {62, 1},
};

class Settings final : public HostState {
public:
    Settings()
        : HostState(nullptr) {
        for (const auto& [item, value] : values)
            HostState::PutData(0, item, value);
        if (const auto manager = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true)))
            registerIn(*manager, UIStates::dialogs, count, {});
    }

private:
    HRESULT PutData(int state, int item, intptr_t data) override {
        return std::ranges::find(changing, item) == std::end(changing) ? S_OK : HostState::PutData(state, item, data);
    }
};
} // namespace

std::shared_ptr<const HostState> HoldDrawingSettings() {
    static std::weak_ptr<HostState> shared;
    if (const auto held = shared.lock()) return held;
    const std::shared_ptr<HostState> made(new Settings, [](HostState* state) {
        state->forget();
        state->Release();
    });
    shared = made;
    return made;
}
