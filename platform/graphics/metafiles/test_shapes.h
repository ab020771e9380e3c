// An OutlineRecorder for tests that stores all that it receives.
#pragma once

#include <vector>

#include "platform/graphics/metafiles/outline_recorder.h"

// Keeps shapes, pictures and texts in separate lists, each in order of arrival, so the order
// between the kinds is lost. While `wantsLetters` is off, letters() refuses each line and stores
// nothing of it.
class HeardShapes : public OutlineRecorder {
public:
    std::vector<DrawnShape> shapes;
    std::vector<DrawnPicture> pictures;
    std::vector<DrawnText> texts;
    bool wantsLetters = true;

    void shape(DrawnShape&& shape) override { shapes.push_back(std::move(shape)); }
    void picture(DrawnPicture&& picture) override { pictures.push_back(std::move(picture)); }
    bool letters(const DrawnText& text) override {
        if (wantsLetters) texts.push_back(text);
        return wantsLetters;
    }
};
