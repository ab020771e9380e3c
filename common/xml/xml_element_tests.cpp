/*
 * Checks which parts of a text readXml() returns and which texts it refuses. written() turns the
 * tree into one line, so a case is a pair of strings. The cases with entities make sure that
 * neither a file nor repeated text gets into the result.
 */
#include "common/xml/xml_element.h"

#include "platform/base/file.h"
#include "platform/base/test_folder.h"

namespace {
// Attributes come sorted by name, since they are in a map, and text precedes the children: an
// element a with b='1', a child c and the text x gives "a b=1(xc())".
std::string written(const XmlElement& element) {
    std::string text = element.name;
    for (const auto& [name, value] : element.attributes)
        text += " " + name + "=" + value;
    text += "(" + element.text;
    for (const XmlElement& child : element.children)
        text += written(child);
    return text + ")";
}

TEST(XmlElement, ReadsWhatIsInTheTextAndNothingElse) {
    const TestFolder folder;
    const std::string secret = folder.path + "/secret";
    ASSERT_TRUE(File::open(secret, FileMode::create)->write("secret"));
    const std::string file = "<!DOCTYPE a [<!ENTITY e SYSTEM \"" + secret + "\">]>";
    // Expanded, y would be 40 characters; the expected result has none of them.
    const std::string growing = "<!DOCTYPE a [<!ENTITY x \"0123456789\"><!ENTITY y \"&x;&x;&x;&x;\">]>";
    const struct {
        std::string text, expected;
    } cases[] = {
        {"<a c='2' b=\"&lt;&#233;&quot;\"><b/>one<!-- no --><c>two</c>&amp;<![CDATA[<3>]]></a>",
         "a b=<\xC3\xA9\" c=2(one&<3>b()c(two))"},
        {"<?xml version='1.0' encoding='windows-1250'?><a>\x9A\r\nb</a>", "a(\xC5\xA1\nb)"},
        {"\xEF\xBB\xBF<a/>", "a()"},
        {file + "<a b='1'>-&e;-</a>", "a b=1(--)"},
        {growing + "<a b='-&y;-'>-&y;-</a>", "a b=--(--)"},
    };
    for (const auto& [text, expected] : cases) {
        const auto element = readXml(text);
        // A text refused by mistake shows its error message in place of the tree.
        EXPECT_EQ(element ? written(*element) : element.error().text, expected) << text;
    }
    std::string deep;
    for (int i = 0; i < 100000; ++i)
        deep += "<a>";
    for (const std::string& text : {std::string(), std::string("<a>"), std::string("<a b='1' b='2'/>"),
                                    std::string("<a/><b/>"), std::string("<a>&unknown;</a>"), deep})
        EXPECT_FALSE(readXml(text)) << text.substr(0, 50);
}
} // namespace
