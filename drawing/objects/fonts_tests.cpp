#include <gtest/gtest.h>

#include <algorithm>

#include "common/drawing/fonts.h"
#include "drawing/objects/font_provider.h"
#include "drawing/objects/text_services.h"
#include "drawing/services/class_table.h"
#include "drawing/services/stock_objects.h"
#include "platform/graphics/text.h"
#include "platform/objects/component.h"

namespace {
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
    int GetFontCount() override { return 10; }
    HRESULT GetFontName(int index, std::string* name) override {
        *name = std::to_string(number) + "." + std::to_string(index);
        return S_OK;
    }
    HRESULT GetTypeSymbol(int, HBITMAP*) override { return E_NOTIMPL; }
    HRESULT FillLogFont(int, float, int, LOGFONT*) override { return E_NOTIMPL; }
};
constexpr CLSID testFonts(uint32_t number) { return {number, 1, 2, {3}}; }
const LibraryClasses testClasses{{testFonts(1), makeComponent<TestFonts<1>>},
                                 {testFonts(2), makeComponent<TestFonts<2>>},
                                 {testFonts(3), makeComponent<TestFonts<3>>},
                                 {testFonts(4), makeComponent<TestFonts<4>>}};

TEST(Fonts, AreReplacedByThoseWithTheMostSimilarName) {
    for (const auto& [wanted, shown] : {std::pair("Liberation Serif Bold", "Liberation Serif"),
                                        {"liberation mono", "liberation mono"},
                                        {"Xyzzyq", "Xyzzyq"}})
        EXPECT_EQ(logFontOf(wanted, 0, 1, 100).lfFaceName, shown);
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
    EXPECT_TRUE(std::ranges::is_sorted(names));

    const auto listener = Holder<Listener>::take(new Listener);
    int cookie = -1;
    EXPECT_EQ(fonts->Advise(listener.get(), &cookie), S_OK);
    EXPECT_EQ(fonts->RegisterProvider(CLSID_VnxSystemFontProvider), S_FALSE);
    for (const uint32_t number : {1, 2, 3})
        EXPECT_EQ(fonts->RegisterProvider(testFonts(number)), S_OK);
    EXPECT_EQ(fonts->RegisterProvider(testFonts(4)), HRESULT(0xE0000400)) << "no more than four";
    EXPECT_EQ(listener->calls, 3);
    EXPECT_EQ(fonts->GetFontCount(), desktop + 30);
    std::string name;
    EXPECT_EQ(fonts->GetFontName(desktop + 19, &name), S_OK);
    EXPECT_EQ(name, "2.9");
    for (const int wrong : {-1, desktop + 30})
        EXPECT_EQ(fonts->GetFontName(wrong, &name), E_INVALIDARG);
    EXPECT_EQ(fonts->Unadvise(cookie), S_OK);
    EXPECT_EQ(fonts->Unadvise(cookie), E_INVALIDARG);
    releaseStockObjects();
}
} // namespace
