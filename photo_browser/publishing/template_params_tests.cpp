/*
 * Checks that option values survive the way to the settings file and back and reach the script
 * unharmed. The fixture's add() builds a fresh value from the file, as if the wizard had been
 * opened again, and inScript() runs a real script that reports the type and content of the
 * variable. Most checks therefore follow one pattern: set or store a value, look at it from the
 * script, save, add it again and compare.
 */
#include "photo_browser/publishing/template_params.h"

#include "photo_browser/publishing/script/test_scripts.h"

namespace {
using Type = CTemplateParam::Type;

struct TemplateParams : ScriptTest {
    const std::string file = folder.path + "/Gallery.ini";
    CTemplateParams values;

    // Clear() destroys the value of the previous call, so a reference returned earlier mustn't be
    // used after the next add().
    CTemplateParam& add(Type type, const std::string& name = "cText", std::string_view proposal = "proposed") {
        values.Clear();
        values.SetFile(file, "default");
        return values.Add(name, type, proposal);
    }
    // typeof tells a string from a number or boolean, and escape() turns the content into ASCII,
    // so that saving it can't alter it. If the script fails, the error text is returned and shows
    // up in the failed comparison.
    std::string inScript() { // returns the type and value of the variable in the script
        if (!setUp("function GenerateAlbum(home, output) {\n"
                   "  SaveString(output + 'value.htm', typeof cText + ' ' + escape(cText), 0);\n"
                   "  return output + 'value.htm';\n"
                   "}\ntrue;"))
            return "no script";
        const std::string made = host.CallGenerateAlbum({}, values.BuildScript(), output);
        return made.empty() ? host.GetError().text : LoadTextFile(made);
    }
};

TEST_F(TemplateParams, TextsComeBackFromTheFileAndReachTheScriptAsTheyAre) {
    // The expected form may differ from the text in line breaks only: CR LF arrives as %0A, while
    // a lone CR stays %0D. The path with \n and \t in its folder names would be damaged if
    // backslashes weren't doubled.
    const struct {
        const char *text, *escaped; // escaped: result of the script's escape()
        Type type = Type::Text;
    } cases[] = {
        {"", ""},
        {"Summer noon", "Summer%20noon"},
        {"\"quoted\"", "%22quoted%22"},
        {"'quoted'", "%27quoted%27"},
        {"C:\\new\\table\\", "C%3A%5Cnew%5Ctable%5C"},
        {"\\\"; evil(); \"", "%5C%22%3B%20evil%28%29%3B%20%22"},
        {" \t blanks \t ", "%20%09%20blanks%20%09%20"},
        {"two\r\nlines\r\n", "two%0Alines%0A"},
        {"lone\rcarriage\nreturn", "lone%0Dcarriage%0Areturn"},
        {"; [default] = # %s $& </script>", "%3B%20%5Bdefault%5D%20%3D%20%23%20%25s%20%24%26%20%3C/script%3E"},
        {"\xC5\xA1\xE2\x80\xA8\xF0\x9F\x8C\x84", "%u0161%u2028%uD83C%uDF04"},
        {"\xFF", "%uDCFF", Type::Path}, // not valid UTF-8, but possible in a file name
    };
    for (const auto& [text, escaped, type] : cases) {
        SCOPED_TRACE(text);
        add(type).SetText(text);
        EXPECT_EQ(inScript(), std::string("string ") + escaped);
        ASSERT_TRUE(values.SaveAll());
        // The file still holds CR LF, since only the script's form is changed. So the original
        // text is expected here.
        EXPECT_EQ(add(type).GetText(), text);
    }
    // Written by an older version.
    ASSERT_TRUE(SaveTextFile(file, "[default]\ncText=\"Caf\xE9\"\n"));
    // The single byte E9 isn't valid UTF-8, so this passes only if stored texts are converted from
    // the old encoding.
    EXPECT_EQ(add(Type::Text).GetText(), "Café");
    // Each backslash is doubled, so the entry has 200000 characters between its quotes and must
    // not be cut off.
    const std::string large(100000, '\\');
    add(Type::Text).SetText(large);
    ASSERT_TRUE(values.SaveAll());
    EXPECT_EQ(add(Type::Text).GetText(), large);
}

TEST_F(TemplateParams, OtherValuesAreWrittenAnewWhateverStandsInTheFile) {
    // Parsing stops at the first character that doesn't fit: "12,5" gives 12, and "0x10" gives 0.
    // An integer that is too large ends at the highest int, 2147483647.
    const struct {
        Type type;
        const char *stored, *script;
    } cases[] = {
        {Type::Boolean, "true", "boolean true"},
        {Type::Boolean, "true; evil()", "boolean false"},
        {Type::Integer, "255", "number 255"},
        {Type::Integer, "0x10; evil()", "number 0"},
        {Type::Integer, "99999999999", "number 2147483647"},
        {Type::Number, "12.500000", "number 12.5"},
        {Type::Number, "12,5", "number 12"},
        {Type::Number, "-3.25 + evil()", "number -3.25"},
        {Type::Number, "nan", "number 0"},
        {Type::Number, "", "number 0"},
    };
    for (const auto& [type, stored, script] : cases) {
        ASSERT_TRUE(SaveTextFile(file, std::string("[default]\ncText=") + stored + "\n"));
        // The proposal 1 differs from all numbers expected above, so a result of 0 comes from the
        // stored entry and not from the proposal.
        add(type, "cText", "1");
        EXPECT_EQ(inScript(), script) << stored;
    }
    add(Type::Number).SetNumber(12.5);
    ASSERT_TRUE(values.SaveAll());
    EXPECT_NE(LoadTextFile(file).find("cText=12.500000"), std::string::npos);
}

TEST_F(TemplateParams, WithoutAGoodNameAValueStaysInItsField) {
    ASSERT_TRUE(SaveTextFile(file, "[general]\nname=Gallery\n"));
    // The last name would start a section of its own and replace the entry in [general] if it were
    // written as it is. The file must be the same at the end.
    for (const char* name : {"", "1a", "a b", "a=b", "a;evil()", "a\n[general]\nname"}) {
        EXPECT_EQ(add(Type::Text, name).GetText(), "proposed");
        EXPECT_EQ(values.BuildScript(), "") << name;
        ASSERT_TRUE(values.SaveAll());
    }
    EXPECT_EQ(LoadTextFile(file), "[general]\nname=Gallery\n");
}

// Scripts may read paths chosen by the user, so a package must not add its own.
TEST_F(TemplateParams, OnlyTheUserChoosesPaths) {
    const std::string secret = folder.path + "/secret", logo = folder.path + "/logo.png";
    ASSERT_TRUE(SaveTextFile(file, "[default]\ncLogo=\"" + secret + "\"\n"));
    // The path from the file is used as the value, but isn't reported as chosen.
    EXPECT_EQ(add(Type::Path, "cLogo", "").GetText(), secret);
    EXPECT_TRUE(values.GetChosenPaths().empty());

    CTemplateParam& chosen = add(Type::Path, "cLogo", "");
    chosen.SetText(logo);
    chosen.isChosen = true;
    ASSERT_TRUE(values.SaveAll());
    // Reads the value again: the mark must come back from the program's settings, as the file
    // doesn't contain it.
    add(Type::Path, "cLogo", "");
    EXPECT_EQ(values.GetChosenPaths(), std::vector{logo});
    EXPECT_EQ(values.BuildScript().find('/'), std::string::npos) << "scripts see backslashes";
    // The settings still hold the logo from above, but the file now names another path, so the
    // mark must not be set.
    ASSERT_TRUE(SaveTextFile(file, "[default]\ncLogo=\"" + secret + "\"\n"));
    add(Type::Path, "cLogo", "");
    EXPECT_TRUE(values.GetChosenPaths().empty());
}
} // namespace
