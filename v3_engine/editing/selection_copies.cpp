/*
 * Copies the selected objects by writing them to an archive once and reading them back for each
 * copy. Copier collects the bytes and the originals when it is made, and paste() can then be
 * called any number of times with different offsets. Both commands open their undo step first, so
 * that all copies are taken back together.
 */
#include <map>

#include "platform/base/numbers.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/document/change.h"
#include "v3_engine/editing/selection_commands.h"
#include "v3_engine/objects/group.h"

namespace {
// Stores the selected objects as in a file, so that copies share no data with the originals.
class Copier {
public:
    // The objects are taken in the order of the layers, not in that of the selection. Record
    // number n thus belongs to originals[n], which paste() relies on when it reads them in
    // sequence.
    explicit Copier(CV3DocData& document)
        : document(document) {
        CV3Archive writer;
        for (const auto& layer : (*document.selection.GetPage())->layers)
            for (const auto& object : (*layer)->objects)
                if (object->tags & CV3ObjectNode::selected) {
                    originals.push_back({document.selection.GetPage(), layer, object});
                    writer.Record(*object->object);
                }
        bytes = writer.TakeBytes();
    }

    void paste(POINT offset, CopySide side) {
        CV3Archive reader(bytes);
        reader.context.document = &document;
        reader.context.isCopying = true;
        std::map<const CV3ObjectNode*, CV3ObjectNode*> copies;
        for (const CV3Place& original : originals) {
            std::shared_ptr<CV3Object> copy;
            reader.Record(copy);
            if (!copy) return;
            copy->Move(offset, nullptr);
            const bool isAbove = side == CopySide::above;
            // Remembers which copy belongs to which original, as the groups are connected by this
            // below.
            copies[original.object.get()] =
                &document.InsertObject(original, std::move(copy), original.object.get(), isAbove);
        }
        // Groups are filled in a second pass, when all copies exist, so it doesn't matter whether
        // a member comes before or after its group. Members that weren't copied are left out.
        for (const auto& [original, copy] : copies)
            if (auto* group = dynamic_cast<CV3Group*>(copy->object.get())) {
                group->SetNode(*copy);
                CV3Group::Members members;
                for (const auto& member : original->object->GetMembers())
                    if (const auto found = copies.find(member.get()); found != copies.end())
                        members.push_back(found->second->shared_from_this());
                // Without an undo record: undoing the insertion removes the whole group.
                group->SetMembers(std::move(members), nullptr);
            }
    }

private:
    CV3DocData& document;
    std::vector<CV3Place> originals;
    std::vector<uint8_t> bytes;
};
} // namespace

void duplicateSelection(CV3DocData& document, CopySide side) {
    if (document.selection.IsEmpty()) return;
    const CV3UndoStep step(document);
    Copier(document).paste({}, side);
}

// Begins with the farthest copies, since each one is inserted directly above its original.
void repeatSelection(CV3DocData& document, SIZE count, SIZE distance, const std::function<void(double)>& progress) {
    if (document.selection.IsEmpty()) return;
    const CV3UndoStep step(document);
    Copier copier(document);
    // The original isn't counted: 3 columns and 2 rows need 5 copies. The product is formed as
    // double, so large counts don't overflow.
    const double copies = double(count.cx) * count.cy - 1;
    double done = 0;
    for (LONG row = count.cy - 1; row >= 0; --row)
        for (LONG column = count.cx - 1; column >= 0; --column) {
            // The place of the original comes last in both loops, so the work is done here. A
            // count of 1 by 1 returns at once, before `progress` is divided by zero copies, and a
            // count of 0 never gets here.
            if (row == 0 && column == 0) return;
            copier.paste({cut(double(column) * distance.cx), cut(double(row) * distance.cy)}, CopySide::above);
            if (progress) progress(++done / copies);
        }
}
