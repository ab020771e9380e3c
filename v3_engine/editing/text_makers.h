// Draws new frame texts and tables, and starts the editor for their contents.
#pragma once

#include "v3_engine/editing/frame_maker.h"

class V3WritingMaker : public V3FrameMaker {
public:
    using V3FrameMaker::V3FrameMaker;

private:
    void OnMade(const CV3Place& place) final;
};

class V3FrameTextMaker final : public V3WritingMaker {
public:
    using V3WritingMaker::V3WritingMaker;

private:
    std::shared_ptr<CV3Object> Make(const Frame& frame) override;
};

class V3TableMaker final : public V3WritingMaker {
public:
    using V3WritingMaker::V3WritingMaker;

private:
    std::shared_ptr<CV3Object> Make(const Frame& frame) override;
};
