// The backend's program.
#include <cstdio>

int main() {
    std::puts("not built yet: the backend");
    return 1;
}
