// Styles made from plain values and sent to where a drawing is being put together: an import, a file, the clipboard.
//
// All take where the id goes by which the receiver knows the style (-1: none could be sent), the document whose file
// part forwards the record, its target, and a number that nobody uses. Ids in the arguments are those that earlier
// calls gave; -1 stands for none.
#pragma once

#include <string_view>

#include "drawing/document/text_and_table_data.h"
#include "drawing/objects/style_data.h"

class CRecordTarget;
class IVnxStyleList;

#pragma GCC visibility push(default)

// Record types 10 for fills, 11 for transparency.
HRESULT styleTransportSolidFill(int32_t* id, IUnknown* file, CRecordTarget* target, int, uint32_t rgb,
                                uint32_t recordType);
HRESULT styleTransportGradientFill(int32_t* id, IUnknown* file, CRecordTarget* target, int, int kind, float x, float y,
                                   float angle, int steps, int stopCount, const tagFILLSTOP* stops,
                                   uint32_t recordType);
HRESULT styleTransportBitmap(int32_t* id, IUnknown* file, CRecordTarget* target, int, HIMAGE image); // copies it
HRESULT styleTransportBitmapFill(int32_t* id, IUnknown* file, CRecordTarget* target, int, int tiled, int width,
                                 int height, int32_t bitmap, uint32_t recordType);
// Arrows are ids as well; the built-in ones are the same in every document.
HRESULT styleTransportPen(int32_t* id, IUnknown* file, CRecordTarget* target, int, const tagVNXPENSTYLEDATA& pen,
                          int32_t startArrow, int32_t endArrow);
HRESULT styleTransportShadow(int32_t* id, IUnknown* file, CRecordTarget* target, int,
                             const tagVNXSHADOWSTYLEDATA& shadow);

// Flags as in tagVNXFONTSTYLEDATA, alignments as in tagVNXPARAGRAPHSTYLEDATA.
HRESULT styleTransportFont(int32_t* id, IUnknown* file, CRecordTarget* target, int, std::string_view face,
                           uint32_t flags, float points, int charSet, int32_t fill, int32_t pen);
HRESULT styleTransportParagraph(int32_t* id, IUnknown* file, CRecordTarget* target, int, uint32_t alignment,
                                float lineSpacing, int32_t font);
// Each line end begins a paragraph of that style.
HRESULT styleTransportText(int32_t* id, IUnknown* file, CRecordTarget* target, int, std::string_view text,
                           int32_t paragraph);
HRESULT styleTransportRichText(int32_t* id, IUnknown* file, CRecordTarget* target, int, const tagTEXTDATA* text);

// As the commands of the active document are set now.
HRESULT styleTransportFontFromUI(int32_t* id, IUnknown* file, CRecordTarget* target, int);
HRESULT styleTransportParagrapFromUI(int32_t* id, IUnknown* file, CRecordTarget* target, int, int32_t font);
HRESULT styleTransportEmptyTextFromUI(int32_t* id, IUnknown* file, CRecordTarget* target, int);

// Styles for objects that are there already: ids with their roles.
HRESULT styleTransportApplyStyles(IUnknown* file, CRecordTarget* target, uint32_t putFlags, const int32_t* ids,
                                  const uint32_t* roles, uint32_t count);
extern "C" {
// The records themselves. They give their size; 0 when the buffer is too small, and null only asks.
uint32_t stylePackApplyStyles(void* buffer, uint32_t size, const int32_t* ids, const uint32_t* roles, uint32_t count);
uint32_t stylePackApplyColor(void* buffer, uint32_t size, uint32_t flags, const tagCOLORDATALITE* color);
}

// A font right into a document's styles, with one use for the caller.
HRESULT styleCreateFont(int32_t* id, IVnxStyleList* styles, std::string_view face, uint32_t flags, float points,
                        int charSet, int32_t fill, int32_t pen);

#pragma GCC visibility pop
