// The game's program: reads its arguments, opens the first scene and runs frames.
#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>

#include "app/connect_layers.h"
#include "core/crash_report.h"
#include "core/files.h"
#include "core/format.h"
#include "core/png.h"
#include "core/text.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/app/display.h"
#include "engine/app/main_thread.h"
#include "engine/app/other_day.h"
#include "engine/app/system_message.h"
#include "engine/app/window.h"
#include "engine/audio/audio.h"
#include "engine/devgui/pages.h"
#include "engine/engine.h"
#include "engine/input/script.h"
#include "engine/object/layers.h"
#include "engine/render/capture.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "engine/resource/string_list_asset.h"
#include "engine/store/data_folder.h"
#include "engine/store/preferences.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/popups/splash_screen_data.h"
#include "platform/device/desktop_program.h"
#include "platform/device/vantor_core.h"
#include "platform/unit_tests.h"
#ifdef TORVEX_DEVELOPMENT
#include "tools/race_report.h"
#include "tools/race_shortcut.h"
#include "tools/screen_preview.h"
#include "tools/scripted_player.h"
#endif

using namespace torvex;

namespace {

constexpr const char* kFirstScene = "Launch";

// The sources' one, and the one that the build has made. Who moves the program may put the first beside its folder.
std::vector<std::string> ContentFolders() {
    namespace fs = std::filesystem;
    const fs::path program = Arguments::ProgramFolder(), beside = program.parent_path() / "content",
                   asBuilt = program / fs::path(TORVEX_CONTENT).lexically_relative(TORVEX_BUILD);
    const bool isBeside = fs::exists(beside / "layers.yaml") || !fs::exists(asBuilt / "layers.yaml");
    std::vector<std::string> folders{isBeside ? beside : asBuilt.lexically_normal(), program / "content"};
    if (Arguments::Has("content")) folders = Split(Arguments::Text("content"), ':');
    for (const std::string& folder : folders)
        if (!fs::is_directory(folder)) throw Error("the folder " + folder + " is missing");
    return folders;
}

Routine QuitAfter(double seconds) {
    co_await RealSeconds(1);
    Renderer::TakeStats();          // the first second loads
    co_await RealSeconds(seconds);  // an open page of the debug panel stops the game's time
    if (Renderer::IsRunning()) {
        const Renderer::Stats figures = Renderer::TakeStats();
        LogInfo(Format("{0} pictures, one in {1:F1} ms; {2:F1} ms of that on the game's own thread",
                       figures.frames, figures.milliseconds, figures.ourMilliseconds));
    }
    App::Quit();
}

// The scene runs without pictures until its moment has come; the picture then gets the time that it needs.
Routine TakePicture(std::string file, double seconds) {
    constexpr int kSettlingFrames = 3;
    Renderer::SetDrawing(false);
    const double end = Clock::Time() + seconds;
    for (double paused = 0; Clock::Time() + paused < end;) {  // a pause counts, so that it can be pictured
        co_await NextFrame();
        if (Clock::Step() == 0) paused += Clock::UnscaledStep();
    }
    Renderer::SetDrawing(true);
    for (int i = 0; i < kSettlingFrames; ++i) co_await NextFrame();
    const std::optional<Pixels> picture = co_await CaptureWindow();
    App::Quit(picture && WritePng(file, *picture) ? 0 : 1);
}

std::pair<int, int> WindowSize() {
    if (!Arguments::Has("size")) return {};
    int width = 0, height = 0;
    const std::string wanted = Arguments::Text("size");
    if (std::sscanf(wanted.c_str(), "%5dx%5d", &width, &height) != 2 || width <= 0 || height <= 0)
        throw Error("--size takes a width and a height, such as 1560x720");
    return {width, height};
}

// That of the device, unless an argument names another.
void ChooseLanguage() {
    const Ref<game::VantorCore> core = game::VantorCore::Create();
    const LanguageCode code = Arguments::Has("language")
                                  ? core->LanguageForLocale(Arguments::Text("language"), "")
                                  : core->GetSystemLanguageCode();
    Languages::SwitchTo(LocalizationSettings::TextOf(code));
}

// Runs beside the scenes, whichever they are.
void StartBeside(const char* name, Routine routine) {
    const Ref<Node> node = Node::Make(name);
    node->KeepAcrossScenes();
    node->Add<RoutineHost>()->Start(std::move(routine));
}

bool RunsSelfTests() {
    return std::ranges::any_of(Arguments::All(),
                               [](const std::string& word) { return word.find("unittests") != word.npos; });
}

// A new player is first asked for his age.
Routine RunSelfTests() {
    co_await Until([] { return game::Game::Exists(); });
    game::UnitTests::RuntimeInitialisationComplete = true;
    game::UnitTests::RunIfRequested();
}

bool IsPreview() { return Arguments::Has("screen") || Arguments::Has("screens"); }

#ifdef TORVEX_DEVELOPMENT
// The open panel stops the game's time, so it waits for the picture's moment.
Routine OpenPages() {
    co_await Seconds(std::max(Arguments::Number("at", 0) - 0.5, 0.0));
    DeveloperPanel::Open(Arguments::Text("page"));
}

// What developers get, for as long as the game runs.
class DeveloperTools {
public:
    DeveloperTools() {
        Debug::isDebugBuild = IsPreview() || std::ranges::any_of(kOptions, Arguments::Has) || RunsSelfTests();
        if (IsPreview() || ((IsUnattendedRace() || Arguments::Has("autoplay")) && !Arguments::Has("data")))
            m_player.emplace();
    }
    // False when the first scene is still to be loaded.
    bool Start() {
        if (IsUnattendedRace()) Node::Make("Race report")->Add<game::RaceReport>();
        if (Arguments::Has("autoplay") && !IsPreview()) game::ScriptedPlayer::RunFromArguments();
        const bool isRace = Arguments::Has("race") && !Arguments::Has("scene");
        if (IsPreview())
            game::ScreenPreview::RunFromArguments();
        else if (isRace)
            game::RaceShortcut::Start(Arguments::Text("race"));
        if (Debug::isDebugBuild) DeveloperPanel::OpenByKey();
        if (Arguments::Has("developer"))
            DeveloperPanel::Create();  // not where it is implied: screenshots stay clean
        if (Arguments::Has("page")) StartBeside("Pages", OpenPages());
        return IsPreview() || isRace;
    }

private:
    static constexpr std::string_view kOptions[] = {"developer", "headless", "page",
                                                    "scene",     "race",     "steps"};
    static bool IsUnattendedRace() {
        return Arguments::Has("race") && (Arguments::Has("headless") || Arguments::Has("picture"));
    }

    std::optional<game::PassingPlayer> m_player;
};
#else
struct DeveloperTools {
    bool Start() { return false; }
};
#endif

std::string Usage() { return ReadFile(Arguments::ProgramFolder() + "/options.txt").value_or(""); }

// How much of it players get.
size_t LengthForPlayers(const std::string& usage) {
#ifdef TORVEX_DEVELOPMENT
    return usage.size();
#else
    return std::min(usage.find("\nDeveloping"), usage.size());
#endif
}

// Players start the program itself, and it builds nothing.
std::string Help() {
    std::string help = Usage();
    help.resize(LengthForPlayers(help));
    const auto replace = [&](std::string_view from, std::string_view to) {
        if (const size_t at = help.find(from); at != help.npos) help.replace(at, from.size(), to);
    };
    if (Debug::isDebugBuild) return help;
    replace("./play ", "./torvex-racing ");
    replace("It first builds what has changed, on all cores or on TORVEX_JOBS of them.\n\n", "");
    return help;
}

// Two options let CI see that the players' build starts.
void CheckArguments() {
    const std::string usage = Usage();
    for (const std::string& word : Arguments::All())
        if (word.starts_with("--") && word != "--headless" && word != "--for" &&
            usage.find("\n  " + word + " ", LengthForPlayers(usage)) != usage.npos)
            throw Error(word + " is for developers only");
    Arguments::Check(usage);
}

int Play() {
    MainThread::Claim();
    CheckArguments();
    game::ConnectLayers();
    DeveloperTools tools;
    std::string log;
    if (!Debug::isDebugBuild && !Arguments::Has("headless") && !RunsSelfTests())
        Debug::LogToFile(log = DataFolder() + "/game.log");
    const std::vector<std::string> folders = ContentFolders();
    Resources::Index(folders);
    AddNamesOfContent();
    Layers::Load(folders.front() + "/layers.yaml");
    Preferences::Open();
    LogTopicsAsset::Apply();
    InputScript::standsForPlayer = Arguments::Has("input");
    if (Arguments::Has("input")) InputScript::PlayFile(Arguments::Text("input"));

    const std::string scene = Arguments::Text("scene", kFirstScene);
    if (!Scenes::Exists(scene)) {
        const auto nearest = NearestName(scene, Resources::Names("scenes"));
        std::fprintf(stderr, "There is no scene %s%s\n", scene.c_str(),
                     nearest ? ("; " + *nearest + "?").c_str() : "");
        return 2;
    }

    const std::string picture = Arguments::Text("picture");
    const bool isHeadless = Arguments::Has("headless");
    if (isHeadless && !picture.empty()) throw Error("A headless run takes no pictures");
    if (!isHeadless && picture.empty() && Arguments::Has("sound"))
        throw Error("Only a headless run or one for a picture records its sound");
    // For a picture, too, time is simulated: it shows the same moment on every machine.
    const bool isSimulated =
        isHeadless || !picture.empty() || Arguments::Has("screens") || Arguments::Has("steps");
    Clock::Start(isSimulated);
    if (const std::string date = Arguments::Text("date"); !date.empty()) {
        const std::optional<DateTime> day = DateTime::ParseIso(date);
        if (!day) throw Error(date + " is no date; write it as 2026-12-28T08:30:00");
        OtherDay::Set(*day);
    }
    const double anySeed = static_cast<double>(Clock::UtcNow().Ticks() % 1'000'000'007);
    const auto seed = static_cast<uint64_t>(ToInt32(Arguments::Number("seed", anySeed)));
    Random::Game().Seed(seed);
    Random::Effects().Seed(seed + 1);
    Display::SimulateNotch(Arguments::Has("notch"));
    Display::SetReducesMotion(Arguments::Has("reduced-motion"));
    Renderer::isExpected = !isHeadless;
    if (!isHeadless) {
        const auto [width, height] = WindowSize();
        Window::Open("Torvex Racing", width, height);
        if (const auto icon = ReadFile(Arguments::ProgramFolder() + "/icon.png"))
            Window::SetIcon(ReadPng(*icon));
        if (!Renderer::Start()) {
            // The next start keeps the log before its own: that has to be the last game's.
            if (!log.empty()) std::rename((log + ".1").c_str(), log.c_str());
            game::StartAgain(Arguments::WithProgram());
        }
    }
    if (const std::string sound = Arguments::Text("sound"); !sound.empty())
        Audio::Record(sound);
    else if (!Clock::IsHeadless())
        Audio::Start();

    game::VantorCore::StartedByTool = scene != kFirstScene;
    game::SplashScreenData::skipsBootPopups =
        IsPreview() || (isSimulated && !Arguments::Has("input") && !Arguments::Has("autoplay"));
    ChooseLanguage();
    if (!tools.Start()) Scenes::Load(scene);
    StartBeside("Self tests", RunSelfTests());
    if (!picture.empty() && !IsPreview())
        StartBeside("Photographer", TakePicture(picture, Arguments::Number("at", 0)));
    if (const double seconds = Arguments::Number("for", 0); seconds > 0)
        StartBeside("Timer", QuitAfter(seconds));
    const int exitCode = App::Run();
    Window::Hide();  // the driver may still compile shaders
    Audio::Finish();
    Renderer::Stop();
    Window::Close();
    return exitCode;
}

}  // namespace

int main(int argc, char** argv) {
    game::desktopFileMask = umask(0077);  // the save is for the player alone
    Debug::LogUnhandledExceptions();
    ReportCrashes();
    try {
        Arguments::Set(argc, argv);
        if (Arguments::Has("help") || std::ranges::count(Arguments::All(), "-h") > 0) {
            const std::string help = Help();
            return std::fwrite(help.data(), 1, help.size(), stdout) == 0;
        }
        return Play();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "The game can't go on: %s\n", error.what());
        // Whoever starts it by its icon sees no terminal.
        if (Arguments::All().empty() && !isatty(STDERR_FILENO))
            ShowSystemMessage("Torvex Racing", error.what());
        return 1;
    }
}
