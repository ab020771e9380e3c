// A page with the selecting tool at work, in a host that enables all of its commands.
#pragma once

#include "drawing_tools/base/test_page.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/selecting/select_tool.h"

class SelectingPage : public TestPage {
public:
    SelectingPage() {
        Holder<IVnxUIManager> ofDocument;
        document->GetUIManager(ofDocument.out());
        view->GetViewUIManager(ofView.out(), true);
        objectCommands.enable(*ofDocument, UIStates::document);
        viewCommands.enable(*ofView, UIStates::view);
        tell(ToolEvent::viewActivated);
    }
    ~SelectingPage() { tell(ToolEvent::viewDeactivated); }
    void tell(uint32_t code) const {
        ViewEvent event{.view = view.get()};
        tools->SendEvent(nullptr, code, &event);
    }
    void invoke(int item) const { invokeCommand(ofView.get(), UIStates::view, item); }

private:
    struct Commands {
        std::vector<int> values = std::vector<int>(140, IVnxUIManager::enabled);
        void enable(IVnxUIManager& manager, const GUID& state) {
            int index = -1;
            EXPECT_EQ(manager.RegisterState(&state, uint32_t(values.size()), values.data(), false, &index), S_OK);
        }
    } objectCommands, viewCommands;
    Holder<IVnxUIManager> ofView;
};
