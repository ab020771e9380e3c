/*
 * Drives VectorDriver through a small derived driver that records what reaches it, so the tests
 * can see which operations the table and the mode let through. Most tests call begin() first,
 * which leads to the picture's body, then perform operations and look at the recorded lines and
 * texts, the attributes or the answer to an inquiry. The font tests work on a FontTable directly,
 * and the last test covers versionsIn().
 */
#include "graphic_filters/driver_support/vector_driver.h"

#include <gtest/gtest.h>

namespace {
// Draws nothing, but records the calls.
class TestDriver : public VectorDriver {
public:
    std::vector<size_t> lines;
    std::vector<std::string> texts;
    int nextError = 0;

    // perform() ignores everything while the mode is Closed, so the driver has to start in a later
    // one.
    TestDriver() { mode = Opened; }
    const Attributes& now() const { return attributes; }
    const FontTable& fontTable() const { return fonts; }

    void enter(const Operation& operation) {
        mode = operation.element == Element::BeginPicture ? PictureHeader : PictureBody;
    }
    // Records the number of points before it fails, so a line that reports an error is in the list
    // too. The payload must be Points, otherwise std::get throws.
    void line(const Operation& operation) {
        lines.push_back(std::get<Points>(operation.payload).size());
        if (nextError) fail(nextError);
    }

protected:
    std::span<const Row> rows() const override {
        // Circle has a row whose handler is null: supports() must deny it although the element is
        // found.
        static constexpr Row table[] = {
            {Element::BeginPicture, Opened | InMetafile, handledBy<&TestDriver::enter>},
            {Element::BeginPictureBody, PictureHeader, handledBy<&TestDriver::enter>},
            {Element::Polyline, Drawing, handledBy<&TestDriver::line>},
            {Element::Circle, Drawing, nullptr},
        };
        return table;
    }
    void drawText(std::span<const TextRun> runs) override {
        for (const TextRun& run : runs)
            texts.push_back(run.piece.text + ' ' + std::to_string(int(run.attributes.height)));
    }
};

const Operation line{Element::Polyline, Points{{0, 0}, {1, 1}}};

// Both steps are needed in this order: BeginPictureBody is allowed in PictureHeader only, and
// lines aren't allowed before PictureBody.
void begin(TestDriver& driver) {
    driver.perform({Element::BeginPicture});
    driver.perform({Element::BeginPictureBody});
}
} // namespace

TEST(VectorDriver, hearsOperationsWhereTheyMakeSense) {
    TestDriver driver;
    driver.perform({Element::BeginPicture});
    // The mode is PictureHeader (4), which has no bit in common with Drawing (0x128).
    driver.perform(line);
    EXPECT_TRUE(driver.lines.empty());
    driver.perform({Element::BeginPictureBody});
    driver.perform(line);
    EXPECT_EQ(driver.lines, std::vector<size_t>{2});
    EXPECT_TRUE(driver.supports(Element::Polyline));
    EXPECT_TRUE(driver.supports(Element::InterpolatedInterior));
    EXPECT_FALSE(driver.supports(Element::Circle));
}

TEST(VectorDriver, attributesStayWithinTheirRanges) {
    struct Case {
        Operation operation;
        // The lambdas below convert to this plain function pointer because they capture nothing.
        double (*value)(const Attributes&);
        double expected;
    };
    const auto lineWidth = [](const Attributes& a) { return a.line.width; };
    const auto height = [](const Attributes& a) { return a.text.height; };
    const auto marker = [](const Attributes& a) { return double(a.marker.type); };
    const auto hatch = [](const Attributes& a) { return double(a.fill.hatch); };
    const auto edge = [](const Attributes& a) { return double(a.edge.type); };
    const auto horizontal = [](const Attributes& a) { return double(a.text.alignment.horizontal); };
    const auto upward = [](const Attributes& a) { return a.text.up.y; };
    TestDriver driver;
    begin(driver);
    // The cases share one driver, so their order matters. A width of -1 comes after 3 and leaves 3
    // in place, whereas a hatch of 7 comes after -37 and gives 1 rather than the value before. The
    // last case has two parallel vectors, which leave the upward one as it was.
    for (const Case& each :
         {Case{{Element::LineWidth, 3.0}, lineWidth, 3}, Case{{Element::LineWidth, -1.0}, lineWidth, 3},
          Case{{Element::CharacterHeight, -1.0}, height, 1}, Case{{Element::MarkerType, 6}, marker, 3},
          Case{{Element::MarkerType, -41}, marker, -41}, Case{{Element::HatchIndex, 0}, hatch, 1},
          Case{{Element::HatchIndex, -37}, hatch, -37}, Case{{Element::HatchIndex, 7}, hatch, 1},
          Case{{Element::EdgeType, 14}, edge, 1}, Case{{Element::TextAlignment, Alignment{2, 7}}, horizontal, 0},
          Case{{Element::CharacterOrientation, Points{{0, 0}, {1, 0}}}, upward, 1}}) {
        driver.perform(each.operation);
        EXPECT_EQ(each.value(driver.now()), each.expected) << int(each.operation.element);
    }
}

TEST(VectorDriver, textIsDrawnWhenItIsComplete) {
    TestDriver driver;
    begin(driver);
    driver.perform({Element::CharacterHeight, 10.0});
    // This piece isn't final, so it waits in the runs and the mode becomes CollectingText.
    driver.perform({Element::Text, TextPiece{.isFinal = false, .text = std::string(100000, 'a')}});
    driver.perform(line); // isn't drawn before the text is complete
    EXPECT_TRUE(driver.texts.empty() && driver.lines.empty());
    driver.perform({Element::AppendText, TextPiece{.text = "b"}});
    // The two pieces arrive as separate runs. The line sent between them is dropped, not
    // postponed, which is why only one line is counted at the end.
    ASSERT_EQ(driver.texts.size(), 2u);
    EXPECT_EQ(driver.texts[1], "b 10");
    driver.perform(line);
    EXPECT_EQ(driver.lines.size(), 1u);
}

TEST(VectorDriver, errorsAreRemembered) {
    TestDriver driver;
    begin(driver);
    for (int code = 1; code <= 12; ++code) {
        driver.nextError = code;
        EXPECT_EQ(driver.perform(line), code);
        EXPECT_EQ(driver.perform(line), code); // a repeated error is stored once
    }
    driver.perform({Element::ErrorSummary});
    // Of twelve different codes ten are kept and two counted as overflow. 0x401 is the number of
    // Polyline, and 1 is the code of the first error.
    EXPECT_EQ(std::get<Numbers>(driver.answer()), (Numbers{10, 0x401, 1, 2}));
    driver.perform({Element::TakeErrors, 2});
    // The latest code is 12, and 9 comes before it: 10 and 11 are the two that were lost, so the
    // newest error is kept even when the journal is full.
    EXPECT_EQ(std::get<Numbers>(driver.answer()), (Numbers{2, 0x401, 12, 0x401, 9}));
    driver.perform({Element::ClearErrors});
    EXPECT_EQ(driver.errors().count(), 0u);
    driver.nextError = 0;
    EXPECT_EQ(driver.perform(line), 0);
}

TEST(VectorDriver, fontsOfThePictureBecomeItsTable) {
    TestDriver driver;
    FontTable fonts;
    fonts.setList({"Swiss:Arial", "Roman:Times New Roman Bold"});
    // Indexes begin at 1, so 2 is the second name and 3 is already past the end.
    ASSERT_NE(fonts.fontFor(2), nullptr);
    EXPECT_EQ(fonts.fontFor(2)->font.weight, 7);
    EXPECT_EQ(fonts.fontFor(3), nullptr);
    fonts.setDriverFonts(
        {{classifyFont("Courier"), "Courier", "Courier"}, {classifyFont("Helvetica"), "Helvetica", "Helvetica"}});
    fonts.setList({"Helvetica Bold"});
    EXPECT_EQ(fonts.fontFor(1)->substitute, "Helvetica");
    TextAttributes text;
    text.height = 727;
    const auto widths = fonts.widths(text, 'i', 'm');
    // The range includes both ends: i, j, k, l and m.
    ASSERT_EQ(widths.size(), 5u);
    EXPECT_LT(widths[0] * 2, widths[4]); // the widths of "i" and "m"
    // Both ends lie beyond the values of a byte, and the answer has 256 widths rather than the 101
    // from 300 to 400.
    EXPECT_EQ(fonts.widths(text, 300, 400).size(), 256u);
}

TEST(VectorDriver, installedFontsKeepTheirNames) {
    FontTable fonts;
    fonts.setDriverFonts(standardFonts());
    fonts.nameInstalledFonts();
    fonts.setList({"Swiss:Inter Bold", "Swiss:Helvetica", "Swiss:Arial Bold"});
    EXPECT_EQ(fonts.fontFor(1)->substitute, "Inter-Bold");
    EXPECT_EQ(fonts.fontFor(2)->substitute, "Helvetica"); // another font stands in for the last two
    EXPECT_EQ(fonts.fontFor(3)->substitute, "Helvetica-Bold");
}

TEST(VersionsIn, areBehindThePoints) {
    // Of 12345 only 123 is read. A part without a point gives 0, and so does the second part if
    // there is no semicolon.
    for (const auto& [text, versions] :
         {std::pair{"1.4;1.3", std::pair{4, 3}}, {"1.12345;2", {123, 0}}, {"pdfexport.1", {1, 0}}, {"", {0, 0}}})
        EXPECT_EQ(versionsIn(text), versions) << text;
}
