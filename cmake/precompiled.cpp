// Targets that precompile headers for others need a source.
int main() {}
