// torvex-backend --folder DATA --tables TABLES --content BUILT [--port N] [--developer] [--ahead SECONDS]
// torvex-backend --routes
//
// Without --port it takes that of its last start, and another one when a port is taken. Prints "ready PORT" once it
// listens, or "busy" when another one works in its folder, and ends when its standard input closes: so it ends with the
// game that started it, also when that was killed.
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <thread>

#include "backend/pipeline.h"
#include "core/crash_report.h"
#include "core/files.h"
#include "core/log.h"
#include "game/data/data_source.h"

using namespace torvex;
using namespace torvex::backend;

namespace {

std::string Argument(int count, char** arguments, std::string_view name, const std::string& otherwise) {
    for (int i = 1; i + 1 < count; ++i)
        if (arguments[i] == name) return arguments[i + 1];
    return otherwise;
}

// One server for each folder. That of a game that was just left may still be writing. Whoever started this one hears why
// it doesn't come up.
void LockFolder(const std::string& folder) {
    std::filesystem::create_directories(folder);
    const int file = open((folder + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    for (int tries = 30; file < 0 || flock(file, LOCK_EX | LOCK_NB) != 0; --tries) {
        if (file >= 0 && tries == 0) {
            std::puts("busy");
            std::fflush(stdout);
        }
        if (file < 0 || tries == 0) throw Error("another server works in " + folder);
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
}

// The port of the last start, since a running game knows it; another one when it is taken.
std::unique_ptr<Server> Listen(Settings& settings, const std::string& folder, uint16_t wanted) {
    constexpr int32_t kUsualPort = 47'111;  // so that two runs from nothing log the same
    const auto known = wanted ? wanted : static_cast<uint16_t>(settings.port ? settings.port : kUsualPort);
    std::unique_ptr<Server> server;
    try {
        server = std::make_unique<Server>(Server::Options{"127.0.0.1", known});
    } catch (const Error& error) {
        LogWarning(error.what());
        server = std::make_unique<Server>(Server::Options{});
    }
    if (settings.port != server->Port()) {
        settings.port = server->Port();
        settings.Save(folder);
    }
    return server;
}

void Serve(int count, char** arguments) {
    const std::string folder = Argument(count, arguments, "--folder", "backend");
    LockFolder(folder);
    Pipeline::Setup setup{folder, Argument(count, arguments, "--tables", "content/tables"), false};
    for (int i = 1; i < count; ++i) setup.isDeveloper |= arguments[i] == std::string_view("--developer");
    const std::string content = Argument(count, arguments, "--content", "build/content/data");
    const bool isKilled = Settings::Load(folder)->killDynamicAssets;
    game::SetDataSource([=](const std::string& name) {
        const auto published = PublishedTables::Read(folder, name, isKilled);
        return published ? published : ReadFile(content + "/" + name + ".json");
    });
    if (game::CarDatabase::Count() == 0 || !game::LootCratesDatabase::Asset())
        throw Error("the car or crate table in " + folder + "/published or " + content + " can't be read");
    Pipeline pipeline(setup);
    pipeline.SetClock(std::stod(Argument(count, arguments, "--ahead", "0")));

    const auto port = static_cast<uint16_t>(std::stoi(Argument(count, arguments, "--port", "0")));
    const std::unique_ptr<Server> server = Listen(pipeline.GetSettings(), folder, port);
    std::printf("ready %d\n", server->Port());
    std::fflush(stdout);

    std::thread([&server] {
        char byte;
        while (read(STDIN_FILENO, &byte, 1) > 0) {
        }
        server->Stop();
    }).detach();
    for (auto batch = server->Take(256); !batch.empty(); batch = server->Take(256))
        pipeline.Run(std::move(batch));
    std::this_thread::sleep_for(std::chrono::milliseconds(50));  // the last answers leave
    std::_Exit(0);  // the watching thread may still wait for its input
}

}  // namespace

int main(int count, char** arguments) {
    ReportCrashes();
    try {
        if (count == 2 && arguments[1] == std::string_view("--routes"))
            return std::fputs(Routes().List().c_str(), stdout) < 0;
        Serve(count, arguments);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "The backend can't start: %s\n", error.what());
        return 1;
    }
}
