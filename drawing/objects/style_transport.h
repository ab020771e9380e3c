// Creates styles from plain values and sends them to a drawing that is being built: an import, a file, or the
// clipboard.
//
// Common parameters: `id` receives the id of the style at the receiver (-1: it couldn't be sent); `file` is the
// document whose file part forwards the record; `target` is the receiver; the integer isn't used. Style ids in other
// arguments are those that previous calls returned; -1 stands for none.
#pragma once

#include <string_view>

#include "drawing/document/text_and_table_data.h"
#include "drawing/objects/style_data.h"

class CRecordTarget;
class IVnxStyleList;

#pragma GCC visibility push(default)

// recordType: 10 for fills, 11 for transparency.
HRESULT styleTransportSolidFill(int32_t* id, IUnknown* file, CRecordTarget* target, int, uint32_t rgb,
                                uint32_t recordType);
HRESULT styleTransportGradientFill(int32_t* id, IUnknown* file, CRecordTarget* target, int, int kind, float x, float y,
                                   float angle, int steps, int stopCount, const tagFILLSTOP* stops,
                                   uint32_t recordType);
// Copies the image.
HRESULT styleTransportBitmap(int32_t* id, IUnknown* file, CRecordTarget* target, int, HIMAGE image);
HRESULT styleTransportBitmapFill(int32_t* id, IUnknown* file, CRecordTarget* target, int, int tiled, int width,
                                 int height, int32_t bitmap, uint32_t recordType);
// Arrows are style ids too. Built-in arrows have the same ids in every document.
HRESULT styleTransportPen(int32_t* id, IUnknown* file, CRecordTarget* target, int, const tagVNXPENSTYLEDATA& pen,
                          int32_t startArrow, int32_t endArrow);
HRESULT styleTransportShadow(int32_t* id, IUnknown* file, CRecordTarget* target, int,
                             const tagVNXSHADOWSTYLEDATA& shadow);

// Flags are those of tagVNXFONTSTYLEDATA, alignments those of tagVNXPARAGRAPHSTYLEDATA.
HRESULT styleTransportFont(int32_t* id, IUnknown* file, CRecordTarget* target, int, std::string_view face,
                           uint32_t flags, float points, int charSet, int32_t fill, int32_t pen);
HRESULT styleTransportParagraph(int32_t* id, IUnknown* file, CRecordTarget* target, int, uint32_t alignment,
                                float lineSpacing, int32_t font);
// Each line becomes a paragraph of that style.
HRESULT styleTransportText(int32_t* id, IUnknown* file, CRecordTarget* target, int, std::string_view text,
                           int32_t paragraph);
HRESULT styleTransportRichText(int32_t* id, IUnknown* file, CRecordTarget* target, int, const tagTEXTDATA* text);

// Use the current settings in the commands of the active document.
HRESULT styleTransportFontFromUI(int32_t* id, IUnknown* file, CRecordTarget* target, int);
HRESULT styleTransportParagrapFromUI(int32_t* id, IUnknown* file, CRecordTarget* target, int, int32_t font);
HRESULT styleTransportEmptyTextFromUI(int32_t* id, IUnknown* file, CRecordTarget* target, int);

// Applies styles to existing objects. `ids` and `roles` have the same length.
HRESULT styleTransportApplyStyles(IUnknown* file, CRecordTarget* target, uint32_t putFlags, const int32_t* ids,
                                  const uint32_t* roles, uint32_t count);
extern "C" {
// Write such a record into the buffer and return its size, or 0 if the buffer is too small. With a null buffer they
// only return the size.
uint32_t stylePackApplyStyles(void* buffer, uint32_t size, const int32_t* ids, const uint32_t* roles, uint32_t count);
uint32_t stylePackApplyColor(void* buffer, uint32_t size, uint32_t flags, const tagCOLORDATALITE* color);
}

// Adds a font to a document's styles. The caller owns one use.
HRESULT styleCreateFont(int32_t* id, IVnxStyleList* styles, std::string_view face, uint32_t flags, float points,
                        int charSet, int32_t fill, int32_t pen);

#pragma GCC visibility pop
