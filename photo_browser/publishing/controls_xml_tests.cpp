/*
 * Checks how pages are built from XML, with windows that really exist. load() builds the pages and
 * shows the first one at 400 x 400; the tests then find its fields by window class, compare their
 * places, send them input and read the values back as a script. The last test needs no windows and
 * covers the parsers for numbers and formats.
 */
#include "photo_browser/publishing/controls_xml.h"

#include "photo_browser/widgets/test_widgets.h"
#include "platform/base/test_folder.h"
#include "platform/classes/choice_controls.h"

namespace {
// The order of the members matters: they are destroyed from the last to the first, so the pages go
// before the values their controls refer to, and before the window that contains them.
struct OptionPages : testing::Test {
    WidgetGround ground{600, 500};
    CTemplateParams values;
    std::vector<OptionPageEntry> pages;
    int changes = 0;

    void load(const std::string& text) {
        // The old pages go first, because their controls still refer to the values. `changes`
        // isn't reset and keeps counting over several loads.
        pages.clear();
        values.Clear();
        pages = LoadControlsXml(text, ground, values, [this] { ++changes; });
        for (const OptionPageEntry& entry : pages)
            MoveWindow(*entry.page, 0, 0, 400, 400, true);
        // The other pages stay hidden. Pending messages are handled before a test looks at the
        // fields.
        if (!pages.empty()) ShowWindow(*pages.front().page, SW_SHOW);
        memoryHost().pump();
    }
    // Also finds windows inside groups and composite fields. The tests rely on getting them in the
    // order of the elements.
    std::vector<HWND> fields(const char* windowClass) {
        std::vector<HWND> found;
        EnumChildWindows(*pages.front().page, [&](HWND window) {
            if (GetClassName(window) == windowClass) found.push_back(window);
            return true;
        });
        return found;
    }
    // Relative to the page. The two corners of the rectangle are converted as two points; at()
    // throws if there are too few fields, instead of reading past the end.
    RECT placeOf(const char* windowClass, size_t index = 0) {
        RECT place = GetWindowRect(fields(windowClass).at(index));
        MapWindowPoints(nullptr, *pages.front().page, reinterpret_cast<POINT*>(&place), 2);
        return place;
    }
};

TEST_F(OptionPages, EachKindOfFieldHasItsValue) {
    load("<PAGES><PAGE cLabel='Texts' iIndent='60'>"
         "<LINE cLabel='Title' cVarName='cTitle' cVarDefault='a\\nb' iLimitLen='0x3'/>"
         "<TEXT cLabel='Text' cVarName='cText'>one\ntwo</TEXT>"
         "<SPIN cLabel='Size' cVarName='fSize' cVarDefault='900' fMin='50' fMax='10' cFormat='%.1f mm'/>"
         "<CHCK cLabel='Names &amp; more' cVarName='bNames' cVarDefault='true'/>"
         "<CHCK cLabel='Dates' cVarName='bDates' cVarDefault='TRUE'/>"
         "<COMB cLabel='Look' cVarName='cLook' cVarDefault='li' bListOnly='TRUE'>Dark\r\nLight</COMB>"
         "<COMB cLabel='Free' cVarName='cFree' cVarDefault='own'>Dark\nLight</COMB>"
         "<COLR cLabel='Ground' cVarName='iGround' cVarDefault='#FF0000'/>"
         "<PATH cLabel='Folder' cVarName='cFolder'/><FILE cLabel='Logo' cVarName='cLogo'/>"
         "<OTHER cVarName='cOther'/><PAGE cLabel='Inside'><LINE cVarName='cInside'/></PAGE>"
         "</PAGE><PAGE cLabel='Second'/></PAGES>");
    // "Texts", "Inside" and "Second": the nested page comes between the two outer ones.
    ASSERT_EQ(pages.size(), 3u);
    EXPECT_EQ(pages[1].label + std::to_string(pages[1].depth), "Inside1");
    EXPECT_EQ(pages[2].label + std::to_string(pages[2].depth), "Second0");
    // The maximum of 10 is below the minimum of 50, and 900 ends up as 50. "true" in small letters
    // leaves bNames false. The list-only box completes "li" to "Light", while the free one keeps
    // "own". OTHER leaves no variable, and the nested page adds its own at the end.
    EXPECT_EQ(values.BuildScript(), "var cTitle = \"a\\nb\";\nvar cText = \"one\\ntwo\";\nvar fSize = 50.000000;\n"
                                    "var bNames = false;\nvar bDates = true;\nvar cLook = \"Light\";\n"
                                    "var cFree = \"own\";\nvar iGround = 255;\nvar cFolder = \"\";\n"
                                    "var cLogo = \"\";\nvar cInside = \"\";\n");
    // Filling the fields while they are built must not count as a change by the user.
    EXPECT_EQ(changes, 0);

    const auto edits = fields("Edit"), buttons = fields("Button");
    EXPECT_EQ(GetWindowText(buttons[0]), "Names && more") << "shows one";
    SetFocus(edits[0]);
    // With everything selected, typing replaces the default. The limit of 0x3 characters then cuts
    // "wxyz" to "wxy".
    SendMessage(edits[0], EM_SETSEL, 0, -1);
    memoryHost().type("wxyz");
    memoryHost().click(buttons[0], {5, 5});
    // At least one for the typing and one for the click; the number of calls per key is left open.
    EXPECT_GE(changes, 2);
    const std::string script = values.BuildScript();
    EXPECT_TRUE(script.starts_with("var cTitle = \"wxy\";\n")) << script;
    EXPECT_NE(script.find("bNames = true"), std::string::npos);
    pages.clear();

    // Empty text, an element that isn't closed, a wrong root and a root without pages.
    for (const char* bad : {"", "<PAGES><PAGE></PAGES>", "<PAGE/>", "<PAGES/>"}) {
        load(bad);
        EXPECT_TRUE(pages.empty()) << bad;
    }
}

TEST_F(OptionPages, SomeChoicesHoldForOneGallery) {
    const TestFolder folder;
    values.SetFile(folder.path + "/Wall.ini", "default");
    const std::string boxes = "<PAGES><PAGE><CHCK cVarName='bDates'/><CHCK cVarName='bOriginals' bForOnce='TRUE'/>"
                              "</PAGE></PAGES>";
    load(boxes);
    // Both boxes start unchecked, so a click turns each one on.
    for (const HWND box : fields("Button"))
        memoryHost().click(box, {5, 5});
    EXPECT_EQ(values.BuildScript(), "var bDates = true;\nvar bOriginals = true;\n");
    ASSERT_TRUE(values.SaveAll());
    // Stands for the next gallery: bDates returns from the file, whereas bOriginals goes back to
    // its proposal, false.
    load(boxes);
    EXPECT_EQ(values.BuildScript(), "var bDates = true;\nvar bOriginals = false;\n");
}

TEST_F(OptionPages, GroupsPlaceWhatIsInThem) {
    // An indent of 0 leaves no column for labels, so the fields are as wide as the page.
    const std::string two = "<LINE iIndent='0'/><TEXT iIndent='0'/>";
    load("<PAGES><PAGE>" + two + "</PAGE></PAGES>");
    // The usual gap is measured rather than written as a number. The first field starts at 0, so
    // its height is also its bottom.
    const int line = placeOf("Edit").height(), gap = placeOf("Edit", 1).top - line;
    EXPECT_EQ(placeOf("Edit").width(), 400);
    EXPECT_EQ(placeOf("Edit", 1).bottom, 400) << "the last one takes the rest";

    const struct {
        const char* attributes;
        int left, top, between;
    } cases[] = {
        {"", 0, 0, gap},
        {"iSpacing='8'", 0, 0, unitsDown(8)},
        {"iSpacing='-1'", 0, 0, gap},
        {"iLeftMargin='10' iLeftTop='20' iRightMargin='0' iBottomTop='0'", unitsAcross(10), unitsDown(20), gap},
        {"iLeftMargin='10' iLeftTop='20' iRightMargin='0'", 0, 0, gap},
    };
    // A spacing of -1 counts as missing and gives the usual gap. In the last case "iBottomTop" is
    // absent, which cancels the other three margins too.
    for (const auto& [attributes, left, top, between] : cases) {
        load("<PAGES><PAGE><CONT " + std::string(attributes) + ">" + two + "</CONT></PAGE></PAGES>");
        EXPECT_EQ(placeOf("Edit").left, left) << attributes;
        EXPECT_EQ(placeOf("Edit").top, top) << attributes;
        EXPECT_EQ(placeOf("Edit", 1).top - placeOf("Edit").bottom, between) << attributes;
    }
    load("<PAGES><PAGE><CCNT bHorizontal='TRUE' cLabel='Sizes'><SPIN/><VOID iMinWidth='20'/><LINE/></CCNT>"
         "<LINE/></PAGE></PAGES>");
    EXPECT_GT(placeOf("Edit").top, 0) << "below the heading";
    // The spin has an Edit of its own, so index 0 is the spin, 1 the line beside it, which takes
    // the remaining width, and 2 the line below the group.
    EXPECT_EQ(placeOf("Edit", 1).top, placeOf("Edit").top);
    EXPECT_EQ(placeOf("Edit", 1).right, 400);
    EXPECT_EQ(placeOf("Edit", 2).left, 0);

    // Without a column for labels, the label of a field with several lines is above it.
    load("<PAGES><PAGE><TEXT cLabel='Story'/></PAGE></PAGES>");
    EXPECT_TRUE(IsWindowVisible(fields("Static").at(0)));
    EXPECT_GT(placeOf("Static").height(), 10);
    EXPECT_EQ(placeOf("Static").bottom, placeOf("Edit").top);
    EXPECT_EQ(placeOf("Edit").bottom, 400);
}

TEST_F(OptionPages, TheFocusLeadsToFieldsThatHaveNoRoom) {
    std::string many;
    for (int i = 0; i < 20; ++i)
        many += "<LINE/>";
    load("<PAGES><PAGE>" + many + "</PAGE></PAGES>");
    // Twenty lines need more than the page's 400, so the last one starts out of sight.
    EXPECT_GT(placeOf("Edit", 19).top, 400);
    SetFocus(fields("Edit")[19]);
    // Scrolled just far enough to bring the whole field into view at the lower edge.
    EXPECT_EQ(placeOf("Edit", 19).bottom, 400);
    // Thirty notches of 120 upwards are more than enough; the page has to stop exactly at its top.
    memoryHost().wheel(*pages.front().page, {5, 5}, 120 * 30);
    EXPECT_EQ(placeOf("Edit", 0).top, 0);
}

TEST(OptionTexts, NumbersAndFormatsOfTemplates) {
    // Text behind a number is ignored, the "0x" may be in capitals, and pure blue ends up in the
    // high byte.
    const std::pair<const char*, int> numbers[] = {{"", 0},     {"32", 32},       {"0x20", 32},          {"12 mm", 12},
                                                   {"-1", -1},  {"#FF0000", 255}, {"#0000ff", 0xFF0000}, {"blue", 0},
                                                   {"0X1F", 31}};
    for (const auto& [text, number] : numbers)
        EXPECT_EQ(ParseColorOrNumber(text), number) << text;
    // "%n%f" and "%f %f" have two conversions. "%*f" would take its width from another argument,
    // and "%.999f" has too many digits. In "%%f" the doubled sign is plain text, so no conversion
    // is left.
    const std::pair<const char*, const char*> formats[] = {
        {"%.0f", "%.0f"}, {"%5.2f mm", "%5.2f mm"},
        {"%f%%", "%f%%"}, {"%+.1e", "%.1f"},
        {"%g", "%.2f"},   {"", "-"},
        {"%s", "-"},      {"%n%f", "-"},
        {"%f %f", "-"},   {"%*f", "-"},
        {"%d", "-"},      {"%.999f", "-"},
        {"none", "-"},    {"%", "-"},
        {"%%f", "-"},
    };
    for (const auto& [format, accepted] : formats)
        EXPECT_EQ(SafeNumberFormat(format, "-"), accepted) << format;
}
} // namespace
