// The tags that refer to other Exif directories, and tags that describe the picture rather than the structure of the
// file.
#pragma once

#include <algorithm>
#include <iterator>

enum ExifTag : int {
    orientationTag = 274,
    dateOfChangeTag = 306,
    stripOffsetsTag = 273,
    stripSizesTag = 279,
    resolutionAcrossTag = 282,
    resolutionDownTag = 283,
    subDirectoriesTag = 330,
    thumbnailOffsetTag = 513,
    thumbnailSizeTag = 514,
    cameraTag = 34665, // refers to the directory of the camera data
    placeTag = 34853,  // refers to the GPS directory
    makerNoteTag = 37500,
    commentTag = 37510,
    widthTag = 40962,
    heightTag = 40963,
    interoperabilityTag = 40965
};

// Whether the tag contains information by users or programs that is independent of the file format.
constexpr bool describesPicture(int tag) {
    constexpr int tags[] = {269, 270, 271, 272,   274,   282,   283,   285,   296,   297,   305,   306,  315,
                            316, 318, 319, 18246, 18249, 33432, 40091, 40092, 40093, 40094, 40095, 50341};
    return std::find(std::begin(tags), std::end(tags), tag) != std::end(tags);
}

// Whether the tag contains an address of data that belong to another tag or directory.
constexpr bool leadsElsewhere(int tag) {
    constexpr int tags[] = {stripOffsetsTag,    stripSizesTag,    324,       325,      subDirectoriesTag,
                            thumbnailOffsetTag, thumbnailSizeTag, cameraTag, placeTag, interoperabilityTag};
    return std::find(std::begin(tags), std::end(tags), tag) != std::end(tags);
}
