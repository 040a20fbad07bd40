/*
 * Runs the season pass screen and its track of prizes. The screen chooses the tab to open, keeps
 * its heading current and chains popups: when one closes, the next waiting prize follows, and when
 * none is left, the pro pass lesson may start. The rewards overlay turns the pass manager's levels
 * and points into one row per level and hands them to the scroll list, whose items read their row
 * back by index. Both redraw on pass events, and the tutorial steps decide which lesson opens.
 */
#include "ui/season_pass/pass_rewards.h"

#include "game/base/game.h"
#include "game/player/ftue_manager.h"
#include "game/player/torvex_pass_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/shortfall_data.h"
#include "ui/kit/elements.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/main/screen_manager.h"
#include "ui/rewards/rewards_popups.h"
#include "ui/season_pass/pass_prizes.h"
#include "ui/season_pass/pro_pass_popup.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Step = FTUEStep;

TorvexPassManager& Pass() { return *Game::TorvexPassManager(); }
FTUEManager& Tutorial() { return *Game::FTUEManager(); }

}  // namespace

DESCRIBE(TorvexPassIntroPopup, VantorScreenBase) { FIELDS(m_blurredImage); }
DESCRIBE(TorvexPassScreen, BlurredScreenBase) {
    FIELDS(m_torvexPassNameText, m_torvexPassIcon, m_overlayToggles, m_firstOpenOverlay, m_defaultOverlay);
}
DESCRIBE(TorvexPassRewardScrollRect, VantorScrollRect) {}
DESCRIBE(TorvexPassRewardScrollItem, VantorScrollerItem) {
    FIELDS(m_freeTierReward, m_proTierReward, m_levelText, m_cpBarImage);
}
DESCRIBE(TorvexPassRewardsOverlay, VantorScreenBase) {
    FIELDS(m_activePassContainer, m_passComingSoonContainer, m_nextLevelContainer, m_seasonLabel,
           m_cpRequirementText, m_nextLevelCostText, m_offer, m_seasonRewards);
    OPERATIONS(OnBuyLevelPressed);
}

// ---------------------------------------------------------------- the screen

void TorvexPassScreen::RefreshContent(const Value& payload) {
    BlurredScreenBase::RefreshContent(payload);
    const Shared<Data> data = Data::Of(payload);
    // Kept until OnOverlaysRefreshed opens the tab. Without data in the payload the screen chooses
    // for itself.
    m_firstOverlayName = data ? data->m_overlayName : FirstOverlay();
    m_overlayParam = data ? data->m_overlayParam : Value();
    UpdateUI();
}

OverlayNames TorvexPassScreen::FirstOverlay() const {
    // During either lesson the track has to be in view. Returning here leaves m_firstOpening
    // untouched, so the first-open tab is still to come. That flag is static and outlives this
    // screen object.
    if (Tutorial().IsCurrentlyInFTUEStep(FTUEStory::TorvexPass, Step::TorvexPassIntroduction) ||
        Tutorial().IsCurrentlyInFTUEStep(FTUEStory::TorvexPass, Step::TorvexPassProPass))
        return OverlayNames::TorvexPassRewardsOverlay;
    return (std::exchange(m_firstOpening, false) ? m_firstOpenOverlay : m_defaultOverlay).Value();
}

void TorvexPassScreen::UpdateUI() {
    const Shared<TXBattlePass>& pass = Pass().GetCurrentPass();
    SetText(m_torvexPassNameText, pass ? OrEmpty(pass->name) : Localise(Key::TORVEX_PASS));
    SetActive(m_torvexPassIcon, pass != nullptr);
    // A pass without an image name shows the icon as it was last loaded.
    if (pass && !OrEmpty(pass->iconImage).empty())
        m_torvexPassIcon->Refresh(pass->iconImageType, OrEmpty(pass->iconImage));
}

void TorvexPassScreen::OnWillTransitionIn() {
    BlurredScreenBase::OnWillTransitionIn();
    // OnWillTransitionOut gives the controls back; the two calls must stay paired.
    SetHubControlsEnabled(false);
    SubscribeTo(VantorUIEventCode::PopupClosed, &TorvexPassScreen::OnPopupClosed);
    SubscribeTo(BattlePassEventCode::BattlePassChanged, [this] { UpdateUI(); });
    // Does nothing while a popup is open. OnPopupClosed makes up for that by asking again.
    SubscribeTo(BattlePassEventCode::PlayerDataChanged, [] { PassPrizes::OpenNextPopup(); });
}

void TorvexPassScreen::OnHasTransitionedIn() {
    BlurredScreenBase::OnHasTransitionedIn();
    TorvexPassProPassPopup::MarkAsSeen();  // it is on offer here, too
    // The subscription above reports only later changes; prizes that already waited when the
    // screen opened need this call.
    PassPrizes::OpenNextPopup();
}

void TorvexPassScreen::OnWillTransitionOut() {
    BlurredScreenBase::OnWillTransitionOut();
    SetHubControlsEnabled(true);
    // The goals would have ended the lesson, but nobody has to find them.
    if (Tutorial().IsCurrentlyInFTUEStep(FTUEStory::TorvexPass, Step::TorvexPassProPass))
        Tutorial().CompleteFTUEStep(FTUEStory::TorvexPass, Step::TorvexPassProPass);
}

void TorvexPassScreen::OnOverlaysRefreshed() {
    BlurredScreenBase::OnOverlaysRefreshed();
    OpenFirstTab(m_overlayToggles, m_firstOverlayName, m_overlayParam);
    CheckFTUE();
}

// The delivery comes first; other prizes are offered when the player is back.
void TorvexPassScreen::OnPopupClosed(const Value& payload) {
    const Ref<VantorScreenBase> closed = payload.If<Ref<VantorScreenBase>>().value_or(nullptr);
    const auto rewards = closed.As<RewardsPopup>();
    // PassPrizes::Receive queued these cars under PrizeCars when the claim arrived, so the
    // delivery finds them there.
    if (rewards && rewards->HasCarReward()) {
        Navigation::CloseAllPopups();
        return GoToCarDelivery(PendingCarsToReveal::PrizeCars);
    }
    if (!PassPrizes::OpenNextPopup()) CheckFTUE();
}

// The second half of the lesson: there is a second row of prizes. The goals follow it; said a second time, it is over.
void TorvexPassScreen::CheckFTUE() {
    constexpr OverlayNames kLesson = OverlayNames::FTUETorvexPassScreenOverlay;
    // These checks let CheckFTUE be called after each overlay refresh and popup: it does nothing
    // while a popup or the lesson itself is open, before the introduction is completed, or after
    // the pro pass step is.
    if (ScreenManager::Get()->IsAnyPopupOpen() || ScreenManager::Get()->IsOverlayOpen(kLesson) ||
        !Tutorial().IsFTUEStepCompleted(FTUEStory::TorvexPass, Step::TorvexPassIntroduction) ||
        Tutorial().IsFTUEStepCompleted(FTUEStory::TorvexPass, Step::TorvexPassProPass))
        return;
    // Must be read before StartFTUEStep, after which the step would count as started in any case.
    // The first time the lesson gets Step::None, a repeated one the pro pass step.
    const bool isKnown = Tutorial().IsFTUEStepStarted(FTUEStory::TorvexPass, Step::TorvexPassProPass);
    Tutorial().StartFTUEStep(FTUEStory::TorvexPass, Step::TorvexPassProPass);
    OpenPassLesson(kLesson, {Key::FTUE_TORVEX_PASS_PRO_PASS_1, Key::FTUE_TORVEX_PASS_PRO_PASS_2},
                   isKnown ? Step::TorvexPassProPass : Step::None);
}

void TorvexPassScreen::OnBackButton() {
    const Ref<VantorScreenBase> previous = ScreenManager::Get()->PreviousScreen();
    // Only the world map is returned to. From any other screen, or with none before this one, back
    // leads to the car screen.
    if (previous && previous->ScreenName() == ScreenNames::WorldMapScreen)
        return BlurredScreenBase::OnBackButton();
    Navigation::GoToScreen(ScreenNames::CarScreen);
}

// ---------------------------------------------------------------- the track

float PassBarRatio(int32_t levels, int32_t level, int32_t points, int32_t pointsLimit) {
    // With no levels, the last level reached or no points limit there is nothing to interpolate,
    // and the bar is full.
    if (levels <= 0 || level >= levels || pointsLimit <= 0) return 1;
    // Lengths are counted in rows, and the track ends in the middle of the last one, so 10 levels
    // make 9.5 steps. Level 1 has its middle at 0.5 / 9.5, level 10 at exactly 1.
    const float step = 1 / (static_cast<float>(levels) - 0.5f);
    const auto middleOf = [&](int32_t at) { return at < 1 ? 0 : (static_cast<float>(at) - 0.5f) * step; };
    // With 10 levels, level 3 and 25 of 100 points, the bar runs from 2.5 / 9.5 a quarter of the
    // way to 3.5 / 9.5, which is 2.75 / 9.5. Level 0 starts at 0 and has only half a step to go to
    // level 1.
    return middleOf(level) + (middleOf(level + 1) - middleOf(level)) * static_cast<float>(points) /
                                 static_cast<float>(pointsLimit);
}

void TorvexPassRewardScrollRect::Init(std::vector<PassLevelRow> rows) {
    // Stored before the count is set, because the items fetch their row from here.
    m_rows = std::move(rows);
    SetItemCount(static_cast<int>(m_rows.size()));
    RefreshContent();
}

void TorvexPassRewardScrollItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    const auto list = FindInParents<TorvexPassRewardScrollRect>(Inactive::Too);
    // An index outside the rows leaves the item as it was.
    if (!list || index < 0 || index >= std::ssize(list->Rows())) return;
    const PassLevelRow& row = list->Rows()[static_cast<size_t>(index)];
    m_freeTierReward->RefreshItem(row.free);
    m_proTierReward->RefreshItem(row.pro);
    SetText(m_levelText, std::to_string(row.level));
    // Nothing comes behind the last level: the bar ends in its middle.
    const float width = index + 1 < std::ssize(list->Rows()) ? 1 : 0.5f;
    m_cpBarImage->Find<Rectangle>()->anchor.z = width;
    // barFill is measured against a whole row, so it is scaled up for the shortened bar: 0.5 on
    // the last row becomes 1, while other rows keep their value.
    m_cpBarImage->SetValue(row.barFill / width);
}

void TorvexPassRewardsOverlay::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    // Forgetting the level makes the next ShowLevels jump to it, even if it hasn't changed since
    // the last time.
    m_shownLevel = -1;
    UpdateUI();
}

void TorvexPassRewardsOverlay::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    for (const BattlePassEventCode code :
         {BattlePassEventCode::BattlePassChanged, BattlePassEventCode::PlayerDataChanged})
        SubscribeTo(code, [this] { UpdateUI(); });
    if (Tutorial().IsCurrentlyInFTUEStep(FTUEStory::TorvexPass, Step::TorvexPassIntroduction))
        OpenPassLesson(OverlayNames::FTUETorvexPassRewardsOverlay,
                       {Key::FTUE_TORVEX_PASS_INTRODUCTION_3, Key::FTUE_TORVEX_PASS_INTRODUCTION_4},
                       Step::TorvexPassIntroduction);
}

void TorvexPassRewardsOverlay::UpdateUI() {
    const bool isActive = Pass().IsPassActive();
    SetActive(m_activePassContainer, isActive);
    SetActive(m_passComingSoonContainer, !isActive);
    // The code below dereferences GetCurrentPass(), so it must stay behind this return.
    // m_shownLevel isn't touched either, and the track still jumps once a pass becomes active.
    if (!isActive) return;

    const int32_t level = Pass().GetCurrentLevel();
    SetText(m_seasonLabel,
            LocaliseFormat(Key::TORVEX_PASS_REWARDS_NUMBERING, Pass().GetCurrentPass()->version));
    SetActive(m_nextLevelContainer, level < Pass().GetPassLevelAmount());
    SetText(m_cpRequirementText, FormatNumber("{0:#,##0}/{1:#,##0}", Pass().GetLevelAdjustedPoints(),
                                              Pass().GetLevelAdjustedPointsLimit(level + 1)));
    // The cost label and the offer are optional, unlike the other elements here.
    if (m_nextLevelCostText)
        m_nextLevelCostText->Show(Currency::Type::Gold, Pass().GetLevelCostToSkip(level + 1));
    if (m_offer) m_offer->Refresh();
    ShowLevels();
}

void TorvexPassRewardsOverlay::ShowLevels() {
    const int32_t level = Pass().GetCurrentLevel(), levels = Pass().GetPassLevelAmount();
    // Multiplying by levels - 0.5 turns the share back into rows. In the example of PassBarRatio
    // that is 2.75: the rows of levels 1 and 2 are full, level 3 gets 0.75 and the rest 0. A full
    // track of 10 levels gives 9.5, which leaves 0.5 for the last row.
    const float bar = PassBarRatio(levels, level, Pass().GetLevelAdjustedPoints(),
                                   Pass().GetLevelAdjustedPointsLimit(level + 1)) *
                      (static_cast<float>(levels) - 0.5f);
    std::vector<PassLevelRow> rows;
    for (int32_t i = 0; i < levels; ++i) {
        const auto prizes = Pass().TryGetLevelPrizes(i + 1);
        // i counts from 0 and levels from 1, so at level 3 the rows 0 to 2 are reached.
        const bool isReached = i < level;
        rows.push_back({i + 1,
                        {TorvexPassManager::ConvertRewardToRewardItemData(prizes->free), false, isReached},
                        {TorvexPassManager::ConvertRewardToRewardItemData(prizes->pro), true, isReached},
                        Clamp01(bar - static_cast<float>(i))});
    }
    m_seasonRewards->Init(std::move(rows));
    // The new level is stored and compared with the old one in a single step. A change of points
    // alone doesn't move the track, so the player's scroll position survives it.
    if (std::exchange(m_shownLevel, level) != level) SnapToLevel();
}

void TorvexPassRewardsOverlay::SnapToLevel() {
    // Level 1 is row 0. Level 0, before anything is reached, is held at row 0 as well.
    m_seasonRewards->Snap(static_cast<float>(std::max(m_shownLevel - 1, 0)));
}

// Before that the list had no size.
void TorvexPassRewardsOverlay::OnHasTransitionedIn() {
    VantorScreenBase::OnHasTransitionedIn();
    if (Pass().IsPassActive()) SnapToLevel();
}

void TorvexPassRewardsOverlay::OnBuyLevelPressed() {
    const int32_t price = Pass().GetLevelCostToSkip(Pass().GetCurrentLevel() + 1);
    const int32_t missing = price - Game::UserProfileManager()->Balance(Currency::Type::Gold);
    // The shop is told only the shortfall: a price of 100 with 30 gold asks for 70. A balance that
    // matches the price exactly goes on to the confirmation.
    if (missing > 0) return MiniShopPopupData::Show(Currency::Type::Gold, missing);
    // Nothing is sent before the player confirms. The request names one level and no price.
    AskToConfirm(Key::CONFIRM_PURCHASE_TITLE, Key::CONFIRM_PURCHASE_TORVEX_PASS_LEVEL,
                 [] { Pass().NetworkBuyBattlePassLevels(1); });
}

namespace {

// Both samples open the same screen on a different tab, passing just the overlay's name as data.
const ScreenSample kSamples[] = {
    ScreenSample({.name = ScreenNames::TorvexPassScreen,
                  .data = [] { return OverlayNames::TorvexPassRewardsOverlay; }}),
    ScreenSample({.name = ScreenNames::TorvexPassScreen,
                  .variant = "goals",
                  .data = [] { return OverlayNames::TorvexPassChallengesOverlay; }}),
};

}  // namespace

}  // namespace torvex::game
