// Commands of a window, grouped into families with a file for each. The window doesn't refer to the families, so a new
// one only needs a new file:
//
//     const CommandFamily<CBrowserWnd> selectionCommands{
//         {.id = SelectAll, .run = &CBrowserWnd::SelectAll},
//         {.id = SelectNone, .run = &CBrowserWnd::DeselectAll, .canRun = &CBrowserWnd::GetNewestSelected},
//     };
#pragma once

#include <functional>
#include <vector>

#include "platform/classes/cmd_ui.h"
#include "platform/classes/message_map.h"

template <typename Window>
struct WindowCommand {
    using Question = std::function<bool(Window&)>;

    UINT id = 0;
    std::function<void(Window&)> run;
    // Checked before each run, also for keys and buttons; if empty, the command is always enabled.
    Question canRun = {};
    Question isChecked = {}; // shows a check mark in menus and a pressed button in toolbars
    Question isChosen = {};  // the same for one of several alternatives, with a radio mark
};

template <typename Window>
class CommandFamily {
public:
    using Commands = std::vector<WindowCommand<Window>>;

    // To be constructed before the first window of that class. Families are therefore global constants.
    CommandFamily(std::initializer_list<WindowCommand<Window>> commands)
        : CommandFamily(Commands(commands)) {}
    explicit CommandFamily(const Commands& commands) {
        for (const WindowCommand<Window>& each : commands)
            entries().push_back(makeEntry(each));
    }

    // For the window's message map.
    static const std::vector<MessageEntry>& GetAll() { return entries(); }

private:
    static std::vector<MessageEntry>& entries() {
        static std::vector<MessageEntry> all;
        return all;
    }

    static MessageEntry makeEntry(const WindowCommand<Window>& command) {
        const auto run = [command](CCmdTarget& target, const MSG&) -> Answer {
            auto& window = static_cast<Window&>(target);
            if (!command.canRun || command.canRun(window)) command.run(window);
            return 0;
        };
        const auto update = [command](CCmdTarget& target, CCmdUI& ui) {
            auto& window = static_cast<Window&>(target);
            if (command.canRun) ui.Enable(command.canRun(window));
            if (command.isChecked) ui.SetCheck(command.isChecked(window));
            if (command.isChosen) ui.SetRadio(command.isChosen(window));
        };
        return {MessageEntry::Notice, 0, command.id, command.id, run, update};
    }
};
