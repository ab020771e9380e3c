// Asks for a picture or a drawing and places it. Until then it waits far off the page, where nobody can reach it.
// Import and placement are one step; whatever ends the placement takes the import back.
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
    const char* newestStep() const; // steps are told apart by where their names lie; null: there is none

    std::string path;
    std::optional<WaitingObjects> waiting;
    const char* importStep = nullptr;
    int page = 1;
};
