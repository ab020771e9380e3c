// The engine as callers from outside know it, on each document: who hears of its work, and how documents are opened and
// saved.
#pragma once

#include "platform/base/events.h"
#include "platform/objects/data_object.h"
#include "v3_engine/base/progress.h"
#include "v3_engine/interfaces/mapping.h"

class IV3View;

constexpr HRESULT V3_E_NONAME = HRESULT(0xE0000200); // the document has no file of its own yet

class IV3Application : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2623, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr IID otherIid = {0x99CB2615, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    // "Native" files are .kmf, .kcl and backups, .~km.
    enum OpenFlags : uint32_t { openFile = 1, newFile = 2, probeFile = 4, onlyForeign = 0x10, onlyNative = 0x20 };
    enum SaveFlags : uint32_t {
        saveOwn = 1,
        saveAs = 2,
        saveBackup = 4,
        saveSelection = 0x100,
        neutralNames = 0x10000
    };

    // These two are for the whole process.
    virtual HRESULT SetNotifySink(IV3Notify* sink) = 0;
    virtual HRESULT ClearNotifySink() = 0;
    virtual HRESULT CreateNotifyForwarder(IV3Notify** out) = 0;
    virtual HRESULT AttachProgressSink(IV3Progress* sink) = 0;
    virtual HRESULT DetachProgressSink(IV3Progress** out) = 0; // out may be null; E_FAIL: there is none
    virtual HRESULT CreateProgressRange(IV3ProgressRange** out) = 0;

    virtual HRESULT NotifyViews(IV3View* sender, int kind) = 0; // IV3Views::NotifyOthers()

    // Storages that are given out are what the document was read from; they and the events may be null. A signalled
    // event stops it. A new document only takes the path as its name. A file of at most 2048 bytes opens as a new one.
    virtual HRESULT OpenFile(const char* path, uint32_t flags, IStorage** outStorage, Event* cancel, void* extra) = 0;
    // Until the new file is whole the old one stays. A backup lies beside the path, and the document counts as changed
    // after it as before, as it does after its selection was saved. Neutral names are for readers in another language:
    // of the first layer and the usual text style; the palettes become the standard one.
    virtual HRESULT SaveFile(const char* path, uint32_t flags, IStorage** outStorage) = 0;
    virtual HRESULT ImportForeignFile(const char* path) = 0; // E_FAIL: there are no such files
    // Drawings, symbols, pictures and colours; without a layer they go to the current one. Without a mapper or a target
    // it only tells whether there is something to paste (S_OK) or not (S_FALSE). A dropped thing has its left upper
    // corner at the point, others lie in the middle of the target. A format restricts it to that one.
    virtual HRESULT Paste(IDataObject* data, uint32_t page, const char* layerName, const CV3Mapper* mapper,
                          const RulerRect* targetRect, const RealPoint* dropPoint, const FORMATETC* format) = 0;
    virtual HRESULT PasteEx(IDataObject* data, uint32_t page, const char* layerName, const CV3Mapper* mapper,
                            const RulerRect* targetRect, const RealPoint* dropPoint, const FORMATETC* format,
                            IV3View* view) = 0; // in which it was dropped; colours need it
    virtual HRESULT LoadFromStorage(IStorage* storage, Event* cancel, int32_t reserved) = 0; // null: a new document
    virtual HRESULT SaveToStorage(IStorage* storage) = 0; // in place of all that it has, or not at all
};
