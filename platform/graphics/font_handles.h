// What a font handle stands for. Faces and glyphs are found when a context first draws with it, at the context's scale.
#pragma once

#include "platform/base/handle_table.h"
#include "platform/graphics/text.h"

HandleTable<HFONT, const LOGFONT>& fontHandles();
