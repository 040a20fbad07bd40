/*
 * Starts other programs, or replaces the game by a new run of itself, in both cases with the
 * desktop's file mask in force at that moment, since a program inherits it.
 */
#include "platform/device/desktop_program.h"

#include <spawn.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "core/error.h"

namespace torvex::game {
namespace {

// The words point into the given strings, which must outlive them unchanged; exec needs the null
// at the end.
std::vector<char*> Pointers(std::vector<std::string>& arguments) {
    std::vector<char*> words;
    for (std::string& argument : arguments) words.push_back(argument.data());
    words.push_back(nullptr);
    return words;
}

}  // namespace

bool StartDesktopProgram(std::vector<std::string> arguments) {
    const std::vector<char*> words = Pointers(arguments);
    pid_t process = 0;
    const mode_t own = umask(desktopFileMask);
    const int failure = posix_spawnp(&process, words[0], nullptr, nullptr, words.data(), environ);
    umask(own);
    if (failure != 0) return false;
    std::thread([process] { waitpid(process, nullptr, 0); }).detach();  // or it would stay as a dead process
    return true;
}

void StartAgain(std::vector<std::string> arguments) {
    umask(desktopFileMask);
    execv("/proc/self/exe", Pointers(arguments).data());
    // execv comes back only when it failed.
    throw Error("the program can't start anew");
}

}  // namespace torvex::game
