// The program: reads its options, and serves until its standard input closes. So it ends with the game that started it,
// also when that was killed.
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstring>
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

constexpr const char* kHelp = R"(torvex-backend: decides money and progress for Torvex Racing

  --folder DATA      where players, keys and settings are kept, and copies of them (backend)
  --tables TABLES    the design's tables (content/tables)
  --content BUILT    the built tables (build/content/data)
  --port N           instead of the last start's; another one when it is taken
  --developer        allows cheats
  --ahead SECONDS    moves the clock

  --routes           lists the endpoints, and which have a handler
  --help             prints this

Prints "ready PORT" once it listens on the loopback address, or "busy" when another one works in the folder. Ends when its standard input closes.
)";

std::string Argument(int count, char** arguments, std::string_view name, const std::string& otherwise) {
    // The first occurrence counts, so --port 1 --port 2 gives 1. The loop stops one short of the
    // end, since a name in last place has no value behind it.
    for (int i = 1; i + 1 < count; ++i)
        if (arguments[i] == name) return arguments[i + 1];
    return otherwise;
}

void CheckArguments(int count, char** arguments) {
    constexpr std::string_view kWithValue[] = {"--folder", "--tables", "--content", "--port", "--ahead"};
    for (int i = 1; i < count; ++i) {
        const std::string_view argument = arguments[i];
        const bool hasValue = std::ranges::find(kWithValue, argument) != std::end(kWithValue);
        if (!hasValue && argument != "--developer")
            throw Error("there is no option " + std::string(argument) + "; --help lists them");
        // The ++i steps over the value, so that it isn't taken for an option itself. With --port
        // as the last argument, i reaches count and the error is thrown.
        if (hasValue && ++i == count) throw Error(std::string(argument) + " needs a value");
    }
}

// One server for each folder. That of a game that was just left may still be writing. Whoever started this one hears
// why it doesn't come up.
void LockFolder(const std::string& folder) {
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    // The descriptor stays open on purpose, since the lock hangs on it; the kernel releases both
    // when the process ends, even a killed one. O_CLOEXEC keeps it from programs that this one may
    // start.
    const int file = error ? -1 : open((folder + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0)
        throw Error("nothing can be written to the folder " + folder + ": " +
                    (error ? error.message() : std::strerror(errno)));
    // Tries at once and then after each of 30 pauses of 100 ms, so an earlier server has about
    // three seconds to finish before this one gives up.
    for (int tries = 30; flock(file, LOCK_EX | LOCK_NB) != 0; --tries) {
        if (tries == 0) {
            std::puts("busy");  // for the game that waits for the port
            std::fflush(stdout);
            throw Error("another server works in " + folder);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
}

// The port of the last start, since a running game knows it; another one when it is taken.
std::unique_ptr<Server> Listen(Settings& settings, const std::string& folder, uint16_t wanted) {
    constexpr int32_t kUsualPort = 47'111;  // so that two runs from nothing log the same
    // An explicit port goes first, then the stored one, then the usual one; zero stands for none
    // in both places.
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
    // The lock comes before the other work in the folder, because DropOutdated and the pipeline
    // must not meet another server there.
    LockFolder(folder);
    Pipeline::Setup setup{folder, Argument(count, arguments, "--tables", "content/tables"), false};
    for (int i = 1; i < count; ++i) setup.isDeveloper |= arguments[i] == std::string_view("--developer");
    const std::string content = Argument(count, arguments, "--content", "build/content/data");
    const bool isKilled = Settings::Load(folder)->killDynamicAssets;
    PublishedTables::DropOutdated(folder, content);
    // A published table goes before the built one of the same name, which serves when Read gives
    // nothing. The lambda keeps its own copy of isKilled, so a change of that setting while the
    // server runs doesn't reach it.
    game::SetDataSource([=](const std::string& name) {
        const auto published = PublishedTables::Read(folder, name, isKilled);
        return published ? published : ReadFile(content + "/" + name + ".json");
    });
    // Asks for two tables as soon as the source is set, so a wrong folder ends the start with a
    // message before a port is announced.
    if (game::CarDatabase::Count() == 0 || !game::LootCratesDatabase::Asset())
        throw Error("the car or crate table in " + folder + "/published or " + content + " can't be read");
    Pipeline pipeline(setup);
    pipeline.StartBackups();
    pipeline.SetClock(std::stod(Argument(count, arguments, "--ahead", "0")));

    const auto port = static_cast<uint16_t>(std::stoi(Argument(count, arguments, "--port", "0")));
    const std::unique_ptr<Server> server = Listen(pipeline.GetSettings(), folder, port);
    // Comes after Listen, so the number is the port really in use. The flush is needed because
    // output to a pipe is held back in a buffer.
    std::printf("ready %d\n", server->Port());
    std::fflush(stdout);

    std::thread([&server] {
        char byte;
        // read gives 0 at the end of the input and -1 on an error, and both stop the server. The
        // bytes themselves don't matter.
        while (read(STDIN_FILENO, &byte, 1) > 0) {
        }
        server->Stop();
    }).detach();
    for (auto batch = server->Take(256); !batch.empty(); batch = server->Take(256))
        pipeline.Run(std::move(batch));
    std::this_thread::sleep_for(std::chrono::milliseconds(50));  // the last answers leave
    // Leaves without running destructors, so nothing may count on those of the pipeline or the
    // server to write data.
    std::_Exit(0);  // the watching thread may still wait for its input
}

}  // namespace

int main(int count, char** arguments) {
    // Has to come before any file is made: with this mask, one asked for with mode 0666 gets 0600,
    // and a directory with 0777 gets 0700.
    umask(0077);  // nobody else can read what it keeps
    ReportCrashes();
    try {
        // These options are looked for ahead of CheckArguments, which doesn't know them. fputs
        // gives a negative number on failure, so the comparison makes the exit status 1 then and 0
        // otherwise.
        for (int i = 1; i < count; ++i) {
            const std::string_view argument = arguments[i];
            if (argument == "--help" || argument == "-h") return std::fputs(kHelp, stdout) < 0;
            if (argument == "--routes") return std::fputs(Routes().List().c_str(), stdout) < 0;
        }
        CheckArguments(count, arguments);
        Serve(count, arguments);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "The backend can't start: %s\n", error.what());
        return 1;
    }
}
