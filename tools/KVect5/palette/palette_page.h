// A part of the palette: a dialog whose buttons are commands of the window, and whose fields set values for the tools.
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
    bool (*isShown)(const HostState& commands) = nullptr; // null: always shown
    bool beginsGroup = false;                             // begins a new group, with a line above
};

class PalettePage : public CDialog {
public:
    explicit PalettePage(const PaletteLook& look)
        : CDialog(look.dialog)
        , look(look) {}
    const PaletteLook& look;
    static constexpr int usualWidth = 200; // in pixels at 96 dpi

    virtual void connect(const Holder<HostState>& commandsOfDocument, const LengthUnit& unit);
    virtual void showValue(int item);

protected:
    const MessageMap& GetMessageMap() const override;
    void PrepareTemplate(DialogTemplate& description) override { description.width = usualWidth; }
    bool OnInitDialog() override;
    void OnOK() override {} // Enter must not close the dialog
    void OnCancel() override {}
    Answer OnCommand(UINT id, int code, HWND control) override;
    RECT takeRoom(int control); // removes a placeholder and returns its position

    Holder<HostState> commands; // the document's commands; null without a document

private:
    void OnIdleUpdateCmdUI();

    std::vector<std::unique_ptr<CommandRow>> rows;
    std::vector<std::unique_ptr<ValueField>> values;
};
