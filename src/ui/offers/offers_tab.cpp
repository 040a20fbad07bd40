/*
 * Builds the shop's list of offers and keeps it up to date on game events. RefreshShopOffers
 * filters the available offers, CreateScrollerData joins them with the season pass and the daily
 * gift, and the scroll rect shares the resulting vector with its rows. A row picks its tile by the
 * entry's type once it is given an index. Events that change what belongs in the list rebuild it;
 * the others only touch the existing rows.
 */
#include "ui/offers/offers_tab.h"

#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/base/game_live_config_manager.h"
#include "game/player/daily_reward_manager.h"
#include "game/player/torvex_pass_manager.h"
#include "game/popups/rewards_popup_data.h"
#include "game/shop/offers_manager.h"
#include "ui/daily/daily_rewards.h"
#include "ui/main/screen_manager.h"
#include "ui/offers/offer_claims.h"
#include "ui/season_pass/pass_tile.h"

namespace torvex::game {
namespace {

using ItemType = OffersScrollerItem::ItemType;

void AddTorvexPassOffers(ShopOffersOverlay::Entries& entries) {
    const TorvexPassManager& pass = *Game::TorvexPassManager();
    if (!pass.IsPassActive()) return;
    const bool isPro = pass.IsProUnlocked(), isVeteranOffered = pass.IsVeteranAvailable();
    // With veteran available, a player without pro gets two tiles, veteran and pro, and one with
    // pro gets only the upgrade. Without veteran, pro is offered alone, or nothing if it is
    // already unlocked.
    if (isVeteranOffered)
        entries.push_back({isPro ? ItemType::TorvexPassVeteranUpgrade : ItemType::TorvexPassVeteran});
    if (!isPro) entries.push_back({ItemType::TorvexPassPro});
}

}  // namespace

DESCRIBE(OffersScrollerItem, VantorScrollerItem) {
    FIELDS(m_offerItem, m_torvexPassPro, m_torvexPassVeteran, m_torvexPassVeteranUpgrade, m_dailyReward);
}
DESCRIBE(OffersScrollRect, VantorScrollRect) {}
DESCRIBE(ShopOffersOverlay, VantorScreenBase) {
    FIELDS(m_storeUnavailablePanel, m_scrollRect, m_noOffersPanel, m_dailyRewardPriority);
}

// ---------------------------------------------------------------- a row

void OffersScrollerItem::Init(const Entries& entries, OfferItem::Location location) {
    // Only stores the list: the tiles change in OnIndexChanged, which reads it, so this has to
    // come first.
    m_dataList = entries;
    m_offerLocation = location;
}

void OffersScrollerItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    // An index outside the list, or a row without a list, leaves the tiles as they are. std::ssize
    // is signed, which keeps the comparison with an int sound.
    if (!m_dataList || index < 0 || index >= std::ssize(*m_dataList)) return;
    const Data& entry = (*m_dataList)[static_cast<size_t>(index)];
    // Switches the tile on or off and returns true only if it exists and is wanted. Because each
    // call also hides a tile that doesn't match, the five checks below must all run and can't be
    // chained with else.
    const auto show = [&](const auto& tile, ItemType type) {
        SetActive(tile, entry.ItemType == type);
        return tile && entry.ItemType == type;
    };
    if (show(m_torvexPassVeteran, ItemType::TorvexPassVeteran)) m_torvexPassVeteran->Refresh();
    if (show(m_torvexPassVeteranUpgrade, ItemType::TorvexPassVeteranUpgrade))
        m_torvexPassVeteranUpgrade->Refresh();
    if (show(m_torvexPassPro, ItemType::TorvexPassPro)) m_torvexPassPro->Refresh();
    if (show(m_offerItem, ItemType::Offer)) m_offerItem->Init(entry.Offer, m_offerLocation);
    if (show(m_dailyReward, ItemType::DailyReward)) m_dailyReward->Refresh();
}

void OffersScrollerItem::RefreshDailyRewardButton() {
    // This is called on every row, and only one whose gift tile is on has something to redraw.
    if (m_dailyReward && m_dailyReward->GetNode()->IsActive()) m_dailyReward->Refresh();
}

// The other tiles count down only while they are shown.
void OffersScrollerItem::StopUpdating() {
    if (m_offerItem) m_offerItem->StopUpdating();
}

void OffersScrollerItem::EnableParticles(bool enableParticles) {
    if (m_offerItem && m_offerItem->GetNode()->IsActive()) m_offerItem->EnableParticles(enableParticles);
}

void OffersScrollerItem::OnStoreAvailable() {
    if (m_offerItem && m_offerItem->GetNode()->IsActive()) m_offerItem->OnStoreAvailable();
    // The pass tiles get just their cost text again, not a full Refresh.
    for (const auto& tile : {m_torvexPassPro, m_torvexPassVeteran, m_torvexPassVeteranUpgrade})
        if (tile && tile->GetNode()->IsActive()) tile->SetCostText();
}

// ---------------------------------------------------------------- the list

void OffersScrollRect::Init(std::vector<OffersScrollerItem::Data> entries, OfferItem::Location location) {
    // Each refresh makes a new vector. The rows share ownership of the old one, so it stays alive
    // until the last of them has been given its successor.
    m_dataList = std::make_shared<std::vector<OffersScrollerItem::Data>>(std::move(entries));
    m_offersLocation = location;
    // The rows that exist get the new list before the count and the content are refreshed, so that
    // an index they receive from then on is looked up in the right entries.
    ForEachRow([this](OffersScrollerItem& row) { row.Init(m_dataList, m_offersLocation); });
    SetItemCount(static_cast<int>(m_dataList->size()));
    RefreshContent();
}

void OffersScrollRect::OnItemInstantiated(const Ref<VantorScrollerItem>& item) {
    // A row made after Init was not reached by its loop, so it gets the current list here. Before
    // the first Init that is an empty vector, not null.
    item.As<OffersScrollerItem>()->Init(m_dataList, m_offersLocation);
}

void OffersScrollRect::ForEachRow(const std::function<void(OffersScrollerItem&)>& act) {
    for (const Ref<VantorScrollerItem>& item : Items()) act(*item.As<OffersScrollerItem>());
}

// ---------------------------------------------------------------- the tab

List<Shared<Offer>> ShopOffersOverlay::FilterValidOffers(const List<Shared<Offer>>& offers) {
    using enum OfferPlacementType;
    const auto valid = List<Shared<Offer>>::New();
    for (const Shared<Offer>& offer : offers)
        if (offer->placementType != CarStoreUpsell && offer->placementType != EventUpsell &&
            offer->placementType != PreEventEntry)
            valid.Add(offer);
    return valid;
}

ShopOffersOverlay::Entries ShopOffersOverlay::CreateScrollerData(const List<Shared<Offer>>& offers,
                                                                 int32_t dailyRewardPriority) {
    Entries entries;
    // The pass tiles go in first, so they stand above the offers and the gift whatever the
    // priorities are.
    AddTorvexPassOffers(entries);
    bool hasGift = false;
    for (const Shared<Offer>& offer : offers) {
        // The gift goes in once, before the first offer strictly below the threshold. With
        // priorities 90, 50 and 10 and a threshold of 50, it lands between 50 and 10.
        if (!hasGift && offer->priority < dailyRewardPriority) {
            entries.push_back({ItemType::DailyReward});
            hasGift = true;
        }
        entries.push_back({ItemType::Offer, offer});
    }
    // No offer was below the threshold, or there were no offers: the gift closes the list. It is
    // thus always present exactly once.
    if (!hasGift) entries.push_back({ItemType::DailyReward});
    return entries;
}

void ShopOffersOverlay::RefreshShopOffers() {
    const Shared<LiveConfigVars> live = Game::LiveConfigVars();
    // A live value of -1 counts as not set and falls back to the field; 0 is a real threshold.
    const int32_t priority =
        live && live->ShopDailyRewardPriority != -1 ? live->ShopDailyRewardPriority : m_dailyRewardPriority;
    // The entries hold at least the daily gift, so the list is never empty and the panel for no
    // offers stays off.
    SetActive(m_scrollRect, true);
    SetActive(m_noOffersPanel, false);
    m_scrollRect->Init(
        CreateScrollerData(FilterValidOffers(Game::OffersManager()->AvailableOffers()), priority),
        OfferItem::Location::Shop);
}

// The flag is ignored, as the choice of entries doesn't depend on the store.
void ShopOffersOverlay::UpdateStoreItems(bool) { RefreshShopOffers(); }

void ShopOffersOverlay::OnWillTransitionIn() {
    ShopIAPOverlay::OnWillTransitionIn();
    ShowWaitingGift();
    SubscribeTo(GameEventCode::Offers_OfferClaimed, [this](const Value& payload) {
        RefreshShopOffers();
        ShowOfferRewards(payload, "ShopOffersOverlay", OfferItem::Location::Shop);
    });
    for (const GameEventCode code :
         {GameEventCode::Offers_OfferTriggered, GameEventCode::Offers_OfferExpired})
        SubscribeTo(code, [this] { RefreshShopOffers(); });
    // These can change which pass tiles belong in the list, not just how they look, so a refresh
    // of the rows wouldn't do.
    for (const BattlePassEventCode code :
         {BattlePassEventCode::BattlePassChanged, BattlePassEventCode::PlayerDataChanged})
        SubscribeTo(code, [this] { RefreshShopOffers(); });
    // Which entries there are stays the same, so the rows are updated in place.
    SubscribeTo(GameEventCode::IAP_StoreAvailable, [this] {
        m_scrollRect->ForEachRow([](OffersScrollerItem& row) { row.OnStoreAvailable(); });
    });
    SubscribeTo(GameEventCode::DailyReward_DailyRewardClaimed, &ShopOffersOverlay::OnDailyRewardClaimed);

    SubscribeTo(VantorUIEventCode::PopupClosed, [](const Value& payload) {
        ReopenOffer(payload.If<Ref<VantorScreenBase>>().value_or(nullptr));
    });
    const auto enableParticles = [this](bool isOn) {
        m_scrollRect->ForEachRow([isOn](OffersScrollerItem& row) { row.EnableParticles(isOn); });
    };
    SubscribeTo(VantorUIEventCode::PopupWillTransitionIn, [enableParticles] { enableParticles(false); });
    SubscribeTo(VantorUIEventCode::PopupHasTransitionedOut, [enableParticles] {
        // Closing one popup above another must not start the particles again while the other is
        // still open.
        if (!ScreenManager::Get()->IsAnyPopupOpen()) enableParticles(true);
    });
}

// The shop's button has said that something is free.
void ShopOffersOverlay::ShowWaitingGift() {
    const auto& entries = m_scrollRect->Entries();
    const auto gift = std::ranges::find(entries, ItemType::DailyReward, &OffersScrollerItem::Data::ItemType);
    // The gift's position in the entries is the place to snap to: after two pass tiles and one
    // offer it is 3. A list without entries yet finds no gift and doesn't move.
    if (gift != entries.end() && Game::DailyRewardManager()->IsRewardAvailable())
        m_scrollRect->Snap(static_cast<float>(gift - entries.begin()));
}

void ShopOffersOverlay::OnHasTransitionedOut() {
    ShopIAPOverlay::OnHasTransitionedOut();
    m_scrollRect->ForEachRow([](OffersScrollerItem& row) { row.StopUpdating(); });
}

void ShopOffersOverlay::OnDailyRewardClaimed(const Value& payload) {
    const auto [rewards, refunds] = DailyRewardManager::ReadClaim(payload);
    if (rewards.Exists()) {
        Game::Get()->AddPendingCarsFromRewards(PendingCarsToReveal::PrizeCars, rewards);
        RewardsPopupData::Show(rewards, refunds);
    }
    // Runs even when the claim brought no rewards, so the button follows the new state in either
    // case.
    m_scrollRect->ForEachRow([](OffersScrollerItem& row) { row.RefreshDailyRewardButton(); });
}

}  // namespace torvex::game
