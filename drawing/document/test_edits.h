// Random edits of a drawing, for tests that compare its states.
#pragma once

#include <algorithm>
#include <random>

#include "drawing/document/test_document.h"

// Selects the first two objects at most, then runs the command. Results are ignored, as a command
// may not suit a random selection, which can also be empty. Command 9 reaches the default and
// deletes.
inline void editSelected(TestDocument& test, const std::vector<tagOBJECTDATA>& objects, int command) {
    IVnxSelection& selection = *test.selection;
    selection.DeselectAll();
    for (size_t i = 0; i < std::min<size_t>(objects.size(), 2); ++i)
        selection.SelectObject(&objects[i]);
    switch (command) {
    case 0: selection.Blend(4, 90); break;
    case 1: selection.Unblend(); break;
    case 2: selection.SwapBlend(); break;
    case 3: selection.ConvertToShapes(); break;
    case 4: selection.Combine(); break;
    case 5: selection.BreakApart(); break;
    case 6: selection.Arrange(IVnxSelection::align, 0x11, IVnxSelection::toPage); break;
    case 7: selection.BringForward(); break;
    case 8: selection.SendToBack(); break;
    default: selection.DeleteSelected();
    }
}

// Performs one random change out of all that a user can undo.
inline void editAtRandom(TestDocument& test, std::mt19937& random, int& shapes) {
    // Gives 0 to limit - 1. The limit must not be 0, so empty lists are checked before they are
    // used as one.
    auto below = [&](uint32_t limit) { return int(random() % limit); };
    const int page = 1 + below(uint32_t(test.document->GetPageCount()));
    int layer = -1;
    // The layer stays -1 if there is none, which makes the count 0.
    test.layers->GetLayerRange(nullptr, &layer);
    const int layerCount = layer + 1;
    if (layerCount == 0) return void(test.layers->AddLayer(0, nullptr, nullptr, nullptr, 0));
    layer = below(uint32_t(layerCount));
    std::vector<tagOBJECTDATA> objects;
    test.data().WalkPage(
        test.data().GetPage(page), wholeGroups, [&](auto& object) { return objects.push_back(object), false; },
        nullptr);
    // From here on, objects[0] and objects[1] are a random pair.
    std::ranges::shuffle(objects, random);

    switch (below(16)) {
    case 0: test.document->AddPage(page); break;
    case 1: test.document->DeletePage(page); break;
    case 2: {
        const int id = IVnxVirtualLayers::name;
        // AddLayer() doesn't advance the shape counter, so several layers can get the same name.
        const std::string name = "layer " + std::to_string(shapes);
        intptr_t value = reinterpret_cast<intptr_t>(name.c_str());
        test.layers->AddLayer(layer - 1, nullptr, &id, &value, 1);
        break;
    }
    case 3:
        // Keeps the last layer.
        if (layerCount > 1) test.layers->DeleteLayer(layer);
        break;
    // The target ranges from -1 to the last layer: with 3 layers, from -1 to 2.
    case 4: test.layers->MoveLayer(layer, below(uint32_t(layerCount) + 1) - 1); break;
    case 5:
        if (objects.size() > 1) test.group({objects[0], objects[1]});
        break;
    case 6:
        for (const tagOBJECTDATA& object : objects)
            if (object.object->isContainer()) return void(test.document->Ungroup(&object));
        break;
    case 7:
        // Deletes at least one object and at most all of the list.
        if (!objects.empty())
            test.document->DeleteObjects(objects.data(), uint32_t(1 + below(uint32_t(objects.size()))));
        break;
    case 8:
        if (objects.size() > 1) test.document->MoveObject(&objects[0], &objects[1], below(2));
        break;
    case 9:
        if (!objects.empty()) test.document->MoveObjectToLayer(&objects[0], layer);
        break;
    case 10:
        // The selection remains for later edits, until editSelected() clears it.
        if (!objects.empty()) test.selection->SelectObject(&objects[0]);
        break;
    case 11:
    case 12:
    case 13: return editSelected(test, objects, below(10));
    // Two of the 16 numbers, 14 and 15, lead here, so that the drawing tends to be refilled. The
    // new number keeps shapes distinguishable in descriptions.
    default: test.add(++shapes, page, layer);
    }
}
