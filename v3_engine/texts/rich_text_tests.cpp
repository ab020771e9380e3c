// The RTF that other programs read when text is copied.
#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include <gmock/gmock.h>

#include "v3_engine/texts/rich_text.h"
#include "v3_engine/texts/test_frame_text.h"

namespace {
using testing::HasSubstr;

// The default style with the family and pitch that are written as \fswiss\fprq2.
CV3TextStyle arial() {
    CV3TextStyle style;
    style.font.pitchAndFamily = 0x22;
    return style;
}

TEST_F(FrameText, isWrittenAsRichText) {
    CV3TextStyle bold = arial(), red = arial();
    bold.font.weight = 800;
    red.color = CV3Color(RGB(255, 0, 0));
    // The brace must be escaped, and after the \r the look must appear again although the style is
    // the same.
    CV3TextContent content = letters("a{\rb", arial());
    for (const CV3TextStyle& style : {bold, red})
        content.characters.push_back(letters("c", style).characters[0]);
    const std::string rich = toRichText(content.characters);
    EXPECT_THAT(rich, HasSubstr(R"(\plain\f2\fs24\cf0 a\{)"));
    EXPECT_THAT(rich, HasSubstr("\r\\r\\par \\pard\\plain\\plain\\f2\\fs24\\cf0 b"));
    EXPECT_THAT(rich, HasSubstr(R"(\cf0\b c)"));
    // Only red is added, as the second entry after the fixed black.
    EXPECT_THAT(rich, HasSubstr(R"({\colortbl\red0\green0\blue0;\red255\green0\blue0;})"));
    EXPECT_EQ(toRichText({}), "");
}

// Runs unrtf on a temporary file and returns its HTML. Error messages are captured too, so if the
// program can't be started, the text that was expected is missing and the test fails.
std::string readByOthers(const std::string& rich) {
    const std::string file = testing::TempDir() + "old_text.rtf";
    // The stream is a temporary object, so the file is complete and closed before unrtf opens it.
    std::ofstream(file, std::ios::binary) << rich;
    std::string read;
    if (FILE* const pipe = popen(("unrtf --html '" + file + "' 2>&1").c_str(), "r")) {
        for (std::array<char, 4096> part; const size_t size = std::fread(part.data(), 1, part.size(), pipe);)
            read.append(part.data(), size);
        pclose(pipe);
    }
    std::filesystem::remove(file);
    return read;
}

// Bytes above 127 are in the character set of their font.
TEST_F(FrameText, isReadByOtherPrograms) {
    // Two character sets in one text: each byte has to be decoded with the set of its own font.
    // The expected entities are Unicode numbers, such as 345 for ř.
    CV3TextStyle central = arial(), greek = arial();
    central.font.charset = 238;
    greek.font.charset = 161;
    greek.font.italic = true;
    CV3TextContent content = letters(*central.ToBytes("Příliš {žluťoučký}\r"), central);
    const CV3TextContent more = letters(*greek.ToBytes("ωδή"), greek);
    content.characters.insert(content.characters.end(), more.characters.begin(), more.characters.end());
    const std::string read = readByOthers(toRichText(content.characters));
    EXPECT_THAT(read, HasSubstr("P&#345;&iacute;li&scaron; {&#382;lu&#357;ou&#269;k&yacute;}"));
    EXPECT_THAT(read, HasSubstr("<i>&omega;&delta;&#942;</i>"));
}
} // namespace
