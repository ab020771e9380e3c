// A document of the earlier version: its pages and what belongs to all of them.
#pragma once

#include <memory>
#include <vector>

#include "v3_engine/document/pictures.h"
#include "v3_engine/document/undo_record.h"
#include "v3_engine/geometry/measure.h"
#include "v3_engine/texts/text_style.h"

class CV3DocData {
public:
    const CV3Measure& GetMeasure() const { return measure; }
    const std::shared_ptr<CV3Pictures>& GetPictures() const { return pictures; }
    const std::shared_ptr<CV3TextStyles>& GetTextStyles() const { return textStyles; }

    bool IsRecordingUndo() const { return isRecording; }
    void AddUndoRecord(CV3UndoRecord record) { undoRecords.push_back(std::move(record)); }

private:
    CV3Measure measure;
    std::shared_ptr<CV3Pictures> pictures = std::make_shared<CV3Pictures>();
    std::shared_ptr<CV3TextStyles> textStyles = std::make_shared<CV3TextStyles>();
    bool isRecording = false;
    std::vector<CV3UndoRecord> undoRecords;
};
