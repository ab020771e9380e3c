// Turn a document, or what is selected in it, into records: preview, settings, palettes and named views, then each page
// with its guidelines, layers and objects. The master page comes first. The first failure ends it.
#pragma once

#include "drawing/document/transport_record.h"

HRESULT WriteDocumentRecords(IVnxRecordSink* sink, void* context, IUnknown* document);
// Of the master page only the layers.
HRESULT WriteSelectionRecords(IVnxRecordSink* sink, void* context, IUnknown* document, bool withPreview);

HRESULT WritePreviewRecord(IVnxRecordSink* sink, void* context, IUnknown* document); // S_FALSE: nothing can be painted
HRESULT WriteSettingsRecord(IVnxRecordSink* sink, void* context, IUnknown* document);
HRESULT WritePaletteRecords(IVnxRecordSink* sink, void* context, IUnknown* document);
