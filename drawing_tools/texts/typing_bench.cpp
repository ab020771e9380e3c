// Typing a letter into a text of 1,000 words, compared with painting that text once.
#include <benchmark/benchmark.h>

#include "common/components/component_calls.h"
#include "common/drawing/document.h"
#include "common/drawing/selection.h"
#include "common/drawing/views.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/style_transport.h"
#include "drawing/services/library.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/texts/text_edit_tool.h"
#include "drawing_tools/texts/text_record.h"
#include "platform/desktop/memory_host.h"
#include "platform/windows/window.h"

namespace {
constexpr int words = 1000;
constexpr SIZE pixels = {800, 1100}; // size of the page

// A document with one page full of text, its view and its tool host, all set up before a
// measurement begins. The page's rectangle must be known before addText, which uses it as the
// frame of the text.
class TextInWindow {
public:
    TextInWindow() {
        KmfInit(0, 0, nullptr);
        KceCreateInstance(CLSID_VnxDocument, nullptr, 1, IVnxDocument::iid, document.outVoid());
        document->InitNew(1, true, true, nullptr, nullptr);
        document->GetPageRect(&page);
        addText();
        Holder<IVnxDocumentViews>::query(document.get())->CreateView(view.out(), window, 0);
        view->SetRedrawQuality(6); // antialiased, as programs show drawings
        view->Zoom(IVnxView::zoomToRectangle, &page);
        tools = Holder<IVnxToolHost>::query(document.get());
        tools->SendEvent(nullptr, ToolEvent::showMarks, nullptr);
        view->Synchronize();
    }
    ~TextInWindow() {
        // The members would be released only after this body, when KmfDone has already run and the
        // window is gone. So they are released by hand, the document last.
        tools.reset();
        view.reset();
        document.reset();
        KmfDone(0);
        DestroyWindow(window);
    }
    void startWriting() const {
        ViewEvent active{.view = view.get()};
        tools->SendEvent(nullptr, ToolEvent::viewActivated, &active);
        tools->StartTool(Holder<IVnxTool>::take(new CTextEditTool).get(), {}, nullptr, {}, nullptr);
        view->Synchronize();
    }
    void type(char32_t letter) const {
        // Unlike paint, this doesn't call Synchronize afterwards, so the time measured is that of
        // handling the event.
        ValueEvent event{.value = letter};
        tools->SendEvent(nullptr, ToolEvent::character, &event);
    }
    void paint() const {
        view->DrawDocument(nullptr);
        view->Synchronize();
    }

private:
    static HWND makeWindow() {
        memoryHost();
        RegisterClass({0, DefWindowProc, nullptr, nullptr, "Page"});
        return CreateWindowEx(0, "Page", "", WS_VISIBLE | WS_POPUP, 0, 0, pixels.cx, pixels.cy, nullptr, 0, nullptr);
    }
    void addText() const {
        constexpr const char* some[] = {"letters ", "and ", "words ", "on ", "a ", "drawing's ", "page. "};
        constexpr float points = 10;
        // The seven pieces are repeated in turn, each with its own space or ending. 1,000 words
        // are 142 rounds and six more pieces, so the text ends with "drawing's ".
        std::string characters;
        for (int i = 0; i < words; ++i)
            characters += some[size_t(i) % std::size(some)];
        const ShapeImport import(*document);
        int32_t font = -1, paragraph = -1, text = -1;
        // Each style refers to the one made before it: the paragraph to the font, the text to the
        // paragraph. The order can't be changed.
        styleTransportFont(&font, import.file(), import.target(), 0, "Liberation Sans", 0, points, 1, blackFill, -1);
        styleTransportParagraph(&paragraph, import.file(), import.target(), 0, 0, 1, font);
        styleTransportText(&text, import.file(), import.target(), 0, characters, paragraph);
        import.add(1, makeTextRecord(frameAround(page), TextPlace::inFrame, nullptr, text).header());
    }

    // Must be initialized before the constructor's body runs, as CreateView needs the window.
    const HWND window = makeWindow();
    RECT page;
    Holder<IVnxDocument> document;
    Holder<IVnxView> view;
    Holder<IVnxToolHost> tools;
};

void typed(benchmark::State& state) {
    // Built outside of the loop, so that setting up isn't timed. The text grows by one letter with
    // each round, so later rounds work on a slightly longer text.
    const TextInWindow text;
    text.startWriting();
    for (auto _ : state)
        text.type(U'x');
}
void painted(benchmark::State& state) {
    const TextInWindow text;
    for (auto _ : state)
        text.paint();
}
BENCHMARK(painted)->Name("A text of 1,000 words painted")->Unit(benchmark::kMillisecond);
BENCHMARK(typed)->Name("A letter typed into it, limit 2")->Unit(benchmark::kMillisecond);
} // namespace
