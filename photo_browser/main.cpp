#include "platform/base/places.h"

int main() { return 0; }
