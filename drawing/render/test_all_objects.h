// A page for tests that contains all kinds of objects with all kinds of styles.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "common/drawing/selection.h"
#include "drawing/geometry/matrix.h"
#include "drawing/objects/test_objects.h"
#include "drawing/render/test_sheet.h"
#include "imaging/core/formats.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "platform/base/test_folder.h"

// Builds a page with one cell for each pair of kind and look: nine kinds downwards, four looks
// across. The constructor saves a small photograph, makes the styles of a look once with
// stylesOf(), and then add() inserts the objects of a cell, gives them these styles, turns them if
// wanted and joins groups and blends. New objects are found by their position in the layer's list,
// so add() relies on insertion at its end.
class AllObjects {
public:
    // group and blend must stay the last two before the count, as add() joins the objects of kinds
    // from group on. The names below follow the same order.
    enum Kind { rectangle, ellipse, curve, star, picture, text, table, group, blend, kinds };
    static constexpr const char* kindNames[kinds] = {"rectangle", "ellipse", "curve", "star", "picture",
                                                     "text",      "table",   "group", "blend"};
    // turned: colours and a shadow with 50% transparency, gradients, dashes, arrows and a tinted shadow, everything
    // rotated and mirrored. tiled: tiled pictures and a broad nib. pictured: an opaque picture. The groups contain an
    // opaque text below their other members.
    enum Look { plain, turned, tiled, pictured, looks };

    // In thousandths of a millimetre. Four looks take 204,000 units across and nine kinds 288,000
    // down.
    static constexpr SIZE cell = {51'000, 32'000};
    // Leaves 17,500 units at the left and right of the object and 8000 above and below, which
    // gives room for shadows, arrows and the turn.
    static constexpr int side = 16'000; // size of the object in the middle of its cell

    explicit AllObjects(const Holder<IVnxDocument>& document = {}) // null: creates a document
        : sheet(document) {
        const OwnedImage image(KBLCreateImage(40, 40, 24));
        for (int y = 0; y < 40; ++y)
            for (int x = 0; x < 40; ++x) {
                // The largest value is 6 * 39 = 234, so the products fit into a byte. The colour
                // changes in both directions, which makes a mirrored or turned picture
                // recognizable.
                const uint8_t color[] = {uint8_t(6 * x), uint8_t(6 * y), 100};
                // Rows are found through the scan length, as they may be longer than 3 * 40 bytes.
                std::ranges::copy(color, KBLGetBits(image.get()) + y * KBLGetScanBytes(image.get()) + 3 * x);
            }
        EXPECT_TRUE(KBLSaveImage(image.get(), photograph.c_str(), pngFormat, 0, 0, nullptr));
        for (int look = 0; look < looks; ++look) {
            const TestSheet::Look styles = stylesOf(Look(look));
            for (int kind = 0; kind < kinds; ++kind)
                add(Kind(kind), Look(look), styles);
        }
    }

    // Adds the styles of a look to the sheet's table and returns their ids. The three structures
    // are filled step by step and shared by the branches, so the order of the assignments matters:
    // a branch gets what was set before its styles are made.
    TestSheet::Look stylesOf(Look look) const {
        tagVNXSHADOWSTYLEDATA shadow;
        tagVNXPENSTYLEDATA pen;
        tagVNXFILLSTYLEDATA fill;
        shadow.color.color = 0x808080;
        shadow.x.units = shadow.y.units = 3000;
        pen.width = 1000;
        pen.color.color = 0xA05020;
        // Reads `shadow` when it is called, so the turned look gets the changes made further down.
        const auto shadowStyle = [&] { return sheet.add(makeStyle(CLSID_VnxShadowStyle, &shadow, sizeof shadow)); };
        const auto fading = [&](int kind) {
            return sheet.gradient({kind, {{{0, 0, 0}, 0}, {{0, 0xC0C0C0, 0}, 1}}}, CLSID_VnxTransparencyStyle);
        };
        if (look == plain) return {sheet.solid(0x3030D0), sheet.pen(pen), shadowStyle(), halfTransparency};
        if (look == tiled || look == pictured) {
            fill.kind = tagVNXFILLSTYLEDATA::bitmap;
            fill.tiled = look == tiled;
            fill.stops = fill.firstStop = 5000; // size of a tile
            const StyleReference picture[] = {{sheet.pictureStyle(photograph), bitmapRole}};
            const int32_t id = sheet.add(makeStyle(CLSID_VnxFillStyle, &fill, sizeof fill, picture));
            // Leaves the shadow and the transparency at -1, so that the picture stays opaque.
            if (look == pictured) return {id, sheet.pen(pen)};
            pen.nibAngle = 0.7f;
            pen.nibRatio = 0.3f;
            return {id, sheet.pen(pen), shadowStyle(), fading(tagVNXFILLSTYLEDATA::radial)};
        }
        shadow.type = tagVNXSHADOWSTYLEDATA::tint | tagVNXSHADOWSTYLEDATA::relative;
        shadow.x.part = 0.15f;
        shadow.y.part = -0.1f;
        const float strength = 0.5f;
        // For a tinted shadow, the place of the colour holds a float with the strength, so its
        // bytes are copied there instead of a colour.
        std::memcpy(static_cast<void*>(&shadow.color), &strength, sizeof strength);
        const int dashes[] = {2032, 2032};
        PatternFromDashes(&pen, dashes, 2, 0);
        return {sheet.gradient({tagVNXFILLSTYLEDATA::linear, {{{0, 0x3030D0, 0}, 0}, {{0, 0x40D0F8, 0}, 1}}, 30}),
                sheet.pen(pen, 2, 3), shadowStyle(), fading(tagVNXFILLSTYLEDATA::linear)};
    }

    // Inserts the objects of one cell. They are created without styles, and the loop at the end
    // sets these for the kinds in common. `first` is taken before anything is inserted, so the new
    // objects are those from `first` to the end of the list.
    void add(Kind kind, Look look, const TestSheet::Look& styles) const {
        const RECT all = cellOf(kind, look);
        // Centres the object: in a cell from 0 to 51,000, the left edge is (51,000 - 16,000) / 2 =
        // 17,500.
        const POINT at = {(all.left + all.right - side) / 2, (all.top + all.bottom - side) / 2};
        const RECT box = {at.x, at.y, at.x + side, at.y + side};
        const auto part = [&](int x, int y, int size) {
            return RECT{at.x + x, at.y + y, at.x + x + size, at.y + y + size};
        };
        const uint32_t first = objects().GetCount();
        // Inserts an empty text for its frame, then replaces its text style by one with the wanted
        // font. The font is added first, because the text refers to it by id.
        const auto addText = [&](const std::string& letters, const TextLook& look) {
            const uint32_t added = objects().GetCount();
            sheet.text(box, "");
            const int32_t font = sheet.add(makeFont(look));
            shape(added).SetStyle(textRole, sheet.add(makeText({{plainParagraph, {{letters, font}}}})));
        };
        switch (kind) {
        case rectangle: sheet.rectangle(box, {}); break;
        case ellipse: sheet.ellipse(box, {}); break;
        case curve: {
            Path wave;
            // Two curves that meet in the middle of the box: the first point of the second one
            // also ends the first.
            wave.addCurve({box.left, box.bottom}, {box.left, box.top}, {at.x + side / 2, box.top});
            wave.addCurve({at.x + side / 2, at.y + side / 2}, {box.right, at.y + side / 2}, {box.right, box.top});
            wave.add({box.right, box.bottom}, nodeEnd);
            sheet.curve(wave, {});
            break;
        }
        case star:
            insert(CLSID_VnxStar, makeShapeRecord(recordSimpleStar, frameAround(box), SimpleStarBody{0, 5, 0.4f}, {}));
            break;
        case picture: sheet.picture(photograph, box); break;
        case text:
            // The line ends before the blank, and the letter is whole where its ring and its A overlap.
            addText("\u00C5t ", {"Liberation Sans", tagVNXFONTSTYLEDATA::underline, 36, 1, blackFill, -1});
            break;
        case table: {
            const Bytes record = tableRecord([&](tagTABLEDATA& data) {
                auto* cells = itemsAt<tagTABLEDATA::Cell>(&data, data.firstCell);
                cells[0].styles[tagTABLEDATA::Cell::text] = sheet.add(makeText({{plainParagraph, {{"a"}}}}));
                cells[1].styles[tagTABLEDATA::Cell::fill] = sheet.solid(0x40D0F8);
                cells[1].styles[tagTABLEDATA::Cell::rightPen] = widePen;
            });
            insert(CLSID_VnxTable, record);
            // The record doesn't contain the box, so the table gets its frame after it is
            // inserted.
            shape(first).SetFrame(frameAround(box).data());
            break;
        }
        case group:
            // Must be inserted first, as the loop below leaves the first object of a group without
            // the styles of the look.
            addText("below", {"Liberation Mono", 0, 14, 1, blackFill, -1});
            // The two members overlap in a square of 4000 units, from 6000 to 10,000.
            sheet.rectangle(part(0, 0, 10'000), {});
            sheet.ellipse(part(6000, 6000, 10'000), {});
            break;
        default: sheet.rectangle(part(0, 0, 5000), {}); sheet.ellipse(part(11'000, 11'000, 5000), {});
        }
        for (uint32_t i = first; i < objects().GetCount(); ++i) {
            const int32_t ids[] = {styles.fill, styles.pen, styles.shadow, styles.clearness};
            const bool isBelow = kind == group && i == first;
            // The roles from fill to transparency must be consecutive numbers from 1 in the order
            // of `ids`.
            for (uint32_t role = fillRole; role <= transparencyRole && !isBelow; ++role)
                shape(i).SetStyle(role, ids[role - 1]);
            const double x = at.x + side / 2.0, y = at.y + side / 2.0;
            // The last two numbers keep the centre in place: -0.9x - 0.1y + 1.9x + 0.1y = x, and
            // 0.3x + 0.9y + 0.1y - 0.3x = y. The determinant is -0.81 + 0.03 = -0.78, and its
            // negative sign means that the object is mirrored. Members of a group turn around the
            // same centre, so they stay together.
            const tagTRANSFORMMATRIX2D turn = {-0.9, 0.3, -0.1, 0.9, 1.9 * x + 0.1 * y, 0.1 * y - 0.3 * x};
            if (look == turned) shape(i).Transform(&turn);
        }
        // Comes last, since the steps above need the members as separate objects in the list.
        if (kind >= group) join(first, kind);
    }
    template <typename Record>
    void insert(const CLSID& id, Record&& record) const {
        // The object is connected to the document before it reads its record. It goes to page 1
        // and layer 0, where objects() looks for it.
        const auto object = createObject<IVnxDrawObject>(id);
        object->Init(sheet.document.get());
        EXPECT_EQ(object->WriteData(reinterpret_cast<const tagVNXTRANSPORTHEADER*>(record.data())), S_OK);
        sheet.document->InsertCustomObject(object.get(), 1, 0, nullptr);
    }
    // Selects the objects from `first` to the end of the list and makes one object of them.
    // Clearing the selection keeps them out of the next join.
    void join(uint32_t first, Kind kind) const {
        Holder<IVnxSelection> selection;
        sheet.document->GetSelection(selection.out());
        for (const CStdNode* node = nodeAt(first); node; node = node->next())
            EXPECT_EQ(selection->SelectObject(&objectOf(node)->place()), S_OK);
        EXPECT_EQ(kind == group ? selection->Group() : selection->Blend(2, 0), S_OK);
        selection->DeselectAll();
    }

    CServer& objects() const { return *layerOf(pageOf(sheet.data().GetPage(1))->layer(0))->objects(); }
    // Counts from 0. The number must be less than the count of objects, as the walk doesn't look
    // for the end.
    CStdNode* nodeAt(uint32_t number) const {
        CStdNode* node = objects().GetFirst();
        while (number-- > 0)
            node = node->next();
        return node;
    }
    IVnxDrawObject& shape(uint32_t number) const { return *objectOf(nodeAt(number))->implementation(); }

    RECT page() const { return *sheet.data().GetPageRect(); }
    RECT cellOf(int kind, int look) const {
        // Kind 2 with look 1 begins 1500 + 51,000 = 52,500 units from the left and 4500 + 64,000 =
        // 68,500 from the top of the page.
        const POINT at = {page().left + 1500 + look * cell.cx, page().top + 4500 + kind * cell.cy};
        return {at.x, at.y, at.x + cell.cx, at.y + cell.cy};
    }

    // The order of these three matters: the path of the photograph needs the folder, and the sheet
    // is destroyed before the folder is.
    const TestFolder folder;
    const std::string photograph = folder.path + "/photograph.png";
    const TestSheet sheet;
};
