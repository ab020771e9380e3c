// A part of the palette: a dialog whose buttons are commands of the window, and whose fields are values that tools
// read.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "drawing/services/host_state.h"
#include "platform/classes/dialog.h"
#include "tools/KVect5/palette/command_row.h"
#include "tools/KVect5/values/value_field.h"

struct PaletteLook {
    UINT dialog;
    std::span<const CommandRowLook> rows;
    std::span<const ValueLook> values = {};
    bool (*isShown)(const HostState& commands) = nullptr; // null: always
    bool beginsGroup = false;                             // with a line above it
};

class PalettePage : public CDialog {
public:
    explicit PalettePage(const PaletteLook& look)
        : CDialog(look.dialog)
        , look(look) {}
    const PaletteLook& look;
    static constexpr int usualWidth = 200; // at 96 dpi

    virtual void connect(const Holder<HostState>& commandsOfDocument, const LengthUnit& unit);
    virtual void showValue(int item);

protected:
    const MessageMap& GetMessageMap() const override;
    void PrepareTemplate(DialogTemplate& description) override { description.width = usualWidth; }
    bool OnInitDialog() override;
    void OnOK() override {} // Enter ends nothing here
    void OnCancel() override {}
    Answer OnCommand(UINT id, int code, HWND control) override;
    RECT takeRoom(int control); // that the dialog has kept for a control of another kind

    Holder<HostState> commands; // of the document; null: there is none

private:
    void OnIdleUpdateCmdUI();

    std::vector<std::unique_ptr<CommandRow>> rows;
    std::vector<std::unique_ptr<ValueField>> values;
};
