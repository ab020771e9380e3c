/*
 * Sends texts, camera data, resolution and color profiles made with ImageMagick and ExifTool
 * through KblLoadImageFromFile and KblSaveImageToFile, then lets these tools read the results. The
 * first test is a chain: each saved file is the source of the next step, so a loss remains visible
 * up to the last JPEG file. The second loads one PSD file and saves it in three formats
 * independently of each other. It also needs the a98.icc profile of Ghostscript on the machine.
 */
#include "imaging/codecs/color_profile.h"
#include "imaging/codecs/test_foreign.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/core/saving.h"

// Users may have spent days on their keywords and ratings.
TEST(ForeignTexts, GoFromFormatToFormatWithCameraData) {
    const ForeignPictures pictures;
    pictures.run("convert #/in.png -density 300 -units PixelsPerInch #/1.jpg && exiftool -q -n -overwrite_original "
                 "-XMP:Subject=lake -XMP:Rating=4 -XMP-tiff:Orientation=6 -IPTC:Keywords=boat -IFD0:Orientation=6 "
                 "-Artist=Anna -ISO=400 #/1.jpg");
    struct Step {
        const char* name;
        int32_t format;
        const char* texts;
    };
    std::string source = pictures.path("1.jpg");
    // The words follow the order of the tags in the exiftool call below. The source has
    // orientation 6 in both XMP and EXIF, but 1 is expected in both from the first step on.
    for (const auto& [name, format, texts] : {Step{"2.jpg", jpegFormat, "lake 4 1 boat 1 Anna 400 -"},
                                              {"3.tif", tiffFormat, "lake 4 1 boat 1 Anna 400 -"},
                                              {"4.tif", tiffFormat, "lake 4 1 boat 1 Anna 400 -"},
                                              {"5.jpg", jpegFormat, "lake 4 1 boat 1 Anna 400 -"},
                                              {"6.png", pngFormat, "lake 4 1 boat 1 Anna 400 -"},
                                              {"7.png", pngFormat, "lake 4 1 boat 1 Anna 400 -"},
                                              {"8.jpg", jpegFormat, "lake 4 1 boat 1 Anna 400 -"}}) {
        const OwnedImage image(KblLoadImageFromFile(source.c_str(), 0, 0, 0xFFFF, nullptr, nullptr, nullptr));
        const tagKxlFormatInfo settings{.format = format};
        source = pictures.path(name);
        ASSERT_TRUE(KblSaveImageToFile(source.c_str(), image.get(), &settings, nullptr, nullptr, nullptr)) << name;
        // The planted 72 contradicts the real 300. The check after the loop fails if 8.jpg takes
        // it over from 7.png.
        if (format == pngFormat) // PNG files store the resolution elsewhere
            pictures.run("exiftool -q -overwrite_original -IFD0:XResolution=72 #/" + std::string(name));
        // With -f a missing tag is printed as "-", so the "-" at the end of the expected texts
        // means that exiftool had no warning.
        pictures.run("exiftool -n -f -p '$XMP:Subject $XMP:Rating $XMP-tiff:Orientation $IPTC:Keywords "
                     "$IFD0:Orientation $Artist $ISO $Warning' #/" +
                     std::string(name) + " > #/said.txt");
        const std::vector<uint8_t> said = pictures.bytes("said.txt");
        EXPECT_EQ(std::string(said.begin(), said.end()), texts + std::string("\n")) << name;
    }
    // Rounding is needed because PNG stores whole pixels per metre: 300 per inch become 11811,
    // which is read back as 299.9994.
    pictures.run("test $(convert #/8.jpg -units PixelsPerInch -format '%[fx:round(resolution.x)]' info:) = 300");
}

TEST(ForeignTexts, ComeFromPhotoshopFilesWithColorsAndResolution) {
    const ForeignPictures pictures;
    pictures.run("convert #/in.png -density 300 -units PixelsPerInch -profile "
                 "/usr/share/color/icc/ghostscript/a98.icc #/a.psd && exiftool -q -overwrite_original -XMP:Rating=4 "
                 "-IPTC:Keywords=boat -Artist=Anna -ISO=400 #/a.psd");
    const OwnedImage image(
        KblLoadImageFromFile(pictures.path("a.psd").c_str(), 0, 0, 0xFFFF, nullptr, nullptr, nullptr));
    const OwnedImage plain(KblLoadImageFromFile(pictures.path("a.psd").c_str(), 0, 0, 0, nullptr, nullptr, nullptr));
    // The profile must be available even if the fourth argument of the load was 0.
    EXPECT_TRUE(KblTransferColorProfile(plain.get(), OwnedImage(KBLCreateImage(2, 2, 24)).get()));
    for (const auto& [name, format] : {std::pair{"a.jpg", jpegFormat}, {"a.png", pngFormat}, {"a.tif", tiffFormat}}) {
        const tagKxlFormatInfo settings{.format = format};
        const std::string path = pictures.path(name);
        ASSERT_TRUE(KblSaveImageToFile(path.c_str(), image.get(), &settings, nullptr, nullptr, nullptr)) << name;
        // The exit status of a pipeline is that of its last command, so grep decides. Its ^ and $
        // also make extra texts or a warning fail.
        pictures.run("exiftool -f -p '$XMP:Rating $IPTC:Keywords $IFD0:Artist $ISO $ProfileDescription $Warning' " +
                     path + " | grep -q '^4 boat Anna 400 Artifex Software A98.* -$'");
        pictures.run("test $(convert " + path +
                     " -units PixelsPerInch -format '%[fx:round(resolution.x)]' info:) = 300");
    }
}
