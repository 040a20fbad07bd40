// What developers have of the platform: launch arguments, self tests, the captured log, screenshots, and the start-up
// with content that ships separately.
#include <filesystem>

#include "core/files.h"
#include "core/list.h"
#include "engine/app/arguments.h"
#include "engine/app/display.h"
#include "platform/device/obb_downloader.h"
#include "platform/fresh_device.h"
#include "platform/log/log_capture.h"
#include "platform/unit_tests.h"

namespace torvex::game {
namespace {

std::string PlainLog() {
    std::string text;
    for (const std::string& line : std::exchange(CaughtLog::lines, {}))
        text += line.substr(line.find_first_of("]|", 1) + 2) + "\n";
    return text;
}

void Launch(std::vector<std::string> words) {
    std::vector<char*> pointers;
    for (std::string& word : words) pointers.push_back(word.data());
    Arguments::Set(static_cast<int>(pointers.size()), pointers.data());
}

TEST(Arguments, PairsComeInSeveralForms) {
    struct Case {
        std::vector<std::string> arguments;
        const char* pairs;
        int warnings = 0;
    };
    for (const Case& c : {Case{{}, ""},
                          {{"game", "-unittests", "run"}, "unittests:run"},
                          {{"game", "unittests=run"}, "unittests:run"},
                          {{"game", "--unittests=run"}, "unittests:run"},
                          {{"game", "key"}, "key:", 1},
                          {{"game", "a=b=c"}, "a:b=c"},
                          {{"game", "=x", "y"}, "=x:y"},
                          {{"game", "a", "1", "b", "2", "-a", "3"}, "a:3,b:2"},
                          {{"game", "--seed", "-5", "--headless", "-unittests", "run", "--developer"},
                           "seed:-5,headless:,unittests:run,developer:"}}) {
        SCOPED_TRACE(c.pairs);
        const CaughtLog log;
        std::vector<std::string> pairs;
        for (const auto& [key, value] : Arguments::ParseArgs(c.arguments)) pairs.push_back(key + ":" + value);
        EXPECT_EQ(Join(pairs, ","), c.pairs);
        EXPECT_EQ(std::ssize(log.lines), c.warnings);
    }
}

// ---------------------------------------------------------------- self tests

struct BrakeTests {
    static inline bool isBroken = false;
    static void RunUnitTests() {
        UnitTest<>::Run("nothing", [] {});
        UnitTest<>::Expect(
            "a sum", [] { return 1 + 1; }, isBroken ? 3 : 2);
        UnitTest<>::Throw<RangeError>("too far", [] { throw RangeError("42 m"); });
        UnitTest<std::string> scoped("wet", "the road");
        if (isBroken) throw Error("flat tyre");
        scoped.SetResult("wet");
    }
};
struct EmptyTests {};

using SelfTests = FreshDevice;

TEST_F(SelfTests, ReportEachTestAndASummary) {
    const auto run = [&](const std::vector<std::string>& arguments) {
        Launch(arguments);
        UnitTests::RunIfRequested();
        Run(0.2);
        return PlainLog();
    };
    EXPECT_EQ(run({"game"}), "");
    EXPECT_NE(run({"game", "-unittests", "walk"}).find("Unknown unittest action \"walk\""),
              std::string::npos);
    EXPECT_EQ(run({"game", "-unittests", "run"}).find("Passed"), std::string::npos)
        << "the game doesn't stand yet";
    UnitTests::RuntimeInitialisationComplete = true;
    Run(0.1);
    EXPECT_TRUE(PlainLog().starts_with("✓ Passed all 0 unit tests in "));

    HasUnitTestsAttribute<BrakeTests>();
    const std::string good = run({"game", "-unittests", "run"});
    for (const char* text :
         {".RunUnitTests(\"nothing\"): code ran without exception\n",
          "(\"a sum\"): got expected result of 2\n", "expected and got throw of RangeError\n",
          "(\"the road\"): expected and got \"wet\"\n", "✓ Passed all 4 unit tests in "})
        EXPECT_NE(good.find(text), good.npos) << text << good;

    HasUnitTestsAttribute<EmptyTests>();
    BrakeTests::isBroken = true;
    const std::string bad = run({"game", "-unittests", "run"});
    for (const char* text : {"(\"a sum\"): got result of 2, but expected result of 3\n",
                             "expected \"wet\", but got no result\n", "☢ Exception: ", "flat tyre\n",
                             "EmptyTests has attribute", "✗ Failed 2 of 4 unit tests with 1 exception in ",
                             " (some tests might have been skipped due to the exception)\n"})
        EXPECT_NE(bad.find(text), bad.npos) << text << bad;
    UnitTests::Classes().clear();
    UnitTests::RuntimeInitialisationComplete = false;
    Launch({"game"});
}

// ---------------------------------------------------------------- screenshots

class ScreenshotTools : public FreshDevice {
protected:
    ScreenshotTools() {
        Display::Simulate({320, 180});
        VantorCore::Create();
    }
    ~ScreenshotTools() override { Display::Simulate({1280, 720}); }

    static std::string PathOf(const std::string& name) {
        return VantorCore::GetPictureStorageDirectory() + "/" + name;
    }
    static Vector2 SizeOf(const std::string& name) {
        const std::optional<std::string> bytes = ReadFile(PathOf(name));
        if (!bytes) return Vector2(0);
        const Pixels picture = ReadPng(*bytes);
        return {picture.width, picture.height};
    }
    std::string TakeTheNext(const std::string& name) {
        bool isDone = false;
        const std::string numbered = VantorCore::CreateNumberedFilenameInPhotoStorage(name);
        VantorCore::SaveScreenshotToPhotoAlbum(name, 0, [&] { isDone = true; });
        EXPECT_TRUE(RunUntil([&] { return isDone; }));
        return numbered;
    }
};

TEST_F(ScreenshotTools, TakeTheNextNumber) {
    const std::pair<const char*, const char*> cases[] = {{"", "Photo0001.png"},
                                                         {"Photo_old.png", "Photo0001.png"},
                                                         {"Photo0007.png", "Photo0008.png"},
                                                         {"Photograph.png", "Photo0008.png"},
                                                         {"Photo0012.jpg", "Photo0008.png"},
                                                         {"Photo9999.png", "Photo10000.png"},
                                                         {"Photo10000.png", "Photo10001.png"}};
    for (const auto& [added, expected] : cases) {
        if (*added) ReplaceFile(PathOf(added), "x");
        EXPECT_EQ(VantorCore::CreateNumberedFilenameInPhotoStorage("Photo.png"), expected) << added;
    }
}

TEST_F(ScreenshotTools, AreTakenWithoutAWindowToo) {
    EXPECT_EQ(TakeTheNext("Photo.png"), "Photo0001.png");
    EXPECT_EQ(SizeOf("Photo0001.png"), Vector2(640, 360));
    EXPECT_EQ(SizeOf("gallery/Photo0001.png"), Vector2(640, 360));

    std::string png = "none yet";
    VantorCore::TakeScreenshotBytes([&](const std::string& bytes) { png = bytes; });
    ASSERT_TRUE(RunUntil([&] { return png != "none yet"; }));
    ASSERT_FALSE(png.empty());
    EXPECT_EQ(ReadPng(png).width, 320);
}

TEST_F(ScreenshotTools, AFailedOneLeavesNoOlderPicture) {
    ReplaceFile(PathOf("Hub.png"), "old");
    const std::string display = std::getenv("DISPLAY") ? std::getenv("DISPLAY") : "";
    setenv("DISPLAY", ":no-display", 1);  // where nothing can be drawn
    bool isDone = false;
    VantorCore::TakeScreenshot("Hub.png", 0, [&] { isDone = true; });
    const bool hasEnded = RunUntil([&] { return isDone; });
    TakeTheNext("Photo.png");
    setenv("DISPLAY", display.c_str(), 1);
    EXPECT_TRUE(hasEnded);
    EXPECT_FALSE(std::filesystem::exists(PathOf("Hub.png")));
    EXPECT_FALSE(std::filesystem::exists(PathOf("gallery")));
    EXPECT_EQ(LinesWith("Failed to take screenshot after 5 attempts."), 2);
    EXPECT_EQ(LinesWith("no screenshot for the photo album"), 1);
}

TEST_F(ScreenshotTools, AreHalvedOnceWhenTheyAreTooLarge) {
    Pixels noise(101, 61);
    for (size_t i = 0; i < noise.rgba.size(); ++i)
        noise.rgba[i] = static_cast<uint8_t>(i * 2654435761u >> 24);
    const std::string png = ToPng(noise), path = PathOf("Large.png");
    ReplaceFile(path, png);
    EXPECT_EQ(VantorCore::RestrictImageFileSize(path, std::ssize(png)), std::ssize(png));
    const int64_t after = VantorCore::RestrictImageFileSize(path, 10);
    EXPECT_GT(after, 10);
    EXPECT_LT(after, std::ssize(png));
    EXPECT_EQ(SizeOf("Large.png"), Vector2(50, 30));
    EXPECT_EQ(VantorCore::RestrictImageFileSize(PathOf("None.png"), 10), 0);
    EXPECT_EQ(LinesWith("Image file not found at "), 1);
}

// ---------------------------------------------------------------- content that ships separately

struct StoreFile : ExpansionFiles {
    std::string assets = DataFolder() + "/package";
    bool isOnAndroid = true, hasFile = true, pauses = true;
    int fetches = 0;

    bool RunningOnAndroid() const override { return isOnAndroid; }
    std::string GetExpansionFilePath() override { return "/storage"; }
    std::string GetMainOBBPath() override { return hasFile ? "/storage/main.obb" : ""; }
    std::string GetStreamingAssetsPath() override { return assets; }
    void FetchOBB() override { ++fetches; }
    bool IsComplete() override { return hasFile; }
    void StartThrowAwayActivity() override {
        if (!pauses) return;
        App::SetPaused(true);
        App::SetPaused(false);
    }
};

class SeparateContent : public FreshDevice {
protected:
    SeparateContent() {
        VantorOBBDownloader::Plugin = m_store;
        VantorOBBDownloader::StartGameEvent = [this] { ++m_starts; };
    }
    ~SeparateContent() override {
        VantorOBBDownloader::Plugin = std::make_shared<ExpansionFiles>();
        VantorOBBDownloader::StartGameEvent = nullptr;
    }
    void Ship(const std::string& list, const std::vector<std::string>& files) {
        ReplaceFile(m_store->assets + "/AndroidExtractList.txt", list);
        for (const std::string& file : files) ReplaceFile(m_store->assets + "/" + file, "new " + file);
    }
    // Starts the app once; gives the files that are there afterwards.
    std::string StartApp() {
        const int before = m_starts;
        const Ref<Node> node = Node::Make("Downloader");
        node->Add<VantorOBBDownloader>();
        EXPECT_TRUE(RunUntil([&] { return m_starts > before; }, 400));
        if (node) DestroyNow(node);
        std::vector<std::string> files;
        const std::filesystem::path folder = DataFolder() + "/StreamingAssets";
        if (std::filesystem::exists(folder))
            for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
                if (entry.is_regular_file())
                    files.push_back(entry.path().lexically_relative(folder).string());
        std::ranges::sort(files);
        return Join(files, " ");
    }

    const std::shared_ptr<StoreFile> m_store = std::make_shared<StoreFile>();
    int m_starts = 0;
};

TEST_F(SeparateContent, IsExtractedWhenItIsNewer) {
    const std::string all = "AndroidExtractList.txt a.txt sub/b.txt";
    const auto list = [](const char* date) {
        return std::string(date) + "\nAndroidExtractList.txt\n\na.txt\nsub/b.txt\n";
    };
    Ship(list("12/24/2026 9:30:00 AM"), {"a.txt", "sub/b.txt"});
    EXPECT_EQ(StartApp(), all) << "the first run";

    const std::string copy = DataFolder() + "/StreamingAssets/a.txt";
    ReplaceFile(copy, "mine");
    StartApp();
    EXPECT_EQ(ReadFile(copy), "mine") << "it is current";
    Ship(list("12/24/2026 9:30:00 PM"), {});
    StartApp();
    EXPECT_EQ(ReadFile(copy), "new a.txt") << "twelve hours newer";
    ReplaceFile(copy, "mine");
    Ship(list("some day"), {});
    StartApp();
    EXPECT_EQ(ReadFile(copy), "new a.txt") << "nobody knows how old it is";
}

TEST_F(SeparateContent, ABrokenExtractionIsRepeated) {
    Ship("12/24/2026\nAndroidExtractList.txt\na.txt\n../outside.txt\n/etc/hosts\nmissing.txt\n", {"a.txt"});
    ReplaceFile(m_store->assets + "/../outside.txt", "x");
    EXPECT_EQ(StartApp(), "a.txt") << "without the list, the next start tries again";
    EXPECT_EQ(LinesWith("leaves the folder of the assets"), 2);
    EXPECT_EQ(LinesWith("missing.txt extraction failed"), 1);
}

TEST_F(SeparateContent, IsFetchedFirst) {
    m_store->hasFile = false;
    const Ref<Node> node = Node::Make("Downloader");
    const Ref<VantorOBBDownloader> downloader = node->Add<VantorOBBDownloader>();
    Run(2);
    EXPECT_TRUE(downloader->IsDownloading());
    App::SetPaused(true);
    App::SetPaused(false);
    EXPECT_EQ(m_store->fetches, 2) << "a resume goes on with it";
    EXPECT_EQ(m_starts, 0);
    m_store->hasFile = true;
    EXPECT_TRUE(RunUntil([&] { return m_starts == 1; }));
    EXPECT_FALSE(downloader->IsDownloading());
}

TEST_F(SeparateContent, IsNoMatterHere) {
    m_store->isOnAndroid = false;
    const Ref<Node> node = Node::Make("Downloader");
    const Ref<VantorOBBDownloader> downloader = node->Add<VantorOBBDownloader>();
    EXPECT_EQ(m_starts, 1);
    App::RunFrame();
    EXPECT_FALSE(downloader);
}

// ---------------------------------------------------------------- the platform's log

using CapturedLog = FreshDevice;

TEST_F(CapturedLog, GoesToTheTopicThatItNames) {
    const std::tuple<const char*, Topic, const char*> cases[] = {
        {"VantorCore: Device Power Index 2", Topic::VantorCore, "Device Power Index 2"},
        {"VantorCore[Prefs] - saved", Topic::VantorCore, "[Prefs] saved"},
        {"VantorOBBDownloader: one\ntwo {0}", Topic::VantorOBBDownloader, "one\ntwo {0}"},
        {"VantorCoreX: hello", Topic::Vantor, "VantorCoreX: hello"},
        {"VantorCore:hello", Topic::Vantor, "VantorCore:hello"},
        {"hello", Topic::Vantor, "hello"}};
    for (const auto& [text, topic, message] : cases) {
        std::string rest = text;
        EXPECT_EQ(VantorLogCapture::ExtractTopic(rest), topic) << text;
        EXPECT_EQ(rest, message);
    }

    VantorCore::Create();
    for (int i = 0; i < 2; ++i) VantorLogCapture::Start();
    PlainLog();
    VantorCore::LogWarning("VantorStore: no {0}");
    VantorCore::LogError("VantorStore: written by a provider");
    EXPECT_EQ(LinesWith(":W::VantorStore] no {0}"), 1);
    EXPECT_EQ(LinesWith("written by a provider"), 1);
}

}  // namespace
}  // namespace torvex::game
