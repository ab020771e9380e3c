// Lets the user choose a file with a picture or a drawing, and place it. The file is imported immediately, and its
// objects wait locked and far off the page. Import and placement are one undo step. If the tool ends without a
// placement, the import is undone.
#pragma once

#include <optional>

#include "drawing_tools/shapes/place_tool.h"
#include "drawing_tools/shapes/waiting_objects.h"

class CPlacePictureTool final : public CPlaceTool {
private:
    HRESULT OnAttach(HWND mainFrame) override;
    void OnDetach() override;
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;
    void OnCancel() override { takeBack(); }
    void OnDocumentNotify() override { leave(); }

    bool choose(HWND owner);
    bool import(IVnxView* shown, int onPage);
    HRESULT readFarAway(IVnxView* shown) const;
    void takeBack();
    // The name of the last undo step; null if there is none. Its address identifies the step.
    const char* newestStep() const;

    std::string path;
    std::optional<WaitingObjects> waiting;
    const char* importStep = nullptr;
    int page = 1;
};
