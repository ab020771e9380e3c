/*
 * Wraps a vector of integers behind C functions. PtrStackDestroy() accepts null; the other
 * functions that take a stack need a real one.
 */
#include "drawing/services/pointer_stack.h"

#include <vector>

#include "platform/base/exported.h"

struct PtrStack {
    std::vector<intptr_t> values;
};

PtrStack* PtrStackCreate() {
    return exported([] { return new PtrStack; });
}
void PtrStackDestroy(PtrStack* stack) { delete stack; }

int PtrStackPush(PtrStack* stack, intptr_t value) {
    return exported([&] {
        stack->values.push_back(value);
        return 1;
    });
}
intptr_t PtrStackPop(PtrStack* stack) {
    // A stored 0 looks the same, so PtrStackIsEmpty() has to tell them apart.
    if (stack->values.empty()) return 0;
    const intptr_t value = stack->values.back();
    stack->values.pop_back();
    return value;
}
int PtrStackIsEmpty(const PtrStack* stack) { return stack->values.empty(); }
