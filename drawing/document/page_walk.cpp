// Enumerates the objects of a page from the topmost one down.
#include "drawing/document/document_data.h"

// Returns the next lower node, beginning with `node` itself, that represents an object or, if wholeGroups is set, a
// group.
static CStdNode* nextObject(CStdNode* node, bool wholeGroups) {
    for (; node; node = node->previous()) {
        const CCustomObject* object = objectOf(node);
        if (object->isContainerEnd() && wholeGroups && object->container) return object->container.get();
        if (!object->isContainerEnd() && !object->isContainer()) return node;
    }
    return nullptr;
}

bool CKWDoc::WalkPage(CStdNode* page, uint32_t flags, const Visitor& visit, tagOBJECTDATA* current) const {
    const bool wholeGroups = flags & ::wholeGroups;
    const bool resumes = flags & behindGiven;
    CStdNode* layer = resumes ? current->layer : pageOf(page)->layers()->GetLast();
    CStdNode* node = resumes && current->node ? current->node->previous() : nullptr;
    for (bool isFirst = resumes; layer; layer = layer->previous(), isFirst = false) {
        if (!isFirst) node = layerOf(layer)->objects()->GetLast();
        while ((node = nextObject(node, wholeGroups))) {
            const tagOBJECTDATA found = {layer, page, node, objectOf(node)};
            const bool counts = IsNodeSelectable(flags, layer, node) && (!(flags & onlySelected) || isSelected(node));
            if (counts && visit(found)) {
                *current = found;
                return true;
            }
            node = node->previous();
        }
    }
    return false;
}
