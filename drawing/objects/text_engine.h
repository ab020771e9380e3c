// Edits texts in place: layout, drawing with caret and selection, and storing as a style.
#pragma once

#include "drawing/document/style.h"
#include "drawing/objects/text_placement.h"

class IVnxDrawContext;

#pragma GCC visibility push(default)

// Movements of the caret extend the selection if `extend` is set. Otherwise, PrevChar() and NextChar() move to the side
// of a selection. S_FALSE: nothing has changed.
class IVnxTextEdit : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE475, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT ActivateCaret(bool active) = 0;
    virtual HRESULT GetCaretPos(uint32_t* position) = 0;
    virtual HRESULT SetCaretPos(uint32_t position, bool extend) = 0;
    // In document units; S_FALSE: outside of the text.
    virtual HRESULT CaretToPoint(const POINT* point, bool extend) = 0;
    virtual HRESULT PrevChar(bool extend) = 0;
    virtual HRESULT NextChar(bool extend) = 0;
    virtual HRESULT PrevWord(bool extend) = 0;
    virtual HRESULT NextWord(bool extend) = 0;
    virtual HRESULT PrevLine(bool extend) = 0;
    virtual HRESULT NextLine(bool extend) = 0;
    virtual HRESULT LineStart(bool extend) = 0;
    virtual HRESULT LineEnd(bool extend) = 0;
    virtual HRESULT TextStart(bool extend) = 0;
    virtual HRESULT TextEnd(bool extend) = 0;
    virtual HRESULT PrevParagraph(bool extend) = 0;
    virtual HRESULT NextParagraph(bool extend) = 0;
    virtual HRESULT Copy(bool onlyTest) = 0;
    virtual HRESULT Cut(bool onlyTest) = 0;
    virtual HRESULT Paste(bool onlyTest) = 0;
    virtual HRESULT CollapseSelection() = 0;
    virtual HRESULT SelectAll() = 0;
    virtual HRESULT DeleteBefore(int count) = 0; // deletes the selection if there is one
    virtual HRESULT DeleteAfter(int count) = 0;
    virtual HRESULT NewParagraph() = 0;
    virtual HRESULT InsertChar(char32_t character) = 0;
    virtual HRESULT SetAlignment(uint32_t alignment) = 0; // tagVNXPARAGRAPHSTYLEDATA::Alignment
    virtual HRESULT SetCharValueA(int font) = 0;          // index in the font manager
    virtual HRESULT SetFontBits(uint32_t bits) = 0;       // tagVNXFONTSTYLEDATA::Flags
    virtual HRESULT ClearFontBits(uint32_t bits) = 0;
    virtual HRESULT SetCharValueB(int charSet) = 0;
    virtual HRESULT SetCharValueC(float points) = 0;
    virtual HRESULT SetCharValueD(float lineSpacing) = 0;
    virtual HRESULT FormatA(int32_t fill) = 0; // for the letters; -1: none, also in FormatB
    virtual HRESULT FormatB(int32_t pen) = 0;
    virtual HRESULT SelectWord() = 0;      // the word at the caret
    virtual HRESULT SelectParagraph() = 0; // without its line feed
};

class IVnxTextEngine : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE474, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    enum Status : uint32_t { tooLong = 1, tooHigh = 2 }; // for its path; for its frame
    virtual HRESULT SetDocument(IUnknown* document) = 0;
    // `text` is a text style; -1: an empty text.
    virtual HRESULT Load(const tagTEXTPLACEMENT* placement, int32_t text) = 0;
    virtual HRESULT BindDrawContext(IUnknown* context) = 0;
    virtual HRESULT Unbind() = 0;
    virtual HRESULT SetOptionA(bool protects) = 0;   // true: read-only
    virtual HRESULT SetOptionB(bool overwrites) = 0; // true: typed letters replace those after the caret
    // Expects a background without the text. Afterwards movements redraw the caret and the selection themselves; only
    // after changes of the text Draw() must be called again.
    virtual HRESULT Draw(const RECT* part = nullptr) = 0; // `part` is in document units; null: everything
    // Returns the area that the last change of the text affects, including the caret, for Draw(). S_FALSE: everything.
    virtual HRESULT GetChange(RECT* area) = 0;
    virtual HRESULT GetStatus(uint32_t* status) = 0;
    virtual HRESULT GetEdit(IVnxTextEdit** edit) = 0;
    virtual HRESULT StoreAsStyle(int32_t* id) = 0; // the caller owns one use
    virtual HRESULT GetArea(POINT* corners) = 0;   // the corners around the frame and all letters, in document units
    virtual HRESULT GetCaretBox(RECT* box) = 0;    // in document units
    virtual HRESULT PublishLook() = 0; // shows the look at the caret in the host's commands, as for selected texts
};

extern "C" HRESULT KmfCreateTextEngine(IVnxTextEngine** engine);

// Draws a plain text in one font, for example the headers of a table. Without TextPlace::inFrame lines aren't broken.
enum DrawTextFlags : uint32_t { drawTextCentred = 1 }; // other bits are ignored
extern "C" HRESULT KmfDrawTextFrame(IVnxDrawContext* context, IUnknown* document, const tagTEXTPLACEMENT* frame,
                                    int32_t font, uint32_t flags, const char* text);

// Returns the characters only; free them with KmfFreeLoadedString(). Null if there is no such text.
extern "C" char* textExtractPlainTextFromHSTYLE(IUnknown* document, int32_t text);

#pragma GCC visibility pop
