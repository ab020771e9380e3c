// Manages the tools of a document: the order in which they receive events, mouse capture, and what they draw over the
// views. All notifications of the document pass through it on their way to the host.
#pragma once

#include "common/drawing/views.h"
#include "drawing/document/document_part.h"
#include "drawing/services/tool_events.h"
#include "platform/base/guarded_list.h"

class CToolHost final : public DocumentPart<IVnxToolHost> {
public:
    explicit CToolHost(IUnknown& component)
        : DocumentPart(component)
        , component(component)
        , self(component, *this) {}
    IVnxTool& asTool() { return self; }

    HRESULT SendEvent(IVnxTool* sender, uint32_t code, void* data) override;
    HRESULT Broadcast(IVnxTool* sender, uint32_t code, void* data) override;
    HRESULT LoadProviderTools() override;
    HRESULT GetProviderValue(ToolPosition* position) override;
    HRESULT StartTool(IVnxTool* tool, const GUID& id, void* startData, const ToolPlace& place,
                      ToolPosition* started) override;
    HRESULT FindTool(IVnxTool* tool, ToolPosition* position) override;
    HRESULT RemoveToolByPointer(IVnxTool* tool) override;
    HRESULT RemoveTool(ToolPosition position) override;
    void RemoveAllTools(); // called when the document is destroyed

    HRESULT CaptureMouse(IVnxView* view) override;
    HRESULT ReleaseMouse(IVnxView* view) override;
    HRESULT StartTimer(IVnxView* view, uint32_t milliseconds, uint32_t* timer) override;
    HRESULT StopTimer(IVnxView* view, uint32_t timer) override;
    HRESULT GetInputState(uint32_t* held) override;

    HRESULT RefreshFeedback(IVnxView* view, IVnxTool* tool) override;
    HRESULT DrawFeedback(IVnxView* view, IVnxTool* tool) override;
    HRESULT SuspendFeedback(bool suspend) override;

private:
    struct Attached {
        Holder<IVnxTool> tool;
        bool isStarted = false; // it accepted the attach event
    };
    using Tools = CFlagList<Attached>;
    static ToolPosition positionOf(Tools::Node* node) { return reinterpret_cast<ToolPosition>(node); }
    Tools::Node* nodeAt(ToolPosition position) const; // null: the tool has been removed
    HRESULT attach(const Tools::Node& node, const GUID& id, void* startData);
    void remove(Tools::Node* node);

    Holder<IVnxView> find(const IVnxView* view) const; // empty if it has been closed
    template <typename Action>
    void forViews(Action action) const;
    template <typename Action>
    // For views that show the marks of tools; null: all of them.
    void forMarkedViews(IVnxView* view, Action action) const;
    void tellView(IVnxTool& tool, uint32_t code, IVnxView* view) const;

    HRESULT prepare(uint32_t code, void* data); // updates the state; S_FALSE: don't send the event
    HRESULT changeActiveView(uint32_t code, const IVnxView* view);
    HRESULT editObjects(const InvokedItem& item) const;
    void drawMarks(IVnxView& view, IVnxTool* tool);

    // The host as a tool of another host: forwards each event to the tools of this one.
    class Tool final : public DocumentPart<IVnxTool> {
    public:
        Tool(IUnknown& component, CToolHost& host)
            : DocumentPart(component)
            , host(host) {}
        HRESULT OnEvent(IVnxTool* sender, uint32_t code, void* data) override {
            return host.SendEvent(sender, code, data);
        }

    private:
        CToolHost& host;
    };

    IUnknown& component;
    Tool self;
    Tools tools;
    ToolPosition standardTool = nullptr; // other tools are inserted after this one
    // Not owning: a view may be destroyed at any time, so use find() before each access.
    const IVnxView* activeView = nullptr;
    const IVnxView* capturingView = nullptr;
    int captures = 0;
    int hidings = 1; // hideMarks events without a showMarks; 0: the marks are visible
    uint32_t nextTimer = 100;
    uint32_t buttons = 0; // HeldButton
    int suspensions = 0;
};
