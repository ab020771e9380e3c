// Keeps the picture's clip as each paint wants it, with as few changes as possible.
#pragma once

#include "graphic_filters/import/psimport/path_operations.h"

struct ClipArea {
    int group = 0; // with the path: the same pair is the same area
    const Outline* path = nullptr;
    bool isEvenOdd = false;
    Matrix matrix; // to the picture's units
};

class ClipSwitch {
public:
    explicit ClipSwitch(OperationDevice& device)
        : device(device) {}

    // Only what lies in all areas is seen. What is painted next lies within the bounds, so that rectangles around them
    // needn't be told.
    void use(const std::vector<ClipArea>& areas, const RealBox& painted);
    // What is painted next ends at the box, however far it reaches.
    void useBox(const std::vector<ClipArea>& areas, const RealBox& box);
    void startPage(); // without any clip

private:
    void use(const std::vector<ClipArea>& areas, const RealBox& box, const RealBox& painted);
    void useRectangle(const RealBox& wanted, const RealBox& painted);

    OperationDevice& device;
    std::vector<ClipArea> active; // what isn't a rectangle, at the regions 1, 2 and so on
    RealBox rectangle = RealBox::everything();
};
