// The tags that lead from one directory of Exif data to another, and those that say nothing of how a file is built.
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
    cameraTag = 34665, // the directory of the camera's data
    placeTag = 34853,  // that of the place
    makerNoteTag = 37500,
    commentTag = 37510,
    widthTag = 40962,
    heightTag = 40963,
    interoperabilityTag = 40965
};

// What people and programs say about a picture, whatever file it lies in.
constexpr bool describesPicture(int tag) {
    constexpr int tags[] = {269, 270, 271, 272,   274,   282,   283,   285,   296,   297,   305,   306,  315,
                            316, 318, 319, 18246, 18249, 33432, 40091, 40092, 40093, 40094, 40095, 50341};
    return std::find(std::begin(tags), std::end(tags), tag) != std::end(tags);
}

// Addresses of data that another tag or directory is about.
constexpr bool leadsElsewhere(int tag) {
    constexpr int tags[] = {stripOffsetsTag,    stripSizesTag,    324,       325,      subDirectoriesTag,
                            thumbnailOffsetTag, thumbnailSizeTag, cameraTag, placeTag, interoperabilityTag};
    return std::find(std::begin(tags), std::end(tags), tag) != std::end(tags);
}
