#include "game/events/rewarded_ads_manager.h"

#include "game/audio/audio_manager.h"

namespace torvex::game {

DESCRIBE(RewardedAdsManager, EventSubscriber) {}

void RewardedAdsManager::Subscribe() {
    using enum GameEventCode;
    for (const GameEventCode code :
         {Network_ReceivedRewardedAd, Network_PVGRematchAdCompleted, Network_RaceRematchAdCompleted})
        SubscribeTo(code, [this](const Value& payload) { Receive(payload); });
}

void RewardedAdsManager::Receive(const Value& payload) {
    const Shared<TypedRewardedAd> typed = payload.If<Shared<TypedRewardedAd>>().value_or(nullptr);
    if (typed && !m_ads.insert_or_assign(typed->type, typed->ad).second)
        EventRouter::Route(GameEventCode::RewardedAd_RewardedAdChanged, typed);
}

Duration RewardedAdsManager::CalculateTimeUntilNextAd(RewardType type, DateTime now) const {
    const auto found = m_ads.find(type);
    const Shared<RewardedAd> ad = found == m_ads.end() ? nullptr : found->second;
    if (!ad || !ad->config || !ad->playerdata) return {};
    const AdConfig& config = *ad->config;
    const bool isCapped = ad->playerdata->numAdsWatched == config.cap;
    const auto& since = isCapped ? ad->playerdata->firstAdWatchedInPeriod : ad->playerdata->lastAdWatched;
    if (!since || (isCapped && config.IsPeriodOver(*since, now))) return {};
    return std::max(since->AddSeconds(isCapped ? config.capPeriod : config.cooldown) - now, Duration());
}

bool RewardedAdsManager::PlayAdForReward(RewardType type) {
    using enum GameEventCode;
    static const std::map<RewardType, GameEventCode> kWatched{
        {RewardType::PVGRematch, Network_ReceivedPVGRematch},
        {RewardType::PVGTicket, Network_ReceivedPVGTicket},
        {RewardType::Rematch, Network_ReceivedAdRematch}};
    if (!showVideo || !kWatched.contains(type)) {
        Debug::LogWarning("RewardedAdsManager:PlayAdForReward - no ad zone found for reward type: {0}",
                          NameOf(type));
        return false;
    }
    AudioManager::StopMusic();
    EventRouter::Route(RewardedAd_RewardedAdStarted);
    showVideo([manager = Ref(this), watched = kWatched.at(type)](bool isWatched) {
        if (manager) manager->Start(TellInNextFrame(isWatched ? watched : RewardedAd_RewardedAdFailed));
    });
    return true;
}

Routine RewardedAdsManager::TellInNextFrame(GameEventCode code) {
    co_await NextFrame();
    EventRouter::Route(code);
}

}  // namespace torvex::game
