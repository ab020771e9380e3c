// CMake needs a source for the targets that precompile headers.
int main() {}
