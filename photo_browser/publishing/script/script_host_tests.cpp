/*
 * Runs small templates through the real host and engine and checks pages, error texts and the
 * questions put to the user. A test usually sets up a script, calls GenerateAlbum or evaluates an
 * expression with value(), and compares the outcome; tables hold the cases that differ just in
 * script and result. Besides the results that templates rely on, the tests cover scripts that
 * don't end, fill the memory, misuse native objects or reach for foreign files. Some cases build
 * on files or variables left by the ones before, so their order matters.
 */
#include <sys/resource.h>

#include <csignal>
#include <ctime>
#include <set>

#include "photo_browser/publishing/script/strings.h"
#include "photo_browser/publishing/script/test_scripts.h"
#include "platform/base/memory_use.h"
#include "platform/base/thread.h"

using Scripts = ScriptTest;

// Follows one template through two galleries and a call of another function, to show what is kept
// between them: the variables of the script stay, while the list of files is replaced.
TEST_F(Scripts, ATemplateMakesItsGallery) {
    ASSERT_TRUE(
        setUp("var runs = 0;\r\n"
              "const GenerateAlbum = function (home, output) {\r\n"
              "  ++runs;\r\n"
              "  SaveString(output + 'index.html', home + '|' + cTitle + '|' + lSelectedFiles.GetLines(), 0);\r\n"
              "  return output + 'index.html';\r\n"
              "};\r\n"
              "true;"))
        << host.GetError().text;
    // Contains an invalid byte and a backslash.
    const std::string page = output + "index.html", oddName = "/a/\xFF\\\xC3\xA9.jpg";
    // Slashes become backslashes for the script, the real backslash becomes the hidden one,
    // "\xEF\x81\x9C", and the invalid byte has to pass unchanged.
    EXPECT_EQ(host.CallGenerateAlbum({oddName}, "var cTitle = \"\xC3\xA9t\xC3\xA9\";", output), page);
    EXPECT_EQ(LoadTextFile(page).substr(home.size()), "|\xC3\xA9t\xC3\xA9|\\a\\\xFF\xEF\x81\x9C\xC3\xA9.jpg");
    // A keyword as a name makes the whole text fail to parse, so `a` and `c` aren't declared
    // either. The gallery is made nevertheless, and the user is shown the second of the three
    // lines.
    EXPECT_EQ(host.CallGenerateAlbum({}, "var a = 1;\nvar class = \"b\";\nvar c = 2;\n", output),
              page); // the title keeps its old value
    ASSERT_EQ(questions.size(), 1u);
    EXPECT_NE(questions[0].find("\n\nvar class = \"b\";\n\nSyntaxError"), std::string::npos) << questions[0];
    // Two galleries were made, the title has 3 characters though it takes 5 bytes in UTF-8, and
    // the second call had no files.
    EXPECT_EQ(host.Call("eval", {"runs + ' ' + cTitle.length + ' ' + lSelectedFiles.GetCount()"}), "2 3 0");
}

// The script ignores that "large.html" fails and returns a first page that was saved well. This
// mustn't count as a gallery, whichever of the three ways of writing is used.
TEST_F(Scripts, AGalleryWithoutOneOfItsPagesIsNone) {
    // By default, this signal ends the process when a file grows beyond the limit. If it is
    // ignored, writing fails with an error, as on a full disk.
    signal(SIGXFSZ, SIG_IGN);
    rlimit all;
    getrlimit(RLIMIT_FSIZE, &all);
    for (const char* step : {"SaveString(output + 'large.html', text, 0)", "page.Save(output + 'large.html', 0)",
                             "CopyFile(home + 'large.html', output + 'large.html', FIL_OM_OVERWRITE)"}) {
        // The text has 4,999 characters, more than the limit of 1,000 bytes set below, while
        // 'small' fits. The copy in the template folder is saved during the setup, before the
        // limit applies, so that CopyFile() has a source.
        ASSERT_TRUE(setUp("const text = new Array(5000).join('x'), page = new CTemplate();\n"
                          "page.SetText(text);\n"
                          "function GenerateAlbum(home, output) {\n" +
                          std::string(step) +
                          ";\n"
                          "  SaveString(output + 'index.html', 'small', 0);\n"
                          "  return output + 'index.html';\n"
                          "}\n"
                          "SaveString('large.html', text, 0);\n"
                          "true;"));
        // The hard limit stays as it was, since a process without special rights couldn't raise it
        // again.
        const rlimit little{1000, all.rlim_max}; // simulates a full disk
        setrlimit(RLIMIT_FSIZE, &little);
        EXPECT_EQ(host.CallGenerateAlbum({}, "", output), "") << step;
        // The limit applies to the whole process, so it's lifted before anything else is written.
        setrlimit(RLIMIT_FSIZE, &all);
        EXPECT_TRUE(host.GetError().text.starts_with("large.html couldn't be saved")) << host.GetError().text;
        // The same host succeeds without a new setup, so the failure doesn't stick to it.
        EXPECT_EQ(host.CallGenerateAlbum({}, "", output), output + "index.html") << step;
    }
}

TEST_F(Scripts, OnlyTemplatesThatWorkAreSetUp) {
    // A script is accepted if the value of its last statement is true; a function declaration
    // alone gives none. The byte E9 alone isn't valid UTF-8, so that script is read in the default
    // code page. Lines are counted from 0. Exceptions of the script are shown at once, but the
    // wrong call of RGBColor() isn't an exception for the script: it stops it and is only stored,
    // with its line.
    const struct {
        const char *script, *error;
        int line;
        bool shown;
    } cases[] = {
        {"true;", "", -1, false},
        {"\xEF\xBB\xBFvar title = 'caf\xC3\xA9'; title.length == 4;", "", -1, false},
        {"var title = 'caf\xE9'; title == 'caf\\u00e9';", "", -1, false}, // in an old code page
        {"false;", "The template has no working script.", -1, false},
        {"", "The template has no working script.", -1, false},
        {"function GenerateAlbum() {}", "The template has no working script.", -1, false},
        {"true;\nvar = 3;", "Line 1: SyntaxError: missing variable name", 1, true},
        {"true; missing();", "Line 0: ReferenceError: missing is not defined", 0, true},
        {"true;\n\nRGBColor(1);", "Cglobal.RGBColor: too few arguments", 2, false},
    };
    for (const auto& each : cases) {
        questions.clear();
        EXPECT_EQ(setUp(each.script), !*each.error) << each.script;
        EXPECT_EQ(host.GetError().text, each.error);
        EXPECT_EQ(host.GetError().line, each.line) << each.script;
        EXPECT_EQ(questions.size(), each.shown ? 1u : 0u) << each.script;
    }
    // The failed setup has removed the former engine, so the next call is refused.
    EXPECT_FALSE(host.Setup(""));
    EXPECT_EQ(host.CallGenerateAlbum({}, "", output), "");
}

// These results are fixed by templates in use, so even the odd ones have to stay. GetFileExt()
// takes all that follows the last dot, also if that dot is in the name of a folder. SafeHTML()
// turns "\r\n" and "\n" into breaks but leaves a single "\r". Assigning to a constant like MB_OK
// has no effect and raises no error.
TEST_F(Scripts, ValuesAreThoseThatTemplatesExpect) {
    // Colour parts keep their low eight bits: 256 becomes 0 and -1 becomes 255, so the green part
    // alone gives 255 * 256 = 65280. In IntToStr() the sign counts for the width, which is limited
    // to 1000. Replacements run one after the other over the whole text: "AB$" becomes "BB$", then
    // "CC$", while GetText() still returns the original; an empty search text is ignored.
    // Inserting into an empty list fails with -1. The year of Date(0) is 69 or 70, depending on
    // the time zone, hence the comparison.
    const struct {
        const char *expression, *value;
    } cases[] = {
        {"[MB_YESNO, IDRETRY, JPGformat, FIL_OM_FAIL, GFX_TEXT_BOTTOM, GFX_BUTTON_LIGHT_BOTTOMLEFT, FNT_STRIKEOUT]",
         "4,4,90,2,32768,4,8"},
        {"(MB_OK = 7, MB_OK)", "0"},
        {"(function () { 'use strict'; return INIT_OK && KPXApp instanceof CKPX; })()", "true"},
        {"HEXColor(RGBColor(255, 128, 0)) + RGBColor(256, -1, 0)", "#FF800065280"},
        {"[IntToStr(7, 3), IntToStr(1234, 2), IntToStr(-5, 3), IntToStr(3, -9), IntToStr(1, 1e9).length]",
         "007,1234,-05,3,1000"},
        {"SafeHTML('a < b & c\\r\\nd\\re\\n')", "a &lt; b & c<BR>d\re<BR>"},
        {"[GetFilePath('C:\\\\photos\\\\a.b.jpg'), GetFileName('C:\\\\photos\\\\a.b.jpg'), GetFileExt('a.b.jpg')]",
         "C:\\photos,a.b,jpg"},
        {"[GetFilePath('a'), GetFileName('a'), GetFileExt('C:\\\\my.dir\\\\file')]", "a,a,dir\\file"},
        // geometry
        {"(r = new CRect(), r.iLeft = 10, r.iRight = 4, [r.Width(), r.Height(), CRect.prototype.iLeft])", "6,0,"},
        {"(r = NewRect(-10, 20, 200, 80), r.CropRect(0, 0, 100, 50), [r.iLeft, r.iTop, r.iRight, r.iBottom])",
         "0,20,100,50"},
        {"(r = NewRect(5, 9, 1, 3), r.NormalizeRect(), r.Move(1, 1), [r.iLeft, r.iTop, r.iRight, r.iBottom])",
         "2,4,6,10"},
        {"(r = CalcRectAfterRotate(90, 100, 50), [r.Width(), r.Height()])", "50,99"},
        {"(r = CalcRectAfterRotate(30, 100, 50), [r.Width(), r.Height()])",
         "112,92"}, // w cos + h sin, w sin + h cos, all truncated
        {"(r = CalcRectBeforeRotate(90, 100, 50), [r.iLeft, r.iRight, r.iBottom])", "0,200,25"},
        {"CalcRectBeforeRotate(0, 0, 0).iRight", "0"},
        {"GetRotatedImageMap(NewRect(0, 0, 100, 50), 0, 10, 20)", "10,70,10,20,110,20,110,70"},
        {"(p = new CPoint(), p.iX = 10, p.Rotate(0, 0, 180), [p.iX, p.iY])", "-10,0"},
        {"(f = NewFont('Arial', -12, 3, 255), f.iHeight = 'tall', f.iStyle = '4', [f.cName, f.iHeight, f.iStyle])",
         "Arial,-12,4"},
        // texts
        {"(s = new CStrings(), s.SetLines('a\\r\\nb\\n\\nc\\n'), [s.GetCount(), s.GetLines()])", "4,a\r\nb\r\n\r\nc"},
        {"(s = new CStrings(), [s.Insert(0, 'x'), s.AddHead('x'), s.AddTail('y'), s.Insert(1, 'z'), s.GetAt(1), "
         "s.GetAt(9)])",
         "-1,0,1,1,z,"},
        {"(t = new CTemplate(), t.SetText('AB$'), t.AddTailReplace('A', 'B'), t.SetReplace('B', 'C'), "
         "t.AddTailReplace('', 'x'), [t.Replace(), t.GetText()])",
         "CC$,AB$"},
        {"(t = new CTemplate(), t.SetText('A'), t.AddTailReplace('A', 'B'), t.AddTailReplace('A', 'C'), "
         "t.RemoveReplace('A'), t.Replace())",
         "A"},
        {"ReplaceExifStrings('{FOO} {{', '', '')", "{FOO} {"},
        // Old syntax that templates still use.
        {"[010, escape('\\u00e9'), new Date(0).getYear() > 68, uneval({a: 1})]", "8,%E9,true,({a:1})"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(value(each.expression), each.value) << each.expression;
}

// A native function called on a wrong object stops the script for good. The calls are wrapped in
// try, so the result would be 'caught' if the script were able to go on after such an error.
TEST_F(Scripts, NativesCheckWhomTheyAreCalledOn) {
    // The objects are of another class, plain ones or the prototype itself, which has no native
    // part. The last two cases have arguments that can't become numbers: a word, and an object
    // that throws while it is converted.
    const char* const cases[] = {
        "CImage.prototype.GetWidth.call(new CPoint())",
        "CImage.prototype.GetWidth.call({})",
        "CImage.prototype.GetWidth()",
        "({f: RGBColor}).f(1, 2, 3)",
        "new CImage().CopyImage(new CRect())",
        "new CImage().CopyImage({})",
        "new CRect().Move('left', 0)",
        "new CRect().Move({valueOf: function () { throw 1; }}, 0)",
    };
    for (const char* each : cases)
        EXPECT_TRUE(
            value(std::string("(function () { try { return ") + each + "; } catch (e) { return 'caught'; } })()")
                .starts_with("stopped: C"))
            << each;
    // The exceptions to this: called on the global object or on null, these methods return 0 and
    // the script goes on.
    EXPECT_EQ(value("[CImage.prototype.GetWidth.call(this), new CRect().Width.call(null)]"), "0,0");
}

// Calls every function of every class on different objects with different arguments.
TEST_F(Scripts, CantHarmTheirHost) {
    // The choice looks random but depends on `start` alone, apart from the state of the objects,
    // which are renewed at multiples of 50. In between they are passed on, so that odd states add
    // up. The start value is never 0, from which this generator couldn't get away, and its
    // products stay below 2^53, so they are exact. The two images with contents are in the list of
    // values twice, so they are chosen more often. The helper functions are left out, as they
    // would call themselves.
    ASSERT_TRUE(setUp(R"(
        var things = [], seed = 1;
        function any(list) { seed = (seed * 16807) % 2147483647; return list[seed % list.length]; }
        function tryOne(start) {
            seed = start * 7919 + 1;
            if (things.length == 0 || start % 50 == 0) {
                things = [new CPoint(), NewRect(2, 3, 30, 20), NewFont('Arial', -12, 15, 255), new CStrings(),
                          new CTemplate(), new CImage(), new CImage(), new CImage(), this];
                things[5].CreateNew(40, 30, 255, 255);
                things[6].CreateNew(25, 50, 0, 100);
            }
            var values = [0, 1, -1, 2, 7, 16, 100, 255, 256, 2.5, 1e5, 2147483647, -2147483648, NaN, true, '', 'text',
                          'temp_out\\x.png', null].concat(things.slice(0, 8), things.slice(5, 7));
            var thing = any(things), names = [];
            for (var name in thing) if (typeof thing[name] == 'function' && name != 'tryOne' && name != 'any') names.push(name);
            name = any(names);
            var some = [];
            for (var i = 0; i < 14; ++i) some.push(any(values));
            thing[name].apply(thing, some);
            return name;
        }
        true;)"))
        << host.GetError().text;
    std::set<std::string> done;
    // Calls that are stopped for wrong arguments return nothing and aren't counted. What matters
    // is that the process survives them all; the number below just proves that enough functions
    // got through.
    for (int i = 0; i < 3000; ++i)
        if (const auto name = host.Call("tryOne", {std::to_string(i)})) done.insert(*name);
    EXPECT_GT(done.size(), 60u); // there are 83 functions
}

TEST_F(Scripts, EveryScriptComesToAnEnd) {
    // The limit of 0.4 seconds counts the script's own time only. Where native functions take the
    // time, `few` seconds for the whole call must end it; `enough` keeps that limit out of the
    // way.
    constexpr double few = 3, enough = 1000;
    // Neither catch nor finally may hold up a stop. Some cases make a single native call very
    // slow: the text of 8 million 'a' is searched for 4 million 'a' and a 'b', which a simple
    // search compares almost to the end at each position, about 4e6 * 4e6 steps. The last one adds
    // a rule per round that doubles the text, so round n gives 2^n characters. Others fill the
    // memory with objects, buffers, strings or pictures of 16 million pixels each, which have
    // limits of their own.
    const struct {
        const char *script, *error;
        double seconds = enough; // limit of the whole call, for cases where the time isn't spent in the script
    } cases[] = {
        {"while (true);", "The template took too long and was stopped."},
        {"while (true) try { while (true) IntToStr(1, 1); } catch (e) {} finally { while (true); }",
         "The template took too long and was stopped."},
        {"new CRect().Move({valueOf: function () { while (true); }}, 0);", "and was stopped."},
        {"i = new CImage(); i.CreateNew(4000, 4000, 0, 255); while (true) i.OilifyRGB(20);", "and was stopped.", few},
        {"i = new CImage(); i.CreateNew(600, 400, 0, 255); f = new CFont(); f.iHeight = 500; "
         "while (true) i.DrawText(Array(3000).join('W'), i.GetRect(), f, 0, 255, 299, 255, 0);",
         "and was stopped.", few},
        {"/^(a+)+$/.test(Array(30).join('a') + 'b')", "Line 1: InternalError: too much recursion"},
        {"all = []; while (true) all.push({});", "and was stopped."}, // two messages are possible
        {"all = []; while (true) all.push(new ArrayBuffer(1e7));",
         "The template needed too much memory and was stopped."},
        {"all = []; while (true) { a = Array(1e6).join('x') + all.length; a.indexOf('y'); all.push(a); }",
         "and was stopped."},
        {"(function again() { again(); })()", "Line 1: InternalError: too much recursion"},
        {"all = []; while (true) { all.push(i = new CImage()); i.CreateNew(4000, 4000, 0, 255); }", "many"},
        {"while (true) MessageBox('again', '', 0);", "too many questions"},
        {"while (true) { s = new CStrings(); for (i = 0; i < 20; ++i) s.AddTail(Array(1e6).join('x')); }",
         "took too long"}, // no memory limit is reached, since each list is freed by the garbage collection
        {"t = new CTemplate(); t.SetText(Array(8e6).join('a')); t.AddTailReplace(Array(4e6).join('a') + 'b', ''); "
         "while (true) t.Replace();",
         "and was stopped.", few},
        {"new CImage().CreateText('x '.repeat(3e7), 500, new CFont(), 0, 0, 0, 0);", "text of a sensible length"},
        {"new CImage().CreateText('x '.repeat(3e6), 500, new CFont(), 0, 0, 0, 0);", "too long for a picture"},
        {"t = new CTemplate(); t.SetText('a'); while (true) { t.AddTailReplace('a', 'aa'); t.Replace(); }",
         "the text grows too long"},
    };
    for (const auto& each : cases) {
        // Taken before the host exists and compared after its shutdown, to find out whether
        // pictures and texts are given back.
        const size_t before = memoryInUse();
        const std::clock_t start = std::clock(); // CPU time, since a busy machine takes longer
        CScriptHost ending(dialogs, {.scriptSeconds = 0.4, .secondsForStart = each.seconds, .pictureBytes = 200 << 20});
        ASSERT_TRUE(
            SaveTextFile(home + "main.js", std::string("function GenerateAlbum() {\n") + each.script + "\n}\ntrue;"));
        ASSERT_TRUE(ending.Setup(home));
        EXPECT_EQ(ending.CallGenerateAlbum({}, "", output), "");
        EXPECT_NE(ending.GetError().text.find(each.error), std::string::npos) << each.script << ending.GetError().text;
        EXPECT_LT(std::clock() - start, 20 * CLOCKS_PER_SEC) << each.script;
        ending.Shutdown();
        EXPECT_LT(memoryInUse(), before + (100 << 20)) << each.script;
    }
}

// The button to end the script is offered from the second question on.
TEST_F(Scripts, MayBeEndedInsteadOfAnswered) {
    answer = endScript;
    const struct {
        const char* question;
        size_t messages;
    } cases[] = {{"MessageBox(Array(1e5).join('long\\n'), '', MB_YESNO)", 2}, {"LoadString('', DLG_SHOW_DIALOG)", 1}};
    for (const auto& each : cases) {
        ASSERT_TRUE(setUp(std::string("function GenerateAlbum() { while (true) ") + each.question + "; }\ntrue;"));
        // The second run must behave like the first: the number of questions and the cancelled
        // state start anew with each call.
        for (int run = 0; run < 2; ++run) {
            questions.clear();
            EXPECT_EQ(host.CallGenerateAlbum({}, "", output), "");
            EXPECT_TRUE(host.WasCancelled());
            EXPECT_EQ(questions.size(), each.messages) << each.question;
            // The script's text has about 500,000 characters. Of its lines "long", 20 remain,
            // which are about 100 characters; the limit leaves room for the longest text, 1,000,
            // and some words around it.
            EXPECT_LT(questions[0].size(), 1'100u);
        }
    }
}

// Converting texts takes time of native functions only, so memory has to be limited, too.
TEST_F(Scripts, TextsOfNativesCountLikeItsOwn) {
    // Time limits are wide here, so that memory is what ends the script. Each font holds a name of
    // 10 million characters outside the engine's own objects, and the copies are all kept in a
    // list.
    CScriptHost patient(dialogs, {.scriptSeconds = 10, .secondsForStart = 1000});
    ASSERT_TRUE(SaveTextFile(home + "main.js",
                             "function GenerateAlbum() {\n"
                             "  var all = [], first = new CFont();\n"
                             "  first.cName = 'x'.repeat(1e7);\n"
                             "  while (true) { all.push(font = new CFont()); font.CopyFrom(first); }\n"
                             "}\ntrue;"));
    ASSERT_TRUE(patient.Setup(home));
    EXPECT_EQ(patient.CallGenerateAlbum({}, "", output), "");
    EXPECT_EQ(patient.GetError().text, "The template needed too much memory and was stopped.");

    // Checks the count itself: 6 texts of 1,000 bytes give more than 6,000, since the entries of
    // the list count, too. Replacing and deleting have to lower it again, down to exactly 0;
    // otherwise long scripts would seem to use more and more memory.
    CScriptStrings list;
    for (int i = 0; i < 3; ++i)
        list.Insert(list.AddHead(std::string(1'000, 'x')), std::string(1'000, 'y'));
    EXPECT_GT(list.textBytes(), 6'000u);
    list.SetLines("a\nb");
    EXPECT_LT(list.textBytes(), 200u);
    list.Delete(0);
    list.Delete(0);
    EXPECT_EQ(list.textBytes(), 0u);
}

TEST_F(Scripts, AreCancelledByTheirUsers) {
    ASSERT_TRUE(setUp("function GenerateAlbum() { while (true); }\ntrue;"));
    int asked = 0;
    // Called from within the running script. The nested call must be refused before it changes
    // anything, or the total would no longer be 2 the next time. No photograph is loaded, so
    // `done` stays 0.
    host.SetProgress([&](int done, int total) {
        EXPECT_EQ(done, 0);
        EXPECT_EQ(total, 2);
        EXPECT_EQ(host.CallGenerateAlbum({}, "", output), ""); // refused while another call is running
        return ++asked < 3;
    });
    EXPECT_EQ(host.CallGenerateAlbum({"/a", "/b"}, "", output), "");
    EXPECT_TRUE(host.WasCancelled());
    // Refusing once is enough: the script isn't asked about its progress again.
    EXPECT_EQ(asked, 3);
    host.SetProgress({});
    // Without a progress function, pulse() learns of this from the flag alone, which another
    // thread sets.
    const Thread other("Test", [&](std::stop_token) { host.Cancel(); });
    EXPECT_EQ(host.CallGenerateAlbum({}, "", output), "");
}

TEST_F(Scripts, TouchOnlyTheFilesThatTheyMay) {
    // One file that no script may read and one that is passed as selected. Both lie outside the
    // template and output folders, so the difference in access comes from the selection.
    const std::string secret = folder.path + "/secret.txt", chosen = folder.path + "/chosen.txt";
    for (const std::string& file : {secret, chosen, home + "Parts/Frame.txt"}) {
        ASSERT_TRUE(CreatePath(home + "Parts"));
        ASSERT_TRUE(SaveTextFile(file, "known"));
    }
    // The cases run in this order on the same folder: "copy.txt" has to be made before a second
    // copy can fail, be asked about, be measured as 5 bytes and be deleted. Paths with ".." are
    // resolved before the check, so they count as the folder they lead to. A refused file looks
    // like a missing one: no text, no size, not existing. Selected files can be read and copied
    // but neither deleted nor overwritten.
    const struct {
        const char *expression, *value;
    } cases[] = {
        {"LoadString('parts\\\\FRAME.txt', 0)", "known"}, // the case of paths is ignored
        {"LoadString(lSelectedFiles.GetAt(0), 0)", "known"},
        {"LoadString(output + '..\\\\secret.txt', 0)", ""},
        {"[FileExists(output + '..\\\\secret.txt'), GetFileSize(output + '..\\\\secret.txt')]", "false,0"},
        {"CopyFile(output + '..\\\\secret.txt', output + 'copy.txt', 1)", "false"},
        {"CopyFile(lSelectedFiles.GetAt(0), output + 'copy.txt', 2)", "true"},
        {"CopyFile(lSelectedFiles.GetAt(0), output + 'copy.txt', FIL_OM_FAIL)", "false"},
        {"CopyFile(lSelectedFiles.GetAt(0), output + 'copy.txt', FIL_OM_ASK)", "false"},
        {"GetFileSize(output + 'c*.txt')", "5"},
        {"[DeleteFile(output + 'copy.txt'), DeleteFile(output + 'copy.txt')]", "true,false"},
        {"[DeleteFile(lSelectedFiles.GetAt(0)), DeleteFile('\\\\etc\\\\passwd')]", "false,false"},
        {"[CreateDir(output + 'a\\\\b\\\\'), CreateDir(output + 'a\\\\b'), FileExists(output + 'a\\\\b')]",
         "true,true,true"},
        {"[CreateDir(output + 'value.htm'), CreateDir(output + '..\\\\new')]", "false,false"},
        {"(SaveString(lSelectedFiles.GetAt(0), 'gone', 0), LoadString(lSelectedFiles.GetAt(0), 0))", "known"},
        {"(SaveString(output + 'link.txt', 'new', 0), LoadString(output + 'behind.txt', 0))", "known"},
    };
    // The link and its target are both in the output folder, where the script may write. Saving
    // under the name of the link still has to leave the file behind it unchanged.
    ASSERT_TRUE(CreatePath(output) && SaveTextFile(output + "behind.txt", "known"));
    std::filesystem::create_symlink("behind.txt", output + "link.txt");
    for (const auto& each : cases)
        EXPECT_EQ(value(each.expression, {chosen}), each.value) << each.expression;
    EXPECT_EQ(questions.size(), 1u); // about the existing file
    choice = secret;                 // in a dialog, the user may choose any file
    EXPECT_EQ(value("LoadString('', DLG_SHOW_DIALOG)"), "known");
    EXPECT_EQ(value("'a page'"), "a page");
    // Galleries are opened after they are made, so the script mustn't return a file that starts a program.
    for (const std::string& page : {secret, output + "start.desktop", output + "page.html/../start.desktop"}) {
        // The script creates "start.desktop" first, so this file is refused for its kind and not
        // because it's missing. The third path has ".html" in the middle, but leads to the same
        // file once it's normalized.
        ASSERT_TRUE(setUp("function GenerateAlbum(home, output) {\n"
                          "  SaveString(output + 'start.desktop', 'x', 0);\n"
                          "  return '" +
                          page + "';\n}\ntrue;"));
        EXPECT_EQ(host.CallGenerateAlbum({}, "", output), "") << page;
        EXPECT_NE(host.GetError().text, "");
    }
}

TEST_F(Scripts, PagesKeepTheirCharacterSet) {
    // No character set is declared, so the page is saved as UTF-8.
    EXPECT_EQ(value("'\\u010d \\u20ac'"), "\xC4\x8D \xE2\x82\xAC");
    // In windows-1250, U+010D is the byte E8. U+4E2D isn't in it, so it's written as an entity
    // with its decimal number, 20013.
    EXPECT_EQ(value("'charset=windows-1250 \\u010d \\u4e2d'"), "charset=windows-1250 \xE8 &#20013;");
    // Reads the page of the line before. The byte E8 before a space isn't valid UTF-8, so the
    // declared character set is used. "charset=windows-1250 " has 8 + 12 + 1 = 21 characters, so
    // index 21 is U+010D, which is 269.
    EXPECT_EQ(value("LoadString(output + 'value.htm', 0).charCodeAt(21)"), "269");
}
