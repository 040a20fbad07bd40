// What the scripted player does at each lesson before he follows it: nobody has to do as he is told.
#include "core/events/game_event_codes.h"
#include "engine/app/arguments.h"
#include "engine/store/data_folder.h"
#include "game/base/game.h"
#include "game/data/wire/economy.h"
#include "game/garage/user_car_manager.h"
#include "game/player/ftue_manager.h"
#include "platform/device/desktop_program.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "tools/errands.h"
#include "tools/scripted_player.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

// MakeDetour compares the chosen detour with these texts and takes anything else for the name of
// an errand, so no errand may bear one of them. They also go into the log and the report as they
// stand.
constexpr const char *kBack = "going back", *kLostRequest = "a lost request", *kRestart = "a restart",
                     *kRestartAtFinish = "a restart at the next finish";
// The device remembers them, since he restarts the game.
constexpr const char* kLastDetour = "LastDetour";
// A lesson with a count of 0 or 1 still gets a detour. At 2 CurrentLesson passes over it, which is
// what lets the player move on.
constexpr int kDetoursAtEach = 2;
std::string KeyOf(const std::string& lesson) { return "Detours at " + lesson; }
int DetoursAt(const std::string& lesson) { return VantorPlayerPrefs::GetInt(KeyOf(lesson)); }

// Gives the first open overlay whose name begins with FTUE, or an empty name. It asks the screen
// manager without a check, so callers must know that the boot is done; a lesson from CurrentLesson
// is proof of that.
std::string OpenOverlay() {
    for (const auto& [name, overlay] : DescribeEnum(OverlayNames()).Members())
        if (name.starts_with("FTUE") &&
            ScreenManager::Get()->IsOverlayOpen(static_cast<OverlayNames>(overlay)))
            return name;
    return "";
}

// A step that has begun, or else the overlay through which the tutorial speaks. Empty after the last detour there.
std::string CurrentLesson() {
    if (!Game::Exists() || Game::BootStage() != BootStageType::Done) return "";
    std::vector<std::string> lessons;
    // Started 3 and complete 2 makes step 3 a lesson; 3 and 3 makes none.
    for (const Shared<FTUEProgress>& progress : Game::FTUEManager()->Progress())
        if (progress->lastStepStarted > progress->lastStepComplete)
            lessons.push_back(NameOf(progress->lastStepStarted));
    if (lessons.empty()) lessons.push_back(OpenOverlay());
    // Spent lessons go before one is picked, so that a step with both detours behind it doesn't
    // hide another that is still open.
    std::erase_if(lessons, [](const std::string& lesson) { return DetoursAt(lesson) >= kDetoursAtEach; });
    return lessons.empty() ? "" : lessons.front();
}

// The one that a lesson is about: beside the road, or else the last in the garage.
Shared<UserCar> LessonsCar() {
    // There must be at least one car, or there is no last one to give. ChooseDetour sees to it by
    // offering a sale only with more than one.
    const List<Shared<UserCar>>& cars = Game::UserCarManager()->UserCars();
    const auto other = std::ranges::find_if(cars, [](const Shared<UserCar>& car) {
        return CarDatabase::GetByGUID(car->carId)->CarClass != CarClass::Road;
    });
    return other == cars.end() ? cars.Last() : *other;
}

// As if the system had ended it. The next start goes on at the same date.
Routine RestartGame(double delay) {
    co_await RealSeconds(delay);
    std::vector<std::string> words = Arguments::WithProgram();
    // The date is read after the wait, so it is that of the restart and not of the call. The new
    // words go right behind the program's name, ahead of those it was started with.
    words.insert(words.begin() + 1, {"--data", DataFolder(), "--date", Game::ServerUtcDateTime().ToIso()});
    StartAgain(words);
}

}  // namespace

// Collects the errands that can be run from the present screen: they need a known way, no race and
// no payer, and a control within reach whose path matches that way. The four fixed detours are the
// fallback, so the list drawn from is never empty.
std::string ScriptedPlayer::ChooseDetour(Random& random) {
    std::vector<std::string> detours = {kBack, kLostRequest, kRestart, kRestartAtFinish}, errands;
    for (const Errand& errand : AllErrands()) {
        if (!errand.way || errand.race != RaceEventType::None || errand.isForPayer) continue;
        // A sale has its own test, more than one car, so that one is left afterwards. An errand
        // without a test of its own counts as possible.
        const bool isPossible = errand.name == kSale ? Game::UserCarManager()->NumUserCars() > 1
                                                     : !errand.isPossible || errand.isPossible();
        const auto leadsThere = [&](const Control& one) { return std::regex_search(one.path, *errand.way); };
        if (isPossible && std::ranges::any_of(ReachableControls(), leadsThere))
            errands.push_back(errand.name);
    }
    // Few lessons leave the way to any errand open.
    constexpr float kShareOfErrands = 0.67f;
    // With two errands open each comes up in about 33 % of cases, and each fixed detour in about 8
    // %. With none open each fixed detour has 25 %.
    if (!errands.empty() && random.Chance(kShareOfErrands)) detours = errands;
    return detours[random.Index(static_cast<int>(detours.size()))];
}

// Some touches after a lesson has begun to speak, and once more.
Routine ScriptedPlayer::MakeDetour() {
    constexpr int kMostTouchesBefore = 4, kPressesOfBack = 3;
    constexpr double kSecondsToMoveIn = 1.5;
    constexpr float kLongestWait = 1;
    const std::string lesson = CurrentLesson();
    // A new lesson counts only once an overlay of the tutorial is open. One already noted in
    // m_lesson goes on even while the overlay is closed.
    if (lesson.empty() || (lesson != m_lesson && OpenOverlay().empty())) co_return;
    // Seeded afresh from the seed, the lesson and its count, so each call during one lesson draws
    // the same touchesBefore. The count changes with the detour, so the second draws anew.
    Random random(static_cast<uint64_t>(Arguments::Number("seed", 1)) ^
                  std::hash<std::string>()(lesson + std::to_string(DetoursAt(lesson))));
    const int touchesBefore = random.Index(kMostTouchesBefore);
    if (std::exchange(m_lesson, lesson) != lesson) m_touchesInLesson = 0;
    // With touchesBefore at 2 the calls see 0 and 1 and leave, and the third sees 2 and goes on.
    // While an errand runs nothing is counted.
    if (m_errand || m_touchesInLesson++ < touchesBefore) co_return;

    const std::string detour = ChooseDetour(random);
    Debug::Log("The player makes a detour at {0}: {1}", lesson, detour);
    // Stored before the detour begins, since a restart doesn't come back here. Otherwise the next
    // start would find the old count and make the same detour again.
    VantorPlayerPrefs::SetInt(KeyOf(lesson), DetoursAt(lesson) + 1);
    VantorPlayerPrefs::SetString(kLastDetour, detour + " at " + lesson);
    m_touchesSinceDetour = m_touchesInLesson = 0;
    if (detour == kBack) {
        for (int i = 0; i < kPressesOfBack; ++i) {
            co_await PressBack();
            co_await RealSeconds(kSecondsToMoveIn);
        }
    } else if (detour == kLostRequest) {
        // The handler's own flag makes the first request after this fail and sets the switch back
        // at each later one.
        SubscribeTo(GameEventCode::Network_RequestStarted, [isLost = false]() mutable {
            Game::m_debugFailNextNetworkRequest = !std::exchange(isLost, true);
        });
    } else if (detour == kRestart) {
        co_await RestartGame(random.Range(0, kLongestWait));
    } else if (detour == kRestartAtFinish) {
        // The delay is drawn now, while the generator still lives; the handler runs long after
        // this routine has ended.
        SubscribeTo(GameEventCode::Race_Finished,
                    [this, delay = random.Range(0, kLongestWait)] { Start(RestartGame(delay)); });
    } else {
        if (detour == kSale) CareerPlan::unwanted = LessonsCar()->userCarId;
        BeginWith(detour);
        // BeginWith has set m_errand. The errand may have been done before, and the old mark would
        // pass for this run's success. If he doesn't manage it again, Lacked names it.
        m_happened.erase(AllErrands()[*m_errand].done);
        m_touchesForErrand = 0;
    }
}

// As long as there is no game yet, lessons count as left.
bool ScriptedPlayer::HasLessonsLeft() const {
    return makesDetours &&
           !(Game::Exists() && Game::FTUEManager()->IsFTUEStepCompleted(
                                   FTUEStory::TracksAndLaps, FTUEStep::TracksAndLapsShopIntroduction));
}

// Meant to be appended to a message, hence the leading space. It names the last detour and the
// command with the same seed, to play it again.
std::string ScriptedPlayer::LastDetour() const {
    if (!makesDetours) return "";
    return Format(" after {0} (./play --headless --autoplay 1 --detours --seed {1})",
                  VantorPlayerPrefs::GetString(kLastDetour, "the start"), Arguments::Text("seed", "1"));
}

}  // namespace torvex::game
