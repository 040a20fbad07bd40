// Live events by touch: entering them, buying tickets, and a race that costs one.
#include "engine/uikit/screens/navigation.h"
#include "game/cars/car_controller.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/user_profile_manager.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/live_events/event_samples.h"
#include "ui/map/race_event_element.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

class LiveEventPopups : public SampleGame {
protected:
    void SetUp() override {
        SampleGame::SetUp();
        Boot("mid");
        ASSERT_TRUE(Show("WorldMapScreen"));
        Run(1);
    }
    // The event that the popup shows.
    Shared<EventBase> ShowEvent(PopupNames popup, LiveEventType type, bool isEntered) {
        const Value data = SampleOfEvent(type, isEntered);
        Navigation::OpenPopup(popup, data);
        Run(1);
        const Shared<EventBase> event = data.As<Shared<LiveEventRacePopupData>>()->m_event;
        EXPECT_EQ(LiveEventsManager::GetEventManager(type)->IsRegisteredForEvent(event), isEntered);
        return event;
    }
    static int Tickets(const Shared<EventBase>& event) {
        return LiveEventUtil::NumTicketsForEvent(
            event, LiveEventsManager::GetEventManager(event)->GetPlayerDataForEvent(event));
    }
    static int Gold() { return Game::UserProfileManager()->Balance(Currency::Type::Gold); }
};

TEST_F(LiveEventPopups, EnteringTurnsTheButtonIntoARace) {
    const auto event = ShowEvent(PopupNames::MilestoneEventRacePopup, LiveEventType::Milestone, false);
    EXPECT_FALSE(IsShown("MilestoneEventRacePopup/Buttons/Race"));
    Tap("MilestoneEventRacePopup/Enter");
    ASSERT_TRUE(RunUntil([] { return IsShown("MilestoneEventRacePopup/Buttons/Race"); }));
    EXPECT_FALSE(IsShown("MilestoneEventRacePopup/Enter"));
    EXPECT_EQ(Tickets(event), event->maxTickets);
}

TEST_F(LiveEventPopups, WhoHasNoTicketBuysSomeAndRaces) {
    const auto event = ShowEvent(PopupNames::PvELadderRacePopup, LiveEventType::Ladder, true);
    const auto entry = LiveEventsManager::GetEventManager(event)->GetPlayerDataForEvent(event);
    entry->numTickets = 0;
    entry->lastTicketRefresh = Game::ServerUtcDateTime();
    Tap("PvELadderRacePopup/Buttons/Race");
    ASSERT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::LiveEventPurchaseTicketsPopup));
    const int gold = Gold();
    Tap("LiveEventPurchaseTicketsPopup/Buy");
    Tap("ConfirmationPopup/Confirm");
    ASSERT_TRUE(RunUntil([&] { return Tickets(event) == event->maxTickets; }));
    EXPECT_EQ(Gold(), gold - event->ticketRefillGoldCost);
    Run(1);

    Tap("PvELadderRacePopup/Buttons/Race");
    ASSERT_TRUE(RunUntil([] { return RaceController::Exists(); }, 100'000));
    EXPECT_EQ(Tickets(event), event->maxTickets - 1);
}

// From the choice of a rival to the trophies, with a recorded drive that the backend serves.
TEST_F(LiveEventPopups, AGhostIsChosenRacedAndCounted) {
    const auto event = ShowEvent(PopupNames::PvGEventRacePopup, LiveEventType::PvG, false);
    const Guid criteria = Game::PVGEventManager()->PreEntryCriteriaIDForEvent(event);
    Game::UserCarManager()->SetSelectedUserCar(LiveEventUtil::EvaluateEntryCriteria(criteria, true).car);
    Tap("PvGEventRacePopup/Enter");
    ASSERT_TRUE(RunUntil([] { return IsShown("PvGEventRacePopup/Buttons/Race"); }));
    Run(1);
    const auto entry = [&] { return Game::PVGEventManager()->PlayerDataForEvent(event); };
    const int64_t trophies = entry()->eventTrophies;
    Tap("PvGEventRacePopup/Buttons/Race");
    const auto canChoose = [] {
        return IsShown("PvGEventOpponentSelectScreen/Choice") &&
               !IsShown("PvGEventOpponentSelectScreen/Blocker");
    };
    ASSERT_TRUE(RunUntil(canChoose, 10'000));
    Tap("PvGEventOpponentSelectScreen/Choice/Third");
    ASSERT_TRUE(RunUntil([] { return IsShown("PvGEventOpponentSelectScreen/Versus/Race"); }, 10'000));
    Run(1);
    Tap("PvGEventOpponentSelectScreen/Versus/Race");

    const auto isRacing = [] { return RaceController::Exists() && RaceController::Get()->RaceStartTime > 0; };
    ASSERT_TRUE(RunUntil(isRacing, 100'000));
    const Ref<RaceController> race = RaceController::Get();
    ASSERT_EQ(race->OpponentCars.size(), 1u);
    EXPECT_TRUE(race->OpponentCars.front()->IsReplayingRealGhost);
    const auto isCounted = [&] { return entry()->eventTrophies != trophies; };
    EXPECT_TRUE(RunUntil(isCounted, 100'000));
    EXPECT_GT(race->OpponentCars.front()->FinishTime, 0);
    EXPECT_TRUE(race->PlayerCar->RecordedGhost()) << "others can race it now";
}

TEST_F(LiveEventPopups, TheSignsOfGhostEventsTellOfTheHappyHour) {
    const auto marked = [] {
        std::set<RaceEventType> kinds;
        for (const auto& sign : ScreenManager::Get()->GetNode()->FindAllInChildren<MapRaceEventElement>())
            if (const Ref<Node> mark = ResolvePath(*sign->GetNode(), "HappyHour"); mark && mark->IsActive())
                kinds.insert(sign->RaceEventPayload()->RaceEventType());
        return kinds;
    };
    EXPECT_EQ(marked(), std::set<RaceEventType>());
    VantorPlayerPrefs::SetBool(PVGEventManager::kTestHappyHourUI, true);
    Run(1.5);
    EXPECT_EQ(marked(), std::set{RaceEventType::PvG});
}

}  // namespace
}  // namespace torvex::game
