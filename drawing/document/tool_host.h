// The tools of a document: who gets an event first, who has the mouse, and what they draw over the views. Whatever
// happens to the document passes through here too, on its way to the host.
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
    void RemoveAllTools(); // the document goes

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
        bool isStarted = false; // it didn't refuse
    };
    using Tools = CFlagList<Attached>;
    static ToolPosition positionOf(Tools::Node* node) { return reinterpret_cast<ToolPosition>(node); }
    Tools::Node* nodeAt(ToolPosition position) const; // null: no tool stands there any more
    HRESULT attach(const Tools::Node& node, const GUID& id, void* startData);
    void remove(Tools::Node* node);

    Holder<IVnxView> find(const IVnxView* view) const; // empty when it has been closed
    template <typename Action>
    void forViews(Action action) const;
    template <typename Action>
    void forMarkedViews(IVnxView* view, Action action) const; // that show what tools draw; null: all of them
    void tellView(IVnxTool& tool, uint32_t code, IVnxView* view) const;

    HRESULT prepare(uint32_t code, void* data); // S_FALSE: nobody is to hear of it
    HRESULT changeActiveView(uint32_t code, const IVnxView* view);
    HRESULT editObjects(const InvokedItem& item) const;
    void drawMarks(IVnxView& view, IVnxTool* tool);

    // To other hosts it is a tool that passes everything on to its own.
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
    ToolPosition standardTool = nullptr; // behind which others are started
    // Views aren't held: they leave with their last user, and are looked up when they are needed.
    const IVnxView* activeView = nullptr;
    const IVnxView* capturingView = nullptr;
    int captures = 0;
    int hidings = 1; // of what tools show
    uint32_t nextTimer = 100;
    uint32_t buttons = 0; // HeldButton
    int suspensions = 0;
};
