/*
 * Checks the reading of comments with small programs, and the search for the program with a file
 * built by hand. The programs end their lines with \n, \r or both, since all of these occur in
 * PostScript files.
 */
#include "graphic_filters/import/psimport/document_comments.h"
#include "platform/base/bytes.h"

#include <gtest/gtest.h>

TEST(DocumentComments, TellBoxAndPages) {
    struct Case {
        const char* program;
        std::optional<RealBox> box;
        int pages;
    };
    const RealBox page{10, 20, 300, 400};
    // The cases without a box have a side of 40000, above the limit of 36000, a width of 0, or
    // words that aren't four numbers. "x %%Pages" doesn't count, as it isn't at the start of a
    // line.
    for (const auto& [program, box, pages] :
         // The first one is valid.
         {Case{"%!PS\n%%BoundingBox: 10 20 300 400\n%%BoundingBox: 0 0 5 5\n%%Pages: 3\n", page, 3},
          Case{"%!PS\r%%BoundingBox: (atend)\r%%Pages:(atend)\r%%BoundingBox: 0 0 5 5\r%%Pages: 2\r"
               "%%BoundingBox:\t10 20  300 400 \r%%Pages: 7 1",
               page, 7}, // the last one is valid
          Case{"%%BoundingBox: 0 0 40000 100\n%%Pages: 0\n", {}, 1}, Case{"%%BoundingBox: 5 5 5 9\n", {}, 1},
          Case{"%%BoundingBox: a b c d\n%%BoundingBox: 10 20 300\nx %%Pages: 4", {}, 1},
          Case{"%%BeginDocument: inner\n%%BoundingBox: 0 0 5 5\n%%EndDocument\n%%BoundingBox: 10 20 300 400\n", page,
               1}}) {
        const DocumentComments found = readComments(program);
        EXPECT_EQ(found.box, box) << program;
        EXPECT_EQ(found.pages, pages) << program;
    }
}

TEST(DocumentComments, TellFonts) {
    // "%%Pages" closes the list, so E is not a font.
    const DocumentComments found = readComments("%!PS\n%%DocumentFonts: A B-Bold\r\n%%+C\r\n%%+ D\n%%Pages: 1\n%%+E\n");
    EXPECT_EQ(found.fonts, (std::vector<std::string>{"A", "B-Bold", "C", "D"}));
}

TEST(DocumentComments, KnowWhereTheProgramLies) {
    // Mark, start 0x20 and length 4, each with the lowest byte first. The explicit 12 is needed
    // because the text contains zero bytes.
    std::string file("\xC5\xD0\xD3\xC6\x20\0\0\0\x04\0\0\0", 12);
    file.resize(0x20, ' ');
    file += "%!PS and a preview";
    const auto bytes = [](std::string_view text) { return asBytes(text); };
    EXPECT_EQ(programOf(bytes(file)), "%!PS");
    // The file ends two bytes after the start, although its header promises four.
    EXPECT_EQ(programOf(bytes(std::string_view(file).substr(0, 0x22))), "%!");
    EXPECT_EQ(programOf(bytes("%!PS")), "%!PS");
    EXPECT_TRUE(isPdf(bytes("%PDF-1.5 and more")));
}
