// Functions of this folder that lower folders call through pointers, which upward_calls.cpp sets.
#pragma once

#include "drawing/document/page_renderer.h"
#include "drawing/document/view_list.h"
#include "drawing/files/document_file.h"
#include "drawing/files/record_receiver.h"

IPageRenderer& libraryRenderer();
Holder<IVnxView> makeViewOn(CKWDoc* document, HWND window, int flags, const RECT* area);
HRESULT exportPage(const DrawingExport& wanted, bool& handled); // selects the exporter by the file's extension
HRESULT importAnyMetafile(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags, void* context);
