/*
 * Keeps the frame of one text and the engine that edits it up to date while a tool is attached.
 * The text comes either from the selected object, whose record is read, or from a LentText, whose
 * style reference the tool holds. ReloadObject drops the old lines, reads the placement and lets
 * PrepareFrame derive the two enclosing lines from it and load the engine. The engine's status
 * then decides the colours in which these lines are painted.
 */
#include "drawing_tools/texts/text_tool.h"

#include "drawing/document/notifications.h"
#include "drawing/document/object_record.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/path.h"
#include "drawing/objects/style_transport.h"
#include "drawing/objects/text_layout.h"
#include "drawing_tools/base/handles.h"
#include "drawing_tools/base/shape_import.h"
#include "platform/geometry/plane.h"

namespace {
OutlineHolder straightLine(int32_t length) {
    Path line;
    line.add({0, 0}, nodeLine);
    line.add({length, 0}, nodeEnd);
    return toOutline(line);
}
} // namespace

// ---- start and end --------------------------------------------------------------------------------------------------

HRESULT CTextToolBase::OnAttach(HWND mainFrame) {
    if (const HRESULT result = CObjectTool::OnAttach(mainFrame); result != S_OK) return result;
    if (const HRESULT result = lent ? takeLent() : S_OK; FAILED(result)) return result;
    const HRESULT result = ReloadObject(false);
    // The reload may fail after a lent text was taken over, so its reference has to be given back
    // here.
    if (FAILED(result)) OnDetach();
    return result;
}

HRESULT CTextToolBase::takeLent() {
    const auto all = styles();
    if (lent->style != IVnxStyleList::noStyle) {
        if (const HRESULT result = all->AddStyleRef(lent->style); FAILED(result)) return result;
    } else {
        const ShapeImport import(*document);
        styleTransportEmptyTextFromUI(&lent->style, import.file(), import.target(), 0);
        if (FAILED(all->AddStyleRef(lent->style))) return E_OUTOFMEMORY;
    }
    // Entered last, when the reference is held: OnDetach takes it as the sign that there is a
    // reference to release.
    lent->editor = this;
    return S_OK;
}

void CTextToolBase::OnDetach() {
    ReleaseFrame();
    engine.reset();
    record.reset();
    if (lent && lent->editor == this) {
        styles()->ReleaseStyleRef(std::exchange(lent->style, IVnxStyleList::noStyle));
        lent->editor = nullptr;
    }
    CObjectTool::OnDetach();
}

// ---- the text -------------------------------------------------------------------------------------------------------

// The selection doesn't matter for the text. It can change while the user is typing.
void CTextToolBase::OnSelectionChanged(bool) {}
void CTextToolBase::OnNotify(IVnxTool* sender, uint32_t code, void* data) {
    const bool isAboutObjects = code == CoreNotify::objectsChange || code == CoreNotify::objectsPreDelete;
    if (lent || !object || !isAboutObjects || !data) return;
    const auto& changed = *static_cast<const CoreNotify::Objects*>(data);
    for (const tagOBJECTDATA& each : std::span(changed.objects, changed.count)) {
        Holder<IUnknown> own;
        if (FAILED(document->GetObjectImplementation(&each, own.out()))) continue;
        // Both sides are compared as IVnxDrawObject, because the IUnknown of an object may have
        // another address. A list without the edited object never reaches the base class.
        if (Holder<IVnxDrawObject>::query(own.get()).get() != object.get()) continue;
        if (code == CoreNotify::objectsPreDelete) return leave();
        return CObjectTool::OnNotify(sender, code, data);
    }
}

Holder<IVnxStyleList> CTextToolBase::styles() const {
    Holder<IVnxStyleList> all;
    document->GetStyleTable(all.out());
    return all;
}
int32_t CTextToolBase::style() const { return lent ? lent->style : object->GetStyle(textRole); }

HRESULT CTextToolBase::readPlace() {
    if (!lent) {
        const HRESULT result = readObject(*object, recordParagraphText, IVnxDrawObject::withoutStyles, record);
        // Success codes other than S_OK become E_FAIL, since ReloadObject only tests for SUCCEEDED
        // and would go on to PrepareFrame.
        return result == S_OK ? textPreparePlacement(&place, record->header()) : FAILED(result) ? result : E_FAIL;
    }
    place = lent->place;
    if (place.width <= 0) place.width = int32_t(distance(place.origin, place.along));
    if (place.height <= 0) place.height = int32_t(distance(place.origin, place.down));
    return S_OK;
}

HRESULT CTextToolBase::ReloadObject(bool redraw) {
    // Stays a failure if the reading function is never run.
    HRESULT result = E_FAIL;
    const auto read = [&] {
        ReleaseFrame();
        result = readPlace();
        if (SUCCEEDED(result)) result = PrepareFrame();
    };
    redraw ? changeMarks(read) : read();
    return result;
}

HRESULT CTextToolBase::PrepareFrame() {
    tagTRANSFORMMATRIX2D toDocument, down;
    textPrepareFrameMatrix(&place, &toDocument);
    // The vector from the origin to the lower corner is in document units, so it may be applied
    // only after frameLine has been transformed. With the origin at (100, 100) and `down` at (100,
    // 500), topLine is frameLine moved by (0, 400).
    mtMakeOffsetMatrix(&down, nullptr, place.down.x - place.origin.x, place.down.y - place.origin.y);
    // A text that breaks lines gets a straight line of the frame's width, even if its placement
    // has a path.
    const bool hasPath = place.path && !TextPlace::breaksLines(place.flags);
    frameLine = hasPath ? OutlineHolder(CopyMegaPPLine(PackedOutline(place.path))) : straightLine(place.width);
    mtTransformMegalineInplace(frameLine.get(), &toDocument);
    topLine.reset(CopyMegaPPLine(frameLine.get()));
    mtTransformMegalineInplace(topLine.get(), &down);

    // The engine is kept from one reload to the next and only gets the new placement and style.
    // After a failure it is dropped, and readStatus then clears both flags.
    HRESULT result = engine ? S_OK : KmfCreateTextEngine(engine.out());
    if (SUCCEEDED(result)) result = engine->SetDocument(document);
    if (SUCCEEDED(result)) result = engine->Load(&place, style());
    if (FAILED(result)) engine.reset();
    readStatus();
    return result;
}

void CTextToolBase::ReleaseFrame() {
    frameLine.reset();
    topLine.reset();
    isTooLong = isTooHigh = false;
}

void CTextToolBase::readStatus() {
    uint32_t status = 0;
    if (engine) engine->GetStatus(&status);
    isTooLong = status & IVnxTextEngine::tooLong;
    isTooHigh = status & IVnxTextEngine::tooHigh;
}

// ---- drawing --------------------------------------------------------------------------------------------------------

void CTextToolBase::drawFrame(HDC dc, IVnxMapper& mapper) const {
    if (!frameLine || !topLine) return;
    const auto draw = [&](const tagMEGAPPLINE& line, bool doesNotFit) {
        const CPen pen = CreatePen(PS_SOLID, 0, doesNotFit ? RGB(255, 0, 0) : RGB(0, 0, 255));
        const Selected outline(dc, pen);
        DrawOutline(dc, mapper, line);
    };
    draw(*frameLine, isTooLong);
    draw(*topLine, isTooHigh);
    if (!lent) return;
    const CPen pen = CreatePen(PS_SOLID, 0, RGB(0, 0, 255));
    const Selected outline(dc, pen);
    for (const int end : {0, 1}) {
        // Closes the frame at its left and right ends. A lent text has no path, so both lines are
        // straight and their points 0 and 1 are the corners.
        POINT side[] = {frameLine->lines[0].points[end], topLine->lines[0].points[end]};
        mapper.TransformPoints(side, side, 2);
        Polyline(dc, side);
    }
}

void CTextToolBase::OnPaint(IVnxView& over, IVnxMapper& mapper, HDC dc) {
    if (isOnPage(over)) drawFrame(dc, mapper);
}
