// Sets the picture's clip for each painted object, with as few changes as possible.
#pragma once

#include "graphic_filters/import/psimport/path_operations.h"

struct ClipArea {
    int group = 0; // together with `path`, identifies the area
    const Outline* path = nullptr;
    bool isEvenOdd = false;
    Matrix matrix; // to the picture's units
};

class ClipSwitch {
public:
    explicit ClipSwitch(OperationDevice& device)
        : device(device) {}

    // Clips to the intersection of the areas. The next object lies within `painted`, so rectangles that contain that
    // are omitted.
    void use(const std::vector<ClipArea>& areas, const RealBox& painted);
    // Clips to the intersection of the areas and to the box. For objects of any size.
    void useBox(const std::vector<ClipArea>& areas, const RealBox& box);
    void startPage(); // resets the clip

private:
    void use(const std::vector<ClipArea>& areas, const RealBox& box, const RealBox& painted);
    void useRectangle(const RealBox& wanted, const RealBox& painted);

    OperationDevice& device;
    std::vector<ClipArea> active; // areas that aren't rectangles; they are the protection regions 1, 2 and so on
    RealBox rectangle = RealBox::everything();
};
