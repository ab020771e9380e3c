// For tests: a document that is created as by another program, and a drawing that is made only by calls of its
// interfaces.
#pragma once

#include <gtest/gtest.h>

#include "platform/classes/gdi_objects.h"
#include "platform/graphics/pixels.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/interfaces/application_interface.h"
#include "v3_engine/interfaces/document_interface.h"
#include "v3_engine/interfaces/objects_interface.h"

// Creates a document through its class factory, as a client of the interfaces would, and draws on
// it with interface calls alone. Calls holds three interfaces of one object, and start() adds the
// mapper and the layer that the other helpers use, so it has to run before them. draw() builds its
// objects one after another in the same V3ObjectRef and puts them into the layer on top of each
// other; paint() then renders a page into plain bytes. The expectations record a failure but let
// the run go on.
extern "C" HRESULT DllGetClassObject(const CLSID* id, const IID* interfaceId, void** out);

struct Calls {
    // All three interfaces are queried from the one created object, so what is done through one of
    // them acts on the same document as the others.
    Calls() {
        Holder<IClassFactory> factory;
        Holder<IUnknown> made;
        EXPECT_EQ(S_OK, DllGetClassObject(&CLSID_V3Document, &IClassFactory::iid, factory.outVoid()));
        EXPECT_EQ(S_OK, factory->CreateInstance(nullptr, IUnknown::iid, made.outVoid()));
        document = Holder<IV3Document>::query(made.get());
        objects = Holder<IV3Objects>::query(made.get());
        application = Holder<IV3Application>::query(made.get());
    }
    // The mapper is still null if start() never ran. It is freed through the document, which works
    // here because the members are destroyed only after this body has run.
    ~Calls() {
        if (mapper) document->FreeMapper(mapper);
    }
    // Run this once for each Calls: the destructor frees just the mapper that was created last.
    // The file comes first, because the layer is looked up in the new document.
    void start() {
        EXPECT_EQ(S_OK, application->OpenFile(nullptr, IV3Application::newFile, nullptr, nullptr, nullptr));
        EXPECT_EQ(S_OK, document->CreateMapper(&mapper, CV3Unit::millimetres));
        EXPECT_EQ(S_OK, document->FindLayer(&layer, 1, "Main"));
    }
    void insert(V3ObjectRef& ref) { // as the topmost object
        V3ObjectRef last;
        // The result isn't checked, since a layer can still be empty here and then has no last
        // object. InsertObject() gets the reference in either case.
        objects->GetLastObject(&last, &layer);
        EXPECT_EQ(S_OK, objects->InsertObject(&ref, &layer, &last));
    }
    size_t countObjects() const {
        V3ObjectRef ref;
        size_t count = 0;
        // Any result other than S_OK ends the count, a failure as well as the end of the list.
        // With two objects the calls give S_OK, S_OK and something else, so the count is 2; on an
        // empty layer the body never runs.
        for (HRESULT found = objects->GetFirstObject(&ref, &layer); found == S_OK; ++count)
            found = objects->GetNextObject(&ref, &layer);
        return count;
    }

    Holder<IV3Document> document;
    Holder<IV3Objects> objects;
    Holder<IV3Application> application;
    // Owned by this struct, and null until start().
    CV3Mapper* mapper = nullptr;
    CV3Place layer;
};

// The corners go round the outline from the left top one: box(20, 20, 90, 60) gives (20, 20), (90,
// 20), (90, 60) and (20, 60).
inline V3Corners box(double left, double top, double right, double bottom) {
    return {RealPoint{left, top}, {right, top}, {right, bottom}, {left, bottom}};
}
inline std::vector<uint8_t> paint(Calls& calls) {
    // As many pixels as an A4 page has millimetres, so a coordinate given to draw() is roughly the
    // pixel where it appears.
    constexpr int width = 210, height = 297;
    const Pixels pixels = createPixels({width, height, 32, true});
    const CBitmap bitmap = bitmapFromPixels(pixels);
    RulerRect page;
    EXPECT_EQ(S_OK, calls.document->GetPageRect(calls.mapper, &page, 0));
    V3Output output;
    const RECT target{0, 0, width, height};
    // The request only points to the page and the output, so both have to live until the rendering
    // is done.
    const V3RenderRequest request{.mapper = calls.mapper, .documentRect = &page, .output = &output};
    EXPECT_EQ(S_OK, calls.document->RenderToBitmaps(bitmap, nullptr, &target, &request));
    EXPECT_EQ(2, output.kind);
    // The vector takes a copy of the bytes, so the result doesn't depend on the local pixels and
    // bitmap.
    return {pixels->bits, pixels->bits + pixels->byteCount()};
}

// Draws one object of each kind on an A4 page.
inline void draw(Calls& calls) {
    IV3Objects& objects = *calls.objects;
    const CV3Mapper* mapper = calls.mapper;
    V3ObjectRef ref;
    // Works on whatever object ref holds at the time of the call. It also inserts the object, so
    // the shape and its special attributes are set before it. The pen is 0.5 mm wide, as the
    // mapper counts in millimetres.
    const auto finish = [&](int32_t fill, COLORREF color) {
        objects.SetFillKind(&ref, fill);
        objects.SetFillColor(&ref, color);
        objects.SetPenStyle(&ref, 0);
        objects.SetPenWidth(&ref, 0.5, mapper);
        calls.insert(ref);
    };
    const V3Corners first = box(20, 20, 90, 60), second = box(110, 20, 190, 60);
    EXPECT_EQ(S_OK, objects.CreateRectangle(&ref, mapper, &first, 2, 8));
    finish(CV3Fill::solid, RGB(250, 200, 60));
    EXPECT_EQ(S_OK, objects.CreateEllipse(&ref, mapper, &second));
    objects.AddFillStop(&ref, RGB(255, 255, 255), 0);
    objects.AddFillStop(&ref, RGB(20, 90, 180), 100);
    objects.SetFillParam1(&ref, 50);
    objects.SetFillParam2(&ref, 50);
    objects.SetFillParam4(&ref, 60);
    finish(CV3Fill::radial, 0);
    EXPECT_EQ(S_OK, objects.CreateStar(&ref, mapper, 20, 80, 70, 130, 5, 45));
    objects.SetShadowParam1(&ref, CV3Shadow::colored);
    objects.SetShadowParam2(&ref, mapper, 2);
    objects.SetShadowParam3(&ref, mapper, 2);
    objects.SetShadowColor(&ref, RGB(180, 180, 180));
    finish(CV3Fill::solid, RGB(200, 40, 60));
    EXPECT_EQ(S_OK, objects.CreatePolygon(&ref, mapper, 80, 80, 130, 130, 6));
    finish(CV3Fill::solid, RGB(80, 160, 90));
    EXPECT_EQ(S_OK, objects.CreatePolyline(&ref));
    // Four nodes for three corners: the last repeats the first, which closes the line to a
    // triangle.
    for (const RealPoint at : {RealPoint{140, 130}, {165, 80}, {190, 130}, {140, 130}})
        EXPECT_EQ(S_OK, objects.AddPolylineNode(&ref, mapper, at.x, at.y, 1, 0));
    finish(CV3Fill::solid, RGB(120, 90, 170));

    const RulerRect frame{20, 110, 145, 185};
    EXPECT_EQ(S_OK, objects.CreateParagraphText(&ref, mapper, &frame));
    V3TextAttributes look;
    look.font.lfFaceName = "DejaVu Sans";
    look.size = 16;
    EXPECT_EQ(S_OK, objects.SetParagraphText(&ref, mapper, "Příliš žluťoučký kůň\nSecond paragraph", &look, 0));
    // finish() isn't used for the text, since it would also set a pen and a fill kind.
    objects.SetFillColor(&ref, RGB(0, 70, 140));
    calls.insert(ref);
    EXPECT_EQ(S_OK, objects.CreateArtText(&ref));
    EXPECT_EQ(S_OK, objects.AddPolylineNode(&ref, mapper, 120, 180, 0, 0));
    EXPECT_EQ(S_OK, objects.AddPolylineNode(&ref, mapper, 195, 150, 1, 0));
    // S_FALSE is a success code as well, so SUCCEEDED() would accept it, but a comparison with
    // S_OK would not.
    EXPECT_EQ(S_FALSE, objects.SetArtText(&ref, mapper, "On a line", &look, true));
    objects.SetFillKind(&ref, CV3Fill::solid);
    objects.SetFillColor(&ref, RGB(160, 60, 0));
    EXPECT_EQ(S_OK, objects.ApplyAttributeSlots(&ref));
    calls.insert(ref);

    EXPECT_EQ(S_OK, objects.CreateTable(&ref, 0, 0, 3, 2));
    // The table is inserted before its cells are changed, so ref must still lead to it afterwards.
    calls.insert(ref);
    EXPECT_EQ(S_OK, objects.TableCellSet(&ref, 0, cellText, 1, 1, nullptr, 0, 0, "Cell", 0));
    EXPECT_EQ(S_OK, objects.TableCellSet(&ref, 0, backgroundColor, 2, 2, nullptr, RGB(255, 230, 150), 0, nullptr, 0));
    EXPECT_EQ(S_OK, objects.TableCellSet(&ref, 0, allBorders, 1, 1, nullptr, 0, 300, nullptr, 1));
    EXPECT_EQ(S_OK, objects.TableCommand(&ref, 0, columnWidth, 10000, 1, nullptr, 0));
    // Meant to be refused: 4 is beyond both sizes of the table, 3 and 2.
    EXPECT_EQ(E_INVALIDARG, objects.TableCellCommand(&ref, clearText, 4, 1));
    // MoveSelectionTo() is given no object, so the table has to be selected first.
    EXPECT_EQ(S_OK, objects.SelectObject(&ref));
    const RealPoint place{20, 210};
    EXPECT_EQ(S_OK, objects.MoveSelectionTo(mapper, &place));
}
