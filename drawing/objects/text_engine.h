// Texts that are edited in place: laid out, drawn with caret and selection, and stored as a style.
#pragma once

#include "drawing/document/style.h"
#include "drawing/objects/text_placement.h"

class IVnxDrawContext;

#pragma GCC visibility push(default)

// Movements take whether the selection grows. S_FALSE: nothing changes.
class IVnxTextEdit : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE475, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT ActivateCaret(bool active) = 0;
    virtual HRESULT GetCaretPos(uint32_t* position) = 0;
    virtual HRESULT SetCaretPos(uint32_t position, bool extend) = 0;
    virtual HRESULT CaretToPoint(const POINT* point, bool extend) = 0; // of the document; S_FALSE outside of the text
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
    virtual HRESULT DeleteBefore(int count) = 0; // or the selection
    virtual HRESULT DeleteAfter(int count) = 0;
    virtual HRESULT NewParagraph() = 0;
    virtual HRESULT InsertChar(char32_t character) = 0;
    virtual HRESULT SetAlignment(uint32_t alignment) = 0; // tagVNXPARAGRAPHSTYLEDATA::Alignment
    virtual HRESULT SetCharValueA(int font) = 0;          // its index in the font manager
    virtual HRESULT SetFontBits(uint32_t bits) = 0;       // tagVNXFONTSTYLEDATA::Flags
    virtual HRESULT ClearFontBits(uint32_t bits) = 0;
    virtual HRESULT SetCharValueB(int charSet) = 0;
    virtual HRESULT SetCharValueC(float points) = 0;
    virtual HRESULT SetCharValueD(float lineSpacing) = 0;
    virtual HRESULT FormatA(int32_t fill) = 0; // of the letters; -1: none, as the next one
    virtual HRESULT FormatB(int32_t pen) = 0;
    virtual HRESULT SelectWord() = 0; // at the caret
};

class IVnxTextEngine : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE474, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    enum Status : uint32_t { tooLong = 1, tooHigh = 2 }; // for its path; for its frame
    virtual HRESULT SetDocument(IUnknown* document) = 0;
    virtual HRESULT Load(const tagTEXTPLACEMENT* placement, int32_t text) = 0; // a text style; -1: an empty text
    virtual HRESULT BindDrawContext(IUnknown* context) = 0;
    virtual HRESULT Unbind() = 0;
    virtual HRESULT SetOptionA(bool protects) = 0;   // nothing can be changed
    virtual HRESULT SetOptionB(bool overwrites) = 0; // typed letters take the place of those behind the caret
    // Onto clean paper. From then on the caret and the selection follow each movement by themselves, and only a changed
    // text has to be drawn again.
    virtual HRESULT Draw(const RECT* part = nullptr) = 0; // in document units; null: everything
    // Around what a change of the text makes look different, with the caret; for Draw. S_FALSE: everything may.
    virtual HRESULT GetChange(RECT* area) = 0;
    virtual HRESULT GetStatus(uint32_t* status) = 0;
    virtual HRESULT GetEdit(IVnxTextEdit** edit) = 0;
    virtual HRESULT StoreAsStyle(int32_t* id) = 0; // with one use for the caller
    virtual HRESULT GetArea(POINT* corners) = 0;   // around the frame and all letters, as it stands in the document
    virtual HRESULT GetCaretBox(RECT* box) = 0;    // in the document
    virtual HRESULT PublishLook() = 0; // at the caret, in the host's commands, as selected texts show theirs
};

extern "C" HRESULT KmfCreateTextEngine(IVnxTextEngine** engine);

// A plain text in one font, as the headers of tables have it. A frame without TextPlace::inFrame doesn't break lines.
enum DrawTextFlags : uint32_t { drawTextCentred = 1 }; // others are ignored
extern "C" HRESULT KmfDrawTextFrame(IVnxDrawContext* context, IUnknown* document, const tagTEXTPLACEMENT* frame,
                                    int32_t font, uint32_t flags, const char* text);

// The characters alone, for KmfFreeLoadedString; null when there is no such text.
extern "C" char* textExtractPlainTextFromHSTYLE(IUnknown* document, int32_t text);

#pragma GCC visibility pop
