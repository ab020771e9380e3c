// A stack of numbers or addresses.
#pragma once

#include <cstdint>

struct PtrStack;

#pragma GCC visibility push(default)
extern "C" {
PtrStack* PtrStackCreate(); // free it with PtrStackDestroy()
void PtrStackDestroy(PtrStack* stack);
int PtrStackPush(PtrStack* stack, intptr_t value); // 0: out of memory
intptr_t PtrStackPop(PtrStack* stack);             // 0 if it is empty
int PtrStackIsEmpty(const PtrStack* stack);
}
#pragma GCC visibility pop
