// A page with the tools that each document starts, and their commands.
#pragma once

#include "common/drawing/mapper.h"
#include "drawing/objects/style_transport.h"
#include "drawing/plugins/tool_providers.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/standard/shape_tool_provider.h"
#include "drawing_tools/standard/test_commands.h"
#include "imaging/core/owned_image.h"
#include "imaging/effects/fills.h"

class StandardPage : public TestPage {
public:
    // The order matters. The command states must exist before LoadTools(), since the tool host
    // looks them up when it is attached, and a set made too early stays unconnected. The view is
    // activated last, so that the tools just started receive the event and connect to its
    // commands.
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
    // Runs before the members are destroyed, so the tools can still let go of the view.
    ~StandardPage() { activateView(ToolEvent::viewDeactivated); }

    // Uses the current mapping of the view, so the same pixel gives another point after scrolling
    // or zooming.
    POINT documentPoint(POINT inWindow) const {
        Holder<IVnxMapper> mapper;
        POINT point;
        view->GetDefaultMapper(mapper.out());
        mapper->TransformPoints(&inWindow, &point, 1, {IVnxMapper::toDocument});
        return point;
    }

    // The small image is stretched to the given window pixels. Its style has to be made first,
    // because the record refers to the style by its number.
    void addPicture(const RECT& pixels, COLORREF color) const {
        const OwnedImage image(KBLCreateImage(40, 30, 24));
        KBLFillImageByRGBColor(image.get(), color);
        const ShapeImport import(*document);
        StyleReference style{.role = bitmapRole};
        styleTransportBitmap(&style.id, import.file(), import.target(), 0, image.get());
        auto record = makeShapeRecord(recordBitmap, frameAround(at(pixels)), BitmapBody(), {&style, 1});
        EXPECT_EQ(import.add(1, record.header()), S_OK);
    }

    CommandSet commands, viewCommands;
    // Made through the tool server instead of directly, so these tests also cover the registration
    // of the class. It is ready before the constructor's body uses it.
    const Holder<IVnxToolProvider> provider =
        Holder<IVnxToolProvider>::query(toolServer().make(CLSID_ShapeToolProvider).get());

private:
    // The event lives only during the call, so a tool must not keep its address.
    void activateView(uint32_t event) const {
        ViewEvent active{.view = view.get()};
        tools->SendEvent(nullptr, event, &active);
    }
};
