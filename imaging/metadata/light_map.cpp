/*
 * Builds XMP packets for gain maps anew instead of editing those it finds. lightMapPacket() looks
 * up fixed parameter names in the map's packet and passes on their numbers, while
 * packetAboutLightMap() needs just the common prefix there and writes a directory of both pictures
 * for the photograph. Both put their parts into the frame from packetWith() and return an empty
 * text if the marks they look for are missing. Values are found by searching the text, not by
 * parsing the XML.
 */
#include "imaging/metadata/light_map.h"

#include <algorithm>
#include <vector>

#include <fmt/format.h>

namespace {
constexpr std::string_view applesMap = "urn:com:apple:photos:aux:hdrgainmap";

// Only numbers are copied, since texts could contain private data.
bool isNumber(std::string_view text) {
    // A double with 17 digits can take 24 characters, as in -1.2345678901234567e-308. Longer texts
    // are left out.
    constexpr size_t longest = 24;
    return text == "True" || text == "False" ||
           (text.size() <= longest && text.find_first_not_of("0123456789+-.eE") == text.npos);
}

// Returns the numbers of a property, which can be an attribute with one number or an element with several.
std::vector<std::string> numbersOf(std::string_view packet, const std::string& name) {
    const size_t found = packet.find(name);
    if (found == packet.npos) return {};
    const size_t at = packet.find_first_not_of(" \t\r\n", found + name.size());
    if (at == packet.npos) return {};
    // Stays empty, so that no numbers result, if neither '>' nor '=' follows the name, for example
    // when it is the beginning of a longer name.
    std::string_view value;
    if (packet[at] == '>') {
        value = packet.substr(at, packet.find("</" + name, at) - at);
    } else if (packet[at] == '=') {
        // Without a quote this is the last character, so the value starts at the end of the packet
        // and is empty.
        const size_t quote = std::min(packet.find_first_of("\"'", at), packet.size() - 1);
        value = packet.substr(quote + 1, packet.find(packet[quote], quote + 1) - quote - 1);
    }
    std::vector<std::string> numbers;
    std::string number;
    bool isInTag = false;
    const auto finish = [&] {
        if (!number.empty() && isNumber(number)) numbers.push_back(number);
        number.clear();
    };
    for (const char letter : value) {
        if (letter == '<' || letter == '>' || letter == ' ' || letter == '\n') {
            finish();
            // A space inside a tag doesn't end it, so attributes there aren't taken for numbers.
            // Of <rdf:li>1.5</rdf:li>, 1.5 alone remains.
            isInTag = letter == '<' || (isInTag && letter != '>');
        } else if (!isInTag) {
            number += letter;
        }
    }
    // The last number of an attribute has no delimiter behind it.
    finish();
    return numbers;
}

// Nothing is escaped here, so callers may pass names from this code and checked numbers, but no
// foreign texts. The attributes have to begin with a space.
std::string packetWith(std::string_view attributes, std::string_view elements) {
    return fmt::format("<x:xmpmeta xmlns:x=\"adobe:ns:meta/\">"
                       "<rdf:RDF xmlns:rdf=\"http://www.w3.org/1999/02/22-rdf-syntax-ns#\">"
                       "<rdf:Description rdf:about=\"\"{}>{}</rdf:Description></rdf:RDF></x:xmpmeta>",
                       attributes, elements);
}

constexpr std::string_view commonSpace = " xmlns:hdrgm=\"http://ns.adobe.com/hdr-gain-map/1.0/\" hdrgm:Version=\"1.0\"";
} // namespace

std::string lightMapPacket(std::string_view packet) {
    constexpr const char *common[] = {"hdrgm:BaseRenditionIsHDR", "hdrgm:GainMapMin",
                                      "hdrgm:GainMapMax",         "hdrgm:Gamma",
                                      "hdrgm:OffsetSDR",          "hdrgm:OffsetHDR",
                                      "hdrgm:HDRCapacityMin",     "hdrgm:HDRCapacityMax"},
                         *apples[] = {"HDRGainMap:HDRGainMapVersion", "HDRGainMap:HDRGainMapHeadroom"};
    std::string attributes, elements;
    const auto take = [&](const std::string& name) {
        const std::vector<std::string> numbers = numbersOf(packet, name);
        if (numbers.size() == 1) attributes += fmt::format(" {}=\"{}\"", name, numbers[0]);
        if (numbers.size() < 2) return;
        elements += fmt::format("<{}><rdf:Seq>", name);
        for (const std::string& number : numbers)
            elements += fmt::format("<rdf:li>{}</rdf:li>", number);
        elements += fmt::format("</rdf:Seq></{}>", name);
    };
    if (packet.find(applesMap) != packet.npos) {
        attributes = fmt::format(" xmlns:HDRGainMap=\"http://ns.apple.com/HDRGainMap/1.0/\""
                                 " xmlns:apdi=\"http://ns.apple.com/pixeldatainfo/1.0/\""
                                 " apdi:AuxiliaryImageType=\"{}\"",
                                 applesMap);
        std::ranges::for_each(apples, take);
    }
    if (packet.find(lightMapPrefix) != packet.npos) {
        attributes += commonSpace;
        std::ranges::for_each(common, take);
    }
    // The namespaces are added together with the marks, so a packet with a mark but no readable
    // parameters still gives a result.
    return attributes.empty() ? "" : packetWith(attributes, elements);
}

// A map that has Apple's mark alone gets no packet. The directory gives the length of the map but
// not of the photograph.
std::string packetAboutLightMap(std::string_view mapPacket, size_t mapSize) {
    if (mapPacket.find(lightMapPrefix) == mapPacket.npos) return "";
    const auto item = [](std::string_view kind, const std::string& more) {
        return fmt::format("<rdf:li rdf:parseType=\"Resource\"><Container:Item Item:Semantic=\"{}\" "
                           "Item:Mime=\"image/jpeg\"{}/></rdf:li>",
                           kind, more);
    };
    return packetWith(fmt::format(" xmlns:Container=\"http://ns.google.com/photos/1.0/container/\""
                                  " xmlns:Item=\"http://ns.google.com/photos/1.0/container/item/\"{}",
                                  commonSpace),
                      "<Container:Directory><rdf:Seq>" + item("Primary", "") +
                          item("GainMap", fmt::format(" Item:Length=\"{}\"", mapSize)) +
                          "</rdf:Seq></Container:Directory>");
}
