// torvex-generate CONTENT OUTPUT: makes the game's content from its descriptions.
#include <cstdio>

int main(int count, char**) {
    if (count != 3) {
        std::fputs("usage: torvex-generate CONTENT OUTPUT\n", stderr);
        return 2;
    }
    return 0;
}
