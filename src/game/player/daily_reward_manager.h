// The daily gift: its calendar, the player's place in it, and the claim.
#pragma once

#include "game/base/request.h"
#include "game/data/reward_item_data.h"
#include "game/data/wire/gifts.h"

namespace torvex::game {

struct DailyGiftResponse;

class DailyRewardManager : public EventSubscriber {
    REGISTERED(DailyRewardManager)
public:
    // Before the first sync there is no calendar and no gift.
    const Shared<game::DailyRewardConfig>& DailyRewardConfig() const { return m_dailyRewardConfig; }
    Shared<DailyRewardPrize> NextReward() const { return m_dailyReward ? m_dailyReward->nextGift : nullptr; }
    int32_t TotalRewardsClaimed() const { return m_dailyReward ? m_dailyReward->totalGiftsClaimed : 0; }
    Duration TimeToNextReward() const;  // zero or less when it is due
    bool IsRewardAvailable() const { return NextReward() && TimeToNextReward() <= Duration(); }
    bool IsCarRewardNext() const { return NextReward() && NextReward()->type == RewardType::Car; }
    game::DailyRewardConfig::PrizeFocus GetNextPrizeFocus() const;

    struct Claim {
        RewardItemData::Items rewards;  // none for another payload
        Shared<Refunds> refunds;
    };
    static Claim ReadClaim(const Value& payload);  // of DailyReward_DailyRewardClaimed
    // Locks the top bar. Whoever shows the prizes of DailyReward_DailyRewardClaimed unlocks it.
    void ClaimDailyReward(std::function<void()> onResponse = nullptr);

    // ---- for developers
    void DebugUnlockNextDailyReward();
    bool IsWaitingForDebugUnlock() const { return m_debugUnlockRequest.IsWaiting(); }

protected:
    void Subscribe() override;

private:
    void OnClaimed(const DailyGiftResponse& response);
    bool HaveGoalsProgressed() const;

    Shared<game::DailyRewardConfig> m_dailyRewardConfig;
    Shared<DailyReward> m_dailyReward;
    RequestHandle m_debugUnlockRequest;
};

}  // namespace torvex::game
