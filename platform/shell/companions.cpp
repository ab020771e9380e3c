#include "platform/shell/companions.h"

#include "platform/shell/trash.h"

std::vector<TrashedFile> partFromReplaced(const std::string& picture) {
    std::vector<TrashedFile> thrown;
    for (const Companion& each : companions)
        if (!each.staysForSuccessor)
            if (auto file = putAside(picture + each.ending)) thrown.push_back(std::move(*file));
    return thrown;
}
