// Every codec by name, for the table.
#pragma once

#include "imaging/core/codec.h"
