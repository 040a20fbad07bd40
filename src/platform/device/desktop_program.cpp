#include "platform/device/desktop_program.h"

#include <spawn.h>
#include <unistd.h>

namespace torvex::game {

bool StartDesktopProgram(std::vector<std::string> arguments) {
    std::vector<char*> words;
    for (std::string& argument : arguments) words.push_back(argument.data());
    words.push_back(nullptr);
    pid_t process = 0;
    return posix_spawnp(&process, words[0], nullptr, nullptr, words.data(), environ) == 0;
}

}  // namespace torvex::game
