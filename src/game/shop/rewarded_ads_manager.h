// Adverts that the player may watch instead of paying: when the next one may come, and what follows it.
#pragma once

#include "engine/engine.h"
#include "game/base/request.h"
#include "game/data/wire/rewarded_ads.h"
#include "platform/ads/vantor_ads.h"

namespace torvex::game {

struct AdCashResponse;

class RewardedAdsManager : public EventSubscriber {
    REGISTERED(RewardedAdsManager)
public:
    using RewardType = TypedRewardedAd::RewardType;

    void InitializeVantorAds();  // after login, with what the player has consented to

    Shared<RewardedAd> GetRewaredAdForType(RewardType type) const;           // none before the first sync
    Duration CalculateTimeUntilNextAd(RewardType type, DateTime now) const;  // zero for now
    bool IsRewardedAdReadyToPlay() const;
    // False for who is too young for any, and for a kind that is switched off.
    bool HasAdvertsFor(RewardType type) const;
    // Fuel, gold and cash are claimed here. Of another try or a ticket the caller hears by an event, and claims it.
    bool PlayAdForReward(RewardType type);
    void PlayAdIfOnline(RewardType type);      // tells the player when there is no connection
    void NetworkClaimReward(RewardType type);  // a watched advert does this by itself

    // ---- for developers
    bool IsRewardRequested() const { return m_requestedReward != RewardType::None; }
    bool IsDebugRequestOpen(RewardType type) const;  // of one of these two
    void DebugNetworkRemoveCooldown(RewardType type);
    void DebugNetworkResetCapPeriod(RewardType type);

protected:
    void Subscribe() override;

private:
    void Receive(const Value& payload);
    void OnIncentivePerformed(const std::string& reward, int32_t amount);
    Routine DelayedNetworkClaimReward();
    template <class Endpoint>
    void DebugNetworkChangeValue(RewardType type, const Endpoint& endpoint, const char* warning);
    template <class Endpoint, class OnPaid>
    void Claim(RewardType type, const Endpoint& endpoint, OnPaid onPaid);
    static void ReceiveLadderAdRewards(const AdCashResponse& response);
    void OnAdClosed();
    void OnErrorOccurred(VantorAds::ShowAdResult result, const VantorAds::ErrorDescription& error);
    void OnRevenuePaid(const VantorAds::RevenueInfo& revenue);
    void RestartMusic();

    std::map<RewardType, Shared<RewardedAd>> m_ads;
    std::map<RewardType, RequestHandle> m_debugRequests;
    RewardType m_requestedReward = RewardType::None;  // whose advert plays, or whose claim is open
    bool m_musicStopped = false;
};

}  // namespace torvex::game
