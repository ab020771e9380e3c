/*
 * Collects the addresses in a page and sorts them into pictures and other pages. PageScanner goes
 * through the text once without building a document tree, so it also finds addresses in scripts,
 * styles and plain text. It passes each candidate to the callback in FindPageLinks(), which makes
 * it absolute with resolved(), drops duplicates and stops collecting when the memory limit is
 * reached. A base element changes how the links behind it are resolved, so the order in the page
 * matters.
 */
#include "photo_browser/transfer/page_links.h"

#include <algorithm>
#include <charconv>
#include <set>

#include "photo_browser/transfer/url.h"
#include "platform/base/text.h"

const PictureKind gifPictures{".gif", {"image/gif"}, {"gif"}};
const PictureKind jpegPictures{".jpg", {"image/jpeg", "image/jpg"}, {"jpg", "jpeg"}};
const PictureKind pngPictures{".png", {"image/png", "image/x-png"}, {"png"}};

namespace {
constexpr auto nowhere = std::string_view::npos;
constexpr std::string_view blanks = " \t\r\n";
constexpr std::string_view borders = " \t\r\n<>\"'"; // separators of addresses in plain text
constexpr std::string_view pageEndings[] = {"htm", "html", "phtm", "phtml", "asp", "php", "php3",
                                            "cgi", "fcgi", "jsp",  "pl",    "nsf", "py"};

// Setting bit 32 turns capital ASCII letters into small ones: 'A' is 65 and becomes 97, 'a'.
bool isLetter(char letter) { return (letter | 32) >= 'a' && (letter | 32) <= 'z'; }
bool isLetterOrDigit(char letter) { return isLetter(letter) || (letter >= '0' && letter <= '9'); }

// Whether any extension in the address matches, for example "jpg" in "photo.jpg?size=2".
template <typename Endings>
bool hasEnding(std::string_view link, const Endings& endings) {
    for (size_t dot = link.find('.'); dot != nowhere; dot = link.find('.', dot + 1)) {
        size_t end = dot + 1;
        while (end < link.size() && isLetterOrDigit(link[end]))
            ++end;
        const std::string_view ending = link.substr(dot + 1, end - dot - 1);
        if (std::ranges::any_of(endings, [&](std::string_view each) { return equalAsciiNoCase(each, ending); }))
            return true;
    }
    return false;
}

// Overwrites the first character of each match and erases the others. `from` must not be empty, or
// the length to erase would wrap around.
void replaceAll(std::string& text, std::string_view from, char to) {
    for (size_t at = 0; (at = text.find(from, at)) != std::string::npos; ++at) {
        text[at] = to;
        text.erase(at + 1, from.size() - 1);
    }
}

// Decodes "&amp;", "&#39;" and "&#x27;".
std::string withoutEntities(std::string_view text) {
    constexpr size_t longest = 10; // "&#x10FFFF;"
    std::string result;
    for (size_t at; (at = text.find('&')) != nowhere;) {
        result += text.substr(0, at);
        text.remove_prefix(at);
        // Looks for the semicolon only within the longest possible entity, so that a plain "&"
        // isn't joined with a distant one.
        const size_t end = text.substr(0, longest).find(';');
        const std::string_view name = text.substr(0, end);
        const bool isHex = name.starts_with("&#x") || name.starts_with("&#X");
        // The limit keeps the pointer inside short names such as "&" in "&;".
        const char* const digits = name.data() + std::min<size_t>(isHex ? 3 : 2, name.size());
        const char* const last = name.data() + name.size();
        uint32_t code = 0;
        if (name == "&amp")
            code = '&';
        else if (name.starts_with("&#") && std::from_chars(digits, last, code, isHex ? 16 : 10).ptr != last)
            code = 0;
        // Anything else keeps its "&", and the scan goes on behind it. This leaves parameters such
        // as "&copy=2" intact. "&#39;" gives code 39, an apostrophe; "&#39x;" isn't a number to
        // its end and gives 0.
        if (end == nowhere || code < ' ' || code > 0x10FFFF) {
            result += '&';
            text.remove_prefix(1);
        } else {
            appendCodePoint(result, code);
            text.remove_prefix(end + 1);
        }
    }
    return result.append(text);
}

// Searches a page for texts that look like addresses, and passes each of them to a callback.
class PageScanner {
public:
    PageScanner(std::string_view page, const PictureKinds& kinds)
        : page(page)
        , kinds(kinds) {}

    template <typename Tell>
    void run(Tell tell) {
        // Each turn begins at a character that isn't a separator and moves `at` forward, so the
        // loop ends. Values of attributes that aren't handled below are scanned as text in the
        // next turns, so a picture in "data-src" is found too.
        while ((at = page.find_first_not_of(borders, at)) != nowhere) {
            // Stays valid for the attributes that follow, until the next "<".
            if (at > 0 && page[at - 1] == '<') tag = page.substr(at, page.find_first_of(borders, at) - at);
            const std::string_view name = takeName();
            if (name.empty()) {
                takeText(tell);
            } else if (equalAsciiNoCase(name, "src") || equalAsciiNoCase(name, "href")) {
                const std::string_view value = takeValue();
                // An embedded file without an extension is probably a picture.
                const bool isShown = equalAsciiNoCase(name, "src") && value.find('.', value.rfind('/') + 1) == nowhere;
                // With "src", "/pictures/17" counts as a picture, but "/frames/top.html" as a
                // page. Only the part behind the last slash is searched for a dot, so dots in the
                // server name don't matter.
                tell(value, isShown || isPicture(value));
            } else if (equalAsciiNoCase(name, "content")) { // a redirect such as "5; URL=next.html"
                const size_t start = at;
                const std::string_view value = takeValue();
                if (const size_t url = findNoCase(value, "url="); url != nowhere)
                    tell(trimText(value.substr(url + 4), " '"), false);
                else
                    at = start; // the value may itself be an address
            }
        }
    }

    // Whether the current address belongs to "<base href=...>", which defines the base of relative links.
    bool isInBase() const { return equalAsciiNoCase(tag, "base"); }

private:
    // Returns an attribute's name in front of "=" and moves behind the "=". If there is none, returns "" and doesn't
    // move.
    std::string_view takeName() {
        size_t end = at;
        while (end < page.size() && (isLetter(page[end]) || page[end] == '-'))
            ++end;
        // Blanks around the "=" are allowed, as in "src = 'a.gif'".
        const size_t sign = page.find_first_not_of(blanks, end);
        if (end == at || sign == nowhere || page[sign] != '=') return {};
        const std::string_view name = page.substr(at, end - at);
        at = std::min(page.find_first_not_of(blanks, sign + 1), page.size());
        return name;
    }

    // Returns the quoted text or, without quotes, the text up to the next separator.
    std::string_view takeValue() {
        // Limits the damage of a forgotten closing quote, which would otherwise swallow much of
        // the page.
        constexpr size_t longest = 8'000;
        const bool isQuoted = at < page.size() && (page[at] == '"' || page[at] == '\'');
        const size_t start = at + isQuoted;
        const size_t end =
            isQuoted ? page.find(page[at], start) : std::min(page.find_first_of(borders, at), page.size());
        if (end == nowhere || end - start > longest) {
            // Skips just one character, so that addresses inside the rejected value can still be
            // found as text.
            ++at;
            return {};
        }
        at = std::min(end + isQuoted, page.size());
        return page.substr(start, end - start);
    }

    template <typename Tell>
    void takeText(Tell tell) {
        const size_t end = std::min(page.find_first_of(borders, at), page.size());
        std::string_view text = page.substr(at, end - at);
        at = end;
        // `nowhere` is the largest size_t, so std::min prefers a match, and the first one if there
        // are two.
        const size_t whole = std::min(findNoCase(text, "http://"), findNoCase(text, "https://"));
        if (whole != nowhere) text.remove_prefix(whole);
        // Has to come before the search for "(": "url(ground.png)" first becomes "url(ground.png",
        // whose bracket is then open, and finally "ground.png". In "photo(1).jpg" the bracket is
        // closed, and the name stays whole.
        text = text.substr(0, text.find_last_not_of("),.;:") + 1); // removes punctuation behind the address
        if (const size_t open = text.rfind('('); open != nowhere && text.find(')', open) == nowhere)
            text.remove_prefix(open + 1); // "url(ground.png)"
        if (isPicture(text))
            tell(text, true);
        else if (whole != nowhere || hasEnding(text, pageEndings))
            tell(text, false);
    }

    bool isPicture(std::string_view link) const {
        return std::ranges::any_of(kinds, [&](const PictureKind* kind) { return hasEnding(link, kind->linkEndings); });
    }

    // Only refers to the page, as does `tag`, so the text must outlive the scanner.
    const std::string_view page;
    const PictureKinds& kinds;
    size_t at = 0;
    std::string_view tag; // name of the current HTML element
};

// Returns the absolute address, or "" if it can't be downloaded.
std::string resolved(const std::string& page, std::string_view link, std::string_view domain) {
    // Entities come first, because "&#39;" contains a "#" that would be taken for the start of a
    // fragment below.
    std::string text = withoutEntities(trimText(link));
    // Must precede the next replacement, which would turn each "\/" into "//".
    replaceAll(text, "\\/", '/'); // notation in scripts
    std::ranges::replace(text, '\\', '/');
    std::erase_if(text, [](char letter) { return letter == '\r' || letter == '\n'; });
    // Links to different parts of a page thus become the same address. A mere "#top" becomes empty
    // and is dropped.
    text.erase(std::min(text.find('#'), text.size()));

    const size_t colon = text.find_first_of(":/?");
    const bool hasScheme = colon != std::string::npos && text[colon] == ':'; // for example "data:image/png"
    UrlParts parts;
    // A scheme that ParseUrl() doesn't report would otherwise be resolved like a relative path.
    if (text.empty() || !ParseUrl(text, parts) || (hasScheme && parts.scheme.empty())) return {};
    const std::string url = ResolveUrl(page, parts);
    // Parsed again, because a relative link has a server only after it was resolved.
    if (!ParseUrl(url, parts) || !IsInDomain(parts.server, domain)) return {};
    return parts.service == UrlParts::Http || parts.service == UrlParts::Https ? url : std::string();
}
} // namespace

// The characters count twice because FindPageLinks() keeps each address in the set and in a list.
// 50 characters give 128 + 100 = 228 bytes.
size_t BytesOfAddress(const std::string& url) {
    constexpr size_t forItself = 128; // memory besides the characters
    return forItself + 2 * url.size();
}

PageLinks FindPageLinks(const std::string& url, std::string_view text, const PictureKinds& kinds,
                        std::string_view domain, size_t mostBytes) {
    PageLinks links;
    std::set<std::string> known;
    size_t bytes = 0;
    std::string base = url;
    PageScanner scanner(text, kinds);
    scanner.run([&](std::string_view link, bool isPicture) {
        // The scanner can't be stopped, so the remaining links are just ignored.
        if (links.areLeftOut) return;
        // The base may lie outside the domain, hence the empty one here. Links resolved with it
        // are still checked against `domain`.
        if (scanner.isInBase())
            if (std::string named = resolved(url, link, ""); !named.empty()) base = std::move(named);
        std::string whole = resolved(base, link, domain);
        // The first occurrence decides whether an address is listed as a picture or as a page.
        if (whole.empty() || known.contains(whole)) return;
        bytes += BytesOfAddress(whole);
        // The address that exceeds the limit isn't stored, nor are later ones, even if they are
        // shorter. With a limit of 300 and two addresses of 36 characters, 200 bytes each, only
        // the first is kept.
        links.areLeftOut = bytes > mostBytes;
        if (links.areLeftOut) return;
        // Must copy the address before the next line moves it away.
        known.insert(whole);
        (isPicture ? links.pictures : links.pages).push_back(std::move(whole));
    });
    return links;
}
