#include "photo_browser/transfer/web_crawl.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "photo_browser/transfer/test_web_server.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

using Page = TestWebServer::Page;

namespace {
const PictureKinds allKinds{&gifPictures, &jpegPictures, &pngPictures};

struct Crawl : testing::Test {
    const TestFolder folder;
    std::string problem;
    int missed = 0;
    bool areLeftOut = false;

    int run(const TestWebServer& site, const std::string& start, CrawlOrder order) {
        Event something;
        order.url = site.url(start);
        order.folder = folder.path;
        order.files.way = WebRequest::Direct;
        if (order.kinds.empty()) order.kinds = allKinds;
        WebCrawl crawl(std::move(order), [&] { something.set(); });
        while (crawl.Step())
            something.wait(60'000);
        problem = crawl.GetProblem();
        missed = crawl.GetMissedCount();
        areLeftOut = crawl.AreAddressesLeftOut();
        return crawl.GetSavedCount();
    }
    std::string saved() const {
        std::set<std::string> names;
        for (const auto& each : std::filesystem::recursive_directory_iterator(folder.path))
            if (each.is_regular_file()) names.insert(each.path().string().substr(folder.path.size() + 1));
        std::string all;
        for (const std::string& name : names)
            all += name + " ";
        return all;
    }
};
} // namespace

TEST(PageLinks, AreFoundInAllTheirForms) {
    const std::string page = R"x(<HTML><base x><a href="a b.html">x</a> <A HREF = 'c&amp;d?e=1&amp;f#part'>
        <img src=plain.jpg><img class="big" src="/show?id=5"><script src="code.js"></script>
        <meta http-equiv="refresh" content="5; URL=next/"> <meta property="og:image" content="http://h/shared.png"> <a href="#top"> <a href="mailto:a@b"> <a href='ftp://h/x.gif'>
        <div style="background:url(ground.png)"> see (http://h/d/seen.GIF), or other.phtml. <a data-x="wide.jpeg?w=9">
        <img src="data:image/png;base64,AAAA"> "http:\/\/h\/script.jpg" <a href="//elsewhere/x.jpg"> <a href="http://www.h/y">
        <a href="../d/plain.jpg"> 3.14 e.g. <a href="unclosed.html)x";
    const PageLinks links = FindPageLinks("http://h/d/p.html", page, allKinds, "h");
    const std::vector<std::string> pages{"http://h/d/a b.html",     "http://h/d/c&d?e=1&f",   "http://h/d/code.js",
                                         "http://h/d/next/",        "http://h/d/other.phtml", "http://www.h/y",
                                         "http://h/d/unclosed.html"};
    const std::vector<std::string> pictures{"http://h/d/plain.jpg",  "http://h/show?id=5",  "http://h/shared.png",
                                            "http://h/d/ground.png", "http://h/d/seen.GIF", "http://h/d/wide.jpeg?w=9",
                                            "http://h/script.jpg"};
    EXPECT_EQ(links.pages, pages);
    EXPECT_EQ(links.pictures, pictures);
}

TEST(PageLinks, StartWhereThePageSays) {
    const PageLinks links = FindPageLinks(
        "http://h/d/p.html",
        R"x(<head><BASE target="_top" href="/e/f/"></head><img src="Tom&#39;s.jpg"><img src="../a&#x2F;b.jpg">
        <img src="c.jpg?w=1&#038;h=2&amp;x&y"><img src="d&#;&#x;&#9999999;e.jpg">)x",
        allKinds, "h");
    EXPECT_EQ(links.pictures, (std::vector<std::string>{"http://h/e/f/Tom's.jpg", "http://h/e/a/b.jpg",
                                                        "http://h/e/f/c.jpg?w=1&h=2&x&y", "http://h/e/f/d&"}));
}

TEST(WebTarget, StaysBelowItsFolder) {
    struct Case {
        const char *url, *flat, *byServer, *mirrored;
    };
    for (const Case& each : std::initializer_list<Case>{
             {"http://h/a/b/c.jpg", "c", "h/a_b_c", "h/a/b/c"},
             {"http://h/a/../b/c.jpg", "c", "h/b_c", "h/b/c"},
             {"http://h/a/x/../b/c.JPG?d=/../", "c", "h/a_b_c", "h/a/b/c"},
             {"http://h/../../c.jpg", "c", "h/c", "h/c"},
             {"http://h/%2e%2e/a\\%2E%2E%2fc.jpg", ".._c", "h/a_.._c", "h/a/.._c"},
             {"http://../c.jpg", "c", "_/c", "_/c"},
             {"http://h/a/...jpg", "h", "h/a_h", "h/a/h"},
             {"http://h/photo.jpeg", "photo.jpeg", "h/photo.jpeg", "h/photo.jpeg"},
             {"http://h/my%20%C3%A4%0A%FF.jpg", "my%20%C3%A4%0A%FF", "h/my%20%C3%A4%0A%FF", "h/my%20%C3%A4%0A%FF"},
             {"http://h/my%20%C3%A4%0A?", "my \xC3\xA4_", "h/my \xC3\xA4_", "h/my \xC3\xA4_"},
             {"http://h:x/a:b*/", "a_b_", "h_x/a_b_", "h_x/a_b_"},
             {"http://h", "h", "h/h", "h/h"},
         }) {
        EXPECT_EQ(WebTarget(each.url, WebLayout::Flat, ".jpg"), each.flat) << each.url;
        EXPECT_EQ(WebTarget(each.url, WebLayout::ByServer, ".jpg"), each.byServer) << each.url;
        EXPECT_EQ(WebTarget(each.url, WebLayout::Mirrored, ".jpg"), each.mirrored) << each.url;
    }
}

TEST_F(Crawl, KeepsThePicturesOfASite) {
    const TestWebServer site(
        {{"/", {R"(<a href="one.html"><a href="/"><img src="pictures/a.jpg"><a href="pictures/a.jpg">)"}},
         {"/one.html", {R"(<a href="two.html"><a href="index"><img src="b/a.jpg"><img src="c.png">)"}},
         {"/two.html", {R"(<a href="one.html"><img src="deep.gif"><img src="lie.gif">)"}},
         {"/index", {.status = "301 Moved", .headers = "Location: /\r\n"}},
         {"/lie.gif", {"words", "text/plain"}},
         {"/pictures/a.jpg", {"1", "image/jpeg"}},
         {"/b/a.jpg", {"2", "image/jpeg"}},
         {"/c.png", {"3", "image/png"}},
         {"/deep.gif", {"4", "image/gif"}}});
    EXPECT_EQ(run(site, "/", {.depth = 0}), 1);
    EXPECT_EQ(saved(), "a.jpg ");
    EXPECT_EQ(site.asked(), "/ /pictures/a.jpg ");
    EXPECT_EQ(run(site, "", {.layout = WebLayout::Mirrored, .depth = 1}), 3);
    EXPECT_EQ(saved(), "127.0.0.1/b/a.jpg 127.0.0.1/c.png 127.0.0.1/pictures/a.jpg a.jpg ");
    EXPECT_EQ(run(site, "/", {.depth = 9, .kinds = {&jpegPictures, &gifPictures}}), 3);
    EXPECT_EQ(saved(),
              "127.0.0.1/b/a.jpg 127.0.0.1/c.png 127.0.0.1/pictures/a.jpg a (1).jpg a (2).jpg a.jpg deep.gif ");
    EXPECT_EQ(problem, "");
}

TEST_F(Crawl, ASiteWithoutEndFillsNoMemory) {
    const auto links = [](const std::string& to, int count) {
        std::string all;
        for (int i = 0; i < count; ++i)
            all += "<a href=" + to + std::to_string(i) + ".html>";
        return all;
    };
    std::map<std::string, Page> pages{{"/", {links("page", 10)}}, {"/many", {links("one", 1'000)}}};
    for (int i = 0; i < 10; ++i)
        pages["/page" + std::to_string(i) + ".html"] = {links(std::to_string(i) + "of", 20)};
    const TestWebServer site(pages);
    struct Case {
        const char* start;
        int depth;
        bool areLeftOut;
    };
    for (const Case& each : std::initializer_list<Case>{{"/", 1, false}, {"/", 2, true}, {"/many", 1, true}}) {
        run(site, each.start, {.depth = each.depth, .mostAddressBytes = 20'000});
        EXPECT_EQ(areLeftOut, each.areLeftOut) << each.start << each.depth;
    }
    EXPECT_LT(site.heard().size(), 200u);
}

TEST_F(Crawl, TellsWhyNothingWasSaved) {
    const TestWebServer site({{"/", {R"(<img src="h/a.jpg">)"}}, {"/h/a.jpg", {"1", "image/jpeg"}}});
    EXPECT_EQ(run(site, "/none", {}), 0);
    EXPECT_EQ(problem, "Query error (404 Not Found)");
    ASSERT_TRUE(replaceFile(folder.path + "/127.0.0.1", "no folder"));
    EXPECT_EQ(run(site, "/", {.layout = WebLayout::Mirrored}), 0);
    EXPECT_NE(problem, "");
}

TEST_F(Crawl, CountsWantedPicturesThatAreMissing) {
    const std::string picture(3'000, 'x');
    const TestWebServer site({{"/", {R"(<img src="a.jpg"><img src="cut.jpg"><img src="gone.jpg"><img src="small.jpg">
                                        <img src="b.gif"><img src="away.jpg"><img src="words.jpg"><a href="none">
                                        <img src="sloppy.jpg">)"}},
                              {"/a.jpg", {picture, "image/jpeg"}},
                              {"/cut.jpg", {.body = picture, .type = "image/jpeg", .missingBytes = 1}},
                              {"/small.jpg", {"1", "image/jpeg"}},
                              {"/b.gif", {picture, "image/gif"}},
                              {"/away.jpg", {.status = "302 Found", .headers = "Location: http://example.org/\r\n"}},
                              {"/words.jpg", {picture, "text/html"}},
                              {"/sloppy.jpg", {picture, "image/jpg"}}});
    CrawlOrder order{.kinds = {&jpegPictures}};
    order.files.minimumSize = 2'000;
    order.files.domain = "127.0.0.1";
    EXPECT_EQ(run(site, "/", order), 2);
    EXPECT_EQ(missed, 2) << "the one that was cut, and the one that is gone";

    const TestWebServer empty({{"/", {R"(<img src="a.jpg">)"}}, {"/a.jpg", {"", "image/jpeg"}}});
    EXPECT_EQ(run(empty, "/", {}), 0);
    EXPECT_EQ(missed, 1);
}
