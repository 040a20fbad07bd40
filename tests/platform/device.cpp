#include <sys/wait.h>
#include <unistd.h>

#include "core/files.h"
#include "core/list.h"
#include "full_disk.h"
#include "platform/device/vantor_system.h"
#include "platform/log/remote_log.h"
#include "platform/scripted_server.h"

namespace torvex::game {
namespace {

using Preferences = FreshDevice;
using DeviceServices = FreshDevice;
using RemoteLog = FreshDevice;

std::string FileOf(const char* name) { return ReadFile(DataFolder() + "/" + name).value_or("missing"); }

std::string Entry(const std::string& key, char type, const std::string& value) {
    return Format("{0}={1:X8},{2}{3}\n", key, int64_t{Prefs::ComputeCheckValue(key, value)}, type, value);
}

TEST_F(Preferences, AllTypesComeBackInTheNextRun) {
    VantorPlayerPrefs::SetInt("Count", -3);
    VantorPlayerPrefs::SetBool("On", true);
    VantorPlayerPrefs::SetFloat("Tiny", 1.17549435e-38f);
    VantorPlayerPrefs::SetString("Odd", "a=b,c");
    VantorPlayerPrefs::SetString("Empty", "");
    VantorPlayerPrefs::SetString("Odd", "two\nlines");
    EXPECT_EQ(FileOf("user.dat"), "missing") << "all changes of a frame are written at its end";
    App::RunFrame();
    EXPECT_TRUE(FileOf("user.dat").starts_with("5\n" + Entry("Count", 'i', "-3") + Entry("On", 'b', "True")));

    EndGame();
    EXPECT_EQ(VantorPlayerPrefs::GetInt("Count"), -3);
    EXPECT_TRUE(VantorPlayerPrefs::GetBool("On"));
    EXPECT_EQ(VantorPlayerPrefs::GetFloat("Tiny"), 1.17549435e-38f);
    EXPECT_EQ(VantorPlayerPrefs::GetString("Odd"), "a=b,c");
    EXPECT_EQ(VantorPlayerPrefs::GetString("Empty", "other"), "");
    EXPECT_EQ(VantorPlayerPrefs::GetInt("Odd", 7), 7);

    VantorPlayerPrefs::SetInt("Count", 4);
    App::SetPaused(true);
    App::SetPaused(false);
    EXPECT_EQ(Prefs("user", false).GetInt("Count", 0), 4) << "hiding the window saves";
}

TEST_F(Preferences, ADamagedFileLoadsEmptyAndIsKept) {
    const std::string good = Entry("A", 'i', "1");
    const std::pair<std::string, const char*> cases[] = {
        {"-1\n", "Invalid count"},
        {"", "Invalid count"},
        {"2\n" + good, "ends before"},
        {"2\n" + good + good, "twice"},
        {"1\n" + good.substr(0, good.size() - 2) + "2\n", "Check value error"},
        {"1\nA=123,i1\n", "Invalid pair format"},
        {"1\n" + Entry("A", 'x', "1"), "Invalid type code"},
        {"1\n" + Entry("A", 'b', "Yes"), "neither"},
    };
    for (const auto& [text, reason] : cases) {
        SCOPED_TRACE(text);
        CaughtLog::lines.clear();
        ReplaceFile(Prefs::BuildPath("test"), text);
        Prefs prefs("test", true);
        EXPECT_EQ(prefs.Count(), 0);
        EXPECT_EQ(LinesWith(reason), 1);
        prefs.SetInt("B", 2);
        EXPECT_EQ(FileOf("test.dat.bad"), text);
    }
}

TEST_F(Preferences, AFullDiskLeavesTheOldFile) {
    VantorPlayerPrefs::SetString("Name", "old");
    App::RunFrame();
    const std::string old = FileOf("user.dat");

    {
        const FullDisk disk;
        VantorPlayerPrefs::SetString("Name", "new");
        Run(0.2);
    }
    EXPECT_EQ(FileOf("user.dat"), old);
    EXPECT_EQ(CaughtLog::errors, 1);

    App::RunFrame();
    EXPECT_EQ(Prefs("user", false).GetString("Name", ""), "new");
}

TEST_F(Preferences, AMissingBackupChangesNothing) {
    VantorPlayerPrefs::SetInt("A", 1);
    VantorPlayerPrefs::RestoreFrom("backup");
    VantorPlayerPrefs::BackupTo("backup");
    VantorPlayerPrefs::SetInt("A", 2);
    VantorPlayerPrefs::RestoreFrom("backup");
    EXPECT_EQ(VantorPlayerPrefs::GetInt("A"), 1);
}

class Lamp : public VantorSingleton<Lamp> {
    REGISTERED(Lamp)
};
DESCRIBE(Lamp, Component) {}

TEST_F(DeviceServices, AServiceIsMadeAdoptedAndEnded) {
    const Ref<Lamp> placed = Node::Make("In the scene")->Add<Lamp>();
    EXPECT_FALSE(Lamp::Exists());
    EXPECT_EQ(Lamp::Get(), placed);
    EXPECT_EQ(placed->GetNode()->Name(), "Lamp");
    Lamp::Destroy();
    App::RunFrame();
    EXPECT_FALSE(Lamp::Get());
    EXPECT_TRUE(Lamp::Create());
}

TEST_F(DeviceServices, TheIdentifierOutlastsTheMachineAndIsNeverLogged) {
    std::string lines;
    const auto token = VantorCore::LogEvent.Add([&](const std::string& line, bool) { lines += line; });
    ReplaceFile(DataFolder() + "/deviceid.dat", "");
    VantorCore::Get();
    VantorCore::LogEvent.Remove(token);
    const std::string id = VantorCore::DeviceIdentifier();
    EXPECT_EQ(id.size(), 32u);
    EXPECT_EQ(id.find_first_not_of("0123456789abcdef"), id.npos);
    EXPECT_EQ(lines.find(id), lines.npos);
    for (const char* fact : {"DEVICE: ", "CPU: ", "GPU: ", "TOTAL STORAGE: "})
        EXPECT_NE(lines.find(fact), lines.npos);
    EXPECT_GT(VantorCore::GetProcessMemUsed(), 0u);
    EXPECT_GT(VantorCore::GetTotalMemFree(), 0u);

    const auto expectAfterRestart = [&](const std::string& expected) {
        EndGame();
        VantorCore::Get();
        EXPECT_EQ(VantorCore::DeviceIdentifier(), expected);
    };
    const std::string stored = FileOf("deviceid.dat");
    for (const size_t wrongByte : {0, 31, 32, 33}) {
        SCOPED_TRACE(wrongByte);
        std::string damaged = stored;
        damaged[wrongByte] ^= 1;
        ReplaceFile(DataFolder() + "/deviceid.dat", damaged);
        expectAfterRestart(id);
        EXPECT_EQ(FileOf("deviceid.dat"), stored);
    }
    ReplaceFile(DataFolder() + "/machine.id", "0000000000000000");
    expectAfterRestart(id);
    const std::string ofEarlierVersion = "0123456789abcdef0123456789abcdef";
    ReplaceFile(DataFolder() + "/deviceid.dat", ofEarlierVersion);
    expectAfterRestart(ofEarlierVersion);
    EXPECT_NE(FileOf("deviceid.dat"), ofEarlierVersion) << "from now on it is checked";
}

// A loop of links can't be opened, not even by who may read everything.
TEST_F(DeviceServices, AnIdentifierThatCantBeReadIsNeverReplaced) {
    for (const char* name : {"deviceid.dat", "machine.id", "backend.key"}) {
        SCOPED_TRACE(name);
        const std::string folder = DataFolder(), file = folder + "/" + name;
        std::filesystem::create_symlink(file, file);
        EndGame();
        VantorCore::Get();
        EXPECT_TRUE(std::filesystem::is_symlink(file));
        EXPECT_THROW(SetDataFolder(folder), Error) << "a start ends there, and says why";
        std::filesystem::remove(file);
        EXPECT_NO_THROW(SetDataFolder(folder));
    }
}

// Such as by a double click.
TEST_F(DeviceServices, FirstStartsAtOnceAreOneDevice) {
    for (int round = 0; round < 20; ++round) {
        std::filesystem::remove(DataFolder() + "/machine.id");
        int output[2];
        ASSERT_EQ(pipe(output), 0);
        for (int start = 0; start < 4; ++start)
            if (fork() == 0) {
                const std::string id = Device::MachineId();
                _exit(write(output[1], id.data(), id.size()) < 0);
            }
        close(output[1]);
        std::string seen;
        for (char letter; read(output[0], &letter, 1) == 1;) seen += letter;
        close(output[0]);
        while (wait(nullptr) > 0) {
        }
        const std::string id = FileOf("machine.id");
        EXPECT_EQ(seen, id + id + id + id);
    }
}

TEST_F(DeviceServices, ActionsOfOtherThreadsRunInOrder) {
    VantorCore::Get();
    std::string done;
    std::thread([&] {
        VantorCore::ExecuteOnMainThread([&] { done += VantorSystem::IsMainThread() ? "a" : "?"; });
        VantorCore::ExecuteOnMainThread([&] { VantorCore::ExecuteOnMainThread([&] { done += "c"; }); });
        VantorCore::ExecuteOnMainThread([] { throw Error("fails"); });
        VantorCore::ExecuteOnMainThread([&] { done += "b"; });
    }).join();
    App::RunFrame();
    EXPECT_EQ(done, "ab");
    App::RunFrame();
    EXPECT_EQ(done, "abc");
}

TEST_F(DeviceServices, PowerFollowsProcessorsMemoryAndTheTable) {
    struct Case {
        const char* model;
        int processors;
        uint64_t megabytes;
        int power;
    };
    for (const Case& c : {Case{"", 4, 3072, 2},
                          {"", 4, 3071, 1},
                          {"", 1, 8000, 0},
                          {Device::kModelWithGraphics, 1, 1, 3},
                          {Device::kModelWithout, 8, 8000, 1}}) {
        const DeviceFacts facts{.model = c.model, .processors = c.processors, .memory = c.megabytes << 20};
        EXPECT_EQ(VantorCore::Get()->PowerIndexOf(facts), c.power)
            << c.model << c.processors << " " << c.megabytes;
    }
    EXPECT_FLOAT_EQ(VantorCore::ParseOperatingSystemVersion("Android OS 7.1.2"), 7.12f);
    EXPECT_FLOAT_EQ(VantorCore::ParseOperatingSystemVersion("Android OS 11 / API-30"), 11);
}

TEST_F(DeviceServices, ThresholdsLetLinesPass) {
    using enum LoggingThreshold;
    VantorCore::Get();
    VantorLog& log = *VantorLog::Get();
    for (const auto& [threshold, passed] :
         {std::pair{Info, 4}, {Notice, 4}, {Warning, 3}, {ErrorException, 2}, {None, 0}, {Recommended, 2}}) {
        log.UpdateAllProviderLoggingThresholds(threshold);
        CaughtLog::lines.clear();
        log.Log("Log: ", "{probe}");
        log.LogWarning("LogWarning: ", "{probe}");
        log.LogError("LogError: ", "{probe}");
        log.LogException(std::runtime_error("{probe}"));
        EXPECT_EQ(LinesWith("{probe}"), passed) << NameOf(threshold);
    }
}

bool Eventually(const std::function<bool()>& holds) {
    for (int i = 0; i < 5000 && !holds(); ++i) usleep(1000);
    return holds();
}

TEST_F(RemoteLog, SendsALineOnceAndCountsItsRepeats) {
    const Listener service;
    VantorCore::Get();
    const auto remote = std::make_shared<RemoteLogStrategy>("127.0.0.1", service.Port());
    VantorLog::Get()->EnableProvider(remote, LoggingThreshold::ErrorException, "KEY");
    ASSERT_TRUE(Eventually([&] { return remote->IsOpen(); }));
    const int peer = service.Accept();

    VantorCore::LogWarning("too slight");
    for (int i = 0; i < 5; ++i) VantorCore::LogError("a \"b\"\nc");
    EXPECT_EQ(Listener::Read(peer),
              R"(KEY{"section":"LogError: ","type":"Error","log":"a \"b\"\nc","num":"1"})"
              "\n");
    Run(11);
    remote->SetAdditionalData("Android", "1.0", "1", "me", "Prod");
    VantorCore::LogError("a \"b\"\nc");
    const std::string again = Listener::Read(peer);
    EXPECT_TRUE(again.starts_with(R"(KEY{"uid":"me","appVersion":"1.0","platform":"Android","env":"Prod",)"))
        << again;
    EXPECT_TRUE(again.ends_with(R"("num":"5"})"
                                "\n"))
        << again;

    close(peer);
    int number = 0;
    EXPECT_TRUE(Eventually([&] {
        VantorCore::LogError(std::to_string(++number));
        return remote->FailedConnectionTimes() > 0;
    })) << "a service that has gone is noticed, and ends nothing";
}

TEST_F(RemoteLog, GivesUpAfterThreeTries) {
    RemoteLogStrategy remote("127.0.0.1", Listener().Port());
    remote.SetApiKey("KEY");
    remote.Initialise();
    const auto fails = [&] {
        remote.Log(Severity::Error, "", "line", nullptr);
        return remote.FailedConnectionTimes() >= 3;
    };
    ASSERT_TRUE(Eventually(fails));
    for (int i = 0; i < 20; ++i) usleep(fails() * 1000);
    EXPECT_EQ(remote.FailedConnectionTimes(), 3);
}

}  // namespace
}  // namespace torvex::game
