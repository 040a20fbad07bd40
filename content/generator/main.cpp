// torvex-generate CONTENT OUTPUT: makes the game's content from its descriptions.
#include <cstdio>
#include <exception>

#include "generator/ui/atlases.h"

int main(int count, char** words) {
    if (count != 3) {
        std::fputs("usage: torvex-generate CONTENT OUTPUT\n", stderr);
        return 2;
    }
    try {
        torvex::generator::MakeUiPictures(words[1], words[2]);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
