/*
 * Changes one picture with an effect that is chosen by name. A table row holds the name, the words
 * for the listing, the default numbers and a lambda that fits these numbers to a library call.
 * runEffect finds the row, lays the given numbers over a copy of the defaults, loads the picture
 * with 24 bits, lets the lambda work on it in place and saves it. Without a usable row it prints
 * the table instead. The lambdas return nothing, so the exit code tells about decoding and saving,
 * not about the effect.
 */
#include "tools/kxl/effects.h"
#include "tools/kxl/open_picture.h"

#include <cstdlib>

#include <fmt/format.h>

#include "imaging/core/formats.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/core/saving.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/enhancement.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/pixel_effects.h"

namespace {
// The given numbers, or the default ones. Colours have the form 0xBBGGRR.
using Numbers = std::vector<double>;

struct Effect {
    const char* name;
    const char* parameters;
    // Their count is also the count of numbers that the effect accepts, so the lambda may read n
    // only up to there.
    Numbers defaults;
    // The picture is both source and target. The lambdas capture nothing, which is what lets them
    // be stored as plain function pointers.
    void (*apply)(HIMAGE image, const RECT& all, const Numbers& n);
};

// Cuts off the fraction towards zero: 2.9 becomes 2 and -2.9 becomes -2. The number has to fit
// into an int.
int whole(double number) { return int(number); }

// To add an effect, add a row. The words in the second column have to match the defaults in number
// and order, because list prints them next to each other and users type the numbers in that order.
const Effect effects[] = {
    {"auto", "colours", {1}, [](HIMAGE i, const RECT&, const Numbers& n) { KblAIPAutoEnhance(i, whole(n[0])); }},
    {"auto-colors",
     "strength",
     {100},
     [](HIMAGE i, const RECT&, const Numbers& n) { KblAIPEnhanceColors(i, 0, 0, whole(n[0])); }},
    {"auto-exposure",
     "strength type",
     {100, -1},
     [](HIMAGE i, const RECT&, const Numbers& n) { KblAIPEnhanceExposureEx(i, 1, 1, 0, whole(n[0]), whole(n[1])); }},
    {"exposure",
     "method strength highlights shadows",
     {1, 100, 1, 1},
     [](HIMAGE i, const RECT&, const Numbers& n) {
         // The order differs from that of the command line: highlights and shadows go first, then
         // the strength, and the method last. The defaults 1 100 1 1 arrive as 1, 1, 100, -1, 1.
         KblAIPEnhanceExposure(i, whole(n[2]), whole(n[3]), whole(n[1]), -1, whole(n[0]));
     }},
    {"exposure-rgb",
     "method strength highlights shadows",
     {1, 100, 1, 1},
     [](HIMAGE i, const RECT&, const Numbers& n) {
         // Reordered in the same way as for "exposure".
         KblAIPEnhanceExposureRGB(i, whole(n[2]), whole(n[3]), whole(n[1]), -1, whole(n[0]));
     }},
    {"equalize",
     "strength",
     {100},
     [](HIMAGE i, const RECT&, const Numbers& n) { KblAIPEqualizeHistogram(i, 1, 1, whole(n[0])); }},
    {"equalize-rgb",
     "strength",
     {100},
     [](HIMAGE i, const RECT&, const Numbers& n) { KblAIPEqualizeHistogramRGB(i, whole(n[0])); }},
    {"colors",
     "red green blue",
     {1.3, 1, 0.8},
     [](HIMAGE i, const RECT&, const Numbers& n) { KblAIPFixColors(i, n[0], n[1], n[2], -1); }},
    {"levels",
     "gamma automatic",
     {0.8, 1},
     [](HIMAGE i, const RECT&, const Numbers& n) { KblAIPFixLuminosityAndContrast(i, n[0], whole(n[1])); }},
    {"balance",
     "red green blue gamma automatic own",
     {1, 1, 1.2, 1.3, 1, 1},
     [](HIMAGE i, const RECT&, const Numbers& n) {
         // Three fixed values stand between the fifth and the sixth number, so "own" is the last
         // argument of the call.
         KblAIPBalanceImage(i, n[0], n[1], n[2], n[3], whole(n[4]), 1, 1, -1, whole(n[5]));
     }},
    {"more-contrast",
     "strength",
     {50},
     [](HIMAGE i, const RECT&, const Numbers& n) { KblAIPIncreaseContrast(i, 1, 1, whole(n[0])); }},
    {"less-contrast",
     "strength",
     {50},
     [](HIMAGE i, const RECT&, const Numbers& n) { KblAIPDecreaseContrast(i, 1, 1, whole(n[0])); }},
    {"temperature",
     "from to strength",
     {6500, 3500, 100},
     [](HIMAGE i, const RECT&, const Numbers& n) {
         KblAIPConvertTemperature(i, whole(n[0]), whole(n[1]), whole(n[2]));
     }},
    {"vignetting",
     "strength",
     {60},
     [](HIMAGE i, const RECT&, const Numbers& n) { KblAIPAntiVignetting(i, whole(n[0])); }},
    {"sharpen",
     "amount channels",
     {2, 1},
     [](HIMAGE i, const RECT&, const Numbers& n) { KblAIPSharpen(i, n[0], whole(n[1]), -1); }},
    {"soften",
     "amount channels",
     {1, 1},
     [](HIMAGE i, const RECT&, const Numbers& n) { KblAIPBlur(i, n[0], whole(n[1]), -1); }},
    {"unsharp",
     "amount",
     {30},
     [](HIMAGE i, const RECT&, const Numbers& n) { KblAIPExtrapolateSharpen(i, whole(n[0])); }},
    {"brightness-contrast",
     "brightness contrast",
     {20, 40},
     [](HIMAGE i, const RECT& all, const Numbers& n) { BrightnessContrast(i, i, all, whole(n[0]), whole(n[1])); }},
    {"brightness",
     "amount",
     {40},
     [](HIMAGE i, const RECT& all, const Numbers& n) { Brightness(i, i, all, whole(n[0])); }},
    {"desaturate", "", {}, [](HIMAGE i, const RECT& all, const Numbers&) { Desaturate(i, i, all); }},
    {"color-balance",
     "red green blue",
     {30, 0, -30},
     [](HIMAGE i, const RECT& all, const Numbers& n) {
         ColorBalance(i, i, all, whole(n[0]), whole(n[1]), whole(n[2]));
     }},
    {"sepia", "amount", {20}, [](HIMAGE i, const RECT& all, const Numbers& n) { Sepia(i, i, all, whole(n[0])); }},
    {"gamma", "gamma", {1.5}, [](HIMAGE i, const RECT& all, const Numbers& n) { GammaCorrection(i, i, all, n[0]); }},
    {"explosion",
     "distance",
     {15},
     [](HIMAGE i, const RECT& all, const Numbers& n) { Explosion(i, i, all, whole(n[0])); }},
    {"oil", "size", {10}, [](HIMAGE i, const RECT& all, const Numbers& n) { OilifyIntensity(i, i, all, whole(n[0])); }},
    {"oil-rgb", "size", {10}, [](HIMAGE i, const RECT& all, const Numbers& n) { OilifyRGB(i, i, all, whole(n[0])); }},
    {"mosaic",
     "width height",
     {8, 8},
     [](HIMAGE i, const RECT& all, const Numbers& n) { KblPixelize(i, i, all, whole(n[0]), whole(n[1])); }},
    {"wave",
     "amplitude length phase clamp radial",
     {10, 15, 0, 1, 0},
     [](HIMAGE i, const RECT& all, const Numbers& n) { Wave(i, i, all, n[0], n[1], n[2], whole(n[3]), whole(n[4])); }},
    {"envelope",
     "colour blur invert",
     {0xFFFFFF, 20, 0},
     [](HIMAGE i, const RECT& all, const Numbers& n) {
         // The shape is 0 inside a circle of radius 30 around (32, 32) and 255 outside. For
         // example, (32, 3) gives 29 * 29 = 841, which is below 900 and so inside, while (32, 2)
         // gives exactly 900 and is outside. Indexing with y * 64 works because a row of 64 pixels
         // with 8 bits fills 64 bytes and needs no padding.
         const HIMAGE shape = KBLCreateImage(64, 64, 8); // a circle
         for (int y = 0; y < 64; ++y)
             for (int x = 0; x < 64; ++x)
                 KBLGetBits(shape)[y * 64 + x] = (x - 32) * (x - 32) + (y - 32) * (y - 32) < 900 ? 0 : 255;
         Envelope(i, i, shape, all, COLORREF(n[0]), whole(n[1]), whole(n[2]));
         // The shape is made anew for each call and belongs to this lambda, so it is deleted once
         // Envelope has used it.
         KBLDeleteImage(shape);
     }},
    {"bevel",
     "width height strength flat colour light",
     {20, 20, 50, 0, 0xFFFFFF, 0},
     [](HIMAGE i, const RECT&, const Numbers& n) {
         Border3DButton(i, i, whole(n[0]), whole(n[1]), whole(n[2]), whole(n[3]), COLORREF(n[4]), whole(n[5]));
     }},
    {"edge",
     "divisor mode",
     {2, 1},
     [](HIMAGE i, const RECT& all, const Numbers& n) { Edge(i, i, all, float(n[0]), whole(n[1])); }},
    {"pencil",
     "divisor",
     {0.25},
     [](HIMAGE i, const RECT& all, const Numbers& n) {
         // The weights add up to 0, so an evenly coloured area cancels out and only differences
         // between neighbours count.
         const int kernel[3][3] = {{0, -1, 0}, {-1, 4, -1}, {0, -1, 0}};
         KblConvolve3x3(i, i, all, kernel, 255, 255, 255, float(n[0]), 2);
     }},
    {"relief",
     "divisor colour",
     {2, 0x808080},
     [](HIMAGE i, const RECT& all, const Numbers& n) {
         // These weights also add up to 0, but they have opposite signs on both sides of a
         // diagonal, so the direction of an edge matters. The colour is taken apart from its
         // lowest byte, which is red: 0x0000FF gives 255, 0, 0.
         const int kernel[3][3] = {{1, 1, 0}, {1, 0, -1}, {0, -1, -1}}, color = whole(n[1]);
         KblConvolve3x3(i, i, all, kernel, color & 255, color >> 8 & 255, color >> 16 & 255, float(n[0]), 2);
     }},
    {"red-eye",
     "x y radius",
     {100, 100, 50},
     [](HIMAGE i, const RECT&, const Numbers& n) {
         RedEyeRemoval(i, i, {whole(n[0]), whole(n[1])}, whole(n[2]));
     }},
};

// Returns 2, so that runEffect can pass it on as the exit code for a wrong call.
int list() {
    for (const Effect& effect : effects)
        fmt::print("{} {} ({})\n", effect.name, effect.parameters, fmt::join(effect.defaults, " "));
    return 2;
}

// Returns 1, so that a caller can report a failure and return its exit code in one statement.
int refuse(const std::string& file, const char* why) {
    fmt::print(stderr, "{}: {}\n", file, why);
    return 1;
}
} // namespace

int runEffect(const std::vector<std::string>& arguments) {
    const Effect* chosen = nullptr;
    // The count is tested before the name is compared, so a known name without both files chooses
    // nothing and leads to the list, just like an unknown name or no arguments at all.
    for (const Effect& effect : effects)
        if (arguments.size() > 2 && arguments[0] == effect.name) chosen = &effect;
    if (!chosen) return list();
    Numbers numbers = chosen->defaults;
    // The numbers start at the fourth argument. Missing ones keep their defaults and surplus ones
    // are ignored: "sharpen IN OUT 3" gives 3 and 1. strtod also reads hexadecimal, so a colour
    // can be typed as 0x808080; text that is no number becomes 0.
    for (size_t i = 0; i < numbers.size() && i + 3 < arguments.size(); ++i)
        numbers[i] = std::strtod(arguments[i + 3].c_str(), nullptr);

    const HIMAGE loaded = openPicture(arguments[1]);
    // The converted picture is a handle of its own. release takes it out of its owner, so from
    // here on this function has to delete it.
    const HIMAGE image = convertColors(loaded, 24).release();
    KBLDeleteImage(loaded);
    if (!image) return refuse(arguments[1], "can't be decoded");
    // The right and bottom edges are the last pixels themselves: a picture of 640 x 480 gives {0,
    // 0, 639, 479}.
    chosen->apply(image, {0, 0, KBLWidth(image) - 1, KBLHeight(image) - 1}, numbers);
    const char* out = arguments[2].c_str();
    const int saved = KBLSaveImage(image, out, KBLGetFormatFileNDA(out), 0, 90, nullptr);
    KBLDeleteImage(image);
    return saved ? 0 : refuse(arguments[2], "can't be written");
}
