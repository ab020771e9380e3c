// Pages with a photograph go out through the dialogs, and other programs say what came of it.
#include "photo_browser/editor_views/page_output.h"

#include "KPX5Res_page_dialogs_ids.h"
#include "imaging/metadata/test_commands.h"
#include "photo_browser/layouts/test_pages.h"
#include "photo_browser/page_dialogs/test_dialogs.h"
#include "platform/base/file.h"

using namespace KPX5Res_ids;

namespace {
struct PageOutput : testing::Test, TestPages {
    PageOutput() {
        const std::string photograph = folder.path + "/a.jpg";
        outputOf("convert -size 1500x1000 plasma:red-blue -quality 90 " + photograph);
        EXPECT_TRUE(composer->OpenTemplate(templateFile("Album page")));
        EXPECT_TRUE(composer->PlaceImage(0, photograph, {}));
        EXPECT_TRUE(composer->InsertPageAfter(1));
    }
    // Once the file has its name.
    bool exportPdf(const std::vector<Step>& steps) const {
        plan({types(0, pdf), presses(VK_RETURN)});
        plan(steps);
        return PublishExportPdf(ground, *composer->GetDocument());
    }
    std::string factsOf(const std::string& program) const { return outputOf(program + " " + pdf); }

    const WidgetGround ground{1000, 700};
    const std::string pdf = folder.path + "/out.pdf";
};

TEST_F(PageOutput, PdfFilesHaveWhatIsChosen) {
    ASSERT_TRUE(exportPdf({types(PdfTitle, "Mountain week"), types(PdfKeywords, "lake, June"), presses(VK_RETURN)}));
    const std::string facts = factsOf("pdfinfo");
    EXPECT_NE(facts.find("Mountain week"), std::string::npos) << facts;
    EXPECT_NE(facts.find("lake, June"), std::string::npos);
    EXPECT_NE(facts.find("Pages:           2"), std::string::npos);
    EXPECT_NE(factsOf("pdfimages -list").find("jpeg"), std::string::npos);
    EXPECT_NE(factsOf("pdffonts").find("Inter"), std::string::npos);
}
} // namespace
