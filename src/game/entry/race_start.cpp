/*
 * Takes a race from the boss's opening words to the loading of its track. DelayedRaceStart reads
 * the race controller's pending payload and hands it to AskForRaceStart, which sends the request
 * through a live-event manager or the race controller and suspends until the response is in. Both
 * share one Answer, which carries the result back, and the scene change depends on it.
 */
#include "game/entry/race_start.h"

#include "core/enum_utils.h"
#include "game/entry/race_facts.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "game/player/opponent_names.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"

namespace torvex::game {

bool OpenBossQuote(const RaceEventPayload& payload) {
    using Key = LocalisationKeys;
    const Shared<BossData> boss = BossOf(payload);
    if (!boss) return false;
    const auto quote = [&](BossDatabase::BossQuoteType type) {
        // The quote is the name of a localisation key. One that doesn't parse becomes None and
        // counts as no line.
        return EnumUtils::TryParse<Key>(BossDatabase::GetQuote(*boss, type)).value_or(Key::None);
    };
    Key line = payload.IsAttemptingSuperBoostBossRace()
                   ? quote(BossDatabase::BossQuoteType::SuperboostRaceStart)
                   : Key::None;
    // A super boost race without a line of its own falls back to the ordinary one. When that is
    // missing too, the false tells the caller that there is no popup whose closing it must wait
    // for.
    if (line == Key::None) line = quote(BossDatabase::BossQuoteType::RaceStart);
    if (line == Key::None) return false;

    const auto data = Make<ConfirmationPopupData>(BossName(*boss), line);
    data->m_confirmButtonLabel = Key::BUTTON_RACE;
    data->m_cancelButtonLabel = Key::None;
    data->m_characterImagePath = boss->PanelName;
    data->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::BossPopUp, data);
    return true;
}

namespace {

// The manager that was asked; none for a race of the campaign.
Ref<IRaceEventManager> AskForLiveRace(const Shared<RaceEventPayload>& race) {
    // The request is already sent when a manager is returned, so the caller just has to wait for
    // its response.
    const RaceEventType kind = race->RaceEventType();
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    if (RaceEventTypeExtensions::IsSmashEvent(kind)) {
        race->IsFreeRace = true;
        Game::SmashEventManager()->NetworkStartFreeRace(race->TierEvent());
        return Game::SmashEventManager();
    }
    if (RaceEventTypeExtensions::IsLiveLadderEvent(kind)) {
        Game::PVELadderManager()->NetworkRaceStart(race->TierEvent(), car);
        return Game::PVELadderManager();
    }
    if (!RaceEventTypeExtensions::IsMilestoneEvent(kind)) return nullptr;
    const Ref<MilestoneEventManager> milestones = Game::MilestoneEventManager();
    milestones->NetworkStartRace(milestones->GetMilestoneEvent(race->TierEvent()), car, race, true);
    return milestones;
}

}  // namespace

// When the race controller's NetworkRaceStart returns false, no answer is given here and the
// routine ends without waiting.
Routine AskForRaceStart(Shared<RaceEventPayload> race, Answer<bool> isAllowed) {
    if (const Ref<IRaceEventManager> manager = AskForLiveRace(race)) {
        co_await Until([manager] { return !manager->WaitingForNetworkResponse(); });
        isAllowed.Give(manager->ReceivedNetworkResponse());
    } else if (RaceController::NetworkRaceStart(race)) {
        co_await Until([] { return !RaceController::WaitingForNetworkResponse(); });
        isAllowed.Give(RaceController::ReceivedNetworkResponse());
    }
}

Routine DelayedRaceStart(Answer<bool> isAllowed) {
    // Held locally across the wait, so the track that loads belongs to the race that was asked
    // for, even if the controller's pending one is exchanged meanwhile.
    const Shared<RaceEventPayload> payload = RaceController::RaceEventPayload();
    const Shared<RaceEventData> race = payload ? payload->RaceEvent() : nullptr;
    if (!race) co_return;
    co_await AskForRaceStart(payload, isAllowed);
    if (isAllowed.Get())
        SplashScreenData::GoToScene(race->TrackSceneName(), SplashScreenData::RevealImageType::Daytime);
}

}  // namespace torvex::game
