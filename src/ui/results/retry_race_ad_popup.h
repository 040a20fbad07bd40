// After a run of losses: another try for fuel as usual, or for an advert.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/player/race_event_payload.h"

namespace torvex::game {

class Portrait;

struct RetryRaceAdPopupData : VantorPopupData {
    REGISTERED(RetryRaceAdPopupData)
public:
    Shared<game::RaceEventPayload> RaceEventPayload;
    std::function<void()> OnRaceRetry;  // pays as usual
    std::function<void()> OnRaceStart;  // the backend has granted the rematch
};

class RetryRaceAdPopup : public BlurredPopupBase<RetryRaceAdPopupData> {
    REGISTERED(RetryRaceAdPopup)
public:
    using Data = RetryRaceAdPopupData;

    static bool HasAdRetryAvailable(const Shared<RaceEventPayload>& payload);

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWatchToEarnButtonClicked();
    void OnUseFuelPressed();

private:
    void OnReceivedAdRematchCompleted();
    void OnRewardedAdChanged(const Value& payload);
    static Routine DelayedRaceRematchForAd(Shared<Data> data);

    Ref<Node> m_fuelCostContainer, m_ticketCostContainer;  // hidden when it costs none
    Ref<Label> m_fuelLabel, m_ticketLabel;
    Ref<Portrait> m_characterImage;
    std::string m_characterImageName;
    RoutineHandle m_rematch;
};

}  // namespace torvex::game
