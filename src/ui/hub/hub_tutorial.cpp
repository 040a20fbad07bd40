/*
 * Chooses what the hub teaches next and lays it out as steps for an overlay. Plan goes through
 * first steps, clubs, campaign, pass, circuits and featured event until one of them has steps or
 * ends the search. Teach starts a step in the FTUE manager and notes it in m_taught, Show adds one
 * to its count in the preferences, and IsLearnt reads that count at a later plan. Planning is
 * therefore no mere question: it starts and completes steps, even if the plan is not shown
 * afterwards.
 */
#include "ui/hub/hub_tutorial.h"

#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "game/data/races/race_database.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/live_events_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/race_lessons.h"
#include "game/player/torvex_pass_manager.h"
#include "game/player/user_tier_manager.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Step = FTUEStep;
using Story = FTUEStory;

bool IsCompleted(Story story, Step step) { return Game::FTUEManager()->IsFTUEStepCompleted(story, step); }

std::string TimesShownKey(Step step) { return Format("TimesShown_{0}", step); }

// Whoever has been shown a lesson twice has learnt it, whatever he did then.
bool IsLearnt(Story story, Step step) {
    // Show raises the count, so with 0 or 1 showings the lesson is still open, and with 2 the next
    // question completes it. Because asking can complete the step, use IsCompleted where only the
    // state is wanted.
    constexpr int32_t kEnough = 2;
    if (VantorPlayerPrefs::GetInt(TimesShownKey(step)) >= kEnough)
        Game::FTUEManager()->CompleteFTUEStep(story, step);
    return IsCompleted(story, step);
}

// Works for steps and for text keys alike. It needs five consecutive values in the enum, beginning
// with first.
template <class Enum>
Enum ForCompletedTier(Enum first, int32_t campaignTier) {
    // The campaign tier is the one now open, so the completed one lies before it: tier 2 gives
    // first, tier 4 gives first + 2. The clamp keeps 0 and 1 at first, and everything from 6
    // upwards at first + 4.
    return static_cast<Enum>(static_cast<int32_t>(first) + std::clamp(campaignTier - 2, 0, 4));
}

// In the shop, for cash.
int32_t CheapestCarIn(int32_t tier) {
    // Zero stands for none found yet, so the first price is taken as it is; a plain minimum would
    // stay at 0. Prices of 30000 and then 22000 give 30000, then 22000. A tier without a matching
    // car gives 0.
    int32_t least = 0;
    for (const Shared<CarData>& car : CarDatabase::GetAllByTier(tier))
        if (car->CarClass == CarClass::Road && car->Purchasable && car->VisibleInStore && car->Cost > 0)
            least = least > 0 ? std::min(least, car->Cost) : car->Cost;
    return least;
}

// One car in one available ladder tier is enough. Without available tiers the answer is false.
bool PlayerContainsCarForLadderFTUE(CarClass carClass) {
    return std::ranges::any_of(
        TierDatabase::GetAvailableTiersForEventType(carClass, RaceEventType::Ladder),
        [&](int32_t tier) { return Game::UserCarManager()->HasUserCarInTier(carClass, tier); });
}

// Changes a step that is already in the list, which works because Add and Teach return a reference
// to the listed object.
void LetSpeak(FTUEStepData& step, Key name, const char* picture) {
    step.m_title = name;
    step.m_characterImageName = picture;
}

// The panel picture goes with the greeting in the middle, the thumb with the challenge at the race
// button.
struct SideCampaign {
    CarClass carClass;
    Story story;
    Step introduction, ladder;
    Key boss, greeting, challenge;
    const char *panel, *thumb;
};
// The order is the priority: PlanCampaign stops at the first row that has something to say, so
// off-road goes before Italy when both are due.
constexpr SideCampaign kSideCampaigns[] = {
    {CarClass::OffRoad, Story::OffRoad, Step::OffRoadIntroduction, Step::OffRoadLadder1,
     Key::OFFROAD_BOSS_NAME, Key::FTUE_OFFROAD_LADDER_DIALOGUE_1, Key::FTUE_OFFROAD_LADDER_DIALOGUE_2,
     "BossTier_OR_Panel", "OR_Thumb"},
    {CarClass::Italy, Story::Italy, Step::ItalyIntroduction, Step::ItalyLadder1, Key::ITALY_BOSS_NAME,
     Key::FTUE_ITALY_LADDER_DIALOGUE_1, Key::FTUE_ITALY_LADDER_DIALOGUE_2, "BossTier_IT_Panel", "IT_Thumb"}};

}  // namespace

// Gives 0 without a current campaign tier. The callers here bear that: ForCompletedTier clamps it,
// and IsFirstCarOfTierDue rejects it.
int32_t HubTutorial::CampaignTier() {
    const Shared<UserTier> tier = Game::UserTierManager()->CurrentCampaignUserTier();
    return tier ? tier->tierIndex : 0;
}

FTUEStep HubTutorial::GetCompletedTierStep() { return ForCompletedTier(Step::CompleteTier1, CampaignTier()); }

FTUEStepMessageData HubTutorial::NewsOfTier(int32_t tier) {
    return {ForCompletedTier(Key::FTUE_COMPLETED_TIER_1, tier),
            {FormatNumber("{0:N0}", CheapestCarIn(tier))}};
}

bool HubTutorial::IsFirstCarOfTierDue(int32_t cash) {
    const int32_t tier = CampaignTier();
    return tier > 1 && !Game::UserCarManager()->HasUserCarInTier(CarClass::Road, tier) &&
           CheapestCarIn(tier) <= cash;
}

// The reference stays good when the list grows, since the list holds shared pointers and the step
// itself does not move.
FTUEStepData& HubTutorial::Add(Place place, std::vector<FTUEStepMessageData> messages, float delay) {
    const auto step = Make<FTUEStepData>(place, delay, std::move(messages));
    Steps.Add(step);
    return *step;
}

FTUEStepData& HubTutorial::Teach(Story story, Step step, Place place,
                                 std::vector<FTUEStepMessageData> messages) {
    // A lesson that is shown a second time is already started and must not be started anew.
    if (!Game::FTUEManager()->IsFTUEStepStarted(story, step))
        Game::FTUEManager()->StartFTUEStep(story, step, true);
    // There is room for one step only, so a plan may teach once; a second call would take the
    // count away from the first.
    m_taught = step;
    return Add(place, std::move(messages));
}

// One lesson speaks at a time.
HubTutorial HubTutorial::Plan() {
    HubTutorial tutorial;
    // A planner that gives true keeps the later ones out even if it has added no step.
    if (!tutorial.PlanFirstSteps() && !tutorial.PlanClubs()) tutorial.PlanCampaign();
    // Looks at the list and not at the results above, because PlanFirstSteps can give true without
    // a step and PlanCampaign gives no result at all.
    if (!tutorial.Steps.IsEmpty() || tutorial.PlanPass()) return tutorial;
    const UserTierManager& tiers = *Game::UserTierManager();
    const bool hasCircuits =
        tiers.IsCarClassUnlocked(CarClass::TracksAndLaps) && tiers.IsTracksAndLapsCampaignUnlocked();
    // The featured event gets its turn when circuits are locked, or when all their lessons and the
    // outro are over.
    if (!hasCircuits || !tutorial.PlanCircuits()) tutorial.PlanFeaturedEvent();
    return tutorial;
}

// Whoever has bought the pro pass knows what it is.
bool HubTutorial::PlanPass() {
    const TorvexPassManager& pass = *Game::TorvexPassManager();
    if (!pass.IsPassActive() || !IsCompleted(Story::MainFTUE, Step::FirstBossRaceAvailable)) return false;
    if (pass.IsProUnlocked() && !IsCompleted(Story::TorvexPass, Step::TorvexPassProPass)) {
        // True without a step ends this plan with nothing to show. The next plan finds the step
        // completed and goes past this block.
        Game::FTUEManager()->CompleteFTUEStep(Story::TorvexPass, Step::TorvexPassProPass);
        return true;
    }
    if (!IsLearnt(Story::TorvexPass, Step::TorvexPassIntroduction)) {
        // Only the second step is taught, so the pair counts as one showing.
        Add(Middle, {Key::FTUE_TORVEX_PASS_INTRODUCTION_1});
        Teach(Story::TorvexPass, Step::TorvexPassIntroduction, Pass, {Key::FTUE_TORVEX_PASS_INTRODUCTION_2});
        return true;
    }
    // The pointer is added without Teach. It is not counted, and comes back for as long as this
    // step is the current one.
    if (!Game::FTUEManager()->IsCurrentlyInFTUEStep(Story::TorvexPass, Step::TorvexPassProPass)) return false;
    Add(PassPointer);
    return true;
}

bool HubTutorial::PlanFirstSteps() {
    // The first car and the free upgrade are gifts. They wait for the player, however often he is told.
    if (!IsCompleted(Story::MainFTUE, Step::ChooseStarterCar)) {
        Add(Welcome,
            {Key::FTUE_WELCOME_DIALOGUE_1, Key::FTUE_WELCOME_DIALOGUE_2, Key::FTUE_WELCOME_DIALOGUE_3}, 2);
        // The count kept for ShopIntroduction does not end this branch, which depends on
        // ChooseStarterCar alone. The delay is 0 because the step follows straight on the welcome,
        // which has already waited 2.
        Teach(Story::MainFTUE, Step::ShopIntroduction, Shop, {Key::FTUE_SHOP_INTRODUCTION}).m_delay = 0;
        RaceGlows = false;
        return true;
    }
    // The first unfinished step settles the matter. If nothing leads to it yet, no step is added,
    // but true still holds back clubs and campaign.
    for (const Step step : {Step::EasyMoneyIntroduction, Step::ClaimFreeUpgrade, Step::LadderIntroduction,
                            Step::FirstBossRaceAvailable}) {
        const bool isGift = step == Step::ClaimFreeUpgrade;
        if (isGift ? IsCompleted(Story::MainFTUE, step) : IsLearnt(Story::MainFTUE, step)) continue;
        ShopGlints = false;
        RaceGlows = !isGift;
        // Add and not Teach: the gift is neither started nor counted here.
        if (isGift)
            Add(Upgrades, {Key::FTUE_CLAIM_FREE_UPGRADE_1});
        else if (IsLedBy(step))
            Teach(Story::MainFTUE, step, Race,
                  {step == Step::EasyMoneyIntroduction ? Key::FTUE_EASY_MONEY_INTRODUCTION_1
                   : step == Step::LadderIntroduction  ? Key::FTUE_LADDER_INTRODUCTION_1
                                                       : Parse<Key>("FTUE_FIRST_BOSS_INTRODUCTION")});
        return true;
    }
    return false;
}

bool HubTutorial::PlanClubs() {
    // Clubs are asked about first, so that IsLearnt cannot complete the lesson for a player who
    // has no clubs yet.
    if (!Game::ClubManager()->IsClubsActiveForPlayer() || IsLearnt(Story::Clubs, Step::ClubsIntroduction))
        return false;
    Teach(Story::Clubs, Step::ClubsIntroduction, ClubsPointer);
    ShopGlints = RaceGlows = false;
    return true;
}

void HubTutorial::PlanCampaign() {
    const FTUEManager& progress = *Game::FTUEManager();
    if (progress.IsCurrentlyInFTUEStep(Story::Tiers, GetCompletedTierStep())) {
        FTUEStepData& step = Add(Middle, {NewsOfTier(CampaignTier())});
        // Named on the step by hand, since Teach would also start it and count its showings.
        step.m_story = Story::Tiers;
        step.m_step = GetCompletedTierStep();
        return;
    }
    if (progress.IsCurrentlyInFTUEStep(Story::CarInventory, Step::CarInventoryIntroduction) &&
        !IsLearnt(Story::CarInventory, Step::CarInventoryIntroduction)) {
        // The lesson needs more cars than kMaxHeroCars. With exactly that many it is completed
        // unseen, and the side campaigns below get their turn.
        if (Game::UserCarManager()->NumUserCars() > UserCarManager::kMaxHeroCars)
            return void(Teach(Story::CarInventory, Step::CarInventoryIntroduction, Garage,
                              {Key::FTUE_CAR_INVENTORY_DIALOGUE_1}));
        // He has sold the car that it was about.
        Game::FTUEManager()->CompleteFTUEStep(Story::CarInventory, Step::CarInventoryIntroduction);
    }

    for (const SideCampaign& side : kSideCampaigns) {
        if (IsLedBy(side.introduction) && !IsLearnt(side.story, side.introduction))
            return void(Teach(side.story, side.introduction, RacePointer));
        const bool hasCar = PlayerContainsCarForLadderFTUE(side.carClass);
        // The ladder speaks in two cases: the player has a fitting car and is being led to the
        // step, or he has no such car. With a car but no lead, the next side campaign is tried.
        if (!IsCompleted(side.story, side.introduction) || IsLearnt(side.story, side.ladder) ||
            (hasCar && !IsLedBy(side.ladder)))
            continue;
        // Without a car this greeting is all there is. As it is not taught, it adds nothing to the
        // count and can return at later visits.
        FTUEStepData& greeting = Add(Middle, {side.greeting});
        LetSpeak(greeting, side.boss, side.panel);
        if (hasCar)
            return LetSpeak(Teach(side.story, side.ladder, Race, {side.challenge}), side.boss, side.thumb);
        greeting.m_story = side.story;  // no race will complete it
        greeting.m_step = side.ladder;
        return;
    }
}

bool HubTutorial::PlanCircuits() {
    const Shared<UserTier> tier = Game::UserTierManager()->GetUserTier(
        CarClass::TracksAndLaps, TierDatabase::MinTierInClass(CarClass::TracksAndLaps));
    if (!IsLearnt(Story::TracksAndLaps, Step::TracksAndLapsIntroduction)) {
        // A player who has already tried the boss is told to try again at the race button; the
        // others get the introduction and a bare pointer.
        if (tier && tier->bossRacesAttempted > 0) {
            Teach(Story::TracksAndLaps, Step::TracksAndLapsIntroduction, Race,
                  {Key::FTUE_TRACKS_LAPS_TRY_AGAIN});
        } else {
            Add(Middle, {Key::FTUE_TRACKS_LAPS_INTRO});
            Teach(Story::TracksAndLaps, Step::TracksAndLapsIntroduction, RacePointer);
        }
    } else if (!VantorPlayerPrefs::HasKey(kHasSeenTracksAndLapsFTUEOutroPrefsKey)) {
        PlaysCircuitOutro = tier && tier->bossRacesWon == 1;
        // Written during planning, before Show opens the overlay, so one plan at most asks for the
        // outro.
        if (PlaysCircuitOutro) VantorPlayerPrefs::SetInt(kHasSeenTracksAndLapsFTUEOutroPrefsKey, 1);
    } else if (!IsLearnt(Story::TracksAndLaps, Step::TracksAndLapsShopIntroduction)) {
        PlanCircuitShop();
    } else {
        return false;
    }
    return true;
}

void HubTutorial::PlanCircuitShop() {
    const auto cars = CarDatabase::GetAllByCarClass(CarClass::TracksAndLaps);
    // The first visible car in list order stands for the whole lesson. If the player owns one of
    // its family, the step is completed without a word; if no car is visible, the lesson is given
    // all the same.
    const auto first = std::find_if(cars.begin(), cars.end(),
                                    [](const Shared<CarData>& car) { return car->VisibleInStore; });
    if (first != cars.end() && Game::UserCarManager()->OwnsFamilyOfCar((*first)->FamilyName))
        return Game::FTUEManager()->CompleteFTUEStep(Story::TracksAndLaps,
                                                     Step::TracksAndLapsShopIntroduction, nullptr, true);
    LetSpeak(Teach(Story::TracksAndLaps, Step::TracksAndLapsShopIntroduction, Shop,
                   {Key::FTUE_TRACKS_LAPS_CAR_SHOP_DIALOGUE_1}),
             Key::TRACKS_LAPS_BOSS_NAME, "TL_Thumb");
}

// Skips the order of Plan and asks for the shop lesson alone. If that lesson was completed
// instead, the plan is empty and Show gives false.
HubTutorial HubTutorial::PlanCircuitCar() {
    HubTutorial tutorial;
    tutorial.PlanCircuitShop();
    return tutorial;
}

// The event hub's own pointer goes on from there.
void HubTutorial::PlanFeaturedEvent() {
    LiveEventsManager& events = *Game::LiveEventsManager();
    // Has to come before the question below, which reads the choice made here.
    events.RefreshHubEventToFocus();
    const Shared<EventBase>& featured = events.GetHubEventToFocus();
    if (featured && featured->slotIndex == MapSlotIndex::Hub) Add(EventsPointer);
}

bool HubTutorial::Show() const {
    if (m_taught != Step::None)
        VantorPlayerPrefs::SetInt(TimesShownKey(m_taught),
                                  VantorPlayerPrefs::GetInt(TimesShownKey(m_taught)) + 1);
    // Steps and outro do not meet in one plan: the outro is looked at only while the list is
    // empty, and its branch adds no step.
    if (!Steps.IsEmpty())
        Navigation::OpenOverlay(OverlayNames::FTUECarScreenOverlay, Steps);
    else if (PlaysCircuitOutro)
        Navigation::OpenOverlay(OverlayNames::FTUEDialogueTracksAndLapsOverlay, ConversationPartType::Part3);
    return !Steps.IsEmpty() || PlaysCircuitOutro;
}

}  // namespace torvex::game
