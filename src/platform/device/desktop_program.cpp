#include "platform/device/desktop_program.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

namespace torvex::game {

bool StartDesktopProgram(std::vector<std::string> arguments) {
    std::vector<char*> words;
    for (std::string& argument : arguments) words.push_back(argument.data());
    words.push_back(nullptr);
    pid_t process = 0;
    if (posix_spawnp(&process, words[0], nullptr, nullptr, words.data(), environ) != 0) return false;
    std::thread([process] { waitpid(process, nullptr, 0); }).detach();  // or it would stay as a dead process
    return true;
}

}  // namespace torvex::game
