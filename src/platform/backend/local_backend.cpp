#include "platform/backend/local_backend.h"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>

#include "core/files.h"
#include "engine/app/arguments.h"
#include "engine/app/other_day.h"
#include "engine/store/data_folder.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"

extern char** environ;

namespace torvex::game {
namespace {

constexpr int kPatience = 30'000;  // milliseconds until it must be ready; a busy disk delays its first commit

// The line that the program prints once it listens, or when another one works in its folder. Empty when none comes.
std::string ReadLine(int output) {
    std::string text;
    pollfd ready{output, POLLIN, 0};
    while (text.find('\n') == text.npos && poll(&ready, 1, kPatience) > 0) {
        char bytes[64];
        const ssize_t count = read(output, bytes, sizeof bytes);
        if (count <= 0) break;
        text.append(bytes, static_cast<size_t>(count));
    }
    return text.substr(0, text.find('\n'));
}

// What the program said before it ended.
std::string LastLineOf(const std::string& log) {
    std::string text = ReadFile(log).value_or("");
    text.erase(text.find_last_not_of('\n') + 1);
    return text.substr(text.rfind('\n') + 1);
}

// Nothing that the player does could be kept.
bool IsDiskFull() { return VantorCore::GetFreeStorageBytes() < 1 << 20; }

}  // namespace

DESCRIBE(LocalBackend, Component) {}

std::string LocalBackend::Address() {
    if (std::string server = Arguments::Text("server"); !server.empty())
        return server.ends_with('/') ? server : server + "/";
    const Ref<LocalBackend> backend = Create();
    if (backend->m_port == 0 && backend->m_trouble == Trouble::None) backend->StartFirst();
    return "http://127.0.0.1:" + std::to_string(backend->m_port) + "/";
}

LocalBackend::Trouble LocalBackend::WhatIsWrong() {
    if (!Exists()) return Trouble::None;
    if (IsDiskFull()) return Trouble::DiskFull;
    return Get()->m_port == 0 ? Get()->m_trouble : Trouble::None;
}
std::string LocalBackend::LogFile() { return DataFolder() + "/backend.log"; }

void LocalBackend::TryAgainToStart() {
    if (!Exists() || Get()->m_port != 0) return;
    const bool wasInUse = Get()->m_trouble == Trouble::FolderInUse;
    Get()->StartFirst();
    // The other game may have changed settings since this one read them.
    if (wasInUse && Get()->m_port != 0) VantorPlayerPrefs::RestoreFrom(VantorPlayerPrefs::kLocalPrefsName);
}

void LocalBackend::StartFirst() {
    m_trouble = Trouble::None;
    try {
        StartProgram();
    } catch (const Error& error) {  // the login tells the player
        Debug::LogException(error);
        if (m_trouble == Trouble::None) m_trouble = Trouble::Other;
    }
}

void LocalBackend::StartProgram() {
    int input[2], output[2];
    if (pipe2(input, O_CLOEXEC) != 0 || pipe2(output, O_CLOEXEC) != 0)
        throw Error("the backend can't be started: no pipe");

    std::vector<std::string> words = {
        Arguments::ProgramFolder() + "/torvex-backend",
        "--folder",
        DataFolder() + "/backend",
        "--tables",
        Resources::FolderOf("tables"),
        "--port",
        std::to_string(m_port),
        "--content",
        std::filesystem::path(Resources::PathOf("data", "CarDatabase")).parent_path()};
    if (Debug::isDebugBuild) words.push_back("--developer");
    if (OtherDay::SecondsAhead() != 0)
        words.insert(words.end(), {"--ahead", std::to_string(OtherDay::SecondsAhead())});
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);

    const std::string log = LogFile();
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, input[0], STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, log.c_str(), O_WRONLY | O_CREAT | O_APPEND,
                                     0600);
    const int failure = posix_spawn(&m_process, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    close(input[0]);
    close(output[1]);
    if (m_input >= 0) close(m_input);
    m_input = input[1];

    const std::string line = failure == 0 ? ReadLine(output[0]) : "";
    close(output[0]);
    m_starts.push_back(Clock::RealTime());
    if (line == "busy") m_trouble = Trouble::FolderInUse;
    if (!line.starts_with("ready "))
        throw Error("the backend doesn't start; " + log + " tells why: " + LastLineOf(log));
    if (const int port = std::atoi(line.c_str() + 6); std::exchange(m_port, port) != port) Moved(Address());
}

// On the same port, if it is still free. One that crashes again and again is tried five times a minute.
void LocalBackend::OnUpdate() {
    if (m_process != 0 && waitpid(m_process, nullptr, WNOHANG) == m_process) {
        m_process = 0;
        if (m_port != 0) Debug::LogWarning("The backend ended and is started again.");
    }
    if (m_process != 0 || m_port == 0) return;
    std::erase_if(m_starts, [](double time) { return time < Clock::RealTime() - 60; });
    if (m_starts.size() >= 5) return;

    try {
        StartProgram();
    } catch (const Error& error) {  // the next requests fail, and the player is told
        Debug::LogException(error);
    }
}

void LocalBackend::OnDestroy() {
    if (m_input >= 0) close(m_input);
    if (m_process == 0) return;
    for (int i = 0; i < 200 && waitpid(m_process, nullptr, WNOHANG) == 0; ++i)
        usleep(10'000);  // its last commit
}

}  // namespace torvex::game
