// A page with all tools that a document has, in a host that keeps their commands.
#pragma once

#include "drawing/plugins/tool_providers.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/standard/shape_tool_provider.h"
#include "drawing_tools/standard/test_commands.h"

class SelectingPage : public TestPage {
public:
    SelectingPage() {
        Holder<IVnxUIManager> ofDocument, ofView;
        ToolPosition position = nullptr;
        document->GetUIManager(ofDocument.out());
        view->GetViewUIManager(ofView.out(), true);
        commands = TestCommands::registerIn(ofDocument, UIStates::document);
        viewCommands = TestCommands::registerIn(ofView, UIStates::view);
        const auto provider = Holder<IVnxToolProvider>::query(toolServer().make(CLSID_ShapeToolProvider).get());
        EXPECT_EQ(provider->LoadTools(tools.get(), &position), S_OK);
        tell(ToolEvent::viewActivated);
        commands.invoke(ObjectCommands::defaultTool);
    }
    ~SelectingPage() { tell(ToolEvent::viewDeactivated); }

    void drag(POINT from, POINT to, int key = 0) const { // which is held meanwhile
        if (key) memoryHost().holdKey(key);
        memoryHost().drag(window, from, to);
        if (key) memoryHost().releaseKey(key);
    }
    CommandSet commands, viewCommands;

private:
    void tell(uint32_t code) const {
        ViewEvent event{.view = view.get()};
        tools->SendEvent(nullptr, code, &event);
    }
};
