/*
 * Runs the popups that show rewards and the cash paid for refunds or club points. Each fills
 * itself from m_popupData once its opening payload has come in. They chain through callbacks: a
 * popup opens the next one on top with a callback that closes itself, so the chain unwinds from
 * the last popup back to the first. Callbacks held in the popup data run after the popup's own
 * Close, and at most once.
 */
#include "ui/rewards/rewards_popups.h"

#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/wire/prizes.h"
#include "game/player/user_profile_manager.h"
#include "ui/kit/number_ticker.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/item_icons.h"
#include "ui/rewards/rewards_panel.h"
#include "ui/rewards/sample_rewards.h"

namespace torvex::game {
namespace {

// Anything else is news for all screens, such as another language. It must not restart a reveal or drop a callback.
bool IsOpening(const Value& payload) { return payload.Is<List<Value>>(); }

// The callback is emptied before it runs, so a second close, even one made from inside the
// callback, finds nothing to call. An empty callback is skipped.
void RunOnce(std::function<void()>& callback) {
    if (const auto run = std::exchange(callback, nullptr)) run();
}

}  // namespace

DESCRIBE(RewardsPopup, VantorScreenBase) { FIELDS(m_blurredImage, m_rewardsTitle, m_rewardsPanel); }
DESCRIBE(LevelUpRewardPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_levelText, m_levelRewards, m_rewardsPanel);
    OPERATIONS(OnCloseClicked);
}
DESCRIBE(LevelUpRewardItem, Component) { FIELDS(m_rewardImage, m_rewardText); }
DESCRIBE(RefundedResourceItem, Component) { FIELDS(m_resourceItem, m_resourceName, m_cashRefund); }
DESCRIBE(RefundedResourcesPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_refundedResourceItems);
    OPERATIONS(OnCloseClicked);
}
DESCRIBE(ConvertedClubPointsPopup, VantorScreenBase) { FIELDS(m_blurredImage, m_reasonLabel, m_cashAwardedLabel); }

// ---------------------------------------------------------------- rewards

bool RewardsPopup::HasRefunds() const { return m_popupData && game::HasRefunds(m_popupData->m_refunds); }

bool RewardsPopup::HasCarReward() const {
    return m_popupData && RewardItemData::HasCar(m_popupData->m_rewards);
}

void RewardsPopup::RefreshContent(const Value& payload) {
    if (!IsOpening(payload)) return;
    BlurredPopupBase::RefreshContent(payload);
    // Without rewards the panel is hidden and gets no data, so no animation will end;
    // OnHasTransitionedIn moves on instead.
    SetActive(m_rewardsPanel, HasRewards());
    if (!m_popupData) return;

    if (HasRewards()) m_rewardsPanel->RefreshData(m_popupData->m_rewards);
    // An offer wall's title wins over the key in the data. A key of None hides the title.
    const LocalisationKeys title = m_popupData->m_isOfferWall ? LocalisationKeys::TITLE_OFFERWALL_REWARD
                                                              : m_popupData->m_rewardsTitleKey;
    SetActive(m_rewardsTitle, title != LocalisationKeys::None);
    SetText(m_rewardsTitle, Localise(title));
}

void RewardsPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    // The panel routes this event when it has no crate animator, after the last reward has been
    // hidden.
    SubscribeTo(GameUIEventCode::RewardsAnimationFinished, [this] { ShowWhatFollows(); });
}

void RewardsPopup::OnHasTransitionedIn() {
    BlurredPopupBase::OnHasTransitionedIn();
    // Waits until the popup has fully arrived, so that the next popup or the close doesn't start
    // in the middle of the transition.
    if (!HasRewards()) ShowWhatFollows();
}

void RewardsPopup::OnBackButton() {
    // Back counts as a tap on the panel, so it moves the reveal on and doesn't close the popup.
    if (HasRewards()) m_rewardsPanel->OnTapButton();
}

// Refunds come first and take the club point cash along. With refunds and 1,500 for club points,
// the refunds popup opens the club points popup when it is closed; closing that one closes the
// refunds, and their callback then calls ClosePopup here. With neither, the popup closes at once.
void RewardsPopup::ShowWhatFollows() {
    // The popup may be gone by the time the callback runs, so it holds a reference to test and not
    // a bare this.
    const auto close = [self = Ref(this)] {
        if (self) self->ClosePopup();
    };
    if (HasRefunds())
        RefundedResourcesPopupData::Show(m_popupData->m_refunds, close, m_popupData->CashForClubPoints);
    else if (HasCashForClubPoints())
        ConvertedClubPointsPopupData::Show(m_popupData->CashForClubPoints, close);
    else
        ClosePopup();
}

// True for less than one second after the last stamp: a popup stamped at 20.0 still counts at
// 20.9, but not at 21.0. It is static, so it can be asked without a popup at hand.
bool RewardsPopup::WasJustOpen() {
    constexpr double kSecondsBetweenTaps = 1;
    return Clock::RealTime() < s_closed + kSecondsBetweenTaps;
}

void RewardsPopup::ClosePopup() {
    s_closed = Clock::RealTime();
    // Holds on to the data across Close, so that the callback can still be reached afterwards,
    // whatever becomes of m_popupData.
    const Shared<Data> data = m_popupData;
    Close();
    if (data) RunOnce(data->m_closeCallback);
}

// The next tap may close the top bar, and then it hears of nothing.
void RewardsPopup::OnWillTransitionOut() {
    BlurredPopupBase::OnWillTransitionOut();
    EventRouter::Route(GameUIEventCode::TopBar_Unlock);
}

void RewardsPopup::OnHasTransitionedOut() {
    BlurredPopupBase::OnHasTransitionedOut();
    // Stamped a second time, so that the second counts from the end of the transition and not from
    // its start.
    s_closed = Clock::RealTime();
}

// ---------------------------------------------------------------- a new level

void LevelUpRewardPopup::RefreshContent(const Value& payload) {
    if (!IsOpening(payload)) return;
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData) return;

    if (m_levelText)
        m_levelText->RefreshData(Game::UserProfileManager()->UserProfile()->level,
                                 m_popupData->m_previousLevel);
    SetActive(m_rewardsPanel, !m_popupData->m_rewards.IsEmpty());
    FillRows(m_levelRewards, m_popupData->m_rewards,
             [](RewardItem& card, const Shared<RewardItemData>& reward) { card.RefreshData(reward); });
}

void LevelUpRewardPopup::OnCloseClicked() {
    // With refunds to show, this popup stays open beneath them and closes when they do.
    if (!m_popupData || !HasRefunds(m_popupData->m_refunds)) return Close();
    RefundedResourcesPopupData::Show(m_popupData->m_refunds, [self = Ref(this)] {
        if (self) self->Close();
    });
}

// ---------------------------------------------------------------- what was paid out as cash

void LevelUpRewardItem::Init(const std::string& picture, const std::string& text) {
    SetText(m_rewardText, text);
    SetVisible(m_rewardImage, !picture.empty());
    LoadPicture(m_rewardImage, picture, ScreenImageFlags::Reward);
}

// The resource must not be null, since its name is read without a test. RefundedResourcesPopup
// passes only those it found.
void RefundedResourceItem::RefreshData(const Shared<UpgradeResourcesData>& resource, int32_t cashRefund) {
    if (m_resourceItem) m_resourceItem->RefreshData(resource);
    SetText(m_resourceName, DisplayNameOf(*resource));
    SetText(m_cashRefund, FormatAmount(cashRefund));
}

void RefundedResourcesPopup::RefreshContent(const Value& payload) {
    if (!IsOpening(payload)) return;
    BlurredPopupBase::RefreshContent(payload);
    // Without refunds the rows are left as they were, and only the error is logged.
    if (!m_popupData || !m_popupData->m_refunds)
        return Debug::LogError(
            "RefundedResourcesPopup:RefreshContent expected to receive a valid Refunds object.");

    std::vector<std::pair<Shared<UpgradeResourcesData>, int32_t>> refunds;
    // An id that the database doesn't know gets no row.
    for (const auto& [id, cash] : m_popupData->m_refunds->userResources)
        if (const auto resource = CarUpgradesDatabase::GetResource(id)) refunds.emplace_back(resource, cash);
    FillRows<RefundedResourceItem>(
        m_refundedResourceItems, "RefundedResourceItem", refunds,
        [](RefundedResourceItem& row, const auto& refund) { row.RefreshData(refund.first, refund.second); });
}

void RefundedResourcesPopup::OnCloseClicked() {
    // Cash of 0 or less closes the popup directly. With 1,500, the club points popup opens first
    // and its callback calls Close here, which in turn runs this popup's own callback.
    if (!m_popupData || m_popupData->CashForClubPoints <= 0) return Close();
    ConvertedClubPointsPopupData::Show(m_popupData->CashForClubPoints, [self = Ref(this)] {
        if (self) self->Close();
    });
}

// The callback is run here and not in OnCloseClicked, so that closing straight away and closing
// after the club points popup both reach it.
void RefundedResourcesPopup::Close() {
    const Shared<Data> data = m_popupData;
    BlurredPopupBase::Close();
    if (data) RunOnce(data->CloseCallback);
}

void ConvertedClubPointsPopup::RefreshContent(const Value& payload) {
    if (!IsOpening(payload)) return;
    BlurredPopupBase::RefreshContent(payload);
    // The reason given depends on whether the player is in a club when the popup opens, not on
    // anything in the payload.
    SetText(m_reasonLabel, Localise(Game::ClubManager()->IsUserInClub()
                                        ? LocalisationKeys::CONVERTED_CLUB_POINTS_BODY
                                        : LocalisationKeys::CONVERTED_CLUB_POINTS_BODY_V2));
    if (m_popupData) SetText(m_cashAwardedLabel, FormatAmount(m_popupData->CashAwarded));
}

void ConvertedClubPointsPopup::Close() {
    // As in the refunds popup, the data is kept so that the callback runs after the base has
    // closed. This callback is what closes the popup beneath.
    const Shared<Data> data = m_popupData;
    BlurredPopupBase::Close();
    if (data) RunOnce(data->CloseCallback);
}

// ---------------------------------------------------------------- samples

namespace {

// The given kind comes first, since the panel reveals rewards in list order; gold and experience
// follow, so a sample also shows the steps and the closing.
Value RevealOf(RewardType first) {
    const auto data = Make<RewardsPopupData>();
    data->m_rewards = {SampleReward(first), SampleReward(RewardType::Gold), SampleReward(RewardType::XP)};
    data->m_rewardsTitleKey = LocalisationKeys::RACERESULTS_BONUS_REWARDS;
    return data;
}

Value NewLevel() {
    const auto data = Make<LevelUpRewardPopupData>();
    // One below the player's present level, so that the popup has a step to show: at level 8 it
    // goes from 7 to 8.
    data->m_previousLevel = Game::UserProfileManager()->UserProfile()->level - 1;
    using enum RewardType;  // no level gives more kinds
    data->m_rewards = RewardItemData::Items::New();
    for (const RewardType type :
         {Cash, Gold, CustomisationCredits, SilverKeys, GoldKeys, ResourceKeys, FusionKeys, Car})
        data->m_rewards.Add(SampleReward(type));
    return data;
}

// Samples with data supply a payload for the named popup, while those with open call the popup's
// own Show. They pass no callback, which RunOnce allows.
const ScreenSample kSamples[] = {
    ScreenSample({.name = PopupNames::RewardsPopup, .data = [] { return RevealOf(RewardType::Car); }}),
    ScreenSample({.name = PopupNames::RewardsPopup,
                  .variant = "cash",
                  .data = [] { return RevealOf(RewardType::Cash); }}),
    ScreenSample({.name = PopupNames::RewardsPopup,
                  .variant = "augment",
                  .data = [] { return RevealOf(RewardType::Augment); }}),
    ScreenSample({.name = PopupNames::RewardsPopup,
                  .variant = "paint",
                  .data = [] { return RevealOf(RewardType::Customisation); }}),
    ScreenSample({.name = PopupNames::LevelUpRewardPopup, .data = NewLevel}),
    ScreenSample({.name = PopupNames::RefundedResourcesPopup,
                  .open = [] { RefundedResourcesPopupData::Show(SampleRefunds(), nullptr); }}),
    ScreenSample({.name = PopupNames::ConvertedClubPointsPopup,
                  .open = [] { ConvertedClubPointsPopupData::Show(1'500, nullptr); }}),
};

}  // namespace

}  // namespace torvex::game
