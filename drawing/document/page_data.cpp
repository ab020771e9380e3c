/*
 * Creates, finds and snaps to the guidelines of a page, counts its activations, and writes its
 * settings and guidelines as records. Guidelines live in one list whose head holds the bounded
 * margin lines, so EnsureMarginGuidelines() looks only at the first node. WriteGuidelines() and
 * AddGuidelinesFromRecord() share one layout: a count, an offset, then the entries.
 */
#include "drawing/document/page_data.h"

#include "common/drawing/mapper.h"
#include "drawing/document/guideline.h"
#include "drawing/document/record_block.h"
#include "drawing/services/node_calls.h"

namespace {
constexpr uint32_t body = sizeof(tagVNXTRANSPORTHEADER);

CStdNode* append(CStdServer& list, CGuideLine* line) { return KDBEAddToEnd(&list, KDBECreateNode(line)); }

template <typename Operation>
HRESULT forObjects(CStdServer& layers, Operation operation) {
    for (CStdNode* layer = layers.GetFirst(); layer; layer = layer->next())
        for (CStdNode* node = layerOf(layer)->objects()->GetFirst(); node; node = node->next())
            if (const HRESULT result = (objectOf(node)->*operation)(); FAILED(result)) return result;
    return S_OK;
}
} // namespace

HRESULT CPageData::AddGuidelinesFromRecord(const tagVNXTRANSPORTHEADER& record) {
    uint32_t count = 0, offset = 0;
    if (!readRecord(record, body, count) || !readRecord(record, body + 4, offset)) return E_INVALIDARG;
    // The offset counts from the end of the header: with 8, the entries follow the two words read
    // above. The 64-bit sum can't wrap for a huge count, and the check comes before the first
    // append, so a damaged record adds nothing.
    const uint64_t first = uint64_t(body) + offset;
    if (first + uint64_t(count) * sizeof(tagVNXGUIDELINE) > record.size) return E_INVALIDARG;
    for (uint32_t i = 0; i < count; ++i) {
        tagVNXGUIDELINE data;
        readRecord(record, first + i * sizeof data, data);
        guidelineOf(append(*guidelineList, new CGuideLine))->SetData(data);
    }
    return S_OK;
}

CStdNode* CPageData::AddGuideline(int position, bool horizontal) {
    return append(*guidelineList, new CGuideLine(position, horizontal));
}
CStdNode* CPageData::AddGuideline(int position, int from, int to, bool horizontal) {
    return append(*guidelineList, new CGuideLine(position, from, to, horizontal));
}
void CPageData::EnsureMarginGuidelines() {
    const CGuideLine* first = guidelineOf(guidelineList->GetFirst());
    if (first && first->bounded) return;
    CStdNode* last = nullptr; // the margins come first in the list
    // A null `last` inserts at the head; passing on each new node then keeps this order in front
    // of existing guidelines.
    for (const bool horizontal : {true, false, true, false})
        last = KDBEAddAfter(guidelineList.get(), last, KDBECreateNode(new CGuideLine(0, 0, 0, horizontal)));
}
void CPageData::DeleteGuideline(CStdNode* node) {
    if (KDBEGetServer(node) == guidelineList.get()) KDBEDelete(node);
}

CStdNode* CPageData::FindNearestGuideline(POINT point, int tolerance) const {
    CStdNode* nearest = nullptr;
    // One more than the tolerance, as the test below is strict: with 5, a distance of 5 is
    // accepted and 6 isn't. 64 bits keep the sum from overflowing at INT_MAX.
    int64_t best = int64_t(tolerance) + 1;
    for (CStdNode* node = guidelineList->GetFirst(); node; node = node->next()) {
        const int distance = guidelineOf(node)->Distance(point);
        if (distance < 0 || distance >= best) continue;
        best = distance;
        nearest = node;
    }
    return nearest;
}

bool CPageData::SnapPointToGuidelines(IVnxMapper* mapper, POINT point, POINT* snapped, POINT* distances,
                                      int range) const {
    int32_t tolerance = 0;
    if (FAILED(mapper->ScaleCoordinates(&range, &tolerance, 1, IVnxMapper::toDocument | IVnxMapper::vectors)))
        return false;
    bool any = false;
    // `|=` doesn't short-circuit, so later guidelines are still tested and can improve on
    // `distances`.
    for (CStdNode* node = guidelineList->GetFirst(); node; node = node->next())
        any |= guidelineOf(node)->SnapTest(point, snapped, distances, tolerance);
    return any;
}

// The count rises before the objects are called and stays raised if one of them fails, so a
// Deactivate() is still due.
HRESULT CPageData::Activate() { return activations++ == 0 ? forObjects(*layerList, &CCustomObject::Activate) : S_OK; }
HRESULT CPageData::Deactivate() {
    // Keeps the count from going below zero when calls are unbalanced.
    if (activations == 0) return S_FALSE;
    return --activations == 0 ? forObjects(*layerList, &CCustomObject::Deactivate) : S_OK;
}
HRESULT CPageData::OfferActivation(CCustomObject* object) const { return activations > 0 ? object->Activate() : S_OK; }

HRESULT CPageData::WriteBeginRecord(IVnxRecordSink* sink, void* context) const {
    if (!sink) return E_INVALIDARG;
    constexpr uint32_t size = body + sizeof settings;
    RecordBlock block(size);
    RecordWriter record(block.data(), recordPageBegin, size);
    record.put(body, settings);
    // The block is freed on return, so the sink can use the pointer only during this call.
    return sink->PutRecord(record.header(), 0, context);
}

HRESULT CPageData::WriteGuidelines(IVnxRecordSink* sink, void* context) const {
    if (!sink) return E_INVALIDARG;
    const uint32_t count = guidelineList->GetCount();
    if (count == 0) return S_OK;
    constexpr uint32_t entries = 8; // offset of the entries in the body
    // Two words and the entries: 3 guidelines need body + 8 + 3 entries.
    const auto size = uint32_t(body + entries + count * sizeof(tagVNXGUIDELINE));
    RecordBlock block(size);
    RecordWriter record(block.data(), recordPageGuidelines, size);
    record.put(body, count);
    record.put(body + 4, entries);
    uint32_t at = body + entries;
    for (CStdNode* node = guidelineList->GetFirst(); node; node = node->next(), at += sizeof(tagVNXGUIDELINE))
        record.put(at, guidelineOf(node)->GetData());
    return sink->PutRecord(record.header(), 0, context);
}
