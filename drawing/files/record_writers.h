// Convert a document or its selected objects into records: preview, settings, palettes and named views, then the pages
// with their guidelines, layers and objects. The master page is the first one. They stop at the first failure.
#pragma once

#include "drawing/document/transport_record.h"

class IVnxProgress;

HRESULT WriteDocumentRecords(IVnxRecordSink* sink, void* context, IUnknown* document, IVnxProgress* progress = nullptr);
// Writes only the layers of the master page.
HRESULT WriteSelectionRecords(IVnxRecordSink* sink, void* context, IUnknown* document, bool withPreview);

HRESULT WritePreviewRecord(IVnxRecordSink* sink, void* context, IUnknown* document); // S_FALSE: there is no preview
HRESULT WriteSettingsRecord(IVnxRecordSink* sink, void* context, IUnknown* document);
HRESULT WritePaletteRecords(IVnxRecordSink* sink, void* context, IUnknown* document);
