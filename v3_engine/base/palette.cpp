/*
 * Stores named colours as nodes of a list and builds the standard palette from a small table of
 * hues. AddColor() converts a copy to the palette's model, so the colours that enter through it
 * share one model. CreateStandard() uses the same method, and the order of its calls fixes the
 * index of each colour.
 */
#include "v3_engine/base/palette.h"

#include <fmt/format.h>

#include "Ie5kmf3xRes_engine_ids.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/base/engine.h"

using namespace Ie5kmf3xRes_ids;

namespace {
const PersistentClass<CV3Palette> palettes("palette");

struct Hue {
    int red, green, blue; // 1 for each channel that the colour has
    uint32_t dark, light; // text ids of the names
};
constexpr Hue hues[] = {{1, 0, 0, Red, LightRed},   {0, 1, 0, Green, LightGreen},     {0, 0, 1, Blue, LightBlue},
                        {0, 1, 1, Cyan, LightCyan}, {1, 0, 1, Magenta, LightMagenta}, {1, 1, 0, Yellow, LightYellow}};
constexpr int steps = 5, brightest = 255;

// Steps 0 to 4 give 51, 102, 153, 204 and 255, which stepName() calls 20% to 100%.
int shade(int step) { return (step + 1) * brightest / steps; }
std::string stepName(int step, uint32_t color) {
    return fmt::format("{}% {}", (step + 1) * 100 / steps, engineText(color));
}
} // namespace

void CV3Palette::Exchange(CV3Archive& archive, uint32_t) {
    archive.List(colors);
    archive.Text(name);
    archive.Value(model);
    archive.Flag(isEditable);
}

const CV3Color* CV3Palette::GetColor(size_t index) const {
    const auto* node = colors.GetAt(index);
    return node ? node->object.get() : nullptr;
}

bool CV3Palette::SetName(const std::string& to) {
    if (isEditable) name = to;
    return isEditable;
}

bool CV3Palette::AddColor(const CV3Color& color) {
    if (!isEditable) return false;
    // The conversion changes the colour, so it works on a copy and leaves the caller's one alone.
    const auto added = std::make_shared<CV3Color>(color);
    added->ConvertToModel(model);
    colors.Append(added);
    return true;
}

bool CV3Palette::SetColorName(size_t index, const std::string& to) {
    auto* node = colors.GetAt(index);
    if (!isEditable || !node) return false;
    (*node)->name = to;
    return true;
}

std::shared_ptr<CV3Palette> CV3Palette::CreateStandard() {
    // Must be editable, since AddColor() would refuse each colour otherwise.
    auto palette = std::make_shared<CV3Palette>(engineText(StandardPalette), CV3Color::rgbModel, true);
    auto add = [&](int red, int green, int blue, std::string colorName) {
        CV3Color color(RGB(red, green, blue));
        color.name = std::move(colorName);
        palette->AddColor(color);
    };
    for (const Hue& hue : hues)
        for (int step = 0; step < steps; ++step)
            add(hue.red * shade(step), hue.green * shade(step), hue.blue * shade(step), stepName(step, hue.dark));
    add(0, 0, 0, engineText(Black));
    // Stops one step early: 100% grey would be the same as the white that follows.
    for (int step = 0; step + 1 < steps; ++step)
        add(shade(step), shade(step), shade(step), stepName(step, Grey));
    add(brightest, brightest, brightest, engineText(White));
    for (const Hue& hue : hues)
        for (int step = 0; step < steps; ++step) {
            // The channels outside of the hue start at 17, not 0: with 0 the first light cyan
            // would equal 100% cyan, (0, 255, 255).
            constexpr int others[] = {17, 51, 102, 153, 204};
            auto channel = [&](int takesPart) { return takesPart ? brightest : others[step]; };
            add(channel(hue.red), channel(hue.green), channel(hue.blue), stepName(step, hue.light));
        }
    return palette;
}
