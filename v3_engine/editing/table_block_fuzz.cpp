// Reads blocks of cells that any program may put on the clipboard: in this engine's format, or as CSV.
#include <cstdlib>

#include "v3_engine/editing/table_block.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    readCsv({reinterpret_cast<const char*>(data), size});
    const std::optional<V3TableBlock> block = readTableBlock({data, size});
    if (!block) return 0;
    const std::optional<V3TableBlock> again = readTableBlock(writeTableBlock(*block));
    if (!again || again->cells.size() != block->cells.size()) std::abort();
    for (size_t i = 0; i < again->cells.size(); ++i)
        if (again->cells[i].column != block->cells[i].column || again->cells[i].row != block->cells[i].row)
            std::abort();
    return 0;
}
