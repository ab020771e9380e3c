/*
 * Implements an entry of the object list as a thin layer over its drawing object. For a single
 * object, bounds, transformation and hit tests go straight to the drawing object; a container
 * calls the same method on its members, so nested groups are handled by recursion. The drawing
 * object is given a pointer to the place stored inside the entry, and gets null before the entry
 * is destroyed or takes another object.
 */
#include "drawing/document/object_data.h"

#include <algorithm>

#include "drawing/document/object_record.h"
#include "drawing/document/style.h"
#include "drawing/geometry/reach.h"
#include "platform/geometry/matrix.h"

void addRect(RECT& sum, const RECT& part) {
    // Four zeros mean that there is nothing yet. Merged as a real rectangle, they would turn {10,
    // 10, 20, 20} into {0, 0, 20, 20}.
    if (sum == RECT())
        sum = part;
    else
        sum = {std::min(sum.left, part.left), std::min(sum.top, part.top), std::max(sum.right, part.right),
               std::max(sum.bottom, part.bottom)};
}

CCustomObject::CCustomObject() = default;
CCustomObject::~CCustomObject() {
    // The container's link is cleared only if it still refers to this marker and not to another
    // one.
    if (isContainerEnd() && container && objectOf(container.get())->end == where.node)
        objectOf(container.get())->end = nullptr;
    if (drawn) drawn->SetPlace(nullptr);
}

HRESULT CCustomObject::SetImplementation(IVnxDrawObject* object, const tagOBJECTDATA& place) {
    if (drawn) drawn->SetPlace(nullptr);
    drawn = object;
    // Clamped, so kind() stays between 0 and ObjectKind::count - 1 whatever the object reports.
    kindCode = drawn ? std::clamp(drawn->GetType(), 0, ObjectKind::count - 1) : ObjectKind::none;
    where = place;
    return drawn ? drawn->SetPlace(&where) : S_OK;
}

void CCustomObject::SetPlace(const tagOBJECTDATA& place) {
    where = place;
    if (drawn) drawn->SetPlace(&where);
}

HRESULT CCustomObject::GetBounds(RECT* bounds, int mode) const {
    if (!bounds) return E_INVALIDARG;
    const int extent = mode & ~unite;
    RECT sum;
    HRESULT result = S_FALSE;
    if (isContainer()) {
        // The unite flag makes the members accumulate in `sum`. The caller's rectangle is written
        // only at the end and stays unchanged if nothing has bounds.
        for (CStdNode* member = firstMember(where.node); member; member = nextMember(member))
            if (objectOf(member)->GetBounds(&sum, extent | unite) == S_OK) result = S_OK;
        if (RECT own; drawn && drawn->GetBounds(&own, extent) == S_OK) {
            addRect(sum, own); // the intermediate steps of a blend may extend beyond its members
            result = S_OK;
        }
    } else if (drawn) {
        result = drawn->GetBounds(&sum, extent);
    }
    if (result != S_OK) return result;
    sum = withinReach(sum); // there is no limit for widths of pens and offsets of shadows
    if (mode & unite)
        addRect(*bounds, sum);
    else
        *bounds = sum;
    return S_OK;
}

HRESULT CCustomObject::Transform(const tagTRANSFORMMATRIX2D& matrix) {
    if (!isContainer()) return drawn ? drawn->Transform(&matrix) : S_FALSE;
    HRESULT result = S_OK;
    // Stops at the first failure, when the members before it are already transformed.
    for (CStdNode* member = firstMember(where.node); member && SUCCEEDED(result); member = nextMember(member))
        result = objectOf(member)->Transform(matrix);
    return result;
}

bool CCustomObject::HitTest(POINT point, int tolerance, int mode, intptr_t* detail) const {
    if (!isContainer()) return drawn && drawn->HitTest(&point, tolerance, mode, detail) == S_OK;
    // Every member is tested even after a hit, because |= doesn't short-circuit. The container's
    // own object is asked only if no member was hit.
    bool hit = false;
    for (CStdNode* member = firstMember(where.node); member; member = nextMember(member))
        // The topmost member is the last one, so its detail is returned.
        hit |= objectOf(member)->HitTest(point, tolerance, mode, detail);
    return hit || (drawn && drawn->HitTest(&point, tolerance, mode, detail) == S_OK);
}

HRESULT CCustomObject::Activate() { return drawn ? drawn->Activate(true) : S_OK; }
HRESULT CCustomObject::Deactivate() { return drawn ? drawn->Activate(false) : S_OK; }

HRESULT CCustomObject::WriteRecords(IVnxRecordSink* sink, void* context, IVnxStyleList* styles) const {
    if (!sink || !drawn) return E_INVALIDARG;
    std::optional<RecordBlock> own;
    if (const HRESULT result = readObject(*drawn, 0, 0, own); FAILED(result)) return result;

    // The lock is kept in the entry, so it is added to the record here.
    if (locked) own->header()->type |= recordLocked;
    const tagVNXTRANSPORTHEADER& header = *own->header();
    for (uint32_t i = 0; hasSoundReferences(header) && i < header.references; ++i) {
        const StyleReference reference = referenceAt(header, i);
        // Bitmap and text styles aren't sent here; the writer of a file requests them when it needs them.
        if (reference.role < fillRole || reference.role > transparencyRole) continue;
        const auto style = styleOf(styles, reference.id);
        uint32_t size = 0;
        // A style that is missing or can't be read is left out; the object is still written.
        if (!style || FAILED(style->GetDataSize(&size))) continue;
        RecordBlock record(size);
        if (FAILED(style->ReadData(size, record.data()))) continue;
        // Ties the style's record to the id by which the object's record refers to it.
        record.header()->ownStyle = reference.id;
        sink->PutRecord(record.header(), 0, context);
    }
    return sink->PutRecord(own->header(), 0, context);
}
