// What the scripted player touches next.
#include "core/events/game_event_codes.h"
#include "core/list.h"
#include "engine/app/display.h"
#include "engine/devgui/debug_panel.h"
#include "engine/input/keys.h"
#include "engine/render/camera.h"
#include "engine/uikit/control.h"
#include "game/base/game.h"
#include "game/garage/user_car_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/race/race_controller.h"
#include "tools/errands.h"
#include "tools/scripted_player.h"
#include "ui/main/screen_manager.h"
#include "ui/map/world_map_screen.h"

namespace torvex::game {
namespace {

constexpr int kBoredom = 3;  // appeal that a control loses with each touch that leads to nothing
constexpr const char* kMapToDrag = "Map/Ground";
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
    {"^SuperBoostRaceIAPPopup/Sure/.*/No$", kNever},
    {"^SuperBoostRaceIAPPopup.*/Close$", kNever},  // he takes his one try without the boost
    {"/Previous$", kLastResort},                   // some help can only be left on its last page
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
    {"^ConfirmCarFusionSkipPopup.*/Confirm$", kNever},
    {"^GetAllRequiredResourcesPopup.*/Buy$", 16},
    {"^HardRacePopup.*/Upgrade$", 1},
    {"^UpgradeScreen.*/Start Free$|^ShopCarsSelectOverlay.*/Buy Free$", 18},
    {"^UpgradeScreen.*/Start$", kNever},
    {"^UpgradeScreen.*/(Intake|Exhaust|Engine|Boost|Gearbox|Tyres)$", 1},
    {"^ResultScreen.*/(Continue|Leave)$", 17},
    {"^ResultScreen/Skip$", kLastResort},                 // the figures come by themselves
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

const std::regex kWayToTheHub(
    "^((WorldMap|ItalyMap|Customisation|Shop|Upgrade|Fusion|Inventory[A-Za-z]*)Screen|"
    "ShopCarsSelectOverlay)/Back$");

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

// "Fit 1,200", and in other languages "1.200".
std::string WithoutSeparators(std::string text) {
    std::erase_if(text, [](char letter) { return letter == ',' || letter == '.'; });
    return text;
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

// He tells his cars by their names only.
bool ShowsNeededCar(const std::string& card) {
    return std::ranges::any_of(Game::UserCarManager()->UserCars(), [&](const Shared<UserCar>& car) {
        return CareerPlan::IsNeeded(car) &&
               card.find(CarDatabase::GetByGUID(car->carId)->ShortName()) != std::string::npos;
    });
}

bool AsksToQuit() {
    const Ref<VantorScreenBase> popup =
        ScreenManager::Exists() ? ScreenManager::Get()->CurrentPopup() : nullptr;
    return popup &&
           std::ranges::any_of(popup->GetNode()->FindAllInChildren<Label>(), [](const Ref<Label>& label) {
               return label->GetText() == Localise(LocalisationKeys::QUIT_GAME_MESSAGE);
           });
}

}  // namespace

// Nothing is, before the game has the player's state.
bool ScriptedPlayer::IsOver(size_t index) const {
    if (!Game::Exists() || Game::BootStage() != BootStageType::Done) return false;
    const Errand& errand = AllErrands()[index];
    return (errand.isPossible && !errand.isPossible()) ||
           (!errand.isRepeated && m_happened.contains(errand.done));
}

void ScriptedPlayer::BeginWith(const std::string& errand) {
    const auto found = std::ranges::find(AllErrands(), errand, &Errand::name);
    if (found == AllErrands().end()) throw Error("The scripted player has no errand called " + errand);
    if (!found->way) throw Error(errand + " comes by the way, and is no errand to begin with");
    m_errand = static_cast<size_t>(found - AllErrands().begin());
}

// One after every second race, each in its turn. An event goes on until it is won, or has been lost a few times.
void ScriptedPlayer::ChooseErrand() {
    constexpr size_t kRacesBetweenErrands = 2, kFirstRaces = 6;
    constexpr int kMostLosses = 2;
    const bool isEvent =
        m_errand && AllErrands()[*m_errand].race == RaceController::RaceEventPayload()->RaceEventType();
    m_touchesForErrand = 0;
    if (isEvent) {
        m_lastEvent = m_races.size();
        m_lossesInEvent += !m_races.back().isWon;
        // A ghost event pays when it has ended, for one win too.
        const bool isEnough = AllErrands()[*m_errand].race == RaceEventType::PvG && m_races.back().isWon;
        if (m_lossesInEvent < kMostLosses && !isEnough && !m_happened.contains(AllErrands()[*m_errand].done))
            return;
    }
    m_errand.reset();
    m_lossesInEvent = 0;
    if (!isPayer && (m_races.size() < kFirstRaces || m_races.size() % kRacesBetweenErrands > 0)) return;
    constexpr size_t kRacesBetweenEvents = 12;
    const bool mayRaceEvents = m_races.size() >= m_lastEvent + kRacesBetweenEvents;
    const auto isTooLong = [](RaceEventType race) {  // most events take ten races
        return race != RaceEventType::None && race != RaceEventType::Smash && !CareerPlan::IsRoadOpen();
    };
    for (size_t i = 0; i < AllErrands().size() && !m_errand; ++i, ++m_nextErrand)
        if (const size_t index = m_nextErrand % AllErrands().size();
            AllErrands()[index].way && AllErrands()[index].isForPayer == isPayer && !IsOver(index) &&
            (!isAdvised || AllErrands()[index].isAdvised) &&
            (mayRaceEvents || AllErrands()[index].race == RaceEventType::None) &&
            !isTooLong(AllErrands()[index].race))
            m_errand = index;
    if (m_errand) Debug::Log("The player wants {0}", AllErrands()[*m_errand].name);
}

std::vector<ScriptedPlayer::Control> ScriptedPlayer::ReachableControls() {
    std::vector<Control> controls;
    for (const auto& [node, middle] : Pointers::Reachable()) {
        if (const Ref<torvex::Control> control = node->Find<torvex::Control>();
            control && !control->CanBePressed())
            continue;
        if (node->Name() == "Confirm" && AsksToQuit()) continue;
        if (node->FindInParents<DebugPanel>()) continue;  // a player has none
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
    const bool isOnErrand = !m_followsPlan && std::regex_search(control.path, *AllErrands()[*m_errand].way);
    // A second touch would give such a car back.
    if (control.path.starts_with("FusionScreen/Content/Fodder") &&
        (control.text.find(Localise(LocalisationKeys::CANNOT_SELL_ONLY_CAR_IN_TIER)) != std::string::npos ||
         ShowsNeededCar(control.text) || m_touchesSinceProgress.contains(KeyOf(control.path, control.text))))
        return std::nullopt;
    const bool isSwapping = ScreenManager::Exists() &&
                            ScreenManager::Get()->IsOverlayOpen(OverlayNames::InventoryCarReorderOverlay);
    if (isOnErrand && control.path.starts_with("InventoryCarsScreen") && !isSwapping) {
        const std::string& errand = AllErrands()[*m_errand].name;
        const bool isCell = control.path.find("/Cell") != std::string::npos;
        const std::string& chosen = isCell ? control.text : m_lastTouch;
        const Shared<CarData> model = errand == kFusion ? CareerPlan::FindCarToFuse() : nullptr;
        if (errand == kFusion && (!model || chosen.find(model->ShortName()) == std::string::npos))
            return std::nullopt;
        const bool sells = control.path.ends_with("/Sell");
        if (errand == kSale && (isCell || sells) &&
            (ShowsNeededCar(chosen) || (sells && chosen.find("/Cell") == std::string::npos)))
            return std::nullopt;
    }
    if (control.path.starts_with("ShopLootOverlay") && control.text.find(" 0 / ") != std::string::npos)
        return std::nullopt;  // no key for it
    if (isOnErrand && AllErrands()[*m_errand].name == kAugment && control.path.starts_with("UpgradeScreen") &&
        control.path.find("/Slot") == std::string::npos) {
        const std::optional<CarUpgradeType> part = CareerPlan::FindPartForAugment();
        if (!part || !control.path.ends_with("/" + torvex::NameOf(*part))) return std::nullopt;
    }
    if (!isOnErrand && control.text.find('$') != std::string::npos) return std::nullopt;

    const bool isRace = control.path.starts_with("Map") && control.path.find("RaceSign") != std::string::npos;
    if (isRace && (m_step || std::regex_search(control.text, kCountdown))) return std::nullopt;
    static const std::regex kPrice("[0-9]");
    if (control.path.starts_with("OfferPopup") && control.path.ends_with("/Claim") && !isAdvised &&
        std::regex_search(control.text, kPrice) && m_happened.contains("GameEventCode.Offers_OfferClaimed"))
        return std::nullopt;
    if (isAdvised && control.path.starts_with("FindClubScreen") && control.path.ends_with("/Join"))
        appeal = kAppealOfTheWay;
    const bool leadsToHub = std::regex_search(control.path, kWayToTheHub);
    if (!m_followsPlan) {
        if (leadsToHub) appeal = kAppealOfTheWayBack;
        if (isOnErrand) appeal = kAppealOfTheWay;
    } else if (m_step) {
        if (control.path.starts_with("UpgradeScreen") && !leadsToHub) appeal = std::nullopt;
        if (std::regex_search(control.path + " " + WithoutSeparators(control.text), m_way))
            appeal = kAppealOfTheWay;
        if (leadsToHub) appeal = kAppealOfTheWayBack;
    }
    if (!appeal) return std::nullopt;
    const auto touches = m_touchesSinceProgress.find(KeyOf(control.path, control.text));
    return *appeal - (touches == m_touchesSinceProgress.end() ? 0 : kBoredom * touches->second);
}

std::optional<ScriptedPlayer::Control> ScriptedPlayer::Choose(const std::vector<Control>& controls) {
    constexpr size_t kRemembered = 30;
    constexpr int kTouchesThatCostTooMuch = 10;  // what he can't pay bores him as much as so many touches
    if (m_errand && (m_touchesForErrand > kTouchesForAnErrand || IsOver(*m_errand))) m_errand.reset();
    if (!m_errand) CareerPlan::unwanted = {};

    const std::string before = m_step.ToString();
    m_step = isAdvised ? m_plan.NextAdvice() : m_plan.NextStep(m_touchesSinceDetour.has_value());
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
        end = AllErrands()[*m_errand].name == kFusion || AllErrands()[*m_errand].name == kSale
                  ? &kEndOfCarsToFuse
                  : nullptr;
    else if (m_step.kind == CareerStep::Kind::BuyCar)
        end = &kEndOfShop;
    else if (m_step.kind == CareerStep::Kind::ChangeCar &&
             Game::UserCarManager()->GetHeroCarIndex(m_step.car->userCarId) < 0)
        end = &kEndOfGarage;
    if (end && std::regex_search(best->path, *end)) best = FartherInList(controls).value_or(*best);

    ++m_touches;
    if (m_touchesSinceDetour && !m_errand && !best->dragTo) ++*m_touchesSinceDetour;
    CountTouch(best->path);
    if (best->path.ends_with("/Swap"))
        m_touchesSinceProgress.erase("a list");  // the cars in the hub are at its top
    m_touchesForErrand += m_errand.has_value();
    if (best->path.starts_with("MiniShopPopup"))
        m_touchesSinceProgress[m_lastTouch] += kTouchesThatCostTooMuch;
    if (best->path == "CarScreen/Race" && m_errand && AllErrands()[*m_errand].race == RaceEventType::None)
        m_errand.reset();  // there is no way to it yet
    m_lastTouch = KeyOf(best->path, best->text);
    ++m_touchesSinceProgress[m_lastTouch];
    m_recentTouches.push_back(best->path);
    if (m_recentTouches.size() > kRemembered) m_recentTouches.erase(m_recentTouches.begin());
    return best;
}

void ScriptedPlayer::CountTouch(const std::string& path) {
    static const std::regex kOwnAccord(
        "^(UpgradeScreen|Shop|Loot|a "
        "list|ConfirmCarFusion|Customisation|Inventory|Fusion|Daily[A-RT-Z]|FindClub|Club|GetAllRequired|"
        "MiniShop|CarScreen/(Tiles|Daily|NextCar|PreviousCar)|CarSelect|CarDelivery|OfferPopup.*/Claim$)"),
        kWhatItBrings("^(RewardsPopup|ConfirmationPopup|OfferPopup|MessagePopup|InstallAugmentPopup)"),
        kLesson("^(FTUE|RaceEventInfoPopup|Airport|CarScreen/Pass$|TorvexPassScreen)|HelpPopup"),
        kStart("RacePopup.*/(Race|Anyway)$"),
        kWayToRace("^(ResultScreen|CarScreen/Race|Map|RacePopup|WorldMapScreen|HUD)|/(Back|Goals)$");
    if (m_ways.empty() || m_ways.back().hasEnded || path == kMapToDrag) return;
    if (path == "WorldMapScreen/Back") {  // he changed his mind, and will touch "Race" once more
        if (auto& touches = m_ways.back().touches; !touches.empty()) touches.pop_back();
        return;
    }
    m_isOfOwnAccord =
        std::regex_search(path, kOwnAccord) || (m_isOfOwnAccord && std::regex_search(path, kWhatItBrings));
    if (m_isOfOwnAccord) return;
    m_ways.back().hasEnded = std::regex_search(path, kStart);
    // On the map, people introduce themselves. Elsewhere they talk about a race.
    const bool isLesson =
        std::regex_search(path, kLesson) ||
        (path.starts_with("BossPopUp") && ScreenManager::Get()->CurrentScreen().As<WorldMapScreen>());
    if (!isLesson) m_ways.back().touches.push_back(path);
    m_ways.back().unasked += !std::regex_search(path, kWayToRace);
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

    const RaceEventType event = m_followsPlan ? RaceEventType::None : AllErrands()[*m_errand].race;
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

}  // namespace torvex::game
