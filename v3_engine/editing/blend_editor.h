// Edits the path along which a blend runs. When an end of the path is moved, the object that it joins moves too.
#pragma once

#include "v3_engine/editing/node_editor.h"

class V3BlendEditor final : public V3NodeEditor {
public:
    using V3NodeEditor::V3NodeEditor;

private:
    const CV3Polyline* GetLine() const override;
    void Change(std::vector<PathNode> nodes, bool closed) override;
    bool IsPathSeen() const override { return false; }
    bool JoinsLines() const override { return false; }
};
