// The real program, on the loopback address: kills, a failing disk, two requests at once, and its pace.
#include <fcntl.h>
#include <netinet/in.h>
#include <sys/file.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <deque>
#include <set>
#include <thread>

#include "backend/client.h"
#include "core/crypto.h"
#include "core/files.h"
#include "game/data/api/account.h"
#include "game/data/api/races.h"
#include "game/data/api/sync.h"
#include "game/data/api/tutorial.h"
#include "game/data/race_seal.h"
#include "game/data/races/race_database.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {
namespace {

using namespace game;

class Program {
public:
    explicit Program(rlim_t mostFiles = 0) : m_mostFiles(mostFiles) { Start(); }
    ~Program() {
        Kill();
        std::filesystem::remove_all(folder);
    }

    void Start() {
        int input[2], output[2];
        if (pipe2(input, O_CLOEXEC) != 0 || pipe2(output, O_CLOEXEC) != 0) throw Error("no pipe");
        std::filesystem::create_directories(folder);
        if ((process = fork()) == 0) {
            dup2(input[0], STDIN_FILENO);
            dup2(output[1], STDOUT_FILENO);
            dup2(open("/dev/null", O_WRONLY), STDERR_FILENO);
            const rlimit files{m_mostFiles, m_mostFiles};
            if (m_mostFiles > 0) setrlimit(RLIMIT_NOFILE, &files);
            signal(SIGXFSZ,
                   SIG_IGN);  // a write beyond the file size limit then fails like one to a full disk
            execl(TORVEX_BUILD "/torvex-backend", "torvex-backend", "--folder", folder.c_str(), "--tables",
                  TORVEX_SOURCE "/content/tables", "--content", TORVEX_BUILD "/content/data", "--developer",
                  nullptr);
            _exit(1);
        }
        close(input[0]);
        close(output[1]);
        m_input = input[1];
        std::string line;
        for (char c; read(output[0], &c, 1) == 1 && c != '\n';) line += c;
        close(output[0]);
        if (!line.starts_with("ready ")) throw Error("the backend doesn't start");
        port = static_cast<uint16_t>(std::stoi(line.substr(6)));
    }
    // Its exit code, if it had ended by itself.
    int Kill() {
        int status = 0;
        port = 0;  // the backend of another test may take it over
        kill(process, SIGKILL);
        waitpid(process, &status, 0);
        close(m_input);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }
    // As when the game that started it ends.
    void Stop() { close(std::exchange(m_input, -1)); }
    int64_t Query(const std::string& sql) const {
        int64_t number = 0;
        Store(folder + "/torvex.db").One((sql + " /* full scan */").c_str(), [&](const Row& row) {
            number = row.Number(0);
        });
        return number;
    }

    const std::string folder =
        std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString());
    std::atomic<uint16_t> port = 0;
    pid_t process = 0;

private:
    const rlim_t m_mostFiles;  // that it may open; 0 for the usual number
    int m_input = -1;
};

// A device with a connection of its own. Status 0 is no response.
class Connection {
public:
    Connection(const Program& program, const std::string& device) : m_program(program) {
        const auto step = [&](const char* path, const std::string& body, const char* key) {
            m_token = ParseAnyJson(Repeat(Bytes(path, body)).body).As<JsonObject>()[key].As<std::string>();
        };
        step("reg/factory",
             R"({"appId":"a","appVersion":"1.0.00","deviceId":"a test device, )" + device + "\"}",
             "registrationToken");
        step("api/game/register", R"({"locale":"EN"})", "loginToken");
        step("api/game/login_v2", R"({"locale":"EN"})", "accessToken");
    }
    ~Connection() { Disconnect(); }

    // With a new nonce.
    std::string Bytes(const std::string& path, const std::string& body,
                      const std::string& headers = "") const {
        return (body.empty() ? "GET /" : "POST /") + path + " HTTP/1.1\r\nAuthorization: Bearer " + m_token +
               "\r\nVantor-Nonce: " + Guid::Random().ToString() +
               "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" + headers + "\r\n" + body;
    }
    template <class Q, class T>
    std::string Bytes(const Endpoint<Q, T>& endpoint, const std::type_identity_t<Q>& request = {}) const {
        const JsonObject payload = EncodeRequest(endpoint, &request).payload;
        return Bytes(endpoint.path, payload.Exists() ? ToJson(payload) : "");
    }
    template <class Q, class T>
    Shared<T> Ask(const Endpoint<Q, T>& endpoint, const std::type_identity_t<Q>& request = {}) {
        const HttpReply reply = Repeat(Bytes(endpoint, request));
        EXPECT_EQ(reply.status, 200) << reply.body;
        return ParseJson<T>(reply.body);
    }
    // As the game does: the same bytes until there is a response.
    HttpReply Repeat(const std::string& bytes) {
        for (int attempt = 0; attempt < 2000; ++attempt, usleep(5000)) {
            Write(bytes);
            if (HttpReply reply = Read(); reply.status != 0) return reply;
        }
        throw Error("the backend doesn't come back");
    }

    void Write(const std::string& bytes) {
        if (m_socket < 0) {
            m_socket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
            const timeval patience{20, 0};
            setsockopt(m_socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
            const sockaddr_in address{AF_INET, htons(m_program.port), {htonl(INADDR_LOOPBACK)}};
            if (connect(m_socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) return;
        }
        send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    }
    HttpReply Read() {
        std::string bytes;
        for (char more[16384];;) {
            const ssize_t count = read(m_socket, more, sizeof more);
            if (count <= 0) break;
            bytes.append(more, static_cast<size_t>(count));
            const size_t headEnd = bytes.find("\r\n\r\n");
            if (headEnd != bytes.npos &&
                bytes.size() >=
                    headEnd + 4 + std::stoul(bytes.substr(bytes.find("Content-Length: ") + 16, 9)))
                return {std::stoi(bytes.substr(9, 3)), bytes.substr(headEnd + 4)};
        }
        close(std::exchange(m_socket, -1));
        return {0};
    }

    void Disconnect() { close(std::exchange(m_socket, -1)); }

    // ---- its club's socket
    std::string OpenSocket(const std::string& endOfToken = "") {
        Write("GET /club?Authorization=Bearer%20" + m_token + endOfToken +
              " HTTP/1.1\r\nHost: a\r\nConnection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: "
              "13\r\n"
              "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n");
        std::string head;
        while (!head.ends_with("\r\n\r\n")) head += Take(1);
        return head;
    }
    void Say(uint8_t kind, const std::string& text) {
        const bool isLong = text.size() >= 126;
        std::string frame{static_cast<char>(0x80 | kind),
                          static_cast<char>(0x80 | (isLong ? 126 : text.size()))};
        if (isLong) frame += {static_cast<char>(text.size() >> 8), static_cast<char>(text.size())};
        frame += std::string(4, '\0') + text;  // a mask that changes nothing
        Write(frame);
    }
    // Its kind and text. Kind 8 is the end, with the reason's number in two bytes.
    std::pair<int, std::string> Hear() {
        const std::string head = Take(2);
        size_t length = static_cast<uint8_t>(head[1]);
        if (length >= 126) {
            const std::string bytes = Take(length == 126 ? 2 : 8);
            length = 0;
            for (const char byte : bytes) length = length << 8 | static_cast<uint8_t>(byte);
        }
        return {head[0] & 0xf, Take(length)};
    }
    std::string Take(size_t count) {
        std::string bytes(count, '\0');
        if (recv(m_socket, bytes.data(), count, MSG_WAITALL) != static_cast<ssize_t>(count))
            throw Error("the socket has ended");
        return bytes;
    }

private:
    const Program& m_program;
    std::string m_token;
    int m_socket = -1;
};

// Both wait while the program stands still, so that it finds them together.
std::pair<HttpReply, HttpReply> AtOnce(const Program& program, Connection& one, const std::string& first,
                                       Connection& other, const std::string& second) {
    kill(program.process, SIGSTOP);
    one.Write(first);
    other.Write(second);
    kill(program.process, SIGCONT);
    return {one.Read(), other.Read()};
}

TEST(BackendProgram, KillsUnderLoadLoseNothingAndDoubleNothing) {
    Program program;
    const Keys keys = Keys::Load(program.folder);
    const Guid race = RaceEventsDatabase::GetRaceEventByName("Road D Easy Money Easy 1")->ID;
    const Guid model = CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid;
    constexpr int kMostRaces = 1100;  // they must fit into the day that a token lasts
    std::atomic<int> confirmed = 0;
    std::atomic<int64_t> clock = std::time(nullptr);  // the backend forgets simulated time when it is killed
    const auto drive = [&](std::stop_token stop, Connection& player) {
        const Guid car = player.Ask(Api::ClaimFreeStarterCar, {model})->userCar->userCarId;
        while (!stop.stop_requested() && confirmed < kMostRaces) {
            const auto start = player.Ask(Api::StartRace, {race, car});
            EndRaceRequest result;
            result.raceEventId = race;
            result.raceToken = start->raceToken;
            result.lapTimes = {result.finishTime = 60};
            result.position = 1;
            result.raceEndId = SealRaceEnd(EncodeRequest(Api::EndRace, &result).payload,
                                           result.raceToken.ToString(), keys.seal, keys.vector);
            const std::string later = DateTime::FromUnixSeconds(static_cast<double>(clock += 70)).ToIso();
            const HttpReply end = player.Repeat(
                player.Bytes(Api::EndRace.path, ToJson(EncodeRequest(Api::EndRace, &result).payload),
                             "Vantor-Simulated-Time: " + later + "\r\n"));
            ASSERT_EQ(end.status, 200) << end.body;
            ++confirmed;
            player.Ask(Api::DebugSetFuel, {10});
        }
    };
    {
        std::deque<Connection> connections;
        for (int i = 0; i < 8; ++i) connections.emplace_back(program, std::to_string(i));
        std::vector<std::jthread> players;
        for (Connection& connection : connections) players.emplace_back(drive, std::ref(connection));
        for (int kills = 0; kills < 20; ++kills) {
            for (const int before = confirmed; confirmed < std::min(before + 8, kMostRaces) && !HasFailure();)
                usleep(300);
            program.Kill();
            program.Start();
        }
    }
    EXPECT_EQ(program.Query("SELECT count(*) FROM result"), confirmed);
    for (const auto& [name, number] : DescribeEnum(backend::Currency{}).Members())
        EXPECT_EQ(
            program.Query(Format("SELECT count(*) FROM player WHERE {0} != (SELECT total(change) FROM ledger "
                                 "WHERE player = id AND currency = '{0}')",
                                 name)),
            0)
            << name;
}

TEST(BackendProgram, AFailedFlushEndsItWithoutAResponse) {
    Program program;
    Connection player(program, "1");
    const rlimit fullDisk{1, 1};
    ASSERT_EQ(prlimit(program.process, RLIMIT_FSIZE, &fullDisk, nullptr), 0);
    const std::string claim =
        player.Bytes(Api::ClaimFreeStarterCar, {CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid});
    player.Write(claim);
    EXPECT_EQ(player.Read().status, 0);
    EXPECT_EQ(program.Kill(), 3);

    program.Start();
    EXPECT_EQ(player.Repeat(claim).status, 200);
    EXPECT_EQ(player.Ask(Api::Sync)->userCars.Count(), 1);
}

TEST(BackendProgram, OnlyTheUserCanReadWhatItKeeps) {
    namespace fs = std::filesystem;
    Program program;
    Connection(program, "a");
    const auto isPrivate = [](const fs::path& file) {
        return (fs::status(file).permissions() & (fs::perms::group_all | fs::perms::others_all)) ==
               fs::perms::none;
    };
    for (const std::string& file : FilesBelow(program.folder)) EXPECT_TRUE(isPrivate(file)) << file;

    program.Kill();
    const std::string database = program.folder + "/torvex.db", copies = program.folder + "/copies";
    fs::create_directory(copies);
    for (const std::string& known : {database, database + "-wal", copies})
        fs::permissions(known, fs::perms(0755));
    program.Start();
    for (const std::string& known : {database, database + "-wal", copies})
        EXPECT_TRUE(isPrivate(known)) << known;
}

TEST(BackendProgram, OneNonceTwiceAtOnceIsDoneOnce) {
    Program program;
    Connection one(program, "1"), other(program, "1");
    const std::string claim =
        one.Bytes(Api::ClaimFreeStarterCar, {CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid});
    const auto [first, second] = AtOnce(program, one, claim, other, claim);
    const auto cars = one.Ask(Api::Sync)->userCars;
    ASSERT_EQ(cars.Count(), 1);
    for (const HttpReply& reply : {first, second})
        EXPECT_EQ(ParseJson<ClaimFreeStarterCarResponse>(reply.body)->userCar->userCarId, cars[0]->userCarId);
}

TEST(BackendProgram, TwoDevicesWithMoneyForOneCarGetOne) {
    Program program;
    Connection one(program, "1"), other(program, "1");
    const Shared<CarData> model = CarDatabase::GetByModel("Halden_Coupe_1_Star");
    const int32_t cash = one.Ask(Api::TimeSync)->user->cash();
    ASSERT_LT(cash, 2 * model->Cost);
    const BuyCarRequest buy{model->Guid, "hardCurrency2"};
    const auto [first, second] =
        AtOnce(program, one, one.Bytes(Api::BuyCar, buy), other, other.Bytes(Api::BuyCar, buy));
    EXPECT_EQ((std::set{first.status, second.status}), (std::set{200, 409}));
    const auto state = one.Ask(Api::Sync);
    EXPECT_EQ(std::pair(state->userCars.Count(), state->user->cash()), std::pair(1, cash - model->Cost));
}

TEST(BackendProgram, StartsWhileTheLastOneStillLeaves) {
    Program program;
    program.Kill();
    const int lock = open((program.folder + "/lock").c_str(), O_RDWR | O_CLOEXEC);
    ASSERT_EQ(flock(lock, LOCK_EX | LOCK_NB), 0);
    const std::jthread leaving([lock] {
        usleep(200'000);
        close(lock);
    });
    program.Start();
    EXPECT_NE(program.port, 0);
}

TEST(BackendProgram, IdleConnectionsGiveWayToPlayers) {
    const Program program(250);
    Connection player(program, "1");
    std::vector<int> idle;
    for (int i = 0; i < 400; ++i) {
        idle.push_back(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
        const sockaddr_in address{AF_INET, htons(program.port), {htonl(INADDR_LOOPBACK)}};
        ASSERT_EQ(connect(idle.back(), reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    }
    const Stopwatch watch;
    EXPECT_EQ(player.Repeat(player.Bytes(Api::TimeSync)).status, 200);
    EXPECT_LT(watch.Seconds(), 5);
    for (const int connection : idle) close(connection);
}

TEST(BackendProgram, HelpExplainsItselfAndWritesNothing) {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString());
    std::filesystem::create_directories(folder);
    const std::string program = std::filesystem::absolute(TORVEX_BUILD "/torvex-backend");
    const auto run = [&](const std::string& arguments) {
        FILE* output =
            popen(("cd " + folder.string() + " && " + program + " " + arguments + " 2>&1").c_str(), "r");
        std::string text;
        for (int c; (c = std::fgetc(output)) != EOF;) text += static_cast<char>(c);
        return Format("{0} {1}", WEXITSTATUS(pclose(output)), text);
    };
    EXPECT_TRUE(run("--help").starts_with("0 torvex-backend: ")) << run("--help");
    EXPECT_NE(run("--hlep").find("there is no option --hlep"), std::string::npos) << run("--hlep");
    EXPECT_TRUE(std::filesystem::is_empty(folder));
    EXPECT_NE(run("--folder /proc/torvex").find("nothing can be written to the folder /proc/torvex"),
              std::string::npos)
        << run("--folder /proc/torvex");
    std::filesystem::remove_all(folder);
}

TEST(BackendProgram, ASyncIsPackedForWhoCanUnpackIt) {
    const Program program;
    Connection player(program, "1");
    EXPECT_TRUE(player.Ask(Api::Sync)->user);
    const HttpReply packed =
        player.Repeat(player.Bytes(Api::Sync.path, "", "Accept-Encoding: gzip, deflate\r\n"));
    EXPECT_TRUE(packed.body.starts_with("\x1f\x8b"));
    EXPECT_LT(packed.body.size(), 100'000u);
}

TEST(BackendProgram, ABodyThatIsTooLargeIsNotWaitedFor) {
    const Program program;
    Connection player(program, "1");
    for (const auto& [type, size] :
         {std::pair{"application/json", 70'000}, {"multipart/form-data; boundary=b", 1'400'000}}) {
        player.Write(
            Format("POST /api/game/endracev2 HTTP/1.1\r\nContent-Type: {0}\r\nContent-Length: {1}\r\n\r\n",
                   type, size));
        EXPECT_EQ(player.Read().status, 413) << type;
        EXPECT_EQ(player.Read().status, 0) << "it hangs up";
    }
}

TEST(BackendProgram, AClubsSocketSpeaksAndSaysWhyItEnds) {
    enum : uint8_t { Text = 1, End = 8, Ping, Pong };
    const std::string subscribe =
        R"({"MessageId":0,"MessageType":10001,"Message":{"channelId":[10000],"args":[""]}})";
    Program program;
    Connection player(program, "1"), other(program, "2");
    EXPECT_TRUE(player.OpenSocket("A").starts_with("HTTP/1.1 401")) << "a wrong token";
    player.Disconnect();
    for (Connection* connection : {&player, &other}) {
        connection->Ask(Api::DebugMakeSamplePlayer, {"mid"});
        ASSERT_TRUE(connection->OpenSocket().starts_with("HTTP/1.1 101"));
        const auto [kind, text] = connection->Hear();
        EXPECT_EQ(kind, Text);
        EXPECT_TRUE(
            text.starts_with(R"({"MessageId":1,"LastControlMessageId":0,"MessageType":1000,"Message":{)"));
    }
    player.Say(Ping, "alive?");
    player.Say(Text, subscribe);
    std::set<std::string> heard;
    while (!heard.contains("1003") || !heard.contains("alive?")) {
        const auto [kind, text] = player.Hear();
        ASSERT_NE(kind, End);
        heard.insert(kind == Pong ? text : text.substr(text.find("Type") + 6, 4));
    }
    const auto reason = [](Connection& connection) {
        for (;;)
            if (const auto [kind, text] = connection.Hear(); kind == End)
                return static_cast<uint8_t>(text[0]) * 256 + static_cast<uint8_t>(text[1]);
    };
    player.Say(Text, std::string(5000, 'a'));
    EXPECT_EQ(reason(player), 1009) << "too long";
    player.Disconnect();
    player.OpenSocket();
    for (int i = 0; i < 150; ++i) player.Say(Text, subscribe);
    EXPECT_EQ(reason(player), 1008) << "too many";
    program.Stop();
    EXPECT_EQ(reason(other), 1001) << "so the game comes back";
}

// ---------------------------------------------------------------- pace

// Each with a device, an item, a ledger row and all the responses that are kept.
void AddPlayers(const Program& program, int count) {
    Store store(program.folder + "/torvex.db");
    store.Begin();
    for (int i = 0; i < count; ++i) {
        const Player player{.id = Guid::Random(), .seed = RandomBytes(16)};
        const std::string device = ToHex(RandomBytes(32));
        player.Insert(store);
        store.Do("INSERT INTO device VALUES (?, ?)", Blob{device}, player.id);
        store.Do("INSERT INTO item VALUES (?, 'story', 'MainFTUE', '{}')", player.id);
        store.Do("INSERT INTO ledger (player, change) VALUES (?, 0)", player.id);
        for (int number = 1; number <= 8; ++number)
            store.Do("INSERT INTO answered VALUES (?, ?, ?, ?, 'api/progress/startftuestep', '{}')",
                     player.id, Guid::Random(), Blob{device}, number);
    }
    store.Commit();
}

TEST(BackendBenchmark, ChangingRequestsWithFewAndManyPlayers) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    constexpr int kSenders = 64;
    constexpr double kSeconds = 3;
    for (const int players : {100, 100'000}) {
        const Program program;
        AddPlayers(program, players - kSenders);
        std::deque<Connection> senders;
        for (int i = 0; i < kSenders; ++i) senders.emplace_back(program, std::to_string(i));

        std::vector<std::vector<double>> waits(kSenders);
        const Stopwatch watch;
        {
            std::vector<std::jthread> threads;
            for (size_t i = 0; i < kSenders; ++i)
                threads.emplace_back([&, i] {
                    while (watch.Seconds() < kSeconds) {
                        const Stopwatch wait;
                        ASSERT_EQ(senders[i]
                                      .Repeat(senders[i].Bytes(Api::StartFTUEStep,
                                                               {FTUEStory::Fuel, FTUEStep::FuelReminder}))
                                      .status,
                                  200);
                        waits[i].push_back(wait.Seconds());
                    }
                });
        }
        std::vector<double> all;
        for (const auto& some : waits) all.insert(all.end(), some.begin(), some.end());
        std::ranges::sort(all);
        std::printf(
            "%6d players: %6.0f changing requests a second, 99 %% within %5.1f ms   (aim: 5,000; with many "
            "players at least half the rate)\n",
            players, static_cast<double>(all.size()) / watch.Seconds(), all[all.size() * 99 / 100] * 1e3);
    }
}

}  // namespace
}  // namespace torvex::backend
