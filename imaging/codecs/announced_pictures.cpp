/*
 * Edits XMP packets as text, so that they no longer describe pictures or films that a new file
 * lacks, or its history of edits. dropAnnouncements and dropHistory each pass a table of
 * properties to a PacketReader, which walks through the tags once and collects the ranges to
 * remove; dropFound then keeps what lies between them. A packet that the reader finds damaged is
 * left as it is. changeSizes works without the reader and replaces the lengths of items directly
 * in the text.
 */
#include "imaging/codecs/announced_pictures.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <string>

#include "imaging/core/errors.h"
#include "platform/base/bytes.h"

namespace {
// An empty name matches every property of the namespace, and a beginning such as "History" matches
// longer names as well.
struct Announcement {
    std::string_view space, name; // the name or its beginning
    Behind needs;                 // any of these; nothing: the announcement is always removed
    bool isOriginal = false;
};
constexpr std::string_view cameraSpace = "http://ns.google.com/photos/1.0/camera/",
                           itemSpace = "http://ns.google.com/photos/1.0/container/item/",
                           panoramaSpace = "http://ns.google.com/photos/1.0/panorama/";
constexpr Announcement announcements[] = {
    {"http://ns.adobe.com/hdr-gain-map/1.0/", "", Behind::pictures},
    {"http://ns.apple.com/HDRGainMap/1.0/", "", Behind::pictures},
    {cameraSpace, "MotionPhoto", Behind::film},
    {cameraSpace, "MicroVideo", Behind::film},
    {"http://ns.google.com/photos/1.0/container/", "Directory", Behind::all}, // lists all pictures in the file
    {"http://ns.google.com/photos/dd/1.0/device/", "", Behind::pictures},
    {"http://ns.adobe.com/xap/1.0/", "Thumbnails", Behind::nothing},
    {"http://ns.adobe.com/xap/1.0/", "PageInfo", Behind::nothing}, // pictures of all pages
    {"http://ns.google.com/photos/1.0/image/", "", Behind::nothing, true},
    {"http://ns.google.com/photos/1.0/depthmap/", "", Behind::nothing, true},
    {"http://ns.google.com/photos/1.0/focus/", "", Behind::nothing, true},
    {panoramaSpace, "", Behind::nothing},
};
// Photo editors extend the lists of steps with each save, and raw converters store each stroke of a mask.
constexpr Announcement history[] = {
    {"http://ns.adobe.com/xap/1.0/mm/", "History", Behind::nothing},
    {"http://ns.adobe.com/xap/1.0/mm/", "Versions", Behind::nothing},
    {"http://ns.adobe.com/photoshop/1.0/", "History", Behind::nothing},
    {"http://ns.adobe.com/photoshop/1.0/", "DocumentAncestors", Behind::nothing},
    {"http://ns.adobe.com/camera-raw-settings/1.0/", "", Behind::nothing},
    {"http://ns.adobe.com/camera-raw-saved-settings/1.0/", "", Behind::nothing},
    {"http://darktable.sf.net/", "history", Behind::nothing},
    {"http://darktable.sf.net/", "mask", Behind::nothing}, // but not the colours that mark pictures
};
constexpr std::string_view gaps = " \t\r\n";

// Returns the position of a property's value, whether it is stored as an attribute or as an element.
size_t valueBehind(std::string_view text, size_t name) {
    // Skips the signs between name and value in both forms, so the result is the first digit if
    // the value is a number. Text that ends before a value gives its size, never npos.
    return std::min(text.find_first_not_of("=\"'> \t\r\n", name), text.size());
}

int numberOf(std::string_view packet, std::string_view name) { // 0: there is none
    int number = 0;
    // Looks for the name alone, so any prefix fits. If no digits follow, from_chars leaves the
    // number at 0.
    if (const size_t at = packet.find(name); at != packet.npos)
        std::from_chars(packet.data() + valueBehind(packet, at + name.size()), packet.data() + packet.size(), number);
    return number;
}

bool hasShapeOfPanorama(std::string_view packet, SIZE size) {
    const int64_t width = numberOf(packet, "CroppedAreaImageWidthPixels"),
                  height = numberOf(packet, "CroppedAreaImageHeightPixels");
    // Compares the ratios of the sides by cross products. A panorama of 4096 x 2048 saved as 333 x
    // 167 is off by 2048, which is less than 4096 + 2048, and still fits; 1000 x 600 is off by
    // 409600 and doesn't. If the packet has neither number, 0 > 0 is false and the shape counts as
    // fitting.
    const auto differs = [&](int64_t across, int64_t down) {
        return std::abs(width * down - height * across) > width + height; // smaller pictures have rounded sides
    };
    // One that lies on its side may be turned back, and is whole again then.
    return !differs(size.cx, size.cy) || !differs(size.cy, size.cx);
}

// The end is the first position behind the range.
struct Range {
    size_t begin, end;
};

// Finds positions in the text instead of parsing it to a tree, so that everything else stays unchanged.
class PacketReader {
public:
    // The reader keeps views of the packet, also in its map and lists, so the bytes must not
    // change while it is working.
    PacketReader(std::string_view packet, std::span<const Announcement> names, SIZE size, Behind behind,
                 Originals originals)
        : packet(packet)
        , names(names)
        , isPanorama(hasShapeOfPanorama(packet, size))
        , behind(behind)
        , originals(originals) {}

    std::vector<Range> findAnnouncements() { // throws if the packet is damaged
        while ((at = packet.find('<', at)) != packet.npos) {
            // The order matters: comments and CDATA begin like the last case, but may contain a
            // closing bracket before their real end.
            if (skip("<!--", "-->") || skip("<![CDATA[", "]]>") || skip("<?", "?>") || skip("<!", ">")) continue;
            if (packet.substr(at).starts_with("</"))
                endElement();
            else
                beginElement();
        }
        // An element that is still open means that the packet ends too early.
        if (!open.empty()) throw KxlError::damaged;
        return found;
    }

private:
    struct Attribute {
        std::string_view name, value;
        Range range; // including the blanks before it
    };
    // The begin includes the blanks before the tag, and inside is the position behind the start
    // tag, where the value of a simple property begins.
    struct Element {
        std::string_view name;
        size_t begin, inside;
        bool isLost; // it describes a picture that isn't in the new file
    };

    // Turns a failed search into an error before npos can be used as a position.
    static size_t existing(size_t place) {
        if (place == std::string_view::npos) throw KxlError::damaged;
        return place;
    }
    std::string_view between(size_t begin, size_t end) const { return packet.substr(begin, end - begin); }

    bool skip(std::string_view begin, std::string_view end) {
        if (!packet.substr(at).starts_with(begin)) return false;
        at = existing(packet.find(end, at + begin.size())) + end.size();
        return true;
    }

    // Compares namespaces, since packets may use any prefix.
    bool isIn(std::string_view space, std::string_view name) const {
        const auto known = spaces.find(name.substr(0, name.find(':')));
        return known != spaces.end() && known->second == space;
    }
    // Without a colon, npos + 1 wraps to 0 and the whole name remains.
    static std::string_view withoutPrefix(std::string_view name) { return name.substr(name.find(':') + 1); }

    bool isAnnouncement(std::string_view name) const {
        return std::ranges::any_of(names, [&](const Announcement& one) {
            if (one.isOriginal && originals == Originals::stay) return false;
            if (one.space == panoramaSpace && isPanorama) return false;
            // A property goes only if none of the kinds that it needs is left: MotionPhoto is
            // removed if just pictures remain behind the main one, and stays if there is a film.
            return !holdsAny(behind, one.needs) && withoutPrefix(name).starts_with(one.name) && isIn(one.space, name);
        });
    }
    bool tellsOfLost(std::string_view name, std::string_view value) const {
        // Judges the items in the list of pictures. Primary never counts as lost. If there are
        // pictures but no film, an item with the value MotionPhoto is lost, while those with other
        // values stay.
        if (withoutPrefix(name) != "Semantic" || !isIn(itemSpace, name) || value == "Primary") return false;
        return !holdsAny(behind, value == "MotionPhoto" ? Behind::film : Behind::pictures);
    }

    std::vector<Attribute> readAttributes() {
        std::vector<Attribute> attributes;
        for (;;) {
            // The range starts at the blanks, so that removing the attribute leaves no gap in the
            // tag.
            const size_t gap = at;
            at = existing(packet.find_first_not_of(gaps, at));
            if (packet[at] == '>' || packet[at] == '/') return attributes;
            // The value ends at the same kind of quote that opened it, so it may contain the other
            // kind, and brackets too.
            const size_t equals = existing(packet.find('=', at)), quote = existing(packet.find_first_of("\"'", equals)),
                         end = existing(packet.find(packet[quote], quote + 1));
            const std::string_view name = between(at, equals);
            attributes.push_back({name.substr(0, name.find_first_of(gaps)), between(quote + 1, end), {gap, end + 1}});
            at = end + 1;
        }
    }

    void beginElement() {
        // If nothing but blanks comes before the tag, npos + 1 gives 0.
        const size_t begin = packet.substr(0, at).find_last_not_of(gaps) + 1, name = at + 1;
        at = existing(packet.find_first_of(" \t\r\n/>", name));
        Element element{between(name, at), begin, 0, false};
        const std::vector<Attribute> attributes = readAttributes();
        constexpr std::string_view declaration = "xmlns:";
        // All declarations are read before the names are judged, since an attribute may use a
        // prefix that is declared later in the same tag.
        for (const Attribute& attribute : attributes)
            if (attribute.name.starts_with(declaration))
                spaces[attribute.name.substr(declaration.size())] = attribute.value;
        for (const Attribute& attribute : attributes) {
            if (isAnnouncement(attribute.name)) found.push_back(attribute.range);
            element.isLost |= tellsOfLost(attribute.name, attribute.value);
        }
        const bool isEmpty = packet[at] == '/';
        element.inside = at = existing(packet.find('>', at)) + 1;
        open.push_back(element);
        // An element without content has no end tag, so it is closed at once, with an empty value.
        if (isEmpty) close(at);
    }

    void endElement() {
        const size_t end = at;
        at = existing(packet.find('>', at)) + 1;
        // Cuts off the two signs before the name and the one at the end; the comparison below also
        // ignores blanks behind the name.
        const std::string_view name = between(end + 2, at - 1);
        if (open.empty() || name.substr(0, name.find_first_of(gaps)) != open.back().name) throw KxlError::damaged;
        close(end);
    }

    // Inner elements close first. A lost item is noticed at its Semantic property and passed up
    // from parent to parent until an li is reached. That li is removed as a whole, and its own
    // parent isn't marked, so the other items stay.
    void close(size_t end) {
        const Element element = open.back();
        open.pop_back();
        const bool isLost = element.isLost || tellsOfLost(element.name, between(element.inside, end));
        if (isAnnouncement(element.name) || (isLost && withoutPrefix(element.name) == "li")) {
            // One range for the element replaces those inside it, including its own attributes:
            // with 120-150 and 200-240 found, an element from 100 to 300 leaves just 100-300. This
            // keeps the ranges sorted and without overlap, as dropFound needs them.
            while (!found.empty() && found.back().begin >= element.begin)
                found.pop_back();
            found.push_back({element.begin, at});
        } else if (isLost && !open.empty()) {
            open.back().isLost = true;
        }
    }

    const std::string_view packet;
    const std::span<const Announcement> names;
    const bool isPanorama;
    const Behind behind;
    const Originals originals;
    size_t at = 0;
    std::map<std::string_view, std::string_view> spaces; // by their prefixes
    std::vector<Element> open;
    std::vector<Range> found; // sorted by position
};

void dropFound(std::vector<uint8_t>& packet, PacketReader reader) {
    std::vector<Range> ranges;
    if (errorOf([&] { ranges = reader.findAnnouncements(); }) != KxlError::none) return;
    // The ranges are positions in the unchanged packet, so the rest is gathered separately and
    // moved in at the end.
    std::vector<uint8_t> rest;
    size_t at = 0;
    for (const Range& range : ranges) {
        rest.insert(rest.end(), packet.begin() + ptrdiff_t(at), packet.begin() + ptrdiff_t(range.begin));
        at = range.end;
    }
    rest.insert(rest.end(), packet.begin() + ptrdiff_t(at), packet.end());
    packet = std::move(rest);
}
} // namespace

void dropAnnouncements(std::vector<uint8_t>& packet, SIZE size, Behind behind, Originals originals) {
    dropFound(packet, {asText(packet), announcements, size, behind, originals});
}

void dropHistory(std::vector<uint8_t>& packet) {
    // No entry of the history depends on the size or on the originals. Behind::all keeps
    // tellsOfLost from removing items of the picture list as well.
    dropFound(packet, {asText(packet), history, {}, Behind::all, Originals::stay});
}

// The sizes must be in the order of the items in the packet. Each is used at most once, and those
// before a match are passed over: with the changes 1000 to 900 and 1000 to 950, two items of 1000
// bytes become 900 and 950.
void changeSizes(std::vector<uint8_t>& packet, std::span<const ChangedSize> sizes) {
    constexpr size_t mostBytes = 65533;
    constexpr std::string_view name = "Item:Length";
    std::string text(asText(packet));
    auto rest = sizes.begin();
    for (size_t at = 0; rest != sizes.end() && (at = text.find(name, at)) != text.npos;) {
        at = valueBehind(text, at + name.size());
        size_t size = 0;
        // Fetched anew in each round, because replace may move the text in memory.
        const char* const begin = text.data() + at;
        const size_t digits = size_t(std::from_chars(begin, text.data() + text.size(), size).ptr - begin);
        const auto found = std::ranges::find(rest, sizes.end(), size, &ChangedSize::before);
        // The name also occurs in the closing tag of an element, where no digits follow. Items
        // with an unlisted size keep it, and the search goes on behind them.
        if (digits == 0 || found == sizes.end()) continue;
        text.replace(at, digits, std::to_string(found->now));
        rest = found + 1;
    }
    // If the text has become too long, none of the changes is kept.
    if (text.size() <= mostBytes) packet.assign(text.begin(), text.end());
}
