// A drawing with the tools that every document has, and a host that keeps their commands.
#pragma once

#include <map>

#include "common/drawing/mapper.h"
#include "drawing/plugins/tool_providers.h"
#include "drawing_tools/base/test_page.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/standard/command_set.h"
#include "drawing_tools/standard/shape_tool_provider.h"
#include "platform/objects/component.h"

class TestCommands final : public Component<IVnxUIListener> {
public:
    static CommandSet registerIn(const Holder<IVnxUIManager>& manager, const GUID& id) {
        constexpr uint32_t count = 140;
        int state = -1;
        manager->RegisterState(&id, count, nullptr, false, &state);
        const auto host = Holder<TestCommands>::take(new TestCommands);
        for (uint32_t item = 0; item < count; ++item) {
            manager->SetItemValue(state, int(item), IVnxUIManager::enabled | IVnxUIManager::shown, false);
            manager->SetListener(state, item, host.get());
        }
        return {manager, id};
    }

private:
    HRESULT OnChange(int, int, int) override { return S_OK; }
    HRESULT PutData(int, int item, intptr_t given) override {
        data[item] = int32_t(given);
        return S_OK;
    }
    HRESULT GetData(int, int item, void* out) override {
        *static_cast<int32_t*>(out) = data[item];
        return S_OK;
    }
    std::map<int, int32_t> data;
};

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
