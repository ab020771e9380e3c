#include <gtest/gtest.h>

#include "photo_browser/base/file_helpers.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/publishing/script/script_host.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"

namespace {
struct Scripts : testing::Test {
    TestProgram program;
    TestFolder folder;
    std::string home = folder.path + "/template", output = folder.path + "/output";
    std::vector<std::string> questions;
    int answer = 1;
    CScriptHost host{{[this](const std::string& text, const std::string&, UINT) {
                          questions.push_back(text);
                          return answer;
                      },
                      [](const FileQuestion&) { return std::string(); }},
                     {.scriptSeconds = 0.4, .secondsForStart = 5}};

    void SetUp() override {
        ASSERT_TRUE(CreatePath(home));
        ASSERT_TRUE(CreatePath(output));
    }
    bool setUp(const std::string& script) {
        EXPECT_TRUE(SaveTextFile(home + "/main.js", script));
        return host.Setup(home);
    }
    // What an expression gives, as a text.
    std::string value(const std::string& expression) {
        if (!setUp("function show() { return String(" + expression + "); } true;")) return host.GetError().text;
        const auto shown = host.Call("show", {});
        return shown ? *shown : "stopped: " + host.GetError().text;
    }
};
} // namespace

TEST_F(Scripts, ATemplateMakesItsGallery) {
    ASSERT_TRUE(
        setUp("var runs = 0;\r\n"
              "function GenerateAlbum(home, output) {\r\n"
              "  ++runs;\r\n"
              "  SaveString(output + 'index.html', home + '|' + cTitle + '|' + lSelectedFiles.GetLines(), 0);\r\n"
              "  return output + 'index.html';\r\n"
              "}\r\n"
              "true;"))
        << host.GetError().text;
    EXPECT_EQ(host.CallGenerateAlbum({"/a/one.jpg"}, "var cTitle = \"\xC3\xA9t\xC3\xA9\";", output + "/"),
              output + "/index.html")
        << host.GetError().text;
    std::string expected = home + "/|\xC3\xA9t\xC3\xA9|/a/one.jpg";
    std::ranges::replace(expected, '/', '\\');
    EXPECT_EQ(LoadTextFile(output + "/index.html"), expected);
    EXPECT_EQ(host.CallGenerateAlbum({}, "var cTitle = ;", output + "/"), output + "/index.html"); // the old title
    EXPECT_EQ(host.Call("eval", {"runs"}), "2");
    EXPECT_EQ(host.Call("eval", {"lSelectedFiles.GetCount()"}), "0");
}
