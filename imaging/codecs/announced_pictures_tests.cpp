/*
 * Checks which text dropAnnouncements takes out of an XMP packet and that the rest stays as it
 * was. Small helpers build the packets: packetWith supplies the frame, and item, longItem and
 * directory supply the list of pictures that goes inside. The tests copy a packet into a vector,
 * let it be changed in place, and compare the whole text with a packet built from the expected
 * inside, so a single lost blank fails. One test goes through the values of Behind and through
 * truncated packets, the other through picture sizes that keep or lose the shape of a panorama.
 */
#include "imaging/codecs/announced_pictures.h"

#include <gtest/gtest.h>

#include "platform/base/bytes.h"

namespace {
// The frame ends within the start tag of rdf:Description, so the text passed in must bring any
// further attributes and then the '>' before its first element. G and C are unusual prefixes for
// these namespaces, so the properties can only be recognised by the declared addresses. The
// comment with a tag in it and the blanks around one '=' must come through unchanged.
std::string packetWith(const std::string& inside) {
    return "XML:com.adobe.xmp<?xpacket begin='' id='W5M0'?><!-- <a> --><x:xmpmeta xmlns:x='adobe:ns:meta/'><rdf:RDF>"
           "<rdf:Description rdf:about='' xmlns:hdrgm='http://ns.adobe.com/hdr-gain-map/1.0/' "
           "xmlns:HDRGainMap = \"http://ns.apple.com/HDRGainMap/1.0/\" "
           "xmlns:G='http://ns.google.com/photos/1.0/camera/' "
           "xmlns:C='http://ns.google.com/photos/1.0/container/' "
           "xmlns:Item='http://ns.google.com/photos/1.0/container/item/'" +
           inside + "</rdf:Description></rdf:RDF></x:xmpmeta>  <?xpacket end='w'?>";
}

// The blank in front belongs to the entry: when an entry is removed, the expected text has lost
// its blank, too.
std::string item(const std::string& kind) {
    return " <rdf:li rdf:parseType='Resource'><C:Item Item:Semantic='" + kind + "' Item:Length='9'/></rdf:li>";
}
// Here the length comes before the kind, so whether an entry must go is known only after a part of
// it has been read.
std::string longItem(const std::string& kind) { // in the form that exiftool writes
    return "<rdf:li rdf:parseType='Resource'><C:Item rdf:parseType='Resource'><Item:Length>9</Item:Length>"
           "<Item:Semantic>" +
           kind + "</Item:Semantic></C:Item></rdf:li>";
}
// The line break and blank in front must vanish with the directory, since the expected text
// without it continues directly after the '>'.
std::string directory(const std::string& items) {
    return "\n <C:Directory><rdf:Seq>" + items + "</rdf:Seq></C:Directory>";
}

TEST(AnnouncedPictures, LeaveNothingElseOutOfAPacket) {
    // These look like announcements but are text of an element, so they must survive wherever they
    // are used.
    const std::string texts = "\n <dc:title>hdrgm:Version &lt; G:MotionPhoto='1'</dc:title>";
    const std::string film = " G:MotionPhoto='1' G:MotionPhotoVersion=\"1\"";
    // The devices that have measured depths.
    const std::string devices = " xmlns:D='http://ns.google.com/photos/dd/1.0/device/'>";
    // All three are the inside of a packet: the input, what is left with Behind::nothing, and what
    // is left with Behind::film. With Behind::all the input itself is expected.
    struct Case {
        std::string before, alone, withFilm;
    };
    // The second case has a '>' within a quoted value, which must not count as the end of the tag.
    // A directory goes completely if only the primary picture would be left, but stays with two
    // entries if the film follows. The cameras go with a film alone, and stay only with
    // Behind::all. In the last case the title isn't closed, so the packet is damaged and nothing
    // may be removed.
    for (const auto& [before, alone, withFilm] :
         {Case{" xmp:Rating='4'>" + texts, " xmp:Rating='4'>" + texts, " xmp:Rating='4'>" + texts},
          {"\n hdrgm:Version='1.0' xmp:Rating='4'\n HDRGainMap:HDRGainMapVersion = '>'>" + texts,
           " xmp:Rating='4'>" + texts, " xmp:Rating='4'>" + texts},
          {film + " G:SpecialTypeID='x'>" + texts, " G:SpecialTypeID='x'>" + texts,
           film + " G:SpecialTypeID='x'>" + texts},
          {">\n<G:MicroVideoOffset>77</G:MicroVideoOffset>" + texts +
               "<hdrgm:Gamma><rdf:Seq><rdf:li hdrgm:a='1'>1</rdf:li></rdf:Seq></hdrgm:Gamma><hdrgm:Max/>",
           ">" + texts, ">\n<G:MicroVideoOffset>77</G:MicroVideoOffset>" + texts},
          {">" + directory(item("Primary") + item("GainMap") + item("MotionPhoto")) + texts, ">" + texts,
           ">" + directory(item("Primary") + item("MotionPhoto")) + texts},
          {">" + directory(longItem("Primary") + longItem("GainMap") + longItem("MotionPhoto")) + texts, ">" + texts,
           ">" + directory(longItem("Primary") + longItem("MotionPhoto")) + texts},
          {devices + "<D:Cameras><rdf:Seq/></D:Cameras>" + texts, devices + texts, devices + texts},
          {" hdrgm:Version='1.0'><dc:title>damaged", " hdrgm:Version='1.0'><dc:title>damaged",
           " hdrgm:Version='1.0'><dc:title>damaged"}}) {
        const std::string packet = packetWith(before);
        for (const auto& [behind, expected] :
             {std::pair{Behind::nothing, alone}, {Behind::film, withFilm}, {Behind::all, before}}) {
            std::vector<uint8_t> changed(packet.begin(), packet.end());
            // The empty size is 0 by 0, which switches the check of the panorama's shape off.
            dropAnnouncements(changed, {}, behind);
            EXPECT_EQ(asText(changed), packetWith(expected));
        }
    }
    const std::string whole = packetWith(film + ">");
    // Starts with an empty packet and ends one byte before the complete one.
    for (size_t size = 0; size < whole.size(); ++size) { // truncated at every position
        std::vector<uint8_t> changed(whole.begin(), whole.begin() + ptrdiff_t(size));
        dropAnnouncements(changed, {}, Behind::nothing);
        // Either nothing is removed or both attributes with their blanks. Any other length would
        // mean that a cut packet lost half an attribute or only one of the two.
        EXPECT_TRUE(changed.size() == size || changed.size() == size - film.size()) << size;
    }
}

// A detail of a panorama would be wrapped around the whole sphere.
TEST(AnnouncedPictures, PanoramasKeepTheirShapeOrBecomeOrdinary) {
    // The declaration of the namespace stays even when the properties that use it are removed, as
    // the expected text below shows.
    const std::string text = "<dc:title>Lake</dc:title>",
                      space = " xmlns:P='http://ns.google.com/photos/1.0/panorama/'";
    // The same three properties in both notations of XMP. Without them, both packets must become
    // the same text.
    const std::string asElements = packetWith(space +
                                              "><P:ProjectionType>equirectangular</P:ProjectionType>"
                                              "<P:CroppedAreaImageWidthPixels>6000</P:CroppedAreaImageWidthPixels>"
                                              "<P:CroppedAreaImageHeightPixels>2500</P:CroppedAreaImageHeightPixels>" +
                                              text),
                      asAttributes = packetWith(space +
                                                " P:ProjectionType='equirectangular' P:CroppedAreaImageWidthPixels="
                                                "'6000' P:CroppedAreaImageHeightPixels='2500'>" +
                                                text);
    // The cropped area has the ratio 6000 / 2500 = 2.4. 1023 by 426 is that shape scaled down,
    // since 1023 / 2.4 = 426.25 is rounded; 2500 by 6000 is the picture turned. 5900 by 2500 gives
    // 2.36 and 600 by 400 gives 1.5, so both are details.
    for (const auto& [size, isPanorama] : {std::pair{SIZE{6000, 2500}, true},
                                           {{1023, 426}, true},
                                           {{0, 0}, true},
                                           {{2500, 6000}, true},
                                           {{5900, 2500}, false},
                                           {{600, 400}, false}})
        for (const std::string& packet : {asElements, asAttributes}) {
            std::vector<uint8_t> changed(packet.begin(), packet.end());
            dropAnnouncements(changed, size, Behind::nothing);
            EXPECT_EQ(asText(changed), isPanorama ? packet : packetWith(space + ">" + text)) << size.cx;
        }
}
} // namespace
