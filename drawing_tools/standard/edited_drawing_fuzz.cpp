// Opens a damaged drawing and edits each object with the tool that a double click starts. It must be possible to undo
// everything.
#include <algorithm>
#include <cstring>

#include "common/components/component_calls.h"
#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "common/drawing/mapper.h"
#include "common/drawing/objects.h"
#include "common/drawing/selection.h"
#include "common/drawing/views.h"
#include "drawing/document/document_filter.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/undo.h"
#include "drawing/files/native_file.h"
#include "drawing/objects/text_services.h"
#include "drawing/plugins/tool_providers.h"
#include "drawing/services/library.h"
#include "drawing/services/streams.h"
#include "drawing_tools/base/tool_messages.h"
#include "drawing_tools/base/tool_server.h"
#include "drawing_tools/standard/shape_tool_provider.h"
#include "platform/base/memory_block.h"
#include "platform/desktop/memory_host.h"

namespace {
// Limits on the work done for one input: a damaged file can hold very many pages and objects.
// `side` is also the width and height of the window in pixels.
constexpr int side = 240, mostPages = 3, mostObjects = 6;

// Hands each message to the view stored as a property of the window. Without a view, or if the
// view doesn't answer S_OK, Windows handles the message as usual.
LRESULT showView(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const MSG heard{window, message, wParam, lParam};
    auto* view = static_cast<IVnxView*>(GetProp(window, "view"));
    return view && view->ProcessMessage(&heard) == S_OK ? 0 : DefWindowProc(window, message, wParam, lParam);
}

// One document with its view, made anew for each input. The calls must come in the order read(),
// show(), edit(), undoAll(), because show() creates the view that edit() uses. Members are
// destroyed in reverse order, so the view goes first and the document last.
class OpenedDrawing {
public:
    explicit OpenedDrawing(HWND window)
        : window(window) {
        KceCreateInstance(CLSID_VnxDocument, nullptr, 1, IVnxDocument::iid, document.outVoid());
        document->InitNew(0, false, false, nullptr, nullptr);
        document->GetSelection(selection.out());
        document->GetUndoManager(undo.out());
        // The tool host is another interface of the same document, not an object of its own.
        tools = Holder<IVnxToolHost>::query(document.get());
    }
    ~OpenedDrawing() {
        // The window outlives this drawing and its property is a plain pointer, so it is cleared
        // before the view goes. Later messages then end in DefWindowProc.
        SetProp(window, "view", nullptr);
        // Otherwise the tools keep references to the view and its threads.
        if (view) tellTools(ToolEvent::viewDeactivated);
        document->Deactivate();
    }

    // Needs at least sizeof(NativeHeader) bytes, because a header is written over the start of the
    // block. Returns false if the stream can't be opened or no page comes out of it.
    bool read(const uint8_t* data, size_t size) {
        const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, size);
        std::memcpy(BlockLock<char>(block).get(), data, size);
        // The start of the input is replaced by a default header with the true size, so the input
        // only decides what follows the header.
        NativeHeader head;
        head.fileSize = uint32_t(size);
        std::memcpy(BlockLock<char>(block).get(), &head, sizeof head);
        Holder<IVnxStream> stream;
        uintptr_t cookie = 0;
        KmfOpenStreamOnHGlobal(stream.out(), block, &cookie);
        KmfGetHGlobalInStream(cookie, nullptr);
        // Covers the import up to the return, so that undoAll() ends at the drawing as it was read
        // instead of taking the import back too.
        const UndoPause pause(document.get());
        const auto file = Holder<IVnxDocumentFile>::query(document.get());
        tagVNXOPENRECORD record;
        if (file->OpenStream(0, stream.get(), nullptr, &record, 0) != S_OK) return false;
        record.flags |= tagVNXOPENRECORD::wholeDocument;
        record.page = -1;
        record.keepsLayers = record.allPages = true;
        // Any success code will do, as a damaged file may be read in part, but at least one page
        // must have arrived.
        return SUCCEEDED(file->ImportPages(&record, nullptr)) && document->GetPageCount() > 0;
    }

    void show() {
        Holder<IVnxDocumentViews>::query(document.get())->CreateView(view.out(), window, 0);
        // From here on showView() passes messages to the view, so this comes before the focus and
        // any input.
        SetProp(window, "view", view.get());
        const RECT all = {0, 0, side, side};
        view->SetClient(&all);
        ToolPosition position = nullptr;
        Holder<IVnxToolProvider>::query(toolServer().make(CLSID_ShapeToolProvider).get())
            ->LoadTools(tools.get(), &position);
        // Sent after LoadTools(), so that the loaded tools hear of the view. The destructor sends
        // the counterpart.
        tellTools(ToolEvent::viewActivated);
        tools->SendEvent(nullptr, ToolEvent::showMarks, nullptr);
        document->Activate();
        // Typed keys name no window, unlike drags and clicks, so they depend on the focus.
        SetFocus(window);
    }

    void edit() {
        // Counts down to page 0 inclusive: a document with five pages gets the passes 3, 2, 1, 0,
        // one with a single page 1, 0.
        for (int page = std::min(document->GetPageCount(), mostPages); page >= 0; --page) {
            view->SetCurrentPage(page);
            selection->SelectAll(page);
            // Takes the outermost groups apart, so that their members are edited one by one.
            selection->Ungroup();
            // editSelected() ends by deleting its object, so the first object is a new one each
            // time. The limit also ends the loop if deleting fails.
            for (int i = 0; i < mostObjects && selectFirst(page); ++i)
                editSelected();
        }
    }

    // Copied into a vector so that two results compare element by element. Only numbers of objects
    // are compared, not their contents.
    std::vector<int32_t> count() const {
        tagVNXDOCSTATISTICS statistics;
        document->GetStatistics(&statistics);
        return {std::begin(statistics.objects), std::end(statistics.objects)};
    }
    // Anything but S_OK ends the loop, both an empty list and a failed step.
    void undoAll() const {
        while (undo->Undo() == S_OK)
            continue;
    }

private:
    void tellTools(uint32_t event) const {
        // Lives only during SendEvent(), so a receiver must not keep its address.
        ViewEvent shown{.view = view.get()};
        tools->SendEvent(nullptr, event, &shown);
    }

    void editSelected() {
        // Brings the object into the window, where the mouse can reach it. The place in pixels has
        // to be read after this, since zooming changes it.
        view->Zoom(IVnxView::selectedObjects, nullptr);
        const RECT place = selectedPlace();
        const POINT corner = {place.left, place.top}, middle = {(place.left + place.right) / 2, place.bottom};
        if (startTool()) {
            memoryHost().drag(window, corner, {corner.x + 20, corner.y + 15});
            memoryHost().click(window, middle);
            memoryHost().type("ab");
            memoryHost().press(VK_LEFT);
            tools->SendEvent(nullptr, ToolMessage::leave, nullptr);
        }
        // Also done for objects without a tool of their own, and after the tool has left, so here
        // the drag meets whatever tool is active by default.
        memoryHost().drag(window, middle, corner);
        selection->ConvertToShapes();
        selection->DeleteSelected();
    }

    // Finds the first object by selecting everything, then selects it alone. Its data are copied
    // before DeselectAll(), because the position belongs to the selection that is being cleared.
    // False on a page without selectable objects.
    bool selectFirst(int page) const {
        tagOBJECTDATA object;
        selection->SelectAll(page);
        CStdNode* first = selection->GetFirstPosition();
        const bool isThere = first && selection->GetObjectDataAt(first, &object) == S_OK;
        selection->DeselectAll();
        return isThere && selection->SelectObject(&object) == S_OK;
    }
    // In pixels, clipped to the window.
    RECT selectedPlace() const {
        const tagSELECTIONINFO* info = nullptr;
        Holder<IVnxMapper> mapper;
        selection->GetInfo(&info);
        view->GetDefaultMapper(mapper.out());
        const POINT corners[] = {{info->bounds.left, info->bounds.top}, {info->bounds.right, info->bounds.bottom}};
        POINT pixels[2];
        mapper->TransformPoints(corners, pixels, 2, {0});
        // Clamped to 0 to 210, so the drag by 20 and 15 pixels in editSelected() ends at 230 and
        // 225 at most, still inside the 240 pixels of the window.
        for (POINT& pixel : pixels)
            pixel = {std::clamp<int32_t>(pixel.x, 0, side - 30), std::clamp<int32_t>(pixel.y, 0, side - 30)};
        return {pixels[0].x, pixels[0].y, pixels[1].x, pixels[1].y};
    }
    // False if the object isn't a drawn object, names no tool, or its tool can't be created or
    // started. editSelected() then skips the input meant for the tool.
    bool startTool() const {
        Holder<IUnknown> object;
        CLSID id;
        selection->GetObjectAt(selection->GetFirstPosition(), object.out());
        const auto drawn = Holder<IVnxDrawObject>::query(object.get());
        if (!drawn || drawn->GetToolCLSID(&id) != S_OK) return false;
        const auto tool = createTool(id);
        return tool && tools->StartTool(tool.get(), {}, nullptr, {}, nullptr) == S_OK;
    }

    const HWND window;
    Holder<IVnxDocument> document;
    Holder<IVnxSelection> selection;
    Holder<IVnxUndoManager> undo;
    Holder<IVnxToolHost> tools;
    Holder<IVnxView> view;
};

HWND openWindow() {
    memoryHost();
    if (FAILED(KmfInit(0, 0, nullptr))) std::abort();
    KmfBeginFontSubstitution(); // suppresses messages about missing fonts
    // Without CS_DBLCLKS Windows would send no double click messages to this window.
    RegisterClass({CS_DBLCLKS, showView, LoadCursor(StockCursor::Arrow), nullptr, "EditedDrawing"});
    return CreateWindowEx(0, "EditedDrawing", "", WS_VISIBLE | WS_POPUP, 0, 0, side, side, nullptr, 0, nullptr);
}
} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // Created once and shared by all inputs of the process.
    static const HWND window = openWindow();
    OpenedDrawing drawing(window);
    if (size < sizeof(NativeHeader) || !drawing.read(data, size)) return 0;
    drawing.show();
    const auto before = drawing.count();
    drawing.edit();
    drawing.undoAll();
    // Aborting is how the fuzzer learns that an input has failed.
    if (drawing.count() != before) std::abort();
    return 0;
}
