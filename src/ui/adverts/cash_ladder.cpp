/*
 * Shows the ladder of cash adverts on a hub button and in a popup. Neither keeps the player's
 * progress: CurrentRound works it out afresh from the adverts manager and the server's clock, and
 * both redraw from it about once a second. A click on the button plays the first advert of a round
 * directly; once one has been watched, it opens the popup instead. The popup closes when its round
 * runs out or when an advert leaves the player waiting for the next one.
 */
#include "ui/adverts/cash_ladder.h"

#include "core/events/game_event_codes.h"
#include "core/time_text.h"
#include "game/base/game.h"
#include "game/data/api/offers.h"
#include "game/player/user_tier_manager.h"
#include "game/shop/rewarded_ads_manager.h"
#include "ui/crates/crate_tab.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

constexpr auto kCashAd = RewardedAdsManager::RewardType::Cash;

// Where the player stands. A round that has run out counts as not begun.
struct Round {
    Shared<LadderRewardedAdGameConfig> ladder;  // none without adverts for the player's tier
    int cap = 0, watched = 0;
    Duration untilNext;                  // zero when an advert may be watched now
    std::optional<Duration> untilReset;  // none before the first advert
};

// An empty Round, with no ladder and a cap of 0, stands for an advert that is missing, has no
// config or has a cap below 1.
Round CurrentRound() {
    const Shared<RewardedAd> ad = Game::RewardedAdsManager()->GetRewaredAdForType(kCashAd);
    if (!ad || !ad->config || ad->config->cap < 1) return {};
    const AdConfig& config = *ad->config;
    Round round;
    round.ladder = CashLadderOf(config, Game::UserTierManager()->CurrentCampaignTier());
    round.cap = config.cap;
    const DateTime now = Game::ServerUtcDateTime();
    round.untilNext = ad->UntilNext(now);
    const auto first = ad->playerdata ? ad->playerdata->firstAdWatchedInPeriod : std::nullopt;
    // The stored count belongs to the old period once that is over, so watched stays 0 and
    // untilReset empty. Past this line playerdata can't be null, since first came from it.
    if (!first || config.IsPeriodOver(*first, now)) return round;

    round.watched = ad->playerdata->numAdsWatched;
    round.untilReset = config.EndOfPeriod(*first) - now;
    return round;
}

}  // namespace

DESCRIBE(OpenRewardedAdsButton, Component) {
    FIELDS(m_adsButton, m_label, m_advertsLabel);
    OPERATIONS(OnButtonClicked);
}
DESCRIBE(RewardedAdsRewardPanel, Component) {
    FIELDS(m_prizeImage, m_rewardLabel, m_rewardIndex, m_completePanel, m_activePanel);
}
DESCRIBE(RewardedAdsPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_cashRewardPanels, m_lootCrateRewardPanel, m_cashRewardSpriteName,
           m_resetTimerLabel);
    OPERATIONS(OnWatchAdClicked);
}

// ---------------------------------------------------------------- the hub's button

void OpenRewardedAdsButton::OnUpdate() {
    if (Game::Exists() && Clock::RealTime() >= m_nextUpdateTime) RefreshData();
}

void OpenRewardedAdsButton::RefreshData() {
    m_nextUpdateTime = Clock::RealTime() + 1;
    const Round round = CurrentRound();
    int64_t cash = 0;
    if (round.ladder)
        for (const int32_t amount : round.ladder->rewardAmount) cash += amount;
    const bool isWaiting = round.untilNext > Duration();
    const bool isActive = round.ladder && !isWaiting && Game::RewardedAdsManager()->IsRewardedAdReadyToPlay();
    // While the player waits or a round is running, the button stays in view but can't be clicked
    // unless an advert is ready.
    SetActive(m_adsButton, isActive || isWaiting || round.untilReset);
    SetInteractable(m_adsButton, isActive);
    SetText(m_label, isWaiting ? ToLongString(round.untilNext) : FormatGain(cash));
    // The count is held to the cap: 6 watched of 5 reads 5/5. Before the first advert the cap
    // stands alone.
    const std::string adverts = round.watched > 0
                                    ? Format("{0}/{1}", std::min(round.watched, round.cap), round.cap)
                                    : std::to_string(round.cap);
    SetText(m_advertsLabel, LocaliseFormat(Parse<LocalisationKeys>("REWARDED_ADS_COUNT"), adverts));
}

void OpenRewardedAdsButton::OnButtonClicked() {
    if (CurrentRound().watched == 0)
        Game::RewardedAdsManager()->PlayAdIfOnline(kCashAd);
    else
        Navigation::OpenPopup(PopupNames::RewardedAdsPopup);
}

// ---------------------------------------------------------------- the ladder

void RewardedAdsRewardPanel::RefreshData(const std::string& prize, const std::string& picture, int step,
                                         int adsWatched) {
    SetText(m_rewardLabel, prize);
    SetText(m_rewardIndex, FormatAmount(step + 1));
    LoadPicture(m_prizeImage, picture, ScreenImageFlags::Reward);
    // With 2 adverts watched, steps 0 and 1 are complete, step 2 is active and step 3 is neither.
    SetActive(m_completePanel, step < adsWatched);
    SetActive(m_activePanel, step == adsWatched);
}

void RewardedAdsPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    m_isRoundRunning = CurrentRound().untilReset.has_value();
    UpdateRewardPanels();
}

void RewardedAdsPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SubscribeTo(GameEventCode::RewardedAd_RewardedAdChanged, &RewardedAdsPopup::OnRewardedAdChanged);
}

void RewardedAdsPopup::OnUpdate() {
    if (!IsOpen() || Clock::RealTime() < m_nextUpdateTime) return;
    UpdateRewardPanels();
    // std::exchange stores the new state and returns the old one, so this closes on the change
    // from running to over. A popup opened before a round began stays open.
    if (std::exchange(m_isRoundRunning, CurrentRound().untilReset.has_value()) && !m_isRoundRunning) Close();
}

void RewardedAdsPopup::UpdateRewardPanels() {
    m_nextUpdateTime = Clock::RealTime() + 1;
    const Round round = CurrentRound();
    SetText(m_resetTimerLabel, round.untilReset ? LocaliseFormat(LocalisationKeys::REWARDED_ADS_RESET,
                                                                 ToLongString(*round.untilReset))
                                                : "");
    // The panels keep what they last showed.
    if (!round.ladder) return;

    int step = 0;
    FillRows(m_cashRewardPanels, round.ladder->rewardAmount,
             [&](RewardedAdsRewardPanel& panel, int32_t cash) {
                 panel.RefreshData(FormatAmount(cash), m_cashRewardSpriteName, step++, round.watched);
             });
    // The crate comes after the cash: step has been counted up by the rows, so after three amounts
    // it is 3 and the crate's label reads 4.
    const Shared<LootCrateData> crate = LootCratesDatabase::GetLootCrateByGUID(round.ladder->lootCrateId);
    SetActive(m_lootCrateRewardPanel, crate != nullptr);
    if (crate)
        m_lootCrateRewardPanel->RefreshData(Localise(CrateTitleOf(crate->m_type)),
                                            CratePictureOf(crate->m_type), step, round.watched);
}

void RewardedAdsPopup::OnRewardedAdChanged(const Value& payload) {
    // A payload of another type becomes null and ends in the error, as does an advert that isn't
    // for cash.
    const auto ad = payload.If<Shared<TypedRewardedAd>>().value_or(nullptr);
    if (!ad || ad->type != kCashAd)
        return Debug::LogError(
            "RewardAdsPopup: OnRewardedAdChanged expected to receive a RewardedAdsManager.TypedRewardedAd of "
            "type cash.");
    if (CurrentRound().untilNext > Duration())
        Close();
    else
        UpdateRewardPanels();
}

void RewardedAdsPopup::OnWatchAdClicked() { Game::RewardedAdsManager()->PlayAdIfOnline(kCashAd); }

}  // namespace torvex::game
