// The position of an object in its document.
#pragma once

#include "v3_engine/base/list.h"

class CV3DocData;
class CV3Layer;
class CV3Object;
class CV3Page;

using CV3PageNode = CV3Node<CV3Page>;
using CV3LayerNode = CV3Node<CV3Layer>;
using CV3ObjectNode = CV3Node<CV3Object>;

struct CV3Place {
    std::shared_ptr<CV3PageNode> page;
    std::shared_ptr<CV3LayerNode> layer;
    std::shared_ptr<CV3ObjectNode> object; // the node, which stays the same when its object is replaced
};
