// What the popups that reveal rewards as cards are opened with.
#pragma once

#include "engine/uikit/screens/popup_base.h"
#include "game/base/analytics.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/events/live_event.h"
#include "game/data/reward_item_data.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

bool HasRefunds(const Shared<Refunds>& refunds);

struct RewardsPopupData : VantorPopupData {
    REGISTERED(RewardsPopupData)
public:
    static void Show(const List<Shared<RewardItemData>>& rewards, const Shared<Refunds>& refunds = nullptr);

    List<Shared<RewardItemData>> m_rewards;  // in the order of their reveal
    Shared<Refunds> m_refunds;
    int32_t CashForClubPoints = 0;  // above 0, the popup about converted club points follows
    LocalisationKeys m_rewardsTitleKey = LocalisationKeys::None;
    bool m_isOfferWall = false;  // has a title of its own
    std::function<void()> m_closeCallback;

    // Of a claimed offer, which its screen shows again while claims are left.
    Shared<Offer> m_sourceOffer;
    Shared<OfferReceipt> m_sourceOfferReceipt;
    Shared<EventBase> m_sourceOfferLinkedEvent;
    Analytics::Offer::Location m_sourceOfferLocation = Analytics::Offer::Location::Unknown;
};

struct LevelUpRewardPopupData : VantorPopupData {
    REGISTERED(LevelUpRewardPopupData)
public:
    int32_t m_previousLevel = 0;
    List<Shared<RewardItemData>> m_rewards;
    Shared<Refunds> m_refunds;
};

struct RefundedResourcesPopupData : VantorPopupData {
    REGISTERED(RefundedResourcesPopupData)
public:
    static void Show(const Shared<Refunds>& refunds, std::function<void()> closeCallback,
                     int32_t cashForClubPoints = 0);

    Shared<Refunds> m_refunds;
    std::function<void()> CloseCallback;
    int32_t CashForClubPoints = 0;  // above 0, the popup about converted club points follows
};

struct ConvertedClubPointsPopupData : VantorPopupData {
    REGISTERED(ConvertedClubPointsPopupData)
public:
    static void Show(int32_t cash, std::function<void()> closeCallback);

    int32_t CashAwarded = 0;
    std::function<void()> CloseCallback;
};

struct LootCrateRewardPopupData : VantorPopupData {
    REGISTERED(LootCrateRewardPopupData)
public:
    static void Show(LootType type, const List<Shared<RewardItemData>>& rewards,
                     const Shared<Refunds>& refunds);

    LootType m_lootType = LootType::Gold;  // how the crate looks
    List<Shared<RewardItemData>> m_rewards;
    Shared<Refunds> m_refunds;
};

}  // namespace torvex::game
