// The interface of each document by which other programs open, save and paste, and set the receivers of progress and
// status texts.
#pragma once

#include "platform/base/events.h"
#include "platform/objects/data_object.h"
#include "v3_engine/base/progress.h"
#include "v3_engine/interfaces/mapping.h"

class IV3View;

constexpr HRESULT V3_E_NONAME = HRESULT(0xE0000200); // the document hasn't got a file name yet

class IV3Application : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2623, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr IID otherIid = {0x99CB2615, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    // "Native" files have the extensions .kmf, .kcl, or .~km for backups.
    enum OpenFlags : uint32_t { openFile = 1, newFile = 2, probeFile = 4, onlyForeign = 0x10, onlyNative = 0x20 };
    enum SaveFlags : uint32_t {
        saveOwn = 1,
        saveAs = 2,
        saveBackup = 4,
        saveSelection = 0x100,
        neutralNames = 0x10000
    };

    // These two affect the whole process, as do the two for the progress sink.
    virtual HRESULT SetNotifySink(IV3Notify* sink) = 0;
    virtual HRESULT ClearNotifySink() = 0;
    virtual HRESULT CreateNotifyForwarder(IV3Notify** out) = 0;
    virtual HRESULT AttachProgressSink(IV3Progress* sink) = 0;
    virtual HRESULT DetachProgressSink(IV3Progress** out) = 0; // out may be null; E_FAIL: there was none
    virtual HRESULT CreateProgressRange(IV3ProgressRange** out) = 0;

    virtual HRESULT NotifyViews(IV3View* sender, int kind) = 0; // as IV3Views::NotifyOthers()

    // outStorage returns the storage from which the document was read; it and `cancel` may be null. If the event is
    // signalled, the operation stops. With `newFile` the path is only stored as the document's name. A file of up to
    // 2048 bytes is opened as a new document.
    virtual HRESULT OpenFile(const char* path, uint32_t flags, IStorage** outStorage, Event* cancel, void* extra) = 0;
    // The old file isn't replaced until the new one is complete. After saveBackup and saveSelection the document is as
    // modified as before. The extension of a backup replaces the last three letters of the path. With `neutralNames`,
    // the first layer and the default text style get their standard names, and the standard palette replaces all
    // others.
    virtual HRESULT SaveFile(const char* path, uint32_t flags, IStorage** outStorage) = 0;
    virtual HRESULT ImportForeignFile(const char* path) = 0; // always E_FAIL: there are no other formats
    // Pastes drawings, symbols, pictures and colours. Without a layer it uses the current one. Without a mapper or a
    // target rectangle it only returns whether there is something to paste: S_OK or S_FALSE. With `dropPoint`, that is
    // the upper left corner of the pasted objects; else they are centred in the target. With `format`, all others are
    // ignored.
    virtual HRESULT Paste(IDataObject* data, uint32_t page, const char* layerName, const CV3Mapper* mapper,
                          const RulerRect* targetRect, const RealPoint* dropPoint, const FORMATETC* format) = 0;
    virtual HRESULT PasteEx(IDataObject* data, uint32_t page, const char* layerName, const CV3Mapper* mapper,
                            const RulerRect* targetRect, const RealPoint* dropPoint, const FORMATETC* format,
                            IV3View* view) = 0; // the view on which something was dropped; required for colours
    // Null: creates a new document.
    virtual HRESULT LoadFromStorage(IStorage* storage, Event* cancel, int32_t reserved) = 0;
    // Replaces all contents of the storage. After an error they are restored.
    virtual HRESULT SaveToStorage(IStorage* storage) = 0;
};
