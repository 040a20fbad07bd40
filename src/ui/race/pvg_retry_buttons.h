// Another race against the same ghost, for gold or for an advert: two buttons, on the pause and after a loss.
#pragma once

#include "engine/uikit/label.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "game/base/game.h"
#include "game/data/events/pvg_event.h"
#include "game/data/wire/rewarded_ads.h"

namespace torvex::game {

class PvGRetryButtons : public EventSubscriber {
    REGISTERED(PvGRetryButtons)
public:
    enum class Way { Retry, Rematch };  // a retry breaks the running race off, a rematch follows its result

    // For the pending race. The screen has other ways on, and says when one of them is taken. Once the backend has let
    // the race start, it loads the track.
    void Show(Way way, std::function<bool()> isScreenBusy, std::function<void()> loadTrack);
    void Hide() { SetShown(false); }
    bool IsBusy() const { return m_request.IsRunning(); }

    void OnEnable() override;
    void OnDisable() override { Unsubscribe(); }
    void OnUpdate() override { UpdatePVGRetryForAdWatchButton(false); }

    // ---- pressed
    void OnPvGRetryForGold();
    void OnPvGRetryForAdWatch();

private:
    using Payment = TypedRewardedAd::RewardType;

    void SetShown(bool isShown);
    bool CanTakeWish() const { return !IsBusy() && !(m_isScreenBusy && m_isScreenBusy()); }
    void UpdatePVGRetryForAdWatchButton(bool isForced);
    void SetPvgRetryRequested(bool isRequested);
    void UpdatePvgRetryButtonsInteractivity();
    void OnRewardedAdFailed();
    void OnRaycastAndBack();
    void OnPVGRematchAdCompleted();
    void DoPvGRetryForReward(Payment payment);
    Routine DelayedPvGRetryForReward(Payment payment, Shared<PvGEvent> event);

    Ref<VantorButton> m_pvgRetryForGoldButton, m_pvgRetryForAdWatchButton;
    Ref<Label> m_pvgRetryForGoldButtonLabel, m_pvgRetryForAdWatchButtonLabel;

    Way m_way = Way::Retry;
    std::function<bool()> m_isScreenBusy;
    std::function<void()> m_loadTrack;
    RoutineHandle m_request;                              // one at a time, or the player would pay twice
    double m_pvgRetryForAdWatchButtonNextUpdateTime = 0;  // real time; 0 before it was first shown
    bool m_pvgRetryAdAvailable = false;
    bool m_pvgRetryRequested = false;  // he is being asked, the advert plays, or the request is on its way
};

}  // namespace torvex::game
