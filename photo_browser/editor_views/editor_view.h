// Base class of what an editor shows: a picture, an animation or the pages of a drawing. The editor window doesn't
// depend on the kind: it asks by number which commands the view can execute. The active tool of the view handles mouse
// and keys.
#pragma once

#include <functional>
#include <span>

#include "photo_browser/base/app_context.h"
#include "platform/classes/wnd.h"

class CEditorTool;
enum class MouseButton;
struct CropSpec;

// Those marked "runs" can be passed to DoCommand(). The others are only queried with IsCommandEnabled().
enum class ViewCommand {
    ZoomIn = 1,
    ZoomOut = 2,
    Listed = 3,
    ZoomFactors = 4,
    FitToWindow = 5,
    SaveSelection = 6,
    Save = 7,
    Copy = 8,
    Information = 9,      // runs
    Print = 10,           // runs
    Transform = 11,       // runs; argument: a code of KblTransformHIMAGE()
    Filter = 12,          // runs; argument: id of a filter page
    Crop = 13,            // runs
    SelectionShape = 14,  // runs; argument: points to a CropSpec
    Undo = 15,            // runs
    ApplyCorrection = 16, // runs; argument: whether to cut off empty corners
    RedEyeSize = 17,      // runs; argument: the radius
    HasSelection = 18,
    PageCommand = 19, // runs, like all following ones
    SelectAll = 20,
    CopyItself = 21,
    PasteItself = 22,
    CutItself = 23
};

enum EditorToolNumber {
    NoTool = 0,
    ZoomTool,
    HandTool,
    SelectionTool,
    StraightenTool,
    PerspectiveTool,
    RedEyeTool,
    // For pages of drawings, where SelectionTool selects objects.
    EditTextsTool,
    PicturePlaceTool,
    TextPlaceTool
};

// The window that contains the view.
class EditorHost {
public:
    virtual ~EditorHost() = default;
    virtual HWND HostWindow() const = 0;
    virtual CAppContext& GetAppContext() const = 0;
    virtual const std::string& GetPath() const = 0; // "" for a new document
    virtual const std::string& GetTitle() const = 0;
    virtual bool IsFullScreen() const = 0;
    virtual bool IsSeen() const { return true; }                       // whether the window was painted before
    virtual void SetModified(bool on) = 0;                             // shown in the title
    virtual void SetStatusText(int pane, const std::string& text) = 0; // 1: size and page, 2: pointer or selection
    virtual void SetZoomValue(float factor) = 0;                       // 0: fitted to the window, -1: none
    virtual bool SelectTool(int number) = 0;
    virtual int GetSelectedTool() const = 0;
    virtual void OnFileRead() {}         // reading in the background has ended; the view is empty if it failed
    virtual void OnReadingCancelled() {} // OpenFile() is about to return false, because the user doesn't want to wait
    virtual void OnPageValue(int item) { (void)item; } // a value of ObjectCell or ObjectCommands has changed
};

struct SaveRequest {
    std::string path;           // in: where to save; out: the saved file, since the extension may follow the format
    std::string origin;         // the file that the document was read from; "" if none
    bool originIsNewer = false; // it was written since: its metadata replace those that were read
    bool keepsFormat = false;   // false: the user is asked for the format
    bool selectionOnly = false; // saves everything if nothing is selected
    bool dropsData = false;     // out: the user has removed the metadata
    int page = 1;               // the shown one; formats that hold a single page get this one
    // out: only the selection or one of several pages was saved, so the document still belongs to its own file
    bool savesPart = false;
    // Called after all questions about a picture. False: another program has written the file, and the user keeps it.
    std::function<bool()> mayReplace = {};
};

// Colour of messages in an empty view, readable on the background that the user has chosen.
COLORREF NoticeColor(COLORREF ground);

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

    // ---- documents; functions return false if the user has cancelled or was told of an error
    virtual void SetEditorWnd(EditorHost* window) { host = window; }
    virtual bool OpenFile(const std::string& path);
    virtual bool IsEmpty() const { return false; } // the file isn't read yet, or couldn't be read
    virtual bool SaveFile(SaveRequest& request);
    virtual void FinishEdits() {} // completes open edits; to be called before checking for changes
    // False: Save has to ask for a new name.
    virtual bool CanReplace(const std::string& path) const { return (void)path, true; }
    virtual void KeepUnsaved(const std::string& name) { (void)name; } // saves without questions when the session ends
    virtual bool CopyToDataObject(IDataObject* data, bool selectionOnly);
    // The file types for Save As; "": all formats for pictures.
    virtual std::string GetDocumentName() const { return ""; }
    virtual void CloseDocument() {}
    virtual void OnEditorSetFocus() {}
    virtual void OnEditorKillFocus() {}
    virtual int GetPageCount() const { return 1; }
    virtual int GetCurrentPage() const { return 1; } // starting from 1
    virtual void SetCurrentPage(int) {}
    virtual bool HasPagesBeside() const { return GetPageCount() > 1; } // besides the current one

    // ---- commands and tools
    bool IsCommandEnabled(ViewCommand number) const;
    void DoCommand(ViewCommand number, intptr_t argument = 0);
    virtual bool IsToolAvailable(int) const { return false; }
    virtual CEditorTool* GetTool(int) { return nullptr; }
    virtual bool SetTool(int number); // false if the view doesn't have it; then no tool is active
    virtual int GetCurrentTool() const { return toolNumber; }
    virtual bool IsEditingText() const { return false; } // true: the main window's shortcuts are disabled
    // Whether the view needs the key, so that it isn't a shortcut now. isPlain: without Control, Alt and Shift.
    virtual bool KeepsKey(int key, bool isPlain) const;
    UINT GetOpenStep() const; // the command that the active tool waits for; 0 if none
    void DropOpenStep();
    bool IsKeyConsumed() const { return keyConsumed; } // whether the tool has used the last key
    virtual bool CanPanWithMiddleButton() const { return true; }
    virtual void OnImageReplaced(bool sizeChanged) { (void)sizeChanged; }

    // ---- zoom and scrolling; points are in client coordinates, null is the centre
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
    // For the command tables of derived views: {Crop, asks<&View::hasSelection>, does<&View::crop>}
    template <auto question>
    static bool asks(const CKpxEditorView& view) {
        return ask(question, view);
    }
    template <auto action>
    static void does(CKpxEditorView& view, intptr_t argument) {
        run(action, view, argument);
    }

    EditorHost* host = nullptr;
    CEditorTool* tool = nullptr; // the active tool; owned by the derived class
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
    bool carryOutStep(); // false if there is none
    void OnKeyUp() { keyConsumed = false; }
    Answer OnSetFocus();
    void updateCursor();

    const Command* find(ViewCommand number) const;

    const std::span<const Command> commands;
    int toolNumber = NoTool, savedTool = NoTool; // savedTool: restored when the middle button is released
};
