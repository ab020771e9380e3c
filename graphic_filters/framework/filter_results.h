// What filters answer: 0, or one of these codes. The host has a text for each.
#pragma once

enum FilterResult : int {
    filterDone = 0,
    cannotOpen = 7,
    tooManyPoints = 9,
    interpreterFailed = 10, // it couldn't be started, or broke off
    badPictureStart = 12,
    badPage = 13,
    missingData = 14,
    deviceFailed = 15,
    badOperation = 19,
    damagedCode = 21, // compressed data, or an output that can't be begun
    noDriver = 22,
    tooLarge = 23, // for the memory that a file may take
    badPicture = 25,
    unknownFailure = 26,
    noMemory = 27,
    cancelledByUser = 61,
    badFont = 65,
    noPictures = 168, // in this version of the format
    onePageOnly = 169,
    driverMemory = 300,
    driverFile = 303, // the output or the drawing device
    driverCancelled = 901,
    noSetup = 5315,
    noSiblingFilter = 5318,
    refused = 5355, // the settings were cancelled
    unsupportedTag = 17665,
    pictureTooLarge = 17666,
    noTiff = -23,
    outOfTime = 41000, // the interpreter worked longer than a file may take
};
