#include <gtest/gtest.h>

#include "graphic_filters/export/pdfexport/pdf_driver.h"

namespace {
// What the driver writes for these pages, each of 1000 x 1000 units.
struct Written {
    int result = 0;
    std::string text;
};

Written written(const std::vector<std::vector<Operation>>& pages, const std::string& settings = {}) {
    auto output = *OutputFile::create({});
    PdfDriver driver;
    driver.open({"", output, Profile(IniText("[p]\n" + settings), "p")});
    const auto perform = [&](const Operation& operation) { EXPECT_EQ(driver.perform(operation), 0); };
    const Points page{{0, 0}, {1000, 1000}};
    perform({Element::BeginMetafile});
    perform({Element::FontList, Names{"Swiss:Helvetica"}});
    for (const auto& operations : pages) {
        perform({Element::BeginPicture, "Page"});
        perform({Element::ColorSelectionMode, 1});
        perform({Element::VdcExtent, page});
        perform({Element::ViewportMode, ViewportUnit{0, 0}});
        perform({Element::DeviceViewport, page});
        perform({Element::BeginPictureBody});
        for (const Operation& operation : operations)
            perform(operation);
        perform({Element::EndPicture});
    }
    perform({Element::EndMetafile});
    const int result = driver.close();
    return {result, {output.memory().begin(), output.memory().end()}};
}
} // namespace

TEST(PdfFile, isExactForAnEmptyPage) {
    using namespace std::string_literals;
    const std::string expected =
        "%PDF-1.1\r\n%\xE2\xE3\xCF\xD3\0\0\0\r\n"s
        "5 0 obj\r\n<<\r\n/Length 6 0 R\r\n>>\r\nstream\r\nq\r\nQ\r\nendstream\r\nendobj\r\n"
        "6 0 obj\r\n6\r\nendobj\r\n"
        "3 0 obj\r\n<<\r\n/Type /Page\r\n/Parent 4 0 R\r\n/MediaBox [ 0 0 720 720 ]\r\n/Resources\r\n<<\r\n"
        "/ProcSet [/PDF /Text /ImageB /ImageC /ImageI]\r\n>>\r\n/Contents 5 0 R\r\n>>\r\nendobj\r\n"
        "4 0 obj\r\n<<\r\n/Type /Pages\r\n/Kids [ 3 0 R ]\r\n/Count 1\r\n>>\r\nendobj\r\n"
        "1 0 obj\r\n<<\r\n/Type /Catalog\r\n/Pages 4 0 R\r\n>>\r\nendobj\r\n"
        "2 0 obj\r\n<<\r\n/Producer (Quillon Export PDF filter)\r\n>>\r\nendobj\r\n"
        "xref\r0 7\r0000000000 65535 f\r\n0000000335 00000 n\r\n0000000390 00000 n\r\n0000000105 00000 n\r\n"
        "0000000269 00000 n\r\n0000000020 00000 n\r\n0000000085 00000 n\r\n"
        "trailer\r\n<<\r\n/Size 7\r/Info 2 0 R\r\n/Root 1 0 R\r\n>>\r\nstartxref\r454\r%%EOF\r";
    const Written file = written({{}});
    EXPECT_EQ(file.result, 0);
    EXPECT_EQ(file.text.size(), 674u);
    EXPECT_EQ(file.text, expected);
}
