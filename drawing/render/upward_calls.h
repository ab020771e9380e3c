// What lower folders of the library call, though it stands in this one: upward_calls.cpp gives it to them.
#pragma once

#include "drawing/document/page_renderer.h"
#include "drawing/document/view_list.h"
#include "drawing/files/document_file.h"
#include "drawing/files/record_receiver.h"

IPageRenderer& libraryRenderer();
Holder<IVnxView> makeViewOn(CKWDoc* document, HWND window, int flags, const RECT* area);
HRESULT exportPage(const DrawingExport& wanted, bool& handled); // by the file's extension
HRESULT importAnyMetafile(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags, void* context);
