// A part of the palette: a dialog whose rows of buttons are commands of the window.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "platform/classes/dialog.h"
#include "tools/KVect5/palette/command_row.h"

struct PaletteLook {
    UINT dialog;
    std::span<const CommandRowLook> rows;
};

class PalettePage : public CDialog {
public:
    explicit PalettePage(const PaletteLook& look)
        : CDialog(look.dialog)
        , look(look) {}
    const PaletteLook& look;
    static constexpr int usualWidth = 200; // at 96 dpi

protected:
    const MessageMap& GetMessageMap() const override;
    void PrepareTemplate(DialogTemplate& description) override { description.width = usualWidth; }
    bool OnInitDialog() override;
    void OnOK() override {} // Enter ends nothing here
    void OnCancel() override {}
    Answer OnCommand(UINT id, int code, HWND control) override;

private:
    void OnIdleUpdateCmdUI();

    std::vector<std::unique_ptr<CommandRow>> rows;
};
