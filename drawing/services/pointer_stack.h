// A stack of numbers or addresses for callers that keep no containers of their own.
#pragma once

#include <cstdint>

struct PtrStack;

#pragma GCC visibility push(default)
extern "C" {
PtrStack* PtrStackCreate(); // for PtrStackDestroy
void PtrStackDestroy(PtrStack* stack);
int PtrStackPush(PtrStack* stack, intptr_t value); // 0: there is no memory, and nothing changed
intptr_t PtrStackPop(PtrStack* stack);             // 0 when it is empty
int PtrStackIsEmpty(const PtrStack* stack);
}
#pragma GCC visibility pop
