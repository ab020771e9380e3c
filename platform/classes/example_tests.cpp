// A small program written with the class library: a frame with a menu, a pane and a dialog. New programs can start from
// it.
#include "platform/classes/cmd_ui.h"
#include "platform/classes/device_contexts.h"
#include "platform/classes/dialog.h"
#include "platform/classes/frame_wnd.h"
#include "platform/classes/win_app.h"
#include "platform/windows/controls/control_styles.h"
#include "platform/windows/test_window.h"

namespace {

enum Ids { Larger = 100, Smaller, ShowGrid, AskSize, Print, SizeField = 1001 };

// No element gets a position or a size. The order of the children and the nested row of buttons
// are all that is said about the layout.
DialogTemplate sizeTemplate() {
    DialogElement field, buttons, ok, cancel;
    field.windowClass = "Edit";
    field.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_BORDER;
    field.id = SizeField;
    ok.windowClass = cancel.windowClass = "Button";
    ok.style = cancel.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP;
    ok.id = IDOK;
    ok.text = "Use it";
    cancel.id = IDCANCEL;
    cancel.text = "Cancel";
    buttons.kind = DialogElement::Buttons;
    buttons.children = {ok, cancel};
    DialogTemplate dialog;
    dialog.title = "Size";
    dialog.children = {field, buttons};
    return dialog;
}

// Works on its own copy of the size, so cancelling leaves the caller's value alone. The caller
// reads the member after DoModal() has returned IDOK.
class SizeDialog : public CDialog {
public:
    explicit SizeDialog(int size)
        : CDialog(sizeTemplate())
        , size(size) {}
    int size;

private:
    void DoDataExchange(CDataExchange& data) override {
        DDX_Text(data, SizeField, size);
        // Has to come after DDX_Text, as it checks the number just read. A size from 1 to 100 lets
        // the dialog close.
        DDV_MinMax(data, SizeField, size, 1, 100);
    }
};

// A pane that paints itself and handles commands.
class Pane : public CWnd {
public:
    int size = 10;
    bool grid = false;

private:
    const MessageMap& GetMessageMap() const override {
        // Built once and shared by all panes, so the entries name member functions and not
        // objects. The base class map comes first and covers what isn't listed here.
        static const MessageMap map{
            CWnd::GetMessageMap(),
            on<WM_PAINT>(&Pane::OnPaint),
            on<WM_LBUTTONDOWN>(&Pane::OnLButtonDown),
            command(Larger, &Pane::OnLarger),
            command(Smaller, &Pane::OnSmaller, &Pane::OnUpdateSmaller),
            command(ShowGrid, &Pane::OnShowGrid, &Pane::OnUpdateShowGrid),
            command(AskSize, &Pane::OnAskSize),
        };
        return map;
    }

    void OnPaint() {
        // Marks the area as painted as well. With an ordinary device context WM_PAINT would come
        // again and again.
        CPaintDC dc(*this);
        CBrush brush = CreateSolidBrush(RGB(200, 0, 0));
        // The right and bottom edges don't belong to the rectangle: with size 15 the last red
        // pixel is at 14, 14, which the test looks at.
        FillRect(dc, {0, 0, size, size}, brush);
    }
    // A window doesn't get the keys from a click by itself.
    void OnLButtonDown() { SetFocus(*this); }
    void OnLarger() { resize(size + 5); }
    void OnSmaller() { resize(size - 5); }
    // Offered only above 5, so that a step down leaves at least 1: 10 becomes 5 and stops there, 7
    // becomes 2.
    void OnUpdateSmaller(CCmdUI& ui) { ui.Enable(size > 5); }
    void OnShowGrid() { grid = !grid; }
    void OnUpdateShowGrid(CCmdUI& ui) { ui.SetCheck(grid); }
    void OnAskSize() {
        if (SizeDialog dialog(size); dialog.DoModal() == IDOK) resize(dialog.size);
    }
    // Larger, Smaller and the size dialog all end here, so a new size is followed by a request to
    // paint. The painting itself comes later, with WM_PAINT.
    void resize(int newSize) {
        size = newSize;
        InvalidateRect(*this);
    }
};

class Frame : public CFrameWnd {
public:
    Pane pane;

private:
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{
            CFrameWnd::GetMessageMap(),
            on<WM_CREATE>(&Frame::OnCreate),
            on<WM_SIZE>(&Frame::OnSize),
            on<WM_RBUTTONUP>(&Frame::OnRButtonUp),
        };
        return map;
    }

    // The -1 stops the creation of the frame, so a missing pane makes LoadFrame() fail and the
    // program doesn't start.
    int OnCreate() { return pane.Create(*this, 1) ? 0 : -1; }
    // Leaves 20 pixels free below the pane: a client area 300 high gives it 280.
    void OnSize(int, SIZE client) { MoveWindow(pane, 0, 0, client.cx, client.cy - 20, true); }
    void OnRButtonUp(UINT, POINT point) {
        CMenu menu = CreatePopupMenu();
        AppendMenu(menu, MF_STRING, Larger, "&Larger");
        AppendMenu(menu, MF_STRING, Smaller, "&Smaller");
        AppendMenu(menu, MF_STRING, Print, "&Print");
        // The mouse message counts from the frame's client area, but the menu wants screen
        // coordinates.
        ClientToScreen(*this, &point);
        // The chosen command goes to the frame, which has no entry for it in its own map. The
        // handlers are in Pane.
        TrackPopupMenu(menu, 0, point.x, point.y, *this);
    }
};

class Program : public CWinApp {
public:
    Frame frame;

private:
    bool InitInstance() override {
        mainWindow = &frame;
        if (!frame.LoadFrame(100)) return false;
        ShowWindow(frame, SW_SHOW);
        SetFocus(frame.pane);
        return true;
    }
};

} // namespace

// The steps are queued first and run one after the other inside Main(), which returns when the
// last one closes the frame.
TEST(ClassLibrary, ProgramRunsFromStartToEnd) {
    MemoryHost& desktop = memoryHost();
    Program program;
    Pane& pane = program.frame.pane;
    desktop.later([&] { SendMessage(program.frame, WM_COMMAND, Larger); });
    // A step of its own, so that the pane can be painted with its new size, 10 + 5, before the
    // pixel is read.
    desktop.later([&] {
        EXPECT_EQ(pane.size, 15);
        EXPECT_EQ(desktop.pixel(pane, {14, 14}), RGB(200, 0, 0));
        // Posted, since a sent message would hold this step until the dialog had closed.
        PostMessage(program.frame, WM_COMMAND, AskSize);
    });
    // Replaces the 15 in the field, whose text is selected when the dialog opens. Added to it, the
    // digits would make a number above 100.
    desktop.later([&] { desktop.type("42"); });
    // Neither button has the default style, and Enter then counts as IDOK.
    desktop.later([&] { desktop.press(VK_RETURN); });
    desktop.later([&] {
        EXPECT_EQ(pane.size, 42);
        desktop.close(program.frame);
    });
    const char* arguments[] = {"program", "/b", "/home/me"};
    EXPECT_EQ(program.Main(3, arguments), 0);
    EXPECT_EQ(program.commandLine, "/b /home/me");
    // Steps that never ran would take their checks with them unnoticed, so none may be left.
    EXPECT_FALSE(desktop.stepsLeft());
}
