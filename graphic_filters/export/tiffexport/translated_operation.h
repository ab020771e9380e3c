// Operations with their colours as the user wants them. The paper stays white.
#pragma once

#include "graphic_filters/geometry/colors.h"

Operation translated(Operation operation, ColorTranslation translation);
