// Fetches the player's state and gives each part of it to whoever keeps it; the managers only listen.
#include "game/data/api/sync.h"
#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/base/request.h"
#include "game/data/wire/user_car.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {
namespace {

float SecondsSinceStart() { return static_cast<float>(Clock::RealTime()); }

// The placements share one event code, so the type in the payload is what tells them apart. Config
// and progress aren't checked here: a listener can get an ad in which either is null.
void RouteAd(TypedRewardedAd::RewardType type, const Shared<AdConfig>& config,
             const Shared<AdProgress>& progress) {
    const auto ad = Make<RewardedAd>();
    ad->config = config;
    ad->playerdata = progress;
    EventRouter::Route(GameEventCode::Network_ReceivedRewardedAd, Make<TypedRewardedAd>(type, ad));
}

// In this order: progress in an event counts before the event itself.
void RouteState(const SyncResponse& state) {
    using Code = GameEventCode;
    EventRouter::Route(Code::Network_ReceivedLiveConfigData, state.configVars);
    EventRouter::Route(Code::Network_ReceivedUserCars, state.userCars);
    EventRouter::Route(Code::Network_ReceivedFuelRegenTime, state.fuelRegenTime);
    EventRouter::Route(Code::Network_ReceivedFuel, state.fuel);
    EventRouter::Route(Code::Network_ReceivedUserTiers, state.userTiers);
    EventRouter::Route(Code::Network_ReceivedDailyRewardConfig, state.dailyGiftConfig);
    EventRouter::Route(Code::Network_ReceivedDailyReward, state.dailyGift);
    EventRouter::Route(Code::Network_ReceivedUserAugments, state.userAugments);
    EventRouter::Route(Code::Network_ReceivedUserResources, state.userResources);
    EventRouter::Route(Code::Network_ReceivedOffers, state.offers);
    EventRouter::Route(Code::Network_ReceivedOfferReceipts, state.offerReceipts);
    EventRouter::Route(Code::Network_ReceivedEventLinkedOffers, state.eventLinkedOfferHistory);
    EventRouter::Route(Code::Network_ReceivedUnequippedCustomisations, state.unequippedCustomisations);
    EventRouter::Route(Code::Network_ReceivedManufacturerFusionCredits, state.fusionCredits);
    // Four pairs follow this rule, for ladders, PVG, smash and milestones: the player's data goes
    // first, then the events it belongs to.
    EventRouter::Route(Code::Network_ReceivedPVELaddersPlayerData, state.ladderPlayerData);
    EventRouter::Route(Code::Network_ReceivedPVELadders, state.ladderEvents);
    EventRouter::Route(Code::Network_ReceivedPVGConfig, state.pvgConfig);
    EventRouter::Route(Code::Network_ReceivedPVGEventsPlayerData, state.pvgPlayerData);
    EventRouter::Route(Code::Network_ReceivedPVGEvents, state.pvgEvents);
    EventRouter::Route(Code::Network_ReceivedSmashEventsPlayerData, state.smashPlayerData);
    EventRouter::Route(Code::Network_ReceivedSmashEvents, state.smashEvents);
    EventRouter::Route(Code::Network_ReceivedMilestoneEventsPlayerData, state.milestonePlayerData);
    EventRouter::Route(Code::Network_ReceivedMilestoneEvents, state.milestoneEvents);
    EventRouter::Route(Code::Network_ReceivedCarLiveData, state.carLiveData);
    EventRouter::Route(Code::Network_ReceivedResourceShopItem, state.resourceShopData);
    EventRouter::Route(ClubEventCode::Network_ReceivedUserClub, state.club);
    EventRouter::Route(ClubEventCode::Network_ReceivedClubsConfig, state.clubsConfig);
    EventRouter::Route(ClubSeasonLeaderboardEventCode::Network_ReceivedClubSeason, state.clubSeason);
    EventRouter::Route(ClubSeasonLeaderboardEventCode::Network_ReceivedClubSeasonReward,
                       state.clubSeasonRewards);
    EventRouter::Route(BattlePassEventCode::Network_ReceivedBattlePass, state.battlePass);
    EventRouter::Route(BattlePassEventCode::Network_ReceivedBattlePassPlayerData, state.battlePassPlayerData);
    using Ad = TypedRewardedAd::RewardType;
    RouteAd(Ad::Fuel, state.rewardedAdFuelConfig, state.rewardedAdFuel);
    RouteAd(Ad::Gold, state.rewardedAdGoldConfig, state.rewardedAdGold);
    RouteAd(Ad::Cash, state.rewardedAdCashConfig, state.rewardedAdCash);
    RouteAd(Ad::PVGRematch, state.rewardedAdPvGRematchConfig, state.rewardedAdPvGRematch);
    RouteAd(Ad::PVGTicket, state.rewardedAdPvGTicketConfig, state.rewardedAdPvGTicket);
    RouteAd(Ad::Rematch, state.rewardedAdRematchConfig, state.rewardedAdRematch);
    EventRouter::Route(Code::Network_ReceivedFTUEProgress, state.ftueProgress);
    // Goes out after the parts themselves. ReceiveSync sets m_syncSucceeded only after this, so a
    // listener that runs at once still reads false there.
    EventRouter::Route(Code::Network_SyncSucceeded, SecondsSinceStart());
}

// Only these three parts are required. Others may be missing and are routed all the same, so their
// listeners must cope with that.
bool ValidSyncResponseReceived(const SyncResponse& response) {
    return response.user && response.fuel && !response.userTiers.IsEmpty();
}

}  // namespace

// When m_syncRequested falls back to false, exactly one of m_syncSucceeded and m_syncFailed is
// true. m_syncMalformed then tells an unusable answer from a missing one.
Routine Game::DoSync() {
    m_syncRequested = true;
    m_syncSucceeded = m_syncFailed = m_syncMalformed = false;
    if (!VantorCore::IsInternetAvailable()) {
        // No event is routed on this path; offline, the flags alone tell of the failure.
        m_syncFailed = true;
    } else {
        // Stays on for both tries and is switched off after the loop. A new early exit from the
        // loop would have to switch it off, too.
        VantorBackend::Get()->SetMinimumRequestRequeues(true);
        EventRouter::Route(GameEventCode::Network_SyncStarted, SecondsSinceStart());
        // Runs twice at most. If reports are still kept when the first answer arrives, that answer
        // is dropped, neither flag is set and a second pass begins; that one takes its answer
        // whatever is still kept, so the loop can't go on for ever.
        for (bool isLastTry = false; !m_syncSucceeded && !m_syncFailed; isLastTry = true) {
            SendKeptRequests();
            // At once, so that no later response is overwritten by this one. Reports that are still kept may have been
            // given up before the line came back: they go once more, and the state with what they bring comes after them.
            const auto receive = [=, this](game::SyncResponse& state) {
                if (isLastTry || KeptRequest::OfPlayer().empty())
                    ReceiveSync(Shared<game::SyncResponse>(&state));
            };
            const auto response = co_await Request(Api::Sync, kQuiet).OnSuccess(this, receive);
            // Covers a request without an answer. For a malformed one ReceiveSync has already
            // routed the event, so a failure is announced once.
            if (!response) EventRouter::Route(GameEventCode::Network_SyncFailed, SecondsSinceStart());
            // The |= keeps a failure that ReceiveSync has set. An answer dropped on the first try
            // adds none, which is what lets the second try happen.
            m_syncFailed |= !m_syncSucceeded && (isLastTry || !response);
        }
        VantorBackend::Get()->SetMinimumRequestRequeues(false);
    }
    // For this tenth of a second the outcome can already be read while the sync still counts as
    // requested.
    co_await RealSeconds(0.1);
    m_syncRequested = false;
}

// Whoever waits for the sync looks at its failure, so an answer that can't be used is one, too.
void Game::ReceiveSync(const Shared<game::SyncResponse>& response) {
    // A malformed answer is turned away before anything is stored or routed, so the state of an
    // earlier sync stays whole.
    if (!ValidSyncResponseReceived(*response)) {
        EventRouter::Route(GameEventCode::Network_SyncFailed, SecondsSinceStart());
        Debug::LogError(
            "Game:DoSync - received a malformed sync response. Please reset your save from the debug menu.");
        m_syncMalformed = m_syncFailed = true;
        return;
    }
    // Stored before routing, so that a listener which looks at m_syncResponse meets the new state
    // and not the previous one.
    m_syncResponse = response;
    RouteState(*response);
    SetupCustomisationsData();
    // Set last, because DoSync's loop takes it as the sign that the state has been handed out and
    // the customisations are set up.
    m_syncSucceeded = true;
}

}  // namespace torvex::game
