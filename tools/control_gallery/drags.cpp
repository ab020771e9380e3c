// A text that can be dragged, and a field that accepts texts and files.
#include <cstring>

#include "platform/base/memory_block.h"
#include "platform/objects/component.h"
#include "platform/objects/drag_drop.h"
#include "platform/windows/controls/control_styles.h"
#include "tools/control_gallery/specimens.h"

namespace {
// Both sides of a drag between two controls. When the mouse leaves the text with the button down,
// startDrag wraps its words in a TextData and lets Source decide when the drag ends. Field,
// registered for the edit control, judges the data once on entry, answers each move from that, and
// on a drop replaces the control's text. It also takes files from elsewhere and shows their paths.
// Copying is the only effect offered or accepted.
class TextData : public Component<IDataObject> {
public:
    explicit TextData(std::string text)
        : text(std::move(text)) {}
    HRESULT GetData(const FORMATETC* format, STGMEDIUM* medium) override {
        if (QueryGetData(format) != S_OK) return DV_E_FORMATETC;
        *medium = {};
        medium->tymed = TYMED_HGLOBAL;
        // One byte more for the terminator, which c_str() supplies to the copy below. The block
        // then belongs to the receiver, who frees it with the medium.
        medium->hGlobal = GlobalAlloc(GMEM_MOVEABLE, text.size() + 1);
        BlockLock<char> block(medium->hGlobal);
        if (!block) return E_OUTOFMEMORY;
        std::memcpy(block.get(), text.c_str(), text.size() + 1);
        return S_OK;
    }
    HRESULT GetDataHere(const FORMATETC*, STGMEDIUM*) override { return E_NOTIMPL; }
    HRESULT QueryGetData(const FORMATETC* format) override {
        // The medium is a set of bits, so a request that also allows other media is still met.
        return format->cfFormat == CF_TEXT && format->tymed & TYMED_HGLOBAL ? S_OK : DV_E_FORMATETC;
    }
    HRESULT GetCanonicalFormatEtc(const FORMATETC*, FORMATETC*) override { return DATA_S_SAMEFORMATETC; }
    HRESULT SetData(const FORMATETC*, STGMEDIUM*, bool) override { return E_NOTIMPL; }
    HRESULT EnumFormatEtc(DWORD direction, IEnumFORMATETC** out) override {
        FORMATETC format;
        format.cfFormat = CF_TEXT;
        // Formats are listed only for reading, as SetData takes nothing.
        return direction == DATADIR_GET ? CreateFormatEnumerator({&format, 1}, out) : E_NOTIMPL;
    }

private:
    std::string text;
};

class Source : public Component<IDropSource> {
public:
    // Asked again and again during the drag. Escape comes first, so it cancels even if the button
    // is released at the same moment.
    HRESULT QueryContinueDrag(bool escapePressed, DWORD keys) override {
        if (escapePressed) return DRAGDROP_S_CANCEL;
        return keys & MK_LBUTTON ? S_OK : DRAGDROP_S_DROP;
    }
    HRESULT GiveFeedback(DWORD) override { return DRAGDROP_S_USEDEFAULTCURSORS; }
};

class Field : public Component<IDropTarget> {
public:
    explicit Field(HWND window)
        : window(window) {}
    HRESULT DragEnter(IDataObject* data, DWORD, POINT, DWORD* effect) override {
        // Remembered for the moves that follow, because DragOver isn't given the data.
        accepts = !textOf(data).empty();
        return DragOver(0, {}, effect);
    }
    // The effect arrives as what the source allows and leaves as what would happen. Masking it
    // gives a copy only if both sides agree, and nothing if no text was found.
    HRESULT DragOver(DWORD, POINT, DWORD* effect) override {
        *effect &= accepts ? DROPEFFECT_COPY : DROPEFFECT_NONE;
        return S_OK;
    }
    HRESULT DragLeave() override { return S_OK; }
    HRESULT Drop(IDataObject* data, DWORD, POINT, DWORD* effect) override {
        SetWindowText(window, textOf(data));
        return DragOver(0, {}, effect);
    }

private:
    // Tries files first and plain text only if they gave nothing, so data with both shows the
    // paths. Two files become "a, b". An empty result means that the field refuses the data.
    static std::string textOf(IDataObject* data) {
        std::string text;
        for (UINT known : {CF_HDROP, CF_TEXT}) {
            FORMATETC format;
            format.cfFormat = WORD(known);
            STGMEDIUM medium;
            if (!text.empty() || data->GetData(&format, &medium) != S_OK) continue;
            if (known == CF_HDROP) {
                for (const std::string& path : GetDropFiles(medium.hGlobal))
                    text += (text.empty() ? "" : ", ") + path;
            } else if (BlockLock<char> block(medium.hGlobal); block) {
                // The block may be larger than its text or lack a terminator, so the search for
                // the end stops at the size of the block.
                text.assign(block.get(), strnlen(block.get(), GlobalSize(medium.hGlobal)));
            }
            // Reached only after GetData succeeded. The lock above has ended with its branch, so
            // the block is unlocked before it is freed.
            ReleaseStgMedium(&medium);
        }
        return text;
    }
    HWND window;
    bool accepts = false;
};
} // namespace

void addDrags(HWND window) {
    addHeading(window, "Drag and drop", 856, 596);
    // Without SS_NOTIFY a static control doesn't report clicks, and no drag would start.
    add(window, "Static", "Drag this text", SS_NOTIFY | SS_CENTERIMAGE, {856, 620, 956, 646}, DragSource);
    HWND field = add(window, "Edit", "Drop it here", WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, {972, 620, 1256, 646});
    auto target = Holder<IDropTarget>::take(new Field(field));
    // The registration keeps its own reference, so the target outlives the holder in this
    // function.
    RegisterDragDrop(field, target.get());
}

void startDrag(HWND source) {
    POINT at;
    GetCursorPos(&at);
    // Waits until the mouse has moved far enough or the button is released. A plain click ends
    // here.
    if (!DragDetect(source, at)) return;
    auto data = Holder<IDataObject>::take(new TextData(GetWindowText(source)));
    auto drag = Holder<IDropSource>::take(new Source);
    DWORD effect = 0;
    DoDragDrop(data.get(), drag.get(), DROPEFFECT_COPY, &effect);
}
