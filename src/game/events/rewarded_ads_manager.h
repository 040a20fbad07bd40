// Adverts that the player may watch instead of paying: when the next one may come, and what follows it.
#pragma once

#include "engine/engine.h"
#include "game/data/wire/rewarded_ads.h"

namespace torvex::game {

class RewardedAdsManager : public EventSubscriber {
    REGISTERED(RewardedAdsManager)
public:
    using RewardType = TypedRewardedAd::RewardType;

    // Shows a video and then tells whether it was watched to its end. Installed by the device's advert service.
    std::function<void(std::function<void(bool isWatched)> done)> showVideo;

    Duration CalculateTimeUntilNextAd(RewardType type, DateTime now) const;  // zero for now
    bool IsRewardedAdReadyToPlay() const { return static_cast<bool>(showVideo); }
    // For another try or a ticket. Whoever asks hears of the end by an event, and claims the reward himself.
    bool PlayAdForReward(RewardType type);

protected:
    void Subscribe() override;

private:
    void Receive(const Value& payload);
    static Routine TellInNextFrame(GameEventCode code);

    std::map<RewardType, Shared<RewardedAd>> m_ads;
};

}  // namespace torvex::game
