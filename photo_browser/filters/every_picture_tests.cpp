// Applies every filter and every rotation of the browser to every kind of picture file.
#include "KPX5Res_conversion_steps_ids.h"
#include "imaging/metadata/transforms.h"
#include "photo_browser/filters/test_answers.h"
#include "photo_browser/filters/test_filter_dialog.h"
#include "photo_browser/filters/test_picture_kinds.h"

using namespace KPX5Res_ids;

namespace {
// One page of the filter dialog with the settings it needs and a function that turns the size of a
// sample into the size expected after filtering.
struct Filter {
    const char* name;
    int page;
    std::vector<std::pair<const char*, int>> settings; // if the defaults change nothing
    SampleKinds::Resized resized = SampleKinds::sameSize;
};
// Setting names are paths below "Dialogs\\", and their values are whole numbers.
const Filter filters[] = {
    {"colours", ColorPage, {{"Filters\\Colors\\Files\\Red", 120}}},
    {"temperature", TemperaturePage, {{"Filters\\Temperature\\SourceTemp", 3200}}},
    {"exposure", ExposurePage, {}},
    {"improve", EnhancementPage, {{"Filters\\Enhancement\\ComboIndex", 3}}},
    {"sharpen", SharpenPage, {{"Filters\\Sharpen\\Files\\FineSharpen", 100}}},
    {"grey", DesaturatePage, {}},
    {"sepia", SepiaPage, {}},
    {"negative", NegativePage, {}},
    {"vignette", VignettingPage, {}},
    {"button", ButtonPage, {{"Filters\\3DButton\\3DButtonWidth", 5}, {"Filters\\3DButton\\3DButtonHeight", 5}}},
    {"edges", EdgePage, {}},
    {"emboss", EmbossPage, {}},
    {"shape", EnvelopePage, {}},
    {"explosion", ExplosionPage, {}},
    {"oil", OilifyPage, {}},
    {"pencil", PencilDrawPage, {}},
    {"pixels", PixelizePage, {}},
    {"waves", WavesPage, {}},
    {"text", TextPage, {{"Convert\\TextOverlay\\PTSize", 9}}},
    {"picture", OverlayPage, {}},
    {"border",
     BorderPage,
     {{"Convert\\Borders\\PBCanvasL", 3},
      {"Convert\\Borders\\PBCanvasT", 3},
      {"Convert\\Borders\\PBCanvasR", 3},
      {"Convert\\Borders\\PBCanvasB", 3}},
     [](SIZE page) {
         // Three pixels of canvas on each of two opposite sides add six.
         return SIZE{page.cx + 6, page.cy + 6};
     }},
    {"size",
     SizePage,
     {{"Convert\\Size\\PSRadio", 2}, {"Convert\\Size\\PSPercent", 50}},
     [](SIZE page) {
         // Integer division, so an odd side is rounded down: 25 becomes 12.
         return SIZE{page.cx / 2, page.cy / 2};
     }},
    {"crop",
     CropPage,
     {{"Filters\\Crop\\Align", 1}},
     [](SIZE) {
         // The size typed by the fixture, whatever the sample measures. As the crop page never
         // exceeds the picture, samples need at least 20 pixels on each side.
         return SIZE{20, 20};
     }},
    {"rotate", RotatePage, {}, SampleKinds::onItsSide},
};

// Writes the settings of all filters at once, so each dialog opens with values that change
// something. They are deleted before and after the test, so that neither an earlier run nor this
// one leaves values behind.
struct EveryPicture : testing::Test {
    EveryPicture() {
        forgetSettings();
        SettingsWriteDword("Dialogs\\Filter", "AutoPreview", 0);
        for (const Filter& filter : filters)
            for (const auto& [name, value] : filter.settings) {
                const std::string_view path(name);
                // Splits at the last backslash: "Filters\\Crop\\Align" becomes the section
                // "Dialogs\\Filters\\Crop" and the name "Align".
                const size_t end = path.rfind('\\');
                SettingsWriteInt("Dialogs\\" + std::string(path.substr(0, end)), path.substr(end + 1), value);
            }
        // Written apart from the table, which holds only whole numbers, while the angle is a
        // float.
        SettingsWriteFloat("Dialogs\\Filters\\Rotate", "Angle", 90);
        // The picture that the overlay page lays over the samples.
        savePicture(kinds.disk.path + "/small.png", RGB(200, 40, 40), 8, 8, pngFormat);
        SettingsWriteString("Dialogs\\Convert\\ImageOverlay", "PIImage", kinds.disk.path + "/small.png");
        answers.prepare = [](HWND control) {
            const int id = GetDlgCtrlID(control);
            // The crop size can't come from the settings: CCropPage proposes the whole picture
            // after loading, and only a size changed in its fields counts as chosen.
            if (id == CutWidth || id == CutHeight) SetWindowText(control, "20");
            if (id == PictureText) SetWindowText(control, "Lake");
        };
    }
    ~EveryPicture() override { forgetSettings(); }
    static void forgetSettings() {
        for (const char* section : {"Dialogs\\Filter", "Dialogs\\Filters", "Dialogs\\Convert"})
            SettingsDeleteKeyTree(section);
    }

    const WidgetGround ground{1200, 780};
    const RunningCore core;
    SampleKinds kinds;
    DialogAnswers answers;
};

TEST_F(EveryPicture, KeepsWhatNobodyWantedToChange) {
    for (const Filter& filter : filters) {
        for (const SampleKind& kind : sampleKinds) {
            const std::string path = kinds.CopyFor(filter.name, kind);
            // The dialog is modal, so the answers have to be given while DoModal() runs. What was
            // asked meanwhile is compared with what this kind of file should ask.
            const std::string asked =
                answers.During([&] { CFilterDlg(ground, filter.page, nullptr, {path}).DoModal(); });
            kinds.Expect(filter.name, kind, filter.resized, asked);
        }
        // Guards against a filter whose values have no effect, which would test nothing. Such a
        // filter needs settings in its table entry.
        EXPECT_FALSE(kinds.IsUntouched(filter.name, "told.jpg")) << filter.name << " has done nothing";
    }
    // KblTransformShown() can't ask, so it refuses files that would lose data.
    for (const SampleKind& kind : sampleKinds) {
        // An empty question means that saving loses nothing.
        const bool isWhole = !*kind.question || kind.savedAs != kind.name; // icons are rotated in their own format
        const std::string path = kinds.CopyFor("turn", kind);
        EXPECT_EQ(KblTransformShown(path.c_str(), 3, 1), isWhole) << kind.name;
        // The result and the file must agree: after a refusal, the file has to be just as it was.
        EXPECT_EQ(kinds.IsUntouched("turn", kind.name), !isWhole) << kind.name;
        // Only the name is passed on, so the other members of the kind take their defaults: here
        // the file keeps its name and nothing is asked.
        if (isWhole) kinds.Expect("turn", {kind.name}, SampleKinds::onItsSide, "");
    }
    kinds.Check();
}
} // namespace
