// The target that precompiles headers for all tests needs a source.
int main() {}
