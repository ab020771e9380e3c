#include "photo_browser/transfer/url.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

TEST(Url, IsTakenApart) {
    struct Case {
        const char *url, *parts; // service scheme|user|password|server|port|object|query
    };
    for (const Case& each : std::initializer_list<Case>{
             {"http://host", "3 http://|||host|0|/|"},
             {"HTTP://Host/a", "3 HTTP://|||Host|0|/a|"},
             {"http://user:pw@host:8080/p/q.html?x=1&y=2", "3 http://|user|pw|host|8080|/p/q.html|x=1&y=2"},
             {"https://user@host/", "4107 https://|user||host|0|/|"},
             {"ftp://user@host:2121/a", "1 ftp://|user||host|2121|/a|"},
             {"ftp://anna@mail.example:p:w@host/a@b", "1 ftp://|anna@mail.example|p:w|host|0|/a@b|"},
             {"ftp://anna:w?@host", "1 ftp://|anna|w?|host|0|/|"},
             {"http://anna%40mail:p%2Fw@host", "3 http://|anna%40mail|p%2Fw|host|0|/|"},
             {"http://host?a=b@c", "3 http://|||host|0|/|a=b@c"},
             {"http://[::1]/a", "3 http://|||[::1]|0|/a|"},
             {"http://[::1]:8080/a", "3 http://|||[::1]|8080|/a|"},
             {"http://host:abc/", "3 http://|||host:abc|0|/|"},
             {"http://host:65616/", "3 http://|||host:65616|0|/|"},
             {"http://host?a=/b@c", "3 http://|||host|0|/|a=/b@c"},
             {"http://host/a@b", "3 http://|||host|0|/a@b|"},
             {"images/a.gif", "0 ||||0|images/a.gif|"},
             {"show?page=http://other/", "0 ||||0|show|page=http://other/"},
             {"", "0 ||||0|/|"},
             {"mailto:a@b", nullptr},
             {"c:/dir", nullptr},
             {"javascript:go()", nullptr},
         }) {
        UrlParts p;
        ASSERT_EQ(ParseUrl(each.url, p), each.parts != nullptr) << each.url;
        if (!each.parts) continue;
        EXPECT_EQ(fmt::format("{} {}|{}|{}|{}|{}|{}|{}", int(p.service), p.scheme, p.user, p.password, p.server, p.port,
                              p.object, p.query),
                  each.parts);
    }
}

TEST(Url, LinksBelongToTheirPage) {
    struct Case {
        const char *page, *link, *url;
    };
    for (const Case& each : std::initializer_list<Case>{
             {"http://h/d/p.html", "images/a.gif", "http://h/d/images/a.gif"},
             {"http://h:8080/d/p.html", "images/a.gif", "http://h:8080/d/images/a.gif"},
             {"http://h/d/p.html?x=/y", "/x.gif", "http://h/x.gif"},
             {"https://h/d/p.html", "?page=2", "https://h/d/p.html?page=2"},
             {"https://h:81/d/p.html", "//other/a.gif", "https://other/a.gif"},
             {"http://h/d", "https://other:444/?q", "https://other:444/?q"},
             {"http://u:p@h/d/p.html", "a.gif", "http://u:p@h/d/a.gif"},
             {"http://u:p@h/d/p.html", "http://H/a.gif", "http://u:p@H/a.gif"},
             {"http://u:p@h/d/p.html", "http://other/a.gif", "http://other/a.gif"},
             {"https://u:p@h/d/p.html", "http://h/a.gif", "http://h/a.gif"},
             {"http://u:p@h/d/p.html", "http://v@other/a.gif", "http://v@other/a.gif"},
             {"http://h/d/e/p.html", "../a.gif", "http://h/d/a.gif"},
             {"http://h/d/p.html", "../../.././x/..", "http://h/"},
             {"http://h/d/p.html", "./..a/...gif", "http://h/d/..a/...gif"},
         }) {
        UrlParts link;
        ASSERT_TRUE(ParseUrl(each.link, link)) << each.link;
        EXPECT_EQ(ResolveUrl(each.page, link), each.url);
    }
}

TEST(Url, DomainsEndAtTheirDots) {
    struct Case {
        const char *server, *domain;
        bool isIn;
    };
    for (const Case& each : std::initializer_list<Case>{{"www.Example.org", "example.org", true},
                                                        {"example.org", "Example.org", true},
                                                        {"badexample.org", "example.org", false},
                                                        {"example.org.evil.net", "example.org", false},
                                                        {"org", "example.org", false},
                                                        {"anything", "", true}})
        EXPECT_EQ(IsInDomain(each.server, each.domain), each.isIn) << each.server;
}
