#include "tools/scripted_player.h"

#include <cstdio>
#include <regex>

#include "core/files.h"
#include "core/list.h"
#include "core/log_entry.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/app/display.h"
#include "engine/input/keys.h"
#include "engine/input/script.h"
#include "engine/render/capture.h"
#include "engine/render/renderer.h"
#include "engine/uikit/control.h"
#include "game/cars/car_controller.h"
#include "game/main/game.h"
#include "game/player/fuel_manager.h"
#include "game/race/race_controller.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

constexpr double kSecondsBetweenTouches = 1.2;
constexpr double kPatience = 240;  // seconds without a race, a lesson or an upgrade
constexpr int kBoredom = 3;        // appeal that a control loses with each touch that leads to nothing
constexpr int kRacesAfterALoss = 3, kAppealOfALostRace = -20;  // he earns money elsewhere before the next try

// The first rule that matches a control's path gives its appeal.
struct Rule {
    std::regex path;
    std::optional<int> appeal;         // none: never
    std::optional<int> appealToTuner;  // while he wants a faster car

    Rule(const char* pattern, std::optional<int> always) : Rule(pattern, always, always) {}
    Rule(const char* pattern, std::optional<int> racer, std::optional<int> tuner)
        : path(pattern), appeal(racer), appealToTuner(tuner) {}
};
constexpr std::nullopt_t kNever = std::nullopt;
constexpr int kLastResort = -100;
const Rule kRules[] = {
    {"^HUD.*/(Boost|Left|Right)[A-Za-z]*$", kLastResort},  // where a lesson points at it
    {"^(HUD|TopBar)|/(Terms|Privacy|DoNotSell|Options|Photo|Help)$",
     kNever},                     // leads out of the game, or nowhere
    {"/Previous$", kLastResort},  // some help can only be left on its last page
    {"^(MiniShopPopup|ShopCurrencyOverlay).*/(First|Second|Third|Tile|Shop)", kNever},  // costs real money
    {"^OutOfFuelPopup.*/Buy$|/(Watch|WatchAd|FillUp)$", kNever},  // fuel and cash come by racing and waiting
    {"^SmashEventRacePopup.*/Buy$", kNever},                      // real money again
    {"^SmashEvent.*/(Free|Start)$", 16},
    {"^UpgradeScreen.*/(Finish|Skip)$", kNever},  // costs gold
    {"^HardRacePopup.*/Upgrade$", 19, 1},
    {"^CarScreen.*/Upgrades$", 2, 20},
    {"^UpgradeScreen.*/Start$", 18},
    {"^UpgradeScreen.*/(Intake|Exhaust|Engine|Boost|Gearbox|Tyres)$", 1, 10},
    {"^(WorldMapScreen|Map).*/Back", 1, 20},
    {"^ResultScreen.*/Continue$", 17},
    {"^Map/(AgeGate/)?Sheet/.*/(Adult|Accept)$", 16},
    {"/(Race|Anyway|Resume)$", 16},
    {"/(Confirm|Continue|Anywhere|Claim|Collect)$", 15},
    {"^Map.*/MapNamedRaceSign/", 14},  // a boss
    {"^Map.*RaceSign", 12},
    {"^ShopCarsSelectOverlay.*/Buy$", 7},
    {"/(Close|Cancel|Back)[A-Za-z]*$", 8},
    {"", 0}};

std::vector<std::string> g_errors;

void NoteError(Severity severity, const Object*, std::span<const std::string> lines) {
    if (severity == Severity::Error && Debug::RunningOnMainThread())
        g_errors.push_back(LogEntry::FromLines(lines).message);
}

Ref<CarController> CarBeingDriven() {
    using State = CarController::eRaceState;
    const Ref<CarController> car = RaceController::Exists() ? RaceController::Get()->PlayerCar : nullptr;
    const bool isOnItsWay =
        car && (car->RaceState == State::Racing || car->RaceState == State::RestartingPosition);
    return isOnItsWay && Clock::Scale() > 0 && car->SplineTracker ? car : nullptr;
}

// Signs on the map and the questions before the boot belong to no screen; theirs begins with "Map".
std::string PathOnScreen(const Node& node) {
    if (node.Find<VantorScreenBase>()) return node.Find<VantorScreenBase>()->NameText();
    return node.Parent() ? PathOnScreen(*node.Parent()) + "/" + node.Name() : "Map";
}

// Without its countdown, and without its price unless that tells one race or one upgrade from the next.
std::string NameOf(const std::string& path, const std::string& text) {
    static const std::regex kNumber("[0-9]+[hms]?"), kCountdown("[0-9]+(:[0-9]+)+");
    const bool keepsPrice = path.starts_with("Map") || path.starts_with("UpgradeScreen");
    return path + std::regex_replace(text, keepsPrice ? kCountdown : kNumber, "");
}

bool AsksToQuit() {
    const Ref<VantorScreenBase> popup =
        ScreenManager::Exists() ? ScreenManager::Get()->CurrentPopup() : nullptr;
    return popup &&
           std::ranges::any_of(popup->GetNode()->FindAllInChildren<Label>(), [](const Ref<Label>& label) {
               return label->GetText() == Localise(LocalisationKeys::QUIT_GAME_MESSAGE);
           });
}

void Feed(const WindowEvent& event) {
    Keys::Feed(event);
    Touches::Feed(event);
}

Routine QuitWhenDone(Ref<ScriptedPlayer> player) {
    co_await Until([player] { return player->IsDone(); });
    std::fputs(player->Report().c_str(), stdout);
    App::Quit(player->Problems().empty() ? 0 : 1);
}

}  // namespace

DESCRIBE(ScriptedPlayer, EventSubscriber) {}

Ref<ScriptedPlayer> ScriptedPlayer::Create() {
    const Ref<Node> node = Node::Make("Scripted player");
    node->KeepAcrossScenes();
    InputScript::standsForPlayer = true;
    g_errors.clear();
    Debug::AddListener(&NoteError);
    return node->Add<ScriptedPlayer>();
}

void ScriptedPlayer::OnDestroy() {
    Debug::RemoveListener(&NoteError);
    InputScript::standsForPlayer = false;
    Hold("");
    EventSubscriber::OnDestroy();
}

void ScriptedPlayer::RunFromArguments() {
    const Ref<ScriptedPlayer> player = Create();
    player->racesToDrive = ToInt32(Arguments::Number("autoplay", 1));
    player->secondsAtRandom = Arguments::Number("monkey", 0);
    player->pictureFolder = Arguments::Text("steps");
    player->Start(QuitWhenDone(player));
}

void ScriptedPlayer::Subscribe() {
    SubscribeTo(GameEventCode::Race_Finished, [this] {
        const RaceController& race = *RaceController::Get();
        m_races.push_back({race.RaceEvent->Name, race.RaceWon, race.RaceDuration});
        m_wantsUpgrades = !race.RaceWon;
        for (auto& [sign, races] : m_racesToAvoid) races -= races > 0;
        if (!race.RaceWon) m_racesToAvoid[m_lastSign] = kRacesAfterALoss;
        NoteProgress();
    });
    for (const GameEventCode code :
         {GameEventCode::FTUE_StepCompleted, GameEventCode::UserCar_CarUpgradeFinished})
        SubscribeTo(code, [this] { NoteProgress(); });
    for (const VantorUIEventCode code :
         {VantorUIEventCode::ScreenOpened, VantorUIEventCode::PopupOpened, VantorUIEventCode::OverlayOpened})
        SubscribeTo(code, [this](const Value& screen) {
            m_screensSeen.insert(screen.As<Ref<VantorScreenBase>>()->NameText());
        });
}

void ScriptedPlayer::NoteProgress() {
    m_lastProgress = Clock::RealTime();
    m_touchesSinceProgress.clear();
}

// ---------------------------------------------------------------- playing

Routine ScriptedPlayer::Play() {
    if (!pictureFolder.empty()) Renderer::SetDrawing(false);
    co_await PlayAtRandom();
    m_races.clear();
    NoteProgress();
    while (std::ssize(m_races) < racesToDrive || RaceController::Exists()) {
        co_await RealSeconds(kSecondsBetweenTouches);
        if (CarBeingDriven()) co_await Drive();

        const std::vector<Control> controls = ReachableControls();
        if (Clock::RealTime() > m_lastProgress + kPatience) {
            m_problems.push_back(Format("Stuck after {0}, with: {1}", Join(m_recentTouches, ", "),
                                        Join(Map(controls, &Control::path), ", ")));
            co_await TakePicture("stuck");
            break;
        }
        const std::optional<Control> chosen = Choose(controls);
        if (!chosen) continue;

        Debug::Log("The player touches {0} \"{1}\"", chosen->path, chosen->text);
        co_await TakePicture(chosen->path.substr(0, chosen->path.find('/')));
        constexpr int kTriesOfASign = 3;  // then he looks elsewhere, and tries it again
        if (chosen->path.starts_with("Map/ScreenManager") &&
            m_touchesSinceProgress[m_lastTouch] % kTriesOfASign == 0)
            co_await DragMap();
        else
            co_await Tap(chosen->middle);
        if (chosen->path.starts_with("OutOfFuelPopup")) {
            co_await Until(
                [] { return Game::FuelManager()->FuelRemaining() == Game::FuelManager()->MaxFuel(); });
            NoteProgress();
        }
    }
    for (const std::string& error : g_errors) m_problems.push_back("In the log: " + error);
    m_isDone = true;
}

Routine ScriptedPlayer::PlayAtRandom() {
    constexpr double kSecondsBetweenRandomTouches = 0.3;
    constexpr int kTouchesForEachBack = 12;
    for (const double end = Clock::RealTime() + secondsAtRandom; Clock::RealTime() < end;) {
        co_await RealSeconds(kSecondsBetweenRandomTouches);
        if (CarBeingDriven() && Random::Effects().Index(2) == 0) co_await Drive();
        const std::vector<Control> controls = ReachableControls();
        if (Random::Effects().Index(kTouchesForEachBack) > 0) {
            if (controls.empty()) continue;
            const Control& control = controls[Random::Effects().Index(static_cast<int>(controls.size()))];
            Debug::Log("The player touches {0}", control.path);
            co_await Tap(control.middle);
        } else {
            Debug::Log("The player goes back");
            for (const auto kind : {WindowEvent::Kind::KeyDown, WindowEvent::Kind::KeyUp}) {
                Feed({.kind = kind, .text = "Escape"});
                co_await NextFrame();
            }
        }
    }
}

std::vector<ScriptedPlayer::Control> ScriptedPlayer::ReachableControls() {
    std::vector<Control> controls;
    for (const auto& [node, middle] : Pointers::Reachable()) {
        if (const Ref<torvex::Control> control = node->Find<torvex::Control>();
            control && !control->CanBePressed())
            continue;
        if (node->Name() == "Confirm" && AsksToQuit()) continue;
        const auto labels =
            Map(node->FindAllInChildren<Label>(), [](const Ref<Label>& label) { return label->GetText(); });
        controls.push_back({PathOnScreen(*node), Join(labels, " "), middle});
    }
    return controls;
}

std::optional<int> ScriptedPlayer::Appeal(const Control& control) const {
    const Rule& rule = *std::ranges::find_if(
        kRules, [&](const Rule& one) { return std::regex_search(control.path, one.path); });
    const std::optional<int> appeal = m_wantsUpgrades ? rule.appealToTuner : rule.appeal;
    if (!appeal) return std::nullopt;
    const bool isSign = control.path.starts_with("Map");
    if (const auto avoided = m_racesToAvoid.find(control.text);
        isSign && avoided != m_racesToAvoid.end() && avoided->second > 0)
        return kAppealOfALostRace;
    const bool isSeries = isSign && control.text.find('/') != std::string::npos;  // "3/8"
    const auto touches = m_touchesSinceProgress.find(NameOf(control.path, control.text));
    return *appeal + isSeries - (touches == m_touchesSinceProgress.end() ? 0 : kBoredom * touches->second);
}

std::optional<ScriptedPlayer::Control> ScriptedPlayer::Choose(const std::vector<Control>& controls) {
    constexpr size_t kRemembered = 12;
    constexpr int kTouchesThatCostTooMuch = 10;  // what he can't pay bores him as much as so many touches
    const auto best =
        std::ranges::max_element(controls, {}, [this](const Control& control) { return Appeal(control); });
    if (best == controls.end() || !Appeal(*best)) return std::nullopt;

    ++m_touches;
    if (best->path.starts_with("MiniShopPopup"))
        m_touchesSinceProgress[m_lastTouch] += kTouchesThatCostTooMuch;
    if (best->path.starts_with("Map")) m_lastSign = best->text;
    m_lastTouch = NameOf(best->path, best->text);
    ++m_touchesSinceProgress[m_lastTouch];
    m_recentTouches.push_back(best->path);
    if (m_recentTouches.size() > kRemembered) m_recentTouches.erase(m_recentTouches.begin());
    // He leaves the workshop when nothing more is to be had there.
    if (best->path.starts_with("UpgradeScreen"))
        m_wantsUpgrades = best->path.find("/Back") == std::string::npos;
    if (best->path.starts_with("HardRacePopup")) m_wantsUpgrades = best->path.ends_with("/Upgrade");
    return *best;
}

// ---------------------------------------------------------------- hands

Routine ScriptedPlayer::Tap(Vector2 place) {
    Feed({WindowEvent::Kind::PointerDown, 1, place});
    co_await RealSeconds(0.08);
    Feed({WindowEvent::Kind::PointerUp, 1, place});
}

// Other races lie beyond the edges of the display.
Routine ScriptedPlayer::DragMap() {
    constexpr int kSteps = 12;
    const Vector2 size = Display::Size();
    const float angle = Random::Effects().Range(0, 2 * kPi);
    const Vector2 from = size * 0.5f, way = Vector2(std::cos(angle), std::sin(angle)) * size * 0.35f;
    Feed({WindowEvent::Kind::PointerDown, 1, from});
    for (int step = 1; step <= kSteps; ++step) {
        co_await NextFrame();
        Feed({WindowEvent::Kind::PointerMoved, 1, from + way * (static_cast<float>(step) / kSteps)});
    }
    Feed({WindowEvent::Kind::PointerUp, 1, from + way});
}

void ScriptedPlayer::Hold(const std::string& key) {
    if (key == m_heldKey) return;
    if (!m_heldKey.empty()) Feed({.kind = WindowEvent::Kind::KeyUp, .text = m_heldKey});
    if (!key.empty()) Feed({.kind = WindowEvent::Kind::KeyDown, .text = key});
    m_heldKey = key;
}

void ScriptedPlayer::OnFixedUpdate() {
    const Ref<CarController> car = CarBeingDriven();
    const float side = car ? m_thumb.Steer(*car) : 0;
    Hold(side < 0 ? "Left" : side > 0 ? "Right" : "");
}

// Until the finish, or until a lesson holds the race.
Routine ScriptedPlayer::Drive() {
    const double start = Clock::RealTime();
    co_await TakePicture("race");
    while (const Ref<CarController> car = CarBeingDriven()) {
        if (Clock::RealTime() > start + kPatience) break;
        if (car->CanBoost())
            for (const Control& control : ReachableControls())
                if (control.path.ends_with("/Boost")) co_await Tap(control.middle);
        co_await RealSeconds(0.5);
    }
    Hold("");
    co_await RealSeconds(kSecondsBetweenTouches);
}

Routine ScriptedPlayer::TakePicture(std::string name) {
    constexpr int kSettlingFrames = 3;
    if (pictureFolder.empty()) co_return;
    Renderer::SetDrawing(true);
    for (int i = 0; i < kSettlingFrames; ++i) co_await NextFrame();
    if (const std::optional<Pixels> picture = co_await CaptureWindow())
        ReplaceFile(Format("{0}/{1:D3}_{2}.png", pictureFolder, ++m_pictures, name), ToPng(*picture));
    Renderer::SetDrawing(false);
}

std::string ScriptedPlayer::Report() const {
    std::string text;
    for (const RaceResult& race : m_races)
        text += Format("  {0} {1} in {2:F1} s\n", race.isWon ? "won " : "lost", race.name, race.seconds);
    text += Format("{0} races and {1} touches in {2:F0} minutes of play\n", m_races.size(), m_touches,
                   Clock::RealTime() / 60);
    text += "Seen: " + Join(std::vector(m_screensSeen.begin(), m_screensSeen.end()), " ") + "\n";
    for (const std::string& problem : m_problems) text += problem + "\n";
    return text;
}

}  // namespace torvex::game
