/*
 * Plays the game through its own controls, as a player would, and reports where it got stuck or
 * logged errors. Play may begin with a spell of random touches and a way back to the hub; then it
 * loops, driving when there is a car to drive and otherwise touching one control that it has
 * chosen. Meanwhile the event handlers set up in Subscribe record races, screens and progress, and
 * the loop gives up when nothing new has come for too long. Errors are kept in a global list that
 * Create empties, so two players at once would mix theirs.
 */
#include "tools/scripted_player.h"

#include <cstdio>

#include "core/events/game_event_codes.h"
#include "core/list.h"
#include "core/log_entry.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/input/script.h"
#include "engine/render/renderer.h"
#include "game/base/game.h"
#include "game/base/request.h"
#include "game/cars/car_controller.h"
#include "game/data/api/sync.h"
#include "game/garage/user_car_manager.h"
#include "game/player/fuel_manager.h"
#include "game/race/race_controller.h"
#include "game/race/race_difficulty.h"
#include "tools/errands.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

constexpr double kPatience = 60;        // seconds without a race, a lesson, a new screen or anything gained
constexpr int kMostTouchesToRace = 30;  // after a detour
constexpr int kRacesToLastLesson = 200;
constexpr double kSecondsToNextSitting = 10 * 3600;

// Global because the log listener is a plain function that knows no player. Only the main thread
// writes to it, so it needs no lock.
std::vector<std::string> g_errors;

void NoteError(Severity severity, const Object*, std::span<const std::string> lines) {
    if (severity != Severity::Error || !Debug::RunningOnMainThread()) return;
    const std::string message = LogEntry::FromLines(lines).message;
    // No faults: he has driven the car on to its roof, or the road is too narrow for a ghost beside a supercar.
    for (const char* known : {"has been in the air for longer", "not enough space either side"})
        if (message.find(known) != std::string::npos) return;
    g_errors.push_back(message);
}

std::string TierOfRace() {
    const RaceEventPayload& race = *RaceController::RaceEventPayload();
    return Format("{0} {1}", torvex::NameOf(race.CarClass()), TierDatabase::GetString(race.Tier()));
}

// Seconds; negative behind him. Who hasn't finished yet is taken to keep his speed.
float LeadOverRival(const RaceController& race) {
    const Ref<CarController>& rival = race.RivalAICar;
    if (!rival) return 0;
    // The rival's time is known, so the lead is exact: 92.5 s for him and 90 s for the race give
    // 2.5.
    if (rival->FinishTime > 0) return rival->FinishTime - race.RaceDuration;
    // The distances below are compared for a single lap only; a race of several gives 0 while the
    // rival is still driving.
    if (race.RaceEvent->LapCount > 1) return 0;
    constexpr float kSlowest = 5;
    const float metres = race.PlayerCar->SplineTracker->CurrentSplineDistance() -
                         rival->SplineTracker->CurrentSplineDistance();
    // The lower limit keeps a rival who stands still from making the lead endless: 50 m ahead of
    // him counts as 50 / 5 = 10 s.
    return metres / std::max(rival->SpeedMS, kSlowest);
}

// The driver may compile shaders for minutes then, on a busy machine. In simulated time there is nothing to wait for.
bool IsLoading() {
    return !Clock::IsHeadless() && ScreenManager::Exists() &&
           ScreenManager::Get()->IsCurrentScreen(ScreenNames::SplashScreen);
}

// The player is passed by value, so the routine itself keeps a reference to him while it waits.
// The exit code is 1 for any problem, including errors in the log, so a script that calls the game
// can tell.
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
    // Emptied before the listener is added, so that errors from an earlier player aren't charged
    // to this one.
    g_errors.clear();
    Debug::AddListener(&NoteError);
    return node->Add<ScriptedPlayer>();
}

// Takes back the global state that Create has set. Otherwise the log would go on filling the list,
// and input would still count as scripted.
void ScriptedPlayer::OnDestroy() {
    Debug::RemoveListener(&NoteError);
    InputScript::standsForPlayer = false;
    Hold("");
    EventSubscriber::OnDestroy();
}

// Without any options he drives one race and spends no time on random touches.
void ScriptedPlayer::RunFromArguments() {
    const Ref<ScriptedPlayer> player = Create();
    player->racesToDrive = ToInt32(Arguments::Number("autoplay", 1));
    player->secondsAtRandom = Arguments::Number("monkey", 0);
    player->isAdvised = Arguments::Has("advised");
    player->makesDetours = Arguments::Has("detours");
    player->pictureFolder = Arguments::Text("steps");
    if (Arguments::Has("errand")) player->BeginWith(Arguments::Text("errand"));
    player->Start(QuitWhenDone(player));
}

void ScriptedPlayer::Subscribe() {
    SubscribeTo(GameEventCode::Race_Finished, [this] {
        const RaceController& race = *RaceController::Get();
        const RaceEventPayload& payload = *RaceController::RaceEventPayload();
        m_races.push_back({race.RaceEvent->Name, TierOfRace(), race.RaceWon, race.RaceDuration,
                           LeadOverRival(race), GetRaceEventDifficultyIndex(payload),
                           Game::UserCarManager()->CalculateSelectedUserCarPP()});
        Debug::Log("The player {0}, {1:F0} m of drifts on {2}", m_races.back().ToString(),
                   race.DriftingDistance, race.RaceEvent->TrackPrefab);
        m_ways.push_back({race.RaceEvent->Name});
        // The lead as a share of the race, with its sign turned: 3 s behind in a race of 60 s is
        // 0.05, and a lead is negative. The lower limit of 1 s avoids a division by 0.
        m_plan.NoteResult(payload, race.RaceWon, -m_races.back().lead / std::max(race.RaceDuration, 1.0f));
        ChooseErrand();
        // From here on, a screen that he has seen before counts as news again, once.
        m_newsSinceRace.clear();
        NoteProgress();
    });
    using enum GameEventCode;
    // The race that was looked for after the detour has begun. Without a value the count is never
    // above the limit in Play, so it can't end the run.
    SubscribeTo(Race_Started, [this] { m_touchesSinceDetour.reset(); });
    for (const GameEventCode code :
         {Race_Started, FTUE_StepCompleted, UserCar_CarUpgradeStarted, UserCar_CarAdded,
          UserCar_CarUpgradeFinished, UserCar_CarCustomisationsChanged, LootCrates_ReceivedLootCratePrizes,
          UserAugment_AugmentEquipped})
        SubscribeTo(code, [this] { NoteProgress(); });
    for (const VantorUIEventCode code :
         {VantorUIEventCode::ScreenOpened, VantorUIEventCode::PopupOpened, VantorUIEventCode::OverlayOpened})
        SubscribeTo(code, [this](const Value& screen) {
            const std::string name = screen.As<Ref<VantorScreenBase>>()->NameText();
            m_screensSeen.insert(name);
            m_happened.insert(name);
            // Only the first time since the last race counts. Going back and forth between two
            // screens therefore doesn't put off the end of his patience.
            if (m_newsSinceRace.insert(name).second) m_lastProgress = Clock::RealTime();
            PressBackSoon();
        });
    // What opens is asked for a little earlier; a lesson's place on the road comes a second before it.
    for (const EventCode& code : std::initializer_list<EventCode>{
             VantorUIEventCode::GoToScreen, VantorUIEventCode::OpenPopup, VantorUIEventCode::PopupClosed,
             GameUIEventCode::FTUE_ShowBoostOverlay, GameUIEventCode::FTUE_ShowDriftOverlay, Race_Started,
             Race_Finished})
        SubscribeTo(code, [this] { PressBackSoon(); });
    SubscribeTo(UserTier_TierAdded, [this](const Value& payload) {
        // The number of races so far is kept with the tier, to tell when it opened. A payload of
        // another type is ignored.
        if (const auto tier = payload.If<Shared<UserTier>>())
            m_openedTiers.emplace_back(m_races.size(), Format("{0} {1}", torvex::NameOf((*tier)->carClass),
                                                              TierDatabase::GetString((*tier)->tierIndex)));
    });
    // Codes of events land in the same set as the names of screens, so both can be looked up there
    // as text.
    const auto note = [this](const EventCode& code, const Value&) { m_happened.insert(code.ToString()); };
    m_gameEvents = EventRouter::Global().Subscribe<GameEventCode>(EventHandler(note));
    m_passEvents = EventRouter::Global().Subscribe<TXBattlePassEventCode>(EventHandler(note));
}

void ScriptedPlayer::NoteProgress() {
    m_lastProgress = Clock::RealTime();
    m_touchesSinceProgress.clear();
}

// ---------------------------------------------------------------- playing

Routine ScriptedPlayer::Play() {
    if (!pictureFolder.empty()) Renderer::SetDrawing(false);
    co_await PlayAtRandom();
    // Races that came about through random touches don't count towards those he was asked to
    // drive.
    m_races.clear();
    m_ways.clear();
    if (isPayer) ChooseErrand();
    if (makesDetours) m_touchesSinceDetour = 0;
    NoteProgress();
    // Worked out anew on each pass. While lessons are left the limit is at least 200, so a request
    // for one race doesn't end the run before the last lesson.
    const auto races = [this] {
        return HasLessonsLeft() ? std::max(racesToDrive, kRacesToLastLesson) : racesToDrive;
    };
    // A race that is still there keeps the loop going, even if enough have been driven.
    while (RaceController::Exists() || (std::ssize(m_races) < races() && !HasSeenItAll())) {
        co_await RealSeconds(kSecondsBetweenTouches);
        if (CarBeingDriven()) co_await Drive();
        if (IsLoading()) m_lastProgress = Clock::RealTime();
        // With every boss beaten he only looks in now and then, until his events are over.
        constexpr size_t kRacesOfAVisit = 3;
        // The number of races at the last break is remembered: after a break at 40, the next comes
        // at 43, outside a race. The clock then jumps ahead by ten hours.
        if (m_racesToLastBoss && !RaceController::Exists() &&
            m_races.size() >= m_lastVisit + kRacesOfAVisit) {
            m_lastVisit = m_races.size();
            co_await Wait(kSecondsToNextSitting);
        }

        if (makesDetours) co_await MakeDetour();
        // Read after the detour, which may have led to another screen; a list from before it could
        // name controls that are gone.
        const std::vector<Control> controls = ReachableControls();
        // There are two ways to be stuck: 60 seconds without progress, or more than 30 touches
        // since a detour without the start of a race. The second catches him when he keeps finding
        // new screens but no race.
        if (Clock::RealTime() > m_lastProgress + kPatience || m_touchesSinceDetour > kMostTouchesToRace) {
            m_problems.push_back(Format(
                "Stuck{0} on the way to {1}, after {2}, with: {3}", LastDetour(),
                m_errand ? AllErrands()[*m_errand].name : m_step.ToString(), Join(m_recentTouches, ", "),
                Join(Map(controls,
                         [](const Control& one) { return Format("{0} \"{1}\"", one.path, one.text); }),
                     ", ")));
            co_await TakePicture("stuck");
            co_return;
        }
        const std::optional<Control> chosen = Choose(controls);
        // Nothing to touch at the moment, as while a screen moves in. The next pass looks again,
        // and his patience runs on, so this can't last for ever.
        if (!chosen) continue;

        Debug::Log("The player touches {0} \"{1}\"", chosen->path, chosen->text);
        // Taken before the touch, so it shows what he decided on. The name is the first part of
        // the path: "HomeScreen/Panel/Play" gives "HomeScreen", and a path without a slash is used
        // whole.
        co_await TakePicture(chosen->path.substr(0, chosen->path.find('/')));
        if (chosen->dragTo)
            co_await Drag(chosen->middle, *chosen->dragTo, chosen->path != kListToDrag);
        else
            co_await Tap(chosen->middle);
        constexpr double kSecondsForTickets = 6000;
        // Tickets and fuel need time to come back, so he lets it pass once he has touched such a
        // popup: 6000 seconds for tickets, ten hours for fuel.
        if (chosen->path.starts_with("LiveEventPurchaseTicketsPopup")) co_await Wait(kSecondsForTickets);
        if (chosen->path.starts_with("OutOfFuelPopup")) co_await Wait(kSecondsToNextSitting);
    }
    if (HasLessonsLeft()) m_problems.push_back("The last lesson never came" + LastDetour());
    if (Game::BootStage() == BootStageType::Done) co_await CompareWithBackend();
}

// Who has beaten every boss may still wait for the end of an event, but not for ever.
bool ScriptedPlayer::HasSeenItAll() {
    constexpr size_t kFirstRaces = 10, kRacesAfterLastBoss = 60;
    if (!Game::Exists() || m_races.size() < kFirstRaces || !BossesLeft().empty()) return false;
    // Set once, when no boss is left for the first time. Play reads it as well, to begin his
    // breaks, so this question has a lasting effect.
    if (!m_racesToLastBoss) m_racesToLastBoss = m_races.size();
    // With the last boss beaten after 45 races, he stops at 105 at the latest, and earlier if
    // nothing is lacking. With detours he stops at once.
    return makesDetours || Lacked().empty() || m_races.size() >= *m_racesToLastBoss + kRacesAfterLastBoss;
}

std::vector<std::string> ScriptedPlayer::Problems() const {
    std::vector<std::string> problems = m_problems;
    for (const std::string& error : g_errors) problems.push_back("In the log: " + error);
    return problems;
}

// The hours pass at once.
Routine ScriptedPlayer::Wait(double seconds) {
    co_await Request(Api::DebugMoveClock, {seconds}, kQuiet);
    m_secondsWaited += seconds;
    const double patience = Clock::RealTime() + kPatience;
    // The tank should fill once the clock has moved. If it doesn't, he goes on after kPatience
    // seconds instead of hanging here.
    co_await Until([patience] {
        return Game::FuelManager()->FuelRemaining() == Game::FuelManager()->MaxFuel() ||
               Clock::RealTime() > patience;
    });
    // Time spent waiting isn't time spent stuck.
    NoteProgress();
}

Routine ScriptedPlayer::PlayAtRandom() {
    constexpr double kSecondsBetweenRandomTouches = 0.3;
    constexpr int kTouchesForEachDrag = 8, kTouchesForEachBack = 12, kTouchesForEachKey = 6;
    constexpr const char* kKeys[] = {"Left", "Right", "A", "D", "Space", "Return", "Up", "Down"};
    constexpr double kLongestPress = 0.6;
    Random& random = Random::Effects();
    m_isAtRandom = true;
    // With no seconds at random the body doesn't run at all, and neither does the way back below.
    for (const double end = Clock::RealTime() + secondsAtRandom; Clock::RealTime() < end;) {
        co_await RealSeconds(kSecondsBetweenRandomTouches);
        // Only about every second time, so that random touches and keys also arrive in the middle
        // of a race.
        if (CarBeingDriven() && random.Index(2) == 0) co_await Drive();
        const std::vector<Control> controls = ReachableControls();
        // The chances are drawn one after another, each from what the last has left: about 8% for
        // "back", 15% for a key and 10% for a drag. The remaining two thirds tap a control, if
        // there is one.
        if (random.Index(kTouchesForEachBack) == 0) {
            co_await PressBack();
        } else if (random.Index(kTouchesForEachKey) == 0) {
            const std::string key = kKeys[random.Index(static_cast<int>(std::size(kKeys)))];
            Debug::Log("The player presses {0}", key);
            co_await PressKey(key, random.Range(0.0f, static_cast<float>(kLongestPress)));
        } else if (random.Index(kTouchesForEachDrag) == 0) {
            co_await DragAtRandom();
        } else if (!controls.empty()) {
            const Control& control = controls[random.Index(static_cast<int>(controls.size()))];
            Debug::Log("The player touches {0}", control.path);
            co_await Tap(control.middle);
        }
    }
    m_isAtRandom = false;
    if (secondsAtRandom > 0) co_await ReturnToHub();
}

// He presses "back" wherever he is. Where that leads nowhere, or in a circle, he touches what leaves, or whatever there
// is.
Routine ScriptedPlayer::ReturnToHub() {
    constexpr int kPatienceInTouches = 120;
    constexpr double kSecondsToMoveIn = 1.5;
    // The last part of the path has to begin with one of these words: "Popup/CloseButton" is a way
    // out, "Popup/CloseButton/Icon" isn't.
    static const std::regex kWayOut("/(Quit|Close|Cancel|Back|Continue|Confirm)[A-Za-z]*$");
    std::set<std::string> passed;  // what he has seen since his last touch
    std::string seen;
    for (int touch = 0; touch < kPatienceInTouches; ++touch) {
        co_await RealSeconds(kSecondsToMoveIn);
        if (CarBeingDriven()) co_await Drive();  // the first race can't be left
        const Ref<ScreenManager> screens = ScreenManager::Exists() ? ScreenManager::Get() : nullptr;
        if (screens && screens->IsCurrentScreen(ScreenNames::CarScreen) && !screens->CurrentPopup())
            co_return;

        std::vector<Control> controls = ReachableControls();
        seen = Join(Map(controls, &Control::path), ", ");
        // The joined paths of the controls stand for the place where he is. A new place gets a
        // press of "back"; one that he has already passed means that "back" did nothing or went
        // round, so he goes on to touch something.
        if (passed.insert(seen).second || controls.empty()) {
            co_await PressBack();
            if (!controls.empty()) continue;
            const std::optional<Control> sign =
                FindSign(controls);  // he may have dragged the map away from it
            if (sign && sign->dragTo) co_await Drag(sign->middle, *sign->dragTo);
            continue;
        }
        // If any control leads out, the others are dropped; if none does, all of them remain to
        // choose from.
        if (std::ranges::any_of(controls,
                                [](const Control& one) { return std::regex_search(one.path, kWayOut); }))
            std::erase_if(controls, [](const Control& one) { return !std::regex_search(one.path, kWayOut); });
        const Control& control = controls[Random::Effects().Index(static_cast<int>(controls.size()))];
        Debug::Log("The player wants back and touches {0}", control.path);
        co_await Tap(control.middle);
        // The touch may have opened a new way, so "back" gets another chance even in places he has
        // passed.
        passed.clear();
    }
    // Reached after 120 rounds of at least 1.5 seconds, so after three minutes or more. The
    // controls of the last round are named.
    m_problems.push_back("No way back to the hub, with: " + seen);
    co_await TakePicture("lost");
}

}  // namespace torvex::game
