// For tests: a small picture of each kind, and checks by other programs of what commands have made of them. A command
// must keep everything that it wasn't asked to change, or ask the user first.
#pragma once

#include <cstring>
#include <map>
#include <sstream>

#include <fmt/format.h>

#include "imaging/metadata/test_commands.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"

struct SampleKind {
    const char* name;
    const char* question = ""; // part of the question that must come before data get lost; "": no data may get lost
    const char *lost = "", *instead = ""; // `lost` in the description of the original becomes `instead`
    const char* savedAs = name;
};
constexpr SampleKind sampleKinds[] = {
    {"few.png"},
    {"clear.gif"},
    {"soft.png"},
    {"soft.tif"},
    {"grey.jpg"},
    {"told.jpg"},
    {"told.png"},
    {"pages.tif"},
    {"scan.tif"},  // three grey pages whose pixels aren't square
    {"named.png"}, // a JPEG file with a wrong extension
    {"cut.jpg", "Only a part"},
    {"inks.jpg", "holds more"},
    {"deep.png", "holds more", "PNG 16", "PNG 8"},
    {"big.tif", "holds more", "TIFF64", "TIFF"},
    {"glass.tga", "holds more", "opaque 0.4", "opaque 1"},
    {"icon.ico", "can't be saved as Icon", "ICO", "PNG", "icon.png"},
};

class SampleKinds {
public:
    SampleKinds() {
        EXPECT_EQ(outputOf("mkdir " + original() + " && cd " + original() + " && {" + making + "} 2>&1"), "");
    }

    // Copies the picture to a folder named after the command.
    std::string CopyFor(const std::string& command, const SampleKind& kind) const {
        const std::string folder = disk.path + "/" + command, path = folder + "/" + kind.name;
        EXPECT_TRUE(createFolders(folder) && copyFile(original() + "/" + kind.name, path, Existing::replace));
        return path;
    }
    bool IsUntouched(const std::string& command, const std::string& name) const {
        return *readFile(disk.path + "/" + command + "/" + name) == *readFile(original() + "/" + name);
    }

    // Returns the size of a page after the command.
    using Resized = SIZE (*)(SIZE page);
    static SIZE sameSize(SIZE page) { return page; }
    static SIZE onItsSide(SIZE page) { return {page.cy, page.cx}; }

    enum class Pages { All, First }; // the editor changes only the page that it shows
    void Expect(const std::string& command, const SampleKind& kind, Resized resized, const std::string& asked,
                Pages changed = Pages::All) {
        EXPECT_TRUE(*kind.question ? asked.find(kind.question) != asked.npos : asked.empty())
            << command << " of " << kind.name << " asks: " << asked;
        expected.push_back({command, kind, resized, changed});
    }
    // To be called once at the end, since other programs are slow to start.
    void Check() const {
        const std::map<std::string, std::string> facts = askOthers();
        const auto of = [&](const std::string& file) { return facts.contains(file) ? facts.at(file) : "no file"; };
        for (const auto& [command, kind, resized, changed] : expected) {
            std::string wanted;
            std::istringstream before(of(std::string("original/") + kind.name));
            for (std::string line; std::getline(before, line);) {
                SIZE size{}, dots{};
                int length = 0;
                if (std::sscanf(line.c_str(), "%dx%d %dx%d%n", &size.cx, &size.cy, &dots.cx, &dots.cy, &length) == 4) {
                    if (changed == Pages::All || wanted.empty()) {
                        size = resized(size);
                        if (resized == onItsSide) dots = onItsSide(dots);
                    }
                    line.replace(0, size_t(length), fmt::format("{}x{} {}x{}", size.cx, size.cy, dots.cx, dots.cy));
                }
                if (const size_t at = line.find(kind.lost); *kind.lost && at != line.npos)
                    line.replace(at, std::strlen(kind.lost), kind.instead);
                wanted += line + "\n";
            }
            EXPECT_EQ(of(command + "/" + kind.savedAs), wanted) << command << " of " << kind.name;
        }
    }

    const TestFolder disk;

private:
    struct Expected {
        std::string command;
        SampleKind kind;
        Resized resized;
        Pages changed;
    };
    std::vector<Expected> expected;

    // Returns a line for each page and one for the metadata, by file.
    std::map<std::string, std::string> askOthers() const {
        std::istringstream answers(outputOf(
            "cd " + disk.path +
            " && convert */* -auto-orient -units PixelsPerInch -alpha set "
            "-format '%d/%f %wx%h %xx%y %m %z opaque %[fx:minima.a]\\n' info: 2> /dev/null; "
            "exiftool -q -q -m -f -p '$directory/$filename $Artist $XMP:Title $IPTC:Keywords $GPSLatitude# $Comment "
            "$ProfileDescription' */*"));
        std::map<std::string, std::string> facts;
        for (std::string file, fact; answers >> file && std::getline(answers, fact);)
            facts[file] += fact.substr(1) + "\n";
        return facts;
    }
    std::string original() const { return disk.path + "/original"; }
    static constexpr const char* making = R"sh(
        convert -seed 1 -size 40x30 -density 300 -units PixelsPerInch plasma:red-blue \
            -define png:bit-depth=16 -write deep.png +define png:bit-depth -depth 8 \
            -write told.jpg -write told.png -write cut.jpg -define tiff:endian=msb \
            -write TIFF64:big.tif +define tiff:endian \
            \( +clone -colorspace gray -write grey.jpg +delete \) \
            \( +clone -colorspace CMYK -write inks.jpg +delete \) \
            \( +clone -alpha set -channel A -fx 'i>9||j>9' +channel \
                -write PNG8:few.png -write clear.gif -write icon.ico +delete \) \
            \( +clone -alpha set -channel A -evaluate set 40% +channel \
                -write soft.png -write soft.tif -write glass.tga +delete \) \
            \( +clone -negate \) \( -clone 0 \) pages.tif
        convert -size 40x30 -density 200x100 -units PixelsPerInch gradient: \( +clone -negate \) \( +clone -flip \) \
            -colorspace gray -depth 8 scan.tif
        exiftool -m -q -q -overwrite_original -Artist=Anna -XMP:Title=Lake -IPTC:Keywords=sea -GPSLatitude=49.5 \
            -GPSLatitudeRef=N -Comment=Morning '-ICC_Profile<=/usr/share/color/icc/ghostscript/a98.icc' \
            told.jpg told.png pages.tif
        exiftool -q -overwrite_original -IFD1:Orientation#=6 -IFD2:Orientation#=3 pages.tif
        cp told.jpg named.png
        truncate -s -300 cut.jpg
    )sh";
};
