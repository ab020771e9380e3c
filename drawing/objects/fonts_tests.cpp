/*
 * Tests how fonts are replaced, how letters become outlines, and how the font manager numbers the
 * fonts of several providers. The letter test draws each letter twice, as a coverage bitmap and as
 * an outline, and compares them pixel by pixel. The manager test adds small providers, registered
 * below in the class table, to the system fonts and follows the indices, notifications and errors
 * that result.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "common/drawing/fonts.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/objects/font_provider.h"
#include "drawing/objects/glyph_paths.h"
#include "drawing/objects/text_fonts.h"
#include "drawing/objects/text_services.h"
#include "drawing/services/class_table.h"
#include "drawing/services/stock_objects.h"
#include "platform/graphics/text.h"
#include "platform/objects/component.h"

namespace {
// Counts notifications, to show which registrations are announced.
class Listener final : public Component<IVnxFontChanges> {
public:
    HRESULT FontsChanged() override {
        ++calls;
        return S_OK;
    }
    int calls = 0;
};

// A provider with ten fonts, as a plug-in might add it.
template <int number>
class TestFonts final : public Component<IVnxFontProvider> {
public:
    HRESULT Attach(IVnxFontManager*) override { return S_OK; }
    // The same count for each provider puts the boundaries between them at multiples of ten after
    // the system fonts.
    int GetFontCount() override { return 10; }
    HRESULT GetFontName(int index, std::string* name) override {
        *name = std::to_string(number) + "." + std::to_string(index);
        return S_OK;
    }
    HRESULT GetTypeSymbol(int, HBITMAP*) override { return E_NOTIMPL; }
    HRESULT FillLogFont(int, float, int, LOGFONT*) override { return E_NOTIMPL; }
};
// The ids differ in the first number only, which is also the number that the provider puts before
// its font names.
constexpr CLSID testFonts(uint32_t number) { return {number, 1, 2, {3}}; }
const LibraryClasses testClasses{{testFonts(1), makeComponent<TestFonts<1>>},
                                 {testFonts(2), makeComponent<TestFonts<2>>},
                                 {testFonts(3), makeComponent<TestFonts<3>>},
                                 {testFonts(4), makeComponent<TestFonts<4>>}};

// The first name is shown by a font without the style word, the second keeps its lower case, and
// the last is returned as it was asked for.
TEST(Fonts, AreReplacedByThoseWithTheMostSimilarName) {
    for (const auto& [wanted, shown] : {std::pair("Liberation Serif Bold", "Liberation Serif"),
                                        {"liberation mono", "liberation mono"},
                                        {"Xyzzyq", "Xyzzyq"}})
        EXPECT_EQ(logFontOf(wanted, 0, 1, 100).lfFaceName, shown);
}

// Compares outlines with letters painted by the font library.
TEST(Fonts, LettersHaveNoHolesWhereTheirContoursOverlap) {
    TextFonts fonts;
    for (const auto& [face, letter, code] : {std::tuple("Arial", "\u00C5", 0xC5u),
                                             {"Times New Roman", "\u015E", 0x15Eu},
                                             {"DejaVu Sans", "\u01A1", 0x1A1u},
                                             {"DejaVu Sans", "B", 'B'}}) {
        TextLook look;
        look.face = face;
        look.size = 0.5f; // points, so that a unit is a pixel of the painted letter
        const HDC dc = fonts.dcFor(fonts.find(look));
        GLYPHMETRICS metrics;
        std::vector<uint8_t> coverage;
        ASSERT_TRUE(GetGlyphCoverage(dc, code, &metrics, &coverage));
        // Each pixel is 100 units wide, so its middle can be tested with whole numbers. The y axis
        // is turned over below, as letters point up and document coordinates down.
        constexpr int pixel = 100; // document units
        GlyphPaths paths;
        paths.add(GetTextOutlines(dc, letter).at(0), [](const RealPoint& p) {
            return POINT{LONG(std::lround(p.x * pixel)), LONG(std::lround(-p.y * pixel))};
        });
        // A single letter fills just one layer, so there is exactly one outline to take.
        const MSPPOLY outline = MegaPPLineToMSPPOLY(paths.take().at(0).get());
        int wrong = 0;
        // Rows are padded to a multiple of four bytes: a letter 13 pixels wide has rows of 16. The
        // padding is compared too, as empty pixels outside the letter.
        const UINT rowBytes = (metrics.gmBlackBoxX + 3) / 4 * 4;
        for (UINT i = 0; i < coverage.size(); ++i) {
            // The origin gives the top row's height above the baseline. With a height of 10, the
            // middle of row 0 is at y = -10 * 100 + 50 = -950.
            const POINT middle = {(metrics.gmptGlyphOrigin.x + LONG(i % rowBytes)) * pixel + pixel / 2,
                                  (LONG(i / rowBytes) - metrics.gmptGlyphOrigin.y) * pixel + pixel / 2};
            const bool isInside = IsPointInPolySet(&outline, &middle);
            // Coverage runs from 0 to 64. Only clear contradictions count: an empty pixel whose
            // middle is inside, or a full one whose middle is outside. Partly covered pixels at
            // the edge may go either way.
            wrong += coverage[i] == (isInside ? 0 : 64);
        }
        EXPECT_EQ(wrong, 0) << face << ' ' << letter;
    }
}

TEST(FontManager, JoinsTheFontsOfItsProviders) {
    const auto fonts = createObject<IVnxFontManager>(CLSID_VnxFontManager);
    const int desktop = fonts->GetFontCount();
    ASSERT_GT(desktop, 1);
    std::vector<std::string> names(static_cast<size_t>(desktop));
    for (int i = 0; i < desktop; ++i) {
        EXPECT_EQ(fonts->GetFontName(i, &names[size_t(i)]), S_OK);
        LOGFONT font;
        HBITMAP symbol = nullptr;
        EXPECT_EQ(fonts->FillLogFont(i, 36, 238, &font), S_OK);
        EXPECT_EQ(font.lfFaceName, names[size_t(i)]);
        EXPECT_EQ(font.lfCharSet, 238);
        EXPECT_EQ(fonts->GetTypeSymbol(i, &symbol), S_OK);
        EXPECT_TRUE(symbol);
    }
    // Holds for the system fonts alone, so it is checked before other providers are added behind
    // them.
    EXPECT_TRUE(std::ranges::is_sorted(names));

    const auto listener = Holder<Listener>::take(new Listener);
    int cookie = -1;
    EXPECT_EQ(fonts->Advise(listener.get(), &cookie), S_OK);
    // The constructor of the manager has registered this provider already.
    EXPECT_EQ(fonts->RegisterProvider(CLSID_VnxSystemFontProvider), S_FALSE);
    for (const uint32_t number : {1, 2, 3})
        EXPECT_EQ(fonts->RegisterProvider(testFonts(number)), S_OK);
    // The system provider and the three test providers use all four places.
    EXPECT_EQ(fonts->RegisterProvider(testFonts(4)), HRESULT(0xE0000400)) << "no more than four";
    // Neither the duplicate nor the refused provider was announced.
    EXPECT_EQ(listener->calls, 3);
    EXPECT_EQ(fonts->GetFontCount(), desktop + 30);
    std::string name;
    // After the system fonts, 19 skips the ten fonts of the first test provider and leaves index 9
    // in the second.
    EXPECT_EQ(fonts->GetFontName(desktop + 19, &name), S_OK);
    EXPECT_EQ(name, "2.9");
    // The index just behind the last font is wrong as well.
    for (const int wrong : {-1, desktop + 30})
        EXPECT_EQ(fonts->GetFontName(wrong, &name), E_INVALIDARG);
    EXPECT_EQ(fonts->Unadvise(cookie), S_OK);
    EXPECT_EQ(fonts->Unadvise(cookie), E_INVALIDARG);
    releaseStockObjects();
}
} // namespace
