#include "tools/scripted_player.h"

#include <cstdio>
#include <regex>

#include "core/files.h"
#include "core/json.h"
#include "core/letter_case.h"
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
#include "game/data/api/sync.h"
#include "game/data/races/event_difficulties.h"
#include "game/main/game.h"
#include "game/main/request.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_car_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/race/race_controller.h"
#include "tools/screen_preview.h"
#include "ui/entry/race_popup.h"
#include "ui/kit/palette.h"
#include "ui/main/screen_manager.h"
#include "ui/map/race_event_element.h"

namespace torvex::game {
namespace {

constexpr double kSecondsBetweenTouches = 1.2;
constexpr double kPatience = 240;  // seconds without a race, a lesson or an upgrade
constexpr int kBoredom = 3;        // appeal that a control loses with each touch that leads to nothing
constexpr int kRacesAfterALoss = 3, kAppealOfALostRace = 2;  // he earns money elsewhere before the next try
constexpr int kAppealOfAHardRace = 5;
constexpr int kAppealOfAnErrand = 22, kTouchesForAnErrand = 14;
const std::regex kWayToTheWorkshop("^CarScreen/Tiles/Upgrades$|^ConfirmationPopup.*/Confirm$");
const std::regex kRaceDeclined("^(Wide)?RacePopup.*/Close$");
const std::regex kCountdown("[0-9]+(:[0-9]+)+");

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
    {"^GetAllRequiredResourcesPopup.*/Buy$", 16},
    {"^HardRacePopup.*/Upgrade$", 19, 1},
    {"^CarScreen.*/Upgrades$", 2, 20},
    {"^UpgradeScreen.*/Start$", 18},
    {"^UpgradeScreen.*/(Intake|Exhaust|Engine|Boost|Gearbox|Tyres)$", 1, 16},  // less for each stage
    {"^(WorldMapScreen|Map).*/Back", 1, 20},
    {"^ResultScreen.*/Continue$", 17},
    {"^CarSelectPopup.*/Items/", 16},  // the first is the strongest
    {"^Car(Select|Required)Popup.*/Shop$", 15},
    {"^ShopCarsFilterOverlay.*/Features/", 2},
    {"^Map/(AgeGate/)?Sheet/.*/(Adult|Accept)$", 16},
    {"/(Race|Anyway|Resume)$", 16},
    {"/(Confirm|Continue|Anywhere|Claim|Collect)$", 15},
    {"^Map.*/MapNamedRaceSign/", 14},  // a boss
    {"^Map.*RaceSign", 12},
    {"^ShopCarsSelectOverlay.*/Buy$", 14},
    {"^ShopCarsSelectOverlay.*/Items/", 9},
    {"/(Close|Cancel|Back)[A-Za-z]*$", 8},
    {"", 0}};

// What he wants to have done once, besides racing. The way leads there from the hub.
struct Errand {
    const char* name;
    const char* done;  // an event or a screen
    std::regex way;
};
const Errand kErrands[] = {
    {"a crate", "GameEventCode.LootCrates_ReceivedLootCratePrizes",
     std::regex("^CarScreen/Tiles/Shop$|^ShopScreen.*/Crates$|^ShopLootOverlay.*/(Bronze|Silver|Gold)$|"
                "^LootCrateInfoPopup.*/Open$")},
    {"a daily gift", "GameEventCode.DailyReward_DailyRewardClaimed",
     std::regex("^CarScreen/Daily$|^Daily.*/(Gift|Claim)$")},
    {"an augment", "GameEventCode.UserAugment_AugmentEquipped",
     std::regex("^CarScreen/Tiles/Upgrades$|^UpgradeScreen.*/(Slot[123]|Intake|Exhaust|Engine)\\b|"
                "^InstallAugmentPopup.*/(Cell|Install|Confirm)")},
    {"new paint", "GameEventCode.UserCar_CarCustomisationsChanged",
     std::regex("^CarScreen/Tiles/Paint$|^CustomisationScreen/Content/(Buy$|PaintPanel/Options)|"
                "^ConfirmationPopup.*/Confirm$")},
    {"a flight to Italy", "ItalyMapScreen", std::regex("^CarScreen/Tiles/Italy$|Airport")},
    {"a car sold", "GameEventCode.UserCar_CarSold",
     std::regex(
         "^CarScreen/Tiles/Garage$|^InventoryHomeScreen.*/Cars$|^InventoryCarsScreen.*/(Cell[23]|Sell)$|"
         "^ConfirmationPopup.*/Confirm$")},
    {"a car fused", "GameEventCode.UserCar_CarFused",
     std::regex("^CarScreen/Tiles/Upgrades$|^UpgradeScreen.*/Fuse$|^FusionScreen.*/(Fuse|Cell[123])|"
                "^ConfirmCarFusionPopup.*/(Confirm|Fuse)$")},
    // These are played on the map, after each few races.
    {"an offer", "GameEventCode.Offers_OfferClaimed", std::regex("^$")},
    {"a prize of the season pass", "BattlePassEventCode.Network_ReceivedClaimPrizes", std::regex("^$")},
    {"a ladder event", "GameEventCode.PVE_CompletedLadder", std::regex("^$")},
    {"a ghost event", "GameEventCode.PVG_ClaimedPrizes", std::regex("^$")},
    {"a milestone event", "GameEventCode.Milestone_Completed", std::regex("^$")},
    {"a smash event", "SmashCrateRewardScreen", std::regex("^$")},
};
const std::regex kWayToTheHub("^(WorldMap|ItalyMap|Customisation|Shop|Inventory[A-Za-z]*)Screen/Back$");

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
std::string KeyOf(const std::string& path, const std::string& text) {
    static const std::regex kNumber("[0-9]+[hms]?");
    const bool keepsPrice = path.starts_with("Map") || path.starts_with("UpgradeScreen");
    return path + std::regex_replace(text, keepsPrice ? kCountdown : kNumber, "");
}

// A sign on the map shows it by a symbol, the popup of a race by a word.
bool OffersHardRace(const Node& button) {
    constexpr int kHardOnes[] = {kHardDifficulty, kHardestDifficulty};
    if (const Ref<RaceEventElement> sign = button.FindInParents<RaceEventElement>())
        return std::ranges::any_of(sign->GetNode()->FindAllInChildren<Image>(), [&](const Ref<Image>& image) {
            return std::ranges::any_of(kHardOnes, [&](int difficulty) {
                return image->GetSprite() == SpritesPalette::GetMapNodeDifficultySprite(difficulty);
            });
        });
    const Ref<RacePopup> popup = button.FindInParents<RacePopup>();
    if (!popup || button.Name() != "Race") return false;
    return std::ranges::any_of(popup->GetNode()->FindAllInChildren<Label>(), [](const Ref<Label>& label) {
        return label->GetNode()->Parent()->Name() == "Difficulty" &&
               (label->GetText() == Localise(LocalisationKeys::DIFFICULTY_HARD) ||
                label->GetText() == Localise(LocalisationKeys::DIFFICULTY_IMPOSSIBLE));
    });
}

// "Fit 4,850"; 0 without one.
int NumberIn(const std::string& text) {
    int number = 0;
    for (const char letter : text)
        if (letter >= '0' && letter <= '9') number = 10 * number + (letter - '0');
    return number;
}

std::string TextsOn(const VantorScreenBase& screen) {
    return Join(Map(screen.GetNode()->FindAllInChildren<Label>(),
                    [](const Ref<Label>& label) { return label->GetText(); }),
                " ");
}

std::string TierOfRace() {
    const RaceEventPayload& race = *RaceController::RaceEventPayload();
    return Format("{0} {1}", torvex::NameOf(race.CarClass()), TierDatabase::GetString(race.Tier()));
}

std::string NameOf(const TierData& tier) {
    return Format("{0} {1}", torvex::NameOf(tier.CarClass), TierDatabase::GetString(tier.Tier));
}

// "Road C 2/7" for each tier that isn't won yet.
std::vector<std::string> BossesLeft() {
    std::vector<std::string> left;
    if (!Game::Exists()) return left;
    for (const Shared<TierData>& data : TierDatabase::All()) {
        const Shared<UserTier> tier = Game::UserTierManager()->GetUserTier(data->CarClass, data->Tier);
        const int bosses = data->BossEvents.Count() + data->BossLadderEvents.Count();
        const int beaten = tier ? tier->bossRacesWon + tier->bossLadderRacesWon : 0;
        if (beaten < bosses) left.push_back(Format("{0} {1}/{2}", NameOf(*data), beaten, bosses));
    }
    return left;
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
        Debug::Log("{0} {1} in {2:F1} s", race.RaceWon ? "won" : "lost", race.RaceEvent->Name,
                   race.RaceDuration);
        m_races.push_back({race.RaceEvent->Name, TierOfRace(), race.RaceWon, race.RaceDuration});
        constexpr size_t kRacesBetweenUpgrades = 2;
        m_wantsUpgrades = !race.RaceWon || m_races.size() % kRacesBetweenUpgrades == 0;
        m_priceBeyondReach = std::numeric_limits<int>::max();
        ChooseErrand();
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
            const std::string name = screen.As<Ref<VantorScreenBase>>()->NameText();
            m_screensSeen.insert(name);
            m_happened.insert(name);
        });
    const auto note = [this](const EventCode& code, const Value&) { m_happened.insert(code.ToString()); };
    m_gameEvents = EventRouter::Global().Subscribe<GameEventCode>(EventHandler(note));
    m_passEvents = EventRouter::Global().Subscribe<BattlePassEventCode>(EventHandler(note));
}

// One after every second race, each in its turn.
void ScriptedPlayer::ChooseErrand() {
    constexpr size_t kRacesBetweenErrands = 2, kFirstRaces = 6;
    m_errand.reset();
    if (m_races.size() < kFirstRaces || m_races.size() % kRacesBetweenErrands > 0) return;
    for (size_t i = 0; i < std::size(kErrands) && !m_errand; ++i, ++m_nextErrand)
        if (const size_t index = m_nextErrand % std::size(kErrands);
            !m_happened.contains(kErrands[index].done))
            m_errand = index;
    m_touchesForErrand = 0;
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
    while (RaceController::Exists() || (std::ssize(m_races) < racesToDrive &&
                                        !(Game::Exists() && m_races.size() > 9 && BossesLeft().empty()))) {
        co_await RealSeconds(kSecondsBetweenTouches);
        if (CarBeingDriven()) co_await Drive();

        const std::vector<Control> controls = ReachableControls();
        if (Clock::RealTime() > m_lastProgress + kPatience) {
            m_problems.push_back(Format("Stuck after {0}, with: {1}", Join(m_recentTouches, ", "),
                                        Join(Map(controls, &Control::path), ", ")));
            co_await TakePicture("stuck");
            co_return;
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
        if (chosen->path.starts_with("OutOfFuelPopup")) co_await WaitForFuel();
    }
    if (Game::BootStage() == BootStageType::Done) co_await CompareWithBackend();
}

// What the game holds must be what it would get at its next start.
Routine ScriptedPlayer::CompareWithBackend() {
    constexpr double kOpenRequests = 4;  // seconds that they take at most
    co_await RealSeconds(kOpenRequests);
    const auto stateOf = [now = Game::ServerUtcDateTime()](UserCar car) {
        car.checkCompletionTimes(now);
        return ToJson(car);
    };
    std::map<std::string, std::string> ours;
    ours["profile"] = ToJson(*Game::UserProfileManager()->UserProfile());
    for (const Shared<UserCar>& car : Game::UserCarManager()->UserCars())
        ours["car " + car->userCarId.ToString()] = stateOf(*car);
    for (const Shared<TierData>& data : TierDatabase::All())
        if (const Shared<UserTier> tier = Game::UserTierManager()->GetUserTier(data->CarClass, data->Tier))
            ours[NameOf(*data)] = ToJson(*tier);

    const auto fresh = co_await Request(Api::Sync, kQuiet);
    if (!fresh) co_return m_problems.push_back("No sync in the end: " + fresh.failure.message);
    std::map<std::string, std::string> theirs;
    theirs["profile"] = ToJson(*fresh->user);
    for (const Shared<UserCar>& car : fresh->userCars)
        theirs["car " + car->userCarId.ToString()] = stateOf(*car);
    for (const Shared<UserTier>& tier : fresh->userTiers)
        theirs[NameOf(*TierDatabase::Get(tier->carClass, tier->tierIndex))] = ToJson(*tier);

    for (const auto& [what, state] : theirs) ours.try_emplace(what, "");
    for (const auto& [what, state] : ours)
        if (state != theirs[what])
            m_problems.push_back(
                Format("The {0} is {1}, but the backend has {2}", what, state, theirs[what]));
}

std::vector<std::string> ScriptedPlayer::Problems() const {
    std::vector<std::string> problems = m_problems;
    for (const std::string& error : g_errors) problems.push_back("In the log: " + error);
    return problems;
}

// The hours pass at once.
Routine ScriptedPlayer::WaitForFuel() {
    const FuelManager& fuel = *Game::FuelManager();
    const double seconds = double(fuel.MaxFuel() - fuel.FuelRemaining()) * fuel.FuelRegenTime();
    co_await Request(Api::DebugMoveClock, {seconds}, kQuiet);
    m_secondsWaited += seconds;
    co_await Until([] { return Game::FuelManager()->FuelRemaining() == Game::FuelManager()->MaxFuel(); });
    NoteProgress();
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
        controls.push_back({PathOnScreen(*node), Join(labels, " "), middle, OffersHardRace(*node)});
    }
    return controls;
}

std::optional<int> ScriptedPlayer::Appeal(const Control& control) const {
    const Rule& rule = *std::ranges::find_if(
        kRules, [&](const Rule& one) { return std::regex_search(control.path, one.path); });
    std::optional<int> appeal = m_wantsUpgrades ? rule.appealToTuner : rule.appeal;
    if (!appeal) return std::nullopt;

    const bool isSign = control.path.starts_with("Map");
    if (isSign && std::regex_search(control.text, kCountdown) &&
        control.path.find("RaceSign") != std::string::npos)
        return std::nullopt;  // it opens later
    if (const auto avoided = m_racesToAvoid.find(control.text);
        isSign && avoided != m_racesToAvoid.end() && avoided->second > 0)
        appeal = kAppealOfALostRace;
    if (control.hasHardRace) *appeal = std::min(*appeal, kAppealOfAHardRace);
    if (isSign && control.text.find('/') != std::string::npos) ++*appeal;  // a series, "3/8"
    if (control.path.starts_with("UpgradeScreen")) {
        if (control.text.ends_with("Full") || NumberIn(control.text) >= m_priceBeyondReach)
            return std::nullopt;
        if (control.path.find("/Parts/") != std::string::npos) {
            const bool hasLooked = m_touchesSinceProgress.contains(KeyOf(control.path, control.text));
            if (hasLooked && m_priceBeyondReach != std::numeric_limits<int>::max()) return std::nullopt;
            *appeal -= NumberIn(control.text);
        }
    }
    if (control.path.starts_with("ShopCarsFilterOverlay") && !control.text.empty() &&
        m_request.find(ToUpper(control.text)) != std::string::npos)
        *appeal += control.path.find("/Classes/") != std::string::npos ? 12 : 10;
    // The car that is shown first is the one that he races.
    if (control.path.ends_with("/Sell") && m_lastTouch.find("/Cell") == std::string::npos)
        return std::nullopt;
    if (m_errand && (std::regex_search(control.path, kErrands[*m_errand].way) ||
                     std::regex_search(control.path, kWayToTheHub)))
        appeal = kAppealOfAnErrand;

    const auto touches = m_touchesSinceProgress.find(KeyOf(control.path, control.text));
    return *appeal - (touches == m_touchesSinceProgress.end() ? 0 : kBoredom * touches->second);
}

std::optional<ScriptedPlayer::Control> ScriptedPlayer::Choose(const std::vector<Control>& controls) {
    constexpr size_t kRemembered = 12;
    constexpr int kTouchesThatCostTooMuch = 10;  // what he can't pay bores him as much as so many touches
    const auto best =
        std::ranges::max_element(controls, {}, [this](const Control& control) { return Appeal(control); });
    if (best == controls.end() || !Appeal(*best)) return std::nullopt;

    ++m_touches;
    if (best->path.starts_with("MiniShopPopup")) {
        m_touchesSinceProgress[m_lastTouch] += kTouchesThatCostTooMuch;
        if (m_lastTouch.starts_with("UpgradeScreen")) m_priceBeyondReach = m_lastPrice;
    }
    if (std::regex_search(best->path, kRaceDeclined)) {
        constexpr int kRacesAfterAHardOne = 2;
        m_racesToAvoid[m_lastSign] = kRacesAfterAHardOne;
        m_wantsUpgrades |= m_priceBeyondReach == std::numeric_limits<int>::max();
    }
    m_lastPrice = NumberIn(best->text);
    if (best->path == "CarScreen/Race") m_errand.reset();  // there is no way to it yet
    if (best->path.starts_with("Map")) m_lastSign = best->text;
    if (best->path.find("Popup/") != std::string::npos &&
        best->path.ends_with("/Shop"))  // "tier C Road cars"
        m_request = ToUpper(TextsOn(*ScreenManager::Get()->CurrentPopup()));
    if (best->path.find("/Parts/") != std::string::npos)  // another part may cost less
        std::erase_if(m_touchesSinceProgress,
                      [](const auto& touch) { return touch.first.find("/Stage/") != std::string::npos; });
    if (m_errand &&
        (++m_touchesForErrand > kTouchesForAnErrand || m_happened.contains(kErrands[*m_errand].done)))
        m_errand.reset();
    m_lastTouch = KeyOf(best->path, best->text);
    ++m_touchesSinceProgress[m_lastTouch];
    m_recentTouches.push_back(best->path);
    if (m_recentTouches.size() > kRemembered) m_recentTouches.erase(m_recentTouches.begin());
    // He leaves the workshop when nothing more is to be had there.
    m_wantsUpgrades |= std::regex_search(best->path, kWayToTheWorkshop) && best->text == "Upgrade";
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
    std::map<std::string, std::pair<int, int>> tiers;  // won and driven
    for (const RaceResult& race : m_races) {
        auto& [won, driven] = tiers[race.tier];
        won += race.isWon;
        ++driven;
    }
    for (const auto& [tier, count] : tiers)
        text += Format("{0}: {1} of {2} won, {3} %\n", tier, count.first, count.second,
                       100 * count.first / count.second);
    text += "Bosses left: " + Join(BossesLeft(), ", ") + "\n";
    for (const Errand& errand : kErrands)
        text += Format("{0} {1}\n", m_happened.contains(errand.done) ? "Had:   " : "Lacked:", errand.name);
    text += "Seen: " + Join(std::vector(m_screensSeen.begin(), m_screensSeen.end()), " ") + "\n";
    std::set<std::string> unseen;
    for (const ScreenPreview::Sample& sample : ScreenPreview::AllSamples())
        if (const std::string name = Split(ScreenPreview::NameOf(sample), '.').front();
            !m_screensSeen.contains(name))
            unseen.insert(name);
    text += "Never seen: " + Join(std::vector(unseen.begin(), unseen.end()), " ") + "\n";
    for (const std::string& problem : Problems()) text += problem + "\n";
    return text;
}

}  // namespace torvex::game
