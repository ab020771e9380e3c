// A drawing with the tools that every document has, and their commands.
#pragma once

#include "common/drawing/mapper.h"
#include "drawing/plugins/tool_providers.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/standard/shape_tool_provider.h"
#include "drawing_tools/standard/test_commands.h"

class StandardPage : public TestPage {
public:
    StandardPage() {
        Holder<IVnxUIManager> ofDocument, ofView;
        document->GetUIManager(ofDocument.out());
        view->GetViewUIManager(ofView.out(), true);
        commands = TestCommands::registerIn(ofDocument, UIStates::document);
        viewCommands = TestCommands::registerIn(ofView, UIStates::view);
        ToolPosition position = nullptr;
        EXPECT_EQ(provider->LoadTools(tools.get(), &position), S_OK);
        activateView(ToolEvent::viewActivated);
    }
    ~StandardPage() { activateView(ToolEvent::viewDeactivated); }

    POINT documentPoint(POINT inWindow) const {
        Holder<IVnxMapper> mapper;
        POINT point;
        view->GetDefaultMapper(mapper.out());
        mapper->TransformPoints(&inWindow, &point, 1, {IVnxMapper::toDocument});
        return point;
    }

    CommandSet commands, viewCommands;
    const Holder<IVnxToolProvider> provider =
        Holder<IVnxToolProvider>::query(toolServer().make(CLSID_ShapeToolProvider).get());

private:
    void activateView(uint32_t event) const {
        ViewEvent active{.view = view.get()};
        tools->SendEvent(nullptr, event, &active);
    }
};
