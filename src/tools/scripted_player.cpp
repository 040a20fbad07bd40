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
#include "engine/object/node_path.h"
#include "engine/render/camera.h"
#include "engine/render/capture.h"
#include "engine/render/renderer.h"
#include "engine/uikit/control.h"
#include "game/base/game.h"
#include "game/base/request.h"
#include "game/cars/car_controller.h"
#include "game/data/api/sync.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/user_car_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/race/race_controller.h"
#include "game/race/race_difficulty.h"
#include "game/shop/loot_crates_manager.h"
#include "tools/screen_preview.h"
#include "ui/main/screen_manager.h"
#include "ui/map/world_map_screen.h"

namespace torvex::game {
namespace {

constexpr double kSecondsBetweenTouches = 1.2;
constexpr double kPatience = 60;  // seconds without a race, a lesson, a new screen or anything gained
constexpr double kSecondsToNextSitting = 10 * 3600;
constexpr int kBoredom = 3;  // appeal that a control loses with each touch that leads to nothing
constexpr const char *kMapToDrag = "Map/Ground", *kListToDrag = "a list of cars";
constexpr int kAppealOfTheWay = 40, kAppealOfTheWayBack = 30, kTouchesForAnErrand = 24;
const std::regex kCountdown("[0-9]+(:[0-9]+)+");

// The first rule that matches a control's path gives its appeal. Where the player goes on purpose is in the ways of his
// errands and plans.
struct Rule {
    std::regex path;
    std::optional<int> appeal;  // none: never

    Rule(const char* pattern, std::optional<int> value) : path(pattern), appeal(value) {}
};
constexpr std::nullopt_t kNever = std::nullopt;
constexpr int kLastResort = -100;
const Rule kRules[] = {
    {"^HUD.*/(Boost|Left|Right)[A-Za-z]*$", kLastResort},  // where a lesson points at it
    {"^(HUD|TopBar)|/(Terms|Privacy|DoNotSell|Options|Photo|Help)$",
     kNever},                               // leads out of the game, or nowhere
    {"^Map/HouseAdvert/.*Close$", kNever},  // before its end it pays nothing
    {"/Previous$", kLastResort},            // some help can only be left on its last page
    {"^(MiniShopPopup|ShopCurrencyOverlay).*/(First|Second|Third|Tile|Shop)", kNever},  // costs real money
    {"^OutOfFuelPopup.*/Buy$|/(Watch|WatchAd|FillUp)$", kNever},  // fuel and cash come by racing and waiting
    {"^SmashEventRacePopup.*/Buy$|^LiveEventPurchaseTicketsPopup.*/Buy", kNever},
    {"^CarScreen/Community$|^PvGEventOpponentSelectScreen/Back$", kNever},
    {"^AirportPopup.*/Ticket$", 16},
    {"^(PvELadder|PvGEvent|MilestoneEvent)RacePopup.*/(Enter|Race)$", 1},
    {"^SmashEvent.*/(Free|Start)$", 16},
    {"^TorvexPass.*/(Swap|BuyLevel)$", kNever},  // a waste of gold
    {"^TorvexPassScreen.*/Goals$", 10},
    {"^UpgradeScreen.*/(Finish|Skip)$", kNever},
    {"^GetAllRequiredResourcesPopup.*/Buy$", 16},
    {"^HardRacePopup.*/Upgrade$", 1},
    {"^UpgradeScreen.*/Start Free$|^ShopCarsSelectOverlay.*/Buy Free$", 18},
    {"^UpgradeScreen.*/Start$", kNever},
    {"^UpgradeScreen.*/(Intake|Exhaust|Engine|Boost|Gearbox|Tyres)$", 1},
    {"^ResultScreen.*/Continue$", 17},
    {"^CarSelectPopup.*/Items/.* - Item [1-9]", kNever},  // the first is the strongest
    {"^CarSelectPopup.*/Items/", 16},
    {"^Car(Select|Required)Popup.*/Shop$", 15},
    {"^ShopCarsFilterOverlay.*/Features/", 2},
    {"^Map/(AgeGate/)?Sheet/.*/(Adult|Accept)$", 16},
    {"^WorldMapScreen/Pass$", 1},
    {"/(Race|Anyway|Resume)$", 16},
    {"/(Confirm|Continue|Anywhere|Claim|Collect)$", 15},
    {"^Map.*RaceSign/", 12},
    {"^ShopCarsSelectOverlay.*/Buy$", 14},
    {"^ShopCarsSelectOverlay.*/Items/", 9},
    {"/(Close|Cancel|Back)[A-Za-z]*$", 8},
    {"", 0}};

// What he wants to have done once, besides racing. The way leads there from the hub.
struct Errand {
    const char* name;
    const char* done;  // an event or a screen
    std::optional<std::regex> way;
    RaceEventType race = RaceEventType::None;  // whose sign on the map he looks for
    bool isForPayer = false;
    bool (*isPossible)() = nullptr;
    bool isRepeated = false;  // whenever it is possible
};
constexpr const char *kFusion = "a car fused", *kAugment = "an augment";
const Errand kErrands[] = {
    {"a crate", "GameEventCode.LootCrates_ReceivedLootCratePrizes",
     std::regex("^CarScreen/Tiles/Shop$|^ShopScreen.*/Crates$|"
                "^ShopLootOverlay.*/(Bronze|Silver|Gold|Resource|Fusion)$|^LootCrateInfoPopup.*/Open$"),
     RaceEventType::None, false, [] { return Game::LootCratesManager()->CouldPurchaseVisibleLootCrate(); },
     true},
    {"a daily gift", "GameEventCode.DailyReward_DailyRewardClaimed",
     std::regex("^CarScreen/Daily$|^Daily.*/(Gift|Claim)$")},
    {kAugment, "GameEventCode.UserAugment_AugmentEquipped",
     std::regex("^CarScreen/Tiles/Upgrades$|^UpgradeScreen.*/(Slot[123]/"
                "Empty|Intake|Exhaust|Engine|Boost|Gearbox|Tyres)$|"
                "^InstallAugmentPopup.*/Cell[123]/Plate$"),
     RaceEventType::None, false, [] { return CareerPlan::FindPartForAugment().has_value(); }, true},
    {"new paint", "GameEventCode.UserCar_CarCustomisationsChanged",
     std::regex("^CarScreen/Tiles/Paint$|^CustomisationScreen/Content/(Buy$|PaintPanel/Options)|"
                "^ConfirmationPopup.*/Confirm$")},
    {"a flight to Italy", "ItalyMapScreen", std::regex("^CarScreen/Italy$|^AirportPopup.*/Ticket$")},
    {"a car sold", "GameEventCode.UserCar_CarSold",
     std::regex(
         "^CarScreen/Tiles/Garage$|^InventoryHomeScreen.*/Cars$|^InventoryCarsScreen.*/(Cell[23]|Sell)$|"
         "^ConfirmationPopup.*/Confirm$")},
    {kFusion, "GameEventCode.UserCar_CarFused",
     std::regex(
         "^CarScreen/Tiles/Garage$|^InventoryHomeScreen.*/Cars$|^InventoryCarsScreen.*/(Cell[123]|Fuse)$|"
         "^FusionScreen.*(/Fodder - Item [0-9]+|/Fuse)$|^ConfirmCarFusionPopup.*/Confirm$"),
     RaceEventType::None, false, [] { return CareerPlan::FindCarToFuse() != nullptr; }},
    // These come by the way, or are played on the map.
    {"an offer", "GameEventCode.Offers_OfferClaimed", std::nullopt},
    {"a prize of the season pass", "TXBattlePassEventCode.ClaimPrizesReceived", std::nullopt},
    {"a smash event", "SmashCrateRewardScreen", std::regex("^CarScreen/Race$|^SmashEvent.*/(Free|Start)$"),
     RaceEventType::Smash},
    {"a ladder event", "GameEventCode.PVE_CompletedLadder",
     std::regex("^CarScreen/Race$|^PvELadderRacePopup.*/(Enter|Race)$"), RaceEventType::LiveLadder},
    {"a milestone event", "GameEventCode.Milestone_Completed",
     std::regex("^CarScreen/Race$|^MilestoneEventRacePopup.*/(Enter|Race)$"), RaceEventType::Milestone},
    {"a ghost event", "GameEventCode.PVG_ClaimedPrizes",
     std::regex(
         "^CarScreen/Race$|^PvGEventRacePopup.*/(Enter|Race)$|^PvGEventOpponentSelectScreen.*/(First|Race)$"),
     RaceEventType::PvG},
    {"gold from the store", "GameEventCode.IAP_PurchaseComplete",
     std::regex(
         "^CarScreen/Tiles/Shop$|^ShopScreen.*/Money$|^ShopCurrencyOverlay/.*/Gold/|^Map/Sheet/.*/Buy$"),
     RaceEventType::None, true},
    {"an advert", "GameEventCode.RewardedAd_RewardedAdFinished",
     std::regex(
         "^CarScreen/Offers/Adverts/WatchAd$|^RewardedAdsPopup.*/(Watch|WatchAd)$|^Map/HouseAdvert/Collect$"),
     RaceEventType::None, true},
};
const std::regex kWayToTheHub(
    "^((WorldMap|ItalyMap|Customisation|Shop|Upgrade|Fusion|Inventory[A-Za-z]*)Screen|"
    "ShopCarsSelectOverlay)/Back$");

std::vector<std::string> g_errors;

void NoteError(Severity severity, const Object*, std::span<const std::string> lines) {
    if (severity != Severity::Error || !Debug::RunningOnMainThread()) return;
    const std::string message = LogEntry::FromLines(lines).message;
    // His own doing: he has driven the car on to its roof.
    if (message.find("has been in the air for longer") == std::string::npos) g_errors.push_back(message);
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

std::string Without(std::string text, char letter) {
    std::erase(text, letter);
    return text;
}

// Without the maker, as most cards have it.
std::string ShortNameOf(const CarData& car) {
    const std::string maker = torvex::NameOf(car.Manufacturer) + " ";
    return car.DisplayName.starts_with(maker) ? car.DisplayName.substr(maker.size()) : car.DisplayName;
}

// A car from the back of the garage has to change places with one in the hub. He may have another of the same name.
std::regex WayToSwap(const std::string& name, const std::string& pp) {
    const ScreenManager& screens = *ScreenManager::Get();
    if (screens.IsOverlayOpen(OverlayNames::InventoryCarReorderOverlay))
        return std::regex(
            "^InventoryCarsScreen.*/Cell[123] (\\S+ )*[1-5] [A-Z]|^InventoryCarReorderOverlay.*/Confirm ");
    const Ref<VantorScreenBase> garage = screens.GetScreenInstance(ScreenNames::InventoryCarsScreen);
    const Ref<Node> chosen =
        garage && garage->IsOpen() ? ResolvePath(*garage->GetNode(), "Focused") : nullptr;
    const auto shows = [&](const std::string& text) {
        return std::ranges::any_of(chosen->FindAllInChildren<Label>(), [&](const Ref<Label>& label) {
            return Without(label->GetText(), ',').find(text) != std::string::npos;
        });
    };
    const bool isChosen = chosen && shows(name) && shows(pp);
    return std::regex(isChosen ? "^InventoryCarsScreen.*/Swap "
                               : Format("^CarScreen/Tiles/Garage |^InventoryHomeScreen.*/Cars |"
                                        "^InventoryCarsScreen.*/Cell.*{0} {1}\\b",
                                        name, pp));
}

// The controls that lead to a step's end, each as its path and its text, which is without commas.
std::regex WayTo(const CareerStep& step) {
    using Kind = CareerStep::Kind;
    const UserCarManager& garage = *Game::UserCarManager();
    const std::string name = step.model ? ShortNameOf(*step.model) : "";
    switch (step.kind) {
        case Kind::Upgrade: {
            const auto next = UserCarManager::GetUserCarCheapestUpgrade(step.car);
            return std::regex(Format("^CarScreen/Tiles/Upgrades |^UpgradeScreen.*/({0} |Start .*\\b{1}$)",
                                     next.type ? torvex::NameOf(*next.type) : "-", next.cash));
        }
        case Kind::ChangeCar:
            if (const int place = garage.GetHeroCarIndex(step.car->userCarId); place >= 0)
                return std::regex(place > garage.SelectedUserCarIndex() ? "^CarScreen/NextCar "
                                                                        : "^CarScreen/PreviousCar ");
            return WayToSwap(name, std::to_string(CarDataUtils::CalculatePP(step.car)));
        case Kind::BuyCar: {
            const CarData& car = *step.model;
            const std::string tile = car.CarClass == CarClass::Road
                                         ? Format("Tier{0}", car.Tier)
                                         : std::string(torvex::NameOf(car.CarClass));
            return std::regex(
                Format("^CarScreen/Tiles/Shop |^ShopScreen.*/Cars |^ShopCarsFilterOverlay.*/{0} |"
                       "^ShopCarsSelectOverlay.*(/Items/.*{1}|/Buy .*\\b{2}$)|"
                       "^ConfirmationPopup.*/Confirm ",
                       tile, name, car.Cost > 0 ? car.Cost : car.GoldCost));
        }
        case Kind::Race:
            return std::regex(Format("^CarScreen/Race |^CarSelectPopup.*(/Confirm |/Items/.*{0} {1}\\b)",
                                     name, step.car ? CarDataUtils::CalculatePP(step.car) : 0));
        default: return std::regex("^$");
    }
}

bool IsAbout(const RaceEventPayload& a, const RaceEventPayload& b) {
    return a.CarClass() == b.CarClass() && a.Tier() == b.Tier() && a.RaceEventType() == b.RaceEventType() &&
           a.MapSlotIndex() == b.MapSlotIndex();
}

// How far a sign is from the middle of the display. Many lie behind the camera, where no picture has a place for them.
Vector2 FromMiddleOfDisplay(const Node& sign) {
    constexpr float kNear = 5;  // metres
    const Camera& camera = *Camera::Main();
    const Vector3 eye = camera.GetNode()->Position(), view = camera.GetNode()->Forward();
    const Vector3 middle = eye + view * ((sign.Position().y - eye.y) / view.y),
                  way = sign.Position() - middle;
    const float times = std::max(glm::length(way) / kNear, 1.0f);
    return Vector2(camera.ToScreen(middle + way / times) - camera.ToScreen(middle)) * times;
}

std::string TierOfRace() {
    const RaceEventPayload& race = *RaceController::RaceEventPayload();
    return Format("{0} {1}", torvex::NameOf(race.CarClass()), TierDatabase::GetString(race.Tier()));
}

// Seconds; negative behind him. Who hasn't finished yet is taken to keep his speed.
float LeadOverRival(const RaceController& race) {
    const Ref<CarController>& rival = race.RivalAICar;
    if (!rival) return 0;
    if (rival->FinishTime > 0) return rival->FinishTime - race.RaceDuration;
    if (race.RaceEvent->LapCount > 1) return 0;
    constexpr float kSlowest = 5;
    const float metres = race.PlayerCar->SplineTracker->CurrentSplineDistance() -
                         rival->SplineTracker->CurrentSplineDistance();
    return metres / std::max(rival->SpeedMS, kSlowest);
}

std::string NameOf(const TierData& tier) {
    return Format("{0} {1}", torvex::NameOf(tier.CarClass), TierDatabase::GetString(tier.Tier));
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
        const RaceEventPayload& payload = *RaceController::RaceEventPayload();
        m_races.push_back({race.RaceEvent->Name, TierOfRace(), race.RaceWon, race.RaceDuration,
                           LeadOverRival(race), GetRaceEventDifficultyIndex(payload),
                           Game::UserCarManager()->CalculateSelectedUserCarPP()});
        Debug::Log("The player {0}, {1:F0} m of drifts on {2}", m_races.back().ToString(),
                   race.DriftingDistance, race.RaceEvent->TrackPrefab);
        m_plan.NoteResult(payload, race.RaceWon, -m_races.back().lead / std::max(race.RaceDuration, 1.0f));
        ChooseErrand();
        m_newsSinceRace.clear();
        NoteProgress();
    });
    using enum GameEventCode;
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
        if (const auto tier = payload.If<Shared<UserTier>>())
            m_openedTiers.emplace_back(m_races.size(), Format("{0} {1}", torvex::NameOf((*tier)->carClass),
                                                              TierDatabase::GetString((*tier)->tierIndex)));
    });
    const auto note = [this](const EventCode& code, const Value&) { m_happened.insert(code.ToString()); };
    m_gameEvents = EventRouter::Global().Subscribe<GameEventCode>(EventHandler(note));
    m_passEvents = EventRouter::Global().Subscribe<TXBattlePassEventCode>(EventHandler(note));
}

bool ScriptedPlayer::IsOver(size_t index) const {
    const Errand& errand = kErrands[index];
    return (errand.isPossible && !errand.isPossible()) ||
           (!errand.isRepeated && m_happened.contains(errand.done));
}

// One after every second race, each in its turn. An event goes on until it is won, or has been lost a few times.
void ScriptedPlayer::ChooseErrand() {
    constexpr size_t kRacesBetweenErrands = 2, kFirstRaces = 6;
    constexpr int kMostLosses = 3;
    const bool isEvent =
        m_errand && kErrands[*m_errand].race == RaceController::RaceEventPayload()->RaceEventType();
    m_touchesForErrand = 0;
    if (isEvent) {
        m_lastEvent = m_races.size();
        m_lossesInEvent += !m_races.back().isWon;
        // A ghost event pays when it has ended, for one win too.
        const bool isEnough = kErrands[*m_errand].race == RaceEventType::PvG && m_races.back().isWon;
        if (m_lossesInEvent < kMostLosses && !isEnough && !m_happened.contains(kErrands[*m_errand].done))
            return;
    }
    m_errand.reset();
    m_lossesInEvent = 0;
    if (!isPayer && (m_races.size() < kFirstRaces || m_races.size() % kRacesBetweenErrands > 0)) return;
    constexpr size_t kRacesBetweenEvents = 12;
    const bool mayRaceEvents = m_races.size() >= m_lastEvent + kRacesBetweenEvents;
    for (size_t i = 0; i < std::size(kErrands) && !m_errand; ++i, ++m_nextErrand)
        if (const size_t index = m_nextErrand % std::size(kErrands);
            kErrands[index].way && kErrands[index].isForPayer == isPayer && !IsOver(index) &&
            (mayRaceEvents || kErrands[index].race == RaceEventType::None))
            m_errand = index;
    if (m_errand) Debug::Log("The player wants {0}", kErrands[*m_errand].name);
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
    if (isPayer) ChooseErrand();
    NoteProgress();
    while (RaceController::Exists() || (std::ssize(m_races) < racesToDrive && !HasSeenItAll())) {
        co_await RealSeconds(kSecondsBetweenTouches);
        if (CarBeingDriven()) co_await Drive();
        // With every boss beaten he only looks in now and then, until his events are over.
        constexpr size_t kRacesOfAVisit = 3;
        if (m_racesToLastBoss && !RaceController::Exists() &&
            m_races.size() >= m_lastVisit + kRacesOfAVisit) {
            m_lastVisit = m_races.size();
            co_await Wait(kSecondsToNextSitting);
        }

        const std::vector<Control> controls = ReachableControls();
        if (Clock::RealTime() > m_lastProgress + kPatience) {
            m_problems.push_back(
                Format("Stuck on the way to {0}, after {1}, with: {2}",
                       m_errand ? kErrands[*m_errand].name : m_step.ToString(), Join(m_recentTouches, ", "),
                       Join(Map(controls,
                                [](const Control& one) { return Format("{0} \"{1}\"", one.path, one.text); }),
                            ", ")));
            co_await TakePicture("stuck");
            co_return;
        }
        const std::optional<Control> chosen = Choose(controls);
        if (!chosen) continue;

        Debug::Log("The player touches {0} \"{1}\"", chosen->path, chosen->text);
        co_await TakePicture(chosen->path.substr(0, chosen->path.find('/')));
        if (chosen->dragTo)
            co_await Drag(chosen->middle, *chosen->dragTo, chosen->path != kListToDrag);
        else
            co_await Tap(chosen->middle);
        constexpr double kSecondsForTickets = 6000;
        if (chosen->path.starts_with("LiveEventPurchaseTicketsPopup")) co_await Wait(kSecondsForTickets);
        if (chosen->path.starts_with("OutOfFuelPopup")) co_await Wait(kSecondsToNextSitting);
    }
    if (Game::BootStage() == BootStageType::Done) co_await CompareWithBackend();
}

// Who has beaten every boss may still wait for the end of an event, but not for ever.
bool ScriptedPlayer::HasSeenItAll() {
    constexpr size_t kFirstRaces = 10, kRacesAfterLastBoss = 60;
    if (!Game::Exists() || m_races.size() < kFirstRaces || !BossesLeft().empty()) return false;
    if (!m_racesToLastBoss) m_racesToLastBoss = m_races.size();
    return Lacked().empty() || m_races.size() >= *m_racesToLastBoss + kRacesAfterLastBoss;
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
Routine ScriptedPlayer::Wait(double seconds) {
    co_await Request(Api::DebugMoveClock, {seconds}, kQuiet);
    m_secondsWaited += seconds;
    const double patience = Clock::RealTime() + kPatience;
    co_await Until([patience] {
        return Game::FuelManager()->FuelRemaining() == Game::FuelManager()->MaxFuel() ||
               Clock::RealTime() > patience;
    });
    NoteProgress();
}

Routine ScriptedPlayer::PlayAtRandom() {
    constexpr double kSecondsBetweenRandomTouches = 0.3;
    constexpr int kTouchesForEachDrag = 8, kTouchesForEachBack = 12, kTouchesForEachKey = 6;
    constexpr const char* kKeys[] = {"Left", "Right", "A", "D", "Space", "Return", "Up", "Down"};
    constexpr double kLongestPress = 0.6;
    Random& random = Random::Effects();
    m_isAtRandom = true;
    for (const double end = Clock::RealTime() + secondsAtRandom; Clock::RealTime() < end;) {
        co_await RealSeconds(kSecondsBetweenRandomTouches);
        if (CarBeingDriven() && random.Index(2) == 0) co_await Drive();
        const std::vector<Control> controls = ReachableControls();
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
        if (passed.insert(seen).second || controls.empty()) {
            co_await PressBack();
            if (!controls.empty()) continue;
            const std::optional<Control> sign =
                FindSign(controls);  // he may have dragged the map away from it
            if (sign && sign->dragTo) co_await Drag(sign->middle, *sign->dragTo);
            continue;
        }
        if (std::ranges::any_of(controls,
                                [](const Control& one) { return std::regex_search(one.path, kWayOut); }))
            std::erase_if(controls, [](const Control& one) { return !std::regex_search(one.path, kWayOut); });
        const Control& control = controls[Random::Effects().Index(static_cast<int>(controls.size()))];
        Debug::Log("The player wants back and touches {0}", control.path);
        co_await Tap(control.middle);
        passed.clear();
    }
    m_problems.push_back("No way back to the hub, with: " + seen);
    co_await TakePicture("lost");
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
        controls.push_back({PathOnScreen(*node), Join(labels, " "), middle, node});
    }
    return controls;
}

std::optional<int> ScriptedPlayer::Appeal(const Control& control) const {
    const bool isFree = control.text.ends_with(Localise(LocalisationKeys::PRODUCT_FREE));
    const std::string path = control.path + (isFree ? " Free" : "");
    const Rule& rule =
        *std::ranges::find_if(kRules, [&](const Rule& one) { return std::regex_search(path, one.path); });
    std::optional<int> appeal = rule.appeal;
    const bool isOnErrand = !m_followsPlan && std::regex_search(control.path, *kErrands[*m_errand].way);
    // A second touch would give such a car back.
    if (control.path.starts_with("FusionScreen/Content/Fodder") &&
        (control.text.find(Localise(LocalisationKeys::CANNOT_SELL_ONLY_CAR_IN_TIER)) != std::string::npos ||
         m_touchesSinceProgress.contains(KeyOf(control.path, control.text))))
        return std::nullopt;
    if (isOnErrand && kErrands[*m_errand].name == kFusion &&
        control.path.starts_with("InventoryCarsScreen")) {
        const Shared<CarData> model = CareerPlan::FindCarToFuse();
        const bool isCell = control.path.find("/Cell") != std::string::npos;
        const std::string& chosen = isCell ? control.text : m_lastTouch;
        if (!model || chosen.find(ShortNameOf(*model)) == std::string::npos) return std::nullopt;
    }
    if (control.path.starts_with("ShopLootOverlay") && control.text.find(" 0 / ") != std::string::npos)
        return std::nullopt;  // no key for it
    if (isOnErrand && kErrands[*m_errand].name == kAugment && control.path.starts_with("UpgradeScreen") &&
        control.path.find("/Slot") == std::string::npos) {
        const std::optional<CarUpgradeType> part = CareerPlan::FindPartForAugment();
        if (!part || !control.path.ends_with("/" + torvex::NameOf(*part))) return std::nullopt;
    }
    if (!isOnErrand && control.text.find('$') != std::string::npos) return std::nullopt;

    const bool isRace = control.path.starts_with("Map") && control.path.find("RaceSign") != std::string::npos;
    if (isRace && (m_step || std::regex_search(control.text, kCountdown))) return std::nullopt;
    if (control.path.starts_with("OfferPopup") && control.path.ends_with("/Claim") &&
        m_happened.contains("GameEventCode.Offers_OfferClaimed"))
        return std::nullopt;
    const bool leadsToHub = std::regex_search(control.path, kWayToTheHub);
    if (!m_followsPlan) {
        if (leadsToHub) appeal = kAppealOfTheWayBack;
        if (isOnErrand) appeal = kAppealOfTheWay;
    } else if (m_step) {
        if (control.path.starts_with("UpgradeScreen") && !leadsToHub) appeal = std::nullopt;
        if (std::regex_search(control.path + " " + Without(control.text, ','), m_way))
            appeal = kAppealOfTheWay;
        if (leadsToHub) appeal = kAppealOfTheWayBack;
    }
    if (!appeal) return std::nullopt;
    const auto touches = m_touchesSinceProgress.find(KeyOf(control.path, control.text));
    return *appeal - (touches == m_touchesSinceProgress.end() ? 0 : kBoredom * touches->second);
}

std::optional<ScriptedPlayer::Control> ScriptedPlayer::Choose(const std::vector<Control>& controls) {
    constexpr size_t kRemembered = 12;
    constexpr int kTouchesThatCostTooMuch = 10;  // what he can't pay bores him as much as so many touches
    if (m_errand && (m_touchesForErrand > kTouchesForAnErrand || IsOver(*m_errand))) m_errand.reset();

    const std::string before = m_step.ToString();
    m_step = m_plan.NextStep();
    m_followsPlan = !m_errand;
    if (m_step.ToString() != before)
        Debug::Log("The player wants to {0}, and has {1}", m_step.ToString(),
                   Game::Exists() && Game::BootStage() == BootStageType::Done
                       ? Game::UserProfileManager()->Balance(Currency::Type::Cash)
                       : 0);
    if (m_step) m_way = WayTo(m_step);
    std::optional<Control> best = FindSign(controls);
    if (!best)
        for (const Control& control : controls)
            if (Appeal(control) > (best ? Appeal(*best) : std::nullopt)) best = control;
    if (!best) return std::nullopt;
    static const std::regex kEndOfShop("^ShopCarsSelectOverlay/Back$"),
        kEndOfGarage("^InventoryCarsScreen/Back$"),
        kEndOfCarsToFuse("^(InventoryCarsScreen|FusionScreen)/Back$");
    const std::regex* end = nullptr;  // of the list that has the car he wants
    if (!m_followsPlan)
        end = kErrands[*m_errand].name == kFusion ? &kEndOfCarsToFuse : nullptr;
    else if (m_step.kind == CareerStep::Kind::BuyCar)
        end = &kEndOfShop;
    else if (m_step.kind == CareerStep::Kind::ChangeCar &&
             Game::UserCarManager()->GetHeroCarIndex(m_step.car->userCarId) < 0)
        end = &kEndOfGarage;
    if (end && std::regex_search(best->path, *end)) best = FartherInList(controls).value_or(*best);

    ++m_touches;
    if (best->path.ends_with("/Swap"))
        m_touchesSinceProgress.erase("a list");  // the cars in the hub are at its top
    m_touchesForErrand += m_errand.has_value();
    if (best->path.starts_with("MiniShopPopup"))
        m_touchesSinceProgress[m_lastTouch] += kTouchesThatCostTooMuch;
    if (best->path == "CarScreen/Race" && m_errand && kErrands[*m_errand].race == RaceEventType::None)
        m_errand.reset();  // there is no way to it yet
    m_lastTouch = KeyOf(best->path, best->text);
    ++m_touchesSinceProgress[m_lastTouch];
    m_recentTouches.push_back(best->path);
    if (m_recentTouches.size() > kRemembered) m_recentTouches.erase(m_recentTouches.begin());
    return best;
}

// The car that he wants may lie beyond the part of a list that is shown. He goes on to its end, then the other way, and
// drags the last card to where the first one was, so that he misses none.
std::optional<ScriptedPlayer::Control> ScriptedPlayer::FartherInList(const std::vector<Control>& controls) {
    constexpr int kMostDrags = 60, kFewestDragsEachWay = 3;
    std::vector<Control> cards;
    for (const Control& control : controls)
        if (control.path.starts_with("ShopCarsSelectOverlay/Cars/") ||
            control.path.starts_with("FusionScreen/Content/Fodder/") ||
            control.path.starts_with("InventoryCarsScreen/Content/Cars/"))
            cards.push_back(control);
    if (cards.size() < 2 || ++m_touchesSinceProgress["a list"] > kMostDrags) return std::nullopt;
    std::ranges::sort(cards, {}, [](const Control& card) {
        return std::pair(-std::lround(card.middle.y), std::lround(card.middle.x));
    });
    if (m_newsSinceRace.insert(cards.front().text).second) m_lastProgress = Clock::RealTime();
    ++m_dragsThisWay;
    // He may have several of one car, and some count down the time of an upgrade.
    const std::string seen = Join(Map(cards, [](const Control& card) { return KeyOf("", card.text); }), ", ");
    if (std::exchange(m_seenCards, seen) == seen && m_dragsThisWay > kFewestDragsEachWay) {
        m_goesBackInList = !m_goesBackInList;
        m_dragsThisWay = 0;
    }
    Control drag = m_goesBackInList ? cards.front() : cards.back();
    drag.path = kListToDrag;
    drag.dragTo = (m_goesBackInList ? cards.back() : cards.front()).middle;
    return drag;
}

// Where a finger can take hold of the map: a sign below it would follow, and be pressed in the end.
Vector2 ScriptedPlayer::FreePlace(const std::vector<Control>& controls) {
    const Vector2 size = Display::Size();
    Vector2 best = size * 0.5f;
    float most = 0;
    for (const float x : {0.35f, 0.5f, 0.65f})
        for (const float y : {0.4f, 0.5f, 0.6f}) {
            const Vector2 place = size * Vector2(x, y);
            float nearest = size.x;
            for (const Control& control : controls)
                nearest = std::min(nearest, glm::length(control.middle - place));
            if (nearest > most) best = place, most = nearest;
        }
    return best;
}

// On the map, when nothing covers it: the race that the tutorial points at, or that he has in mind. Its sign may lie
// beyond the edge of the display.
std::optional<ScriptedPlayer::Control> ScriptedPlayer::FindSign(const std::vector<Control>& controls) {
    static const std::regex kMap(
        "^(Map/(ScreenManager|WorldMapHub|ItalyMapHub)|WorldMapScreen|ItalyMapScreen)"),
        kBeside("^(TopBar|SmallCarBar)");
    const auto matches = [](const std::regex& paths) {
        return [&paths](const Control& control) { return std::regex_search(control.path, paths); };
    };
    const auto map =
        ScreenManager::Exists() ? ScreenManager::Get()->CurrentScreen().As<WorldMapScreen>() : nullptr;
    if (!map || (!controls.empty() && std::ranges::none_of(controls, matches(kMap))) ||
        !std::ranges::all_of(controls, [&](const Control& control) {
            return matches(kMap)(control) || matches(kBeside)(control);
        }))
        return std::nullopt;

    const RaceEventType event = m_followsPlan ? RaceEventType::None : kErrands[*m_errand].race;
    const auto isWanted = [&](const RaceEventElement& sign) {
        if (event != RaceEventType::None)
            return sign.RaceEventPayload()->RaceEventType() == event && sign.State().IsOpen() &&
                   (event == RaceEventType::Smash || m_plan.MayWinEvent(*sign.RaceEventPayload()));
        return m_followsPlan && m_step.kind == CareerStep::Kind::Race &&
               IsAbout(*sign.RaceEventPayload(), *m_step.race);
    };
    Ref<WorldMapTransitionableElement> wanted;
    for (const WorldMapScreen::Element& element : map->RaceElements())
        if (const Ref<RaceEventElement> sign = element->Race(); sign && sign->RaceEventPayload())
            if (sign->IsHighlighted() || (!wanted && isWanted(*sign))) wanted = sign;
    if (!wanted && event != RaceEventType::None) {
        m_errand.reset();  // there is no such event, or it is too early
        m_followsPlan = true;
    }
    if (!wanted && m_followsPlan && m_step.kind == CareerStep::Kind::Race && map->Airport())
        wanted = map->Airport()->Sign();
    if (!wanted) return std::nullopt;
    for (const Control& control : controls)
        if (control.node->FindInParents<WorldMapTransitionableElement>() == wanted) return control;

    // In the middle of the display it may lie below something else. Then he looks at it from elsewhere.
    constexpr float kReach = 0.35f;  // of the display's height
    constexpr int kDragsToEachPlace = 5;
    constexpr Vector2 kPlaces[] = {{0.5f, 0.5f}, {0.3f, 0.4f}, {0.7f, 0.6f}, {0.4f, 0.65f}, {0.6f, 0.35f}};
    const int drags = m_touchesSinceProgress[kMapToDrag + wanted->GetNode()->Name()];
    const Vector2 size = Display::Size(), from = FreePlace(controls);
    const Vector2 place = kPlaces[static_cast<size_t>(drags / kDragsToEachPlace) % std::size(kPlaces)];
    const Vector2 way = size * (place - Vector2(0.5f)) - FromMiddleOfDisplay(*wanted->GetNode());
    const float share = kReach * size.y / std::max(glm::length(way), 1.0f);
    return Control{kMapToDrag, wanted->GetNode()->Name(), from, wanted->GetNode(), from + way * share};
}

// ---------------------------------------------------------------- hands

Routine ScriptedPlayer::Tap(Vector2 place) {
    Feed({WindowEvent::Kind::PointerDown, 1, place});
    co_await RealSeconds(0.08);
    Feed({WindowEvent::Kind::PointerUp, 1, place});
}

Routine ScriptedPlayer::DragAtRandom() {
    const Vector2 size = Display::Size();
    Random& random = Random::Effects();
    const auto anywhere = [&] { return Vector2(random.Range(0, size.x), random.Range(0, size.y)); };
    const Vector2 from = anywhere();
    co_await Drag(from, anywhere());
}

Routine ScriptedPlayer::Drag(Vector2 from, Vector2 to, bool flings) {
    constexpr int kSteps = 12, kStepsToStop = 8;
    Feed({WindowEvent::Kind::PointerDown, 1, from});
    for (int step = 1; step <= kSteps; ++step) {
        co_await NextFrame();
        Feed({WindowEvent::Kind::PointerMoved, 1, glm::mix(from, to, static_cast<float>(step) / kSteps)});
    }
    for (int step = 0; step < kStepsToStop && !flings; ++step) {
        co_await NextFrame();
        Feed({WindowEvent::Kind::PointerMoved, 1, to});
    }
    Feed({WindowEvent::Kind::PointerUp, 1, to});
}

Routine ScriptedPlayer::PressKey(std::string key, double seconds) {
    Feed({.kind = WindowEvent::Kind::KeyDown, .text = key});
    co_await RealSeconds(seconds);
    co_await NextFrame();
    Feed({.kind = WindowEvent::Kind::KeyUp, .text = key});
    co_await NextFrame();
}

Routine ScriptedPlayer::PressBack() {
    Debug::Log("The player goes back");
    co_await PressKey("Escape", 0);
}

// Often, but not always, or he would get nowhere.
void ScriptedPlayer::PressBackSoon() {
    constexpr int kOneOf = 4;
    if (!m_isAtRandom || m_back.IsRunning() || Random::Effects().Index(kOneOf) > 0) return;
    m_back = Start(PressBackAfter(Random::Effects().Range(0.0f, 1.0f)));
}

Routine ScriptedPlayer::PressBackAfter(double seconds) {
    co_await RealSeconds(seconds);
    co_await PressBack();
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
    constexpr double kLongestRace = 400;  // seconds
    const double start = Clock::RealTime();
    // A middling driver, and no two drives are alike. The key takes a frame as well.
    Random& random = Random::Effects();
    m_thumb = Thumb(random.Range(0.23f, 0.29f), random.Range(10.5f, 13.5f));
    co_await TakePicture("race");
    while (const Ref<CarController> car = CarBeingDriven()) {
        if (Clock::RealTime() > start + kLongestRace) break;
        if (car->CanBoost() && car->HasHitFirstBoostVolume)
            for (const Control& control : ReachableControls())
                if (control.path.ends_with("/Boost")) co_await Tap(control.middle);
        co_await RealSeconds(0.5);
    }
    Hold("");
    if (Clock::RealTime() < start + kLongestRace) NoteProgress();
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

std::string ScriptedPlayer::RaceResult::DifficultyName() const {
    constexpr const char* kNames[] = {"easy", "medium", "hard", "out of reach"};
    return kNames[std::clamp(difficulty, 0, 3)];
}

std::string ScriptedPlayer::RaceResult::ToString() const {
    return Format("{0} {1} in {2:F1} s, lead {3:F1} s, {4} PP, {5}", isWon ? "won" : "lost", name, seconds,
                  lead, pp, DifficultyName());
}

std::vector<std::string> ScriptedPlayer::BossesLeft() {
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

std::string ScriptedPlayer::Lacked() const {
    std::vector<std::string> names;
    for (const Errand& errand : kErrands)
        if (errand.isForPayer == isPayer && !m_happened.contains(errand.done)) names.push_back(errand.name);
    return Join(names, ", ");
}

std::string ScriptedPlayer::Report() const {
    std::string text;
    for (const RaceResult& race : m_races) text += "  " + race.ToString() + "\n";
    text += Format("{0} races and {1} touches in {2:F0} minutes of play\n", m_races.size(), m_touches,
                   Clock::RealTime() / 60);
    struct Tally {
        int won = 0, driven = 0, losses = 0, mostLosses = 0;  // losses: in a row
        void Add(bool isWon) {
            won += isWon;
            ++driven;
            losses = isWon ? 0 : losses + 1;
            mostLosses = std::max(mostLosses, losses);
        }
        std::string ToString() const {
            return Format("{0} of {1} won, {2} %, at most {3} lost in a row", won, driven, 100 * won / driven,
                          mostLosses);
        }
    };
    std::map<std::string, Tally> tallies;
    for (const RaceResult& race : m_races) {
        tallies[race.tier].Add(race.isWon);
        tallies["Label \"" + race.DifficultyName() + "\""].Add(race.isWon);
        tallies["All"].Add(race.isWon);
    }
    for (const auto& [name, tally] : tallies) text += Format("{0}: {1}\n", name, tally.ToString());
    for (const auto& [races, tier] : m_openedTiers)
        text += Format("{0} opened after {1} races\n", tier, races);
    text += "Bosses left: " + Join(BossesLeft(), ", ") + "\n";
    text += "Lacked: " + Lacked() + "\n";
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
