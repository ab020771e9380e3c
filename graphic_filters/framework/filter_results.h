// The results of filters: 0 or one of these codes. The host has a text for each.
#pragma once

enum FilterResult : int {
    filterDone = 0,
    cannotOpen = 7,
    tooManyPoints = 9,
    interpreterFailed = 10, // it couldn't be started, or ended early
    badPictureStart = 12,
    badPage = 13,
    missingData = 14,
    deviceFailed = 15,
    badOperation = 19,
    damagedCode = 21, // compressed data; also: the output can't be started
    noDriver = 22,
    tooLarge = 23, // the file needs more memory than allowed
    badPicture = 25,
    unknownFailure = 26,
    noMemory = 27,
    cancelledByUser = 61,
    badFont = 65,
    noPictures = 168, // pictures aren't possible in this version of the format
    onePageOnly = 169,
    driverMemory = 300,
    driverFile = 303, // an error of the output file or the drawing device
    driverCancelled = 901,
    noSetup = 5315,
    noSiblingFilter = 5318,
    refused = 5355, // the settings were cancelled
    unsupportedTag = 17665,
    pictureTooLarge = 17666,
    noTiff = -23,
    outOfTime = 41000, // the interpreter exceeded its time limit
};
