// What an editor shows: a picture, an animation or the pages of a drawing. The window around it doesn't know which: it
// asks by number what the view can do, and the view's tools get the mouse and the keys.
#pragma once

#include <span>

#include "photo_browser/base/app_context.h"
#include "platform/classes/wnd.h"

class CEditorTool;
enum class MouseButton;
struct CropSpec;

enum class ViewCommand { // those without a "does" only tell whether something can be done
    ZoomIn = 1,
    ZoomOut = 2,
    Listed = 3,
    ZoomFactors = 4,
    FitToWindow = 5,
    SaveSelection = 6,
    Save = 7,
    Copy = 8,
    Information = 9,      // does
    Print = 10,           // does
    Transform = 11,       // does; a way of turning or mirroring
    Filter = 12,          // does; a page of the filter dialog
    Crop = 13,            // does
    SelectionShape = 14,  // does; a CropSpec
    Undo = 15,            // does
    ApplyCorrection = 16, // does; whether the corners are cut away
    RedEyeSize = 17,      // does; the radius
    HasSelection = 18,
    PageCommand = 19, // does, as all that follow
    SelectAll = 20,
    CopyItself = 21,
    PasteItself = 22
};

enum EditorToolNumber {
    NoTool = 0,
    ZoomTool,
    HandTool,
    SelectionTool,
    StraightenTool,
    PerspectiveTool,
    RedEyeTool,
    // Of pages; SelectionTool chooses what stands on them.
    EditTextsTool,
    PicturePlaceTool,
    TextPlaceTool
};

// The window around a view, as the view sees it.
class EditorHost {
public:
    virtual ~EditorHost() = default;
    virtual HWND HostWindow() const = 0;
    virtual CAppContext& GetAppContext() const = 0;
    virtual const std::string& GetPath() const = 0; // "" for a new document
    virtual const std::string& GetTitle() const = 0;
    virtual bool IsFullScreen() const = 0;
    virtual bool IsSeen() const { return true; }                       // something of it is on the screen already
    virtual void SetModified(bool on) = 0;                             // the title tells it
    virtual void SetStatusText(int pane, const std::string& text) = 0; // 1: size and page, 2: pointer or selection
    virtual void SetZoomValue(float factor) = 0;                       // 0: fitted to the window
    virtual bool SelectTool(int number) = 0;
    virtual int GetSelectedTool() const = 0;
    virtual void OnFileRead() {}                       // what came in the background is there, or the view stays empty
    virtual void OnPageValue(int item) { (void)item; } // of ObjectCell: what pages say of their texts has changed
};

struct SaveRequest {
    std::string path;           // afterwards where it was written: the name may follow the format
    std::string origin;         // the file that it comes from; "": none
    bool originIsNewer = false; // somebody has written it since: what it tells of itself counts
    bool keepsFormat = false;   // else the user is asked for the format
    bool selectionOnly = false; // all of it when nothing is selected
    bool dropsData = false;     // afterwards: the user has left out what the file told of itself
};

COLORREF NoticeColor(COLORREF ground); // of a text where nothing is shown: the user chooses the ground

class CKpxEditorView : public CWnd {
public:
    struct Command {
        ViewCommand number;
        bool (*canRun)(const CKpxEditorView& view) = nullptr; // null: always
        void (*run)(CKpxEditorView& view, intptr_t argument) = nullptr;
    };

    explicit CKpxEditorView(std::span<const Command> commands)
        : commands(commands) {}
    ~CKpxEditorView() override;

    // ---- documents; false: the user has been told, or doesn't want it
    virtual void SetEditorWnd(EditorHost* window) { host = window; }
    virtual bool OpenFile(const std::string& path);
    virtual bool IsEmpty() const { return false; } // its file hasn't been read yet, or can't be
    virtual bool SaveFile(SaveRequest& request);
    virtual void FinishEdits() {} // before somebody asks whether there are changes
    virtual bool CanReplace(const std::string& path) const { return (void)path, true; } // else it wants a new name
    virtual void KeepUnsaved(const std::string& name) { (void)name; } // the desktop ends: nothing can be asked
    virtual bool CopyToDataObject(IDataObject* data, bool selectionOnly);
    virtual std::string GetDocumentName() const { return ""; } // under which it is offered; "": its file's
    virtual void CloseDocument() {}
    virtual void OnEditorSetFocus() {}
    virtual void OnEditorKillFocus() {}
    virtual int GetPageCount() const { return 1; }
    virtual int GetCurrentPage() const { return 1; } // from 1
    virtual void SetCurrentPage(int) {}

    // ---- commands and tools
    bool IsCommandEnabled(ViewCommand number) const;
    void DoCommand(ViewCommand number, intptr_t argument = 0);
    virtual bool IsToolAvailable(int) const { return false; }
    virtual CEditorTool* GetTool(int) { return nullptr; }
    virtual bool SetTool(int number); // false: it has no such tool, and none is active now
    virtual int GetCurrentTool() const { return toolNumber; }
    virtual bool IsEditingText() const { return false; } // nobody else's shortcuts must work
    virtual bool KeepsKey(int key) const;                // it is no shortcut now
    UINT GetOpenStep() const;                            // of the tool: a command; 0: nothing waits
    void DropOpenStep();
    bool IsKeyConsumed() const { return keyConsumed; } // by the tool, the last one
    virtual bool CanPanWithMiddleButton() const { return true; }
    virtual void OnImageReplaced(bool sizeChanged) { (void)sizeChanged; }

    // ---- zoom and scrolling; points are the window's, null: about its centre
    virtual void SetZoom(float) {}
    virtual void ZoomIn(const POINT*) {}
    virtual void ZoomOut(const POINT*) {}
    virtual void ZoomToRect(const RECT&) {}
    virtual void ToggleFitToWindow() {}
    virtual bool IsFitToWindow() const { return false; }
    virtual void ScrollBy(POINT) {}
    virtual void EndScroll() {}

    EditorHost* GetHost() const { return host; }

protected:
    // For rows of a view's table: {Crop, asks<&View::hasSelection>, does<&View::crop>}
    template <auto question>
    static bool asks(const CKpxEditorView& view) {
        return ask(question, view);
    }
    template <auto action>
    static void does(CKpxEditorView& view, intptr_t argument) {
        run(action, view, argument);
    }

    EditorHost* host = nullptr;
    CEditorTool* tool = nullptr; // the active one; belongs to the derived view
    bool keyConsumed = false;
    const MessageMap& GetMessageMap() const override;
    bool PreCreateWindow(CREATESTRUCT& create) override;

private:
    template <typename View>
    static bool ask(bool (View::*question)() const, const CKpxEditorView& view) {
        return (static_cast<const View&>(view).*question)();
    }
    template <typename View>
    static void run(void (View::*action)(intptr_t), CKpxEditorView& view, intptr_t argument) {
        (static_cast<View&>(view).*action)(argument);
    }

    template <MouseButton button>
    void OnButtonDown(UINT keys, POINT point);
    template <MouseButton button>
    void OnButtonUp(UINT keys, POINT point);
    Answer OnMouseMove(UINT keys, POINT point);
    void OnCaptureChanged(HWND next);
    void OnMouseWheel(UINT keys, int amount, POINT screen);
    Answer OnSetCursor(HWND window, int hit);
    void OnKeyDown(int key);
    bool carryOutStep(); // false: there is none
    void OnKeyUp() { keyConsumed = false; }
    Answer OnSetFocus();
    void updateCursor();

    const Command* find(ViewCommand number) const;

    const std::span<const Command> commands;
    int toolNumber = NoTool, savedTool = NoTool; // the saved one comes back after the middle button
};
