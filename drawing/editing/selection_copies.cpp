// Copies the selected objects. They are converted into records and imported into the same document. The copies share
// the styles of the originals.
#include "KVect5Res_editing_ids.h"
#include "drawing/document/data_pack.h"
#include "drawing/document/object_record.h"
#include "drawing/document/undo.h"
#include "drawing/editing/curves.h"
#include "drawing/editing/selection.h"
#include "drawing/files/record_receiver.h"
#include "drawing/geometry/transform_path.h"
#include "drawing/services/progress.h"
#include "platform/base/exported.h"

namespace ids = KVect5Res_ids;

// Adds records to the document and selects the new objects.
class RecordImport {
public:
    // If the document has no file interface, target stays null. Callers test the object for this
    // before they use it, since turnTo and copy call file unchecked.
    explicit RecordImport(IVnxDocument* document)
        : file(Holder<IVnxDocumentFile>::query(document)) {
        if (!file || FAILED(file->CreateImportTarget(&target))) return;
        // copyObjects relies on this option: it empties the selection first and afterwards treats
        // what is selected as the copies.
        file->SetTargetOption(target, ImportOption::selectInserted, true);
    }
    ~RecordImport() {
        if (target) file->FreeTarget(target);
    }
    RecordImport(const RecordImport&) = delete;
    explicit operator bool() const { return target; }

    // Tells the target where the next objects go. The record is a header followed by two 32-bit
    // numbers, page and layer, and it must be sent before the objects of that place.
    HRESULT turnTo(int page, int layer) const {
        const int32_t place[] = {page, layer};
        RecordBlock record(sizeof(tagVNXTRANSPORTHEADER) + sizeof place);
        RecordWriter(record.data(), recordPosition, sizeof(tagVNXTRANSPORTHEADER) + sizeof place)
            .put(sizeof(tagVNXTRANSPORTHEADER), place);
        return file->PutRecord(record.header(), 0, target);
    }
    HRESULT copy(const CCustomObject& object) const {
        std::optional<RecordBlock> record;
        const HRESULT result = readObject(*object.implementation(), 0, 0, record);
        if (FAILED(result)) return result;
        // The lock is kept in CCustomObject, not in the implementation that is read here, so it's
        // added to the record separately.
        if (object.locked) record->header()->type |= recordLocked;
        return file->PutRecord(record->header(), 0, target);
    }

private:
    const Holder<IVnxDocumentFile> file;
    CRecordTarget* target = nullptr;
};

POINT CSelection::center() const {
    const RECT& box = info.bounds;
    // Adding half the width to the left edge avoids the sum of two large coordinates. Edges 10 and
    // 25 give 10 + 15 / 2 = 17.
    return {box.left + (box.right - box.left) / 2, box.top + (box.bottom - box.top) / 2};
}

// Leaves the copies selected instead of the originals, so copyToPlaces can call it repeatedly. A
// null matrix leaves the copies where the originals are.
HRESULT CSelection::copyObjects(RecordImport& import, const tagTRANSFORMMATRIX2D* matrix, bool aroundCenter) {
    const Objects objects = inDocumentOrder();
    removeAll();
    for (const tagOBJECTDATA& object : objects) {
        const int layer = int(pageOf(object.page)->layers()->GetAbsIndex(object.layer));
        HRESULT result = import.turnTo(int(data->GetPageNum(object.page)), layer);
        // A container spans the nodes from its start to its last node, and each node is sent as
        // its own record in this order.
        CStdNode* const last = lastNodeOf(object.node);
        for (CStdNode* node = object.node; SUCCEEDED(result); node = node->next()) {
            result = import.copy(*objectOf(node));
            if (node == last) break;
        }
        if (FAILED(result)) return result;
    }
    if (!matrix) return S_OK;
    // The bounds must be those of the copies before center() reads them.
    refresh();
    tagTRANSFORMMATRIX2D placed = *matrix;
    if (aroundCenter) {
        const POINT middle = center();
        tagTRANSFORMMATRIX2D there, back, turned;
        // Moves the center to the origin, applies the matrix and moves it back, so a rotation
        // turns the copies in place. With the center at (100, 50) the offsets are (-100, -50) and
        // (100, 50).
        mtMakeOffsetMatrix(&there, nullptr, -middle.x, -middle.y);
        mtMakeOffsetMatrix(&back, nullptr, middle.x, middle.y);
        mtCombineTransformMatrix2D(&turned, &there, matrix);
        mtCombineTransformMatrix2D(&placed, &turned, &back);
    }
    const UndoPause pause(document); // undoing removes the copies, so their transformation needn't be recorded
    const HRESULT result = transformObjects(placed);
    // The bounds were computed before the transformation. They're computed again so that the
    // touched area covers the copies at their new position.
    isStale = true;
    refresh();
    addRect(touched, info.visualBounds);
    return result;
}

HRESULT CSelection::Duplicate(const tagTRANSFORMMATRIX2D* matrix) {
    return edit(SelectionCode::duplicate, ids::DuplicateStep, [&] {
        RecordImport import(document);
        return import ? copyObjects(import, matrix, false) : E_FAIL;
    });
}

// ---- many copies ----------------------------------------------------------------------------------------------------

// Each copy is made from the previous one, since the transforms are relative to it. Stops if the user cancels.
HRESULT CSelection::copyToPlaces(IVnxTransformPathEnum& places) {
    RecordImport import(document);
    if (!import) return E_FAIL;
    Holder<IVnxProgress> progress;
    if (busyCount == 0) KmfCreateProgressControl(progress.out(), nullptr);
    if (progress) progress->Show(true);
    int32_t count = 0, done = 0;
    places.GetCount(&count);
    Holder<IVnxTransformPath> path;
    HRESULT result = S_OK;
    while (SUCCEEDED(result) && places.Next(path.out()) == S_OK) {
        tagTRANSFORMMATRIX2D* matrix = nullptr;
        path->GetMatrix(&matrix);
        result = copyObjects(import, matrix, true);
        // The maximum avoids a division by zero if no count was obtained. Of 4 places, the first
        // gives 0.25.
        const float fraction = float(++done) / float(std::max(count, 1));
        // Cancelling leaves result successful, so the copies made so far aren't reported as a
        // failure.
        if (progress && progress->SetPos(&fraction, ids::CopyingObjects) == IVnxProgress::cancelled) break;
    }
    if (progress) progress->Show(false);
    return result;
}

HRESULT CSelection::ArrayCopy(IVnxTransformPathEnum* places) {
    if (data && !places) return E_INVALIDARG;
    return edit(SelectionCode::arrayCopy, ids::ArrayCopyStep, [&] { return copyToPlaces(*places); });
}

HRESULT CSelection::CopyAlongPath(int count, bool rotate, bool halfTurn) {
    if (!data) return E_UNEXPECTED;
    drop();
    // The first selected object is the path and the others are copied, so two are needed.
    if (entries.size() < 2) return S_FALSE;
    const auto path = curveOf(*objectOf(entries.GetFirst()->item.get()));
    if (!path) return S_FALSE;
    return edit(SelectionCode::copyAlongPath, ids::CopyAlongPathStep, [&] {
        // The path mustn't be copied or shift the center, so it leaves the selection and the
        // bounds are computed again.
        remove(entries.GetFirst());
        refresh();
        Holder<IVnxTransformPathEnum> places;
        const HRESULT result =
            CreateCurveTransformPathEnum(places.out(), center(), count, rotate, halfTurn, path->outline.get());
        return FAILED(result) ? result : copyToPlaces(*places);
    });
}

// ---- records for callers --------------------------------------------------------------------------------------------

HRESULT CSelection::GetRecords(tagVNXTRANSPORTHEADER*** records, uint32_t* count, uint32_t kind, uint32_t flags) {
    if (records) *records = nullptr;
    if (count) *count = 0;
    if (!data) return E_UNEXPECTED;
    if (!records || !count) return E_INVALIDARG;
    drop();
    if (entries.empty()) return S_FALSE;
    uint32_t done = 0;
    const HRESULT result = exported(
        [&] {
            const Objects objects = inDocumentOrder();
            *records = new tagVNXTRANSPORTHEADER*[objects.size()]();
            HRESULT read = S_OK;
            for (const tagOBJECTDATA& object : objects) {
                std::optional<RecordBlock> record;
                IVnxDrawObject* drawn = object.object->implementation();
                read = drawn ? readObject(*drawn, kind, flags, record) : E_FAIL;
                if (FAILED(read)) break;
                // Each record is its own char array, as FreeRecords deletes it. done counts it
                // only once it's complete, so a failed allocation here leaves nothing half-made to
                // release.
                char* copy = new char[record->header()->size];
                std::memcpy(copy, record->data(), record->header()->size);
                (*records)[done] = reinterpret_cast<tagVNXTRANSPORTHEADER*>(copy);
                // FreeRecords gives this style reference back, so callers must return the records
                // to it rather than delete them.
                KmfDataPackAddStyleRef((*records)[done++], document);
            }
            return read;
        },
        E_OUTOFMEMORY);
    if (FAILED(result)) {
        FreeRecords(std::exchange(*records, nullptr), done);
        return result;
    }
    *count = done;
    info.lastChange = SelectionCode::getRecords;
    return S_OK;
}

HRESULT CSelection::FreeRecords(tagVNXTRANSPORTHEADER** records, uint32_t count) {
    if (!records) return S_FALSE;
    for (uint32_t i = 0; i < count; ++i) {
        if (!records[i]) continue;
        KmfDataPackReleaseStyleRef(records[i], document);
        delete[] reinterpret_cast<char*>(records[i]);
    }
    delete[] records;
    info.lastChange = SelectionCode::freeRecords;
    return S_OK;
}
