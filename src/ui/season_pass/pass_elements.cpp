/*
 * Draws the parts that the season pass screens share: the timer, the emblem, a goal, a prize, the
 * offer of a better pass and the button that leads to the pass. Most of them read the pass state
 * from TorvexPassManager when they are refreshed and don't watch for changes, so whoever owns them
 * must refresh them again. The timer is the exception and looks at the clock itself.
 * OpenPassLesson stands beside them and turns a list of messages into the steps of a tutorial
 * overlay.
 */
#include "ui/season_pass/pass_elements.h"

#include "core/number_text.h"
#include "core/time_text.h"
#include "engine/uikit/group.h"
#include "game/base/game.h"
#include "game/player/ftue_manager.h"
#include "game/player/torvex_pass_manager.h"
#include "game/popups/ftue_step_data.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/store/iap_manager.h"
#include "ui/kit/elements.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/reward_item.h"
#include "ui/season_pass/pro_pass_popup.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

TorvexPassManager& Pass() { return *Game::TorvexPassManager(); }

}  // namespace

DESCRIBE(PassTimer, Component) { FIELDS(m_label, m_showsSeconds); }
DESCRIBE(TorvexPassIcon, Component) { FIELDS(m_iconImage, m_carClassImage, m_usePanelImages); }
DESCRIBE(TorvexPassChallengeElement, Component) {
    FIELDS(m_challengeNameLabel, m_challengeProgressLabel, m_challengePercentageProgressLabel,
           m_challengePointsLabel, m_challengeMinTierIcon, m_pointsCanvasGroup, m_progressBar, m_activePanel,
           m_completePanel);
}
DESCRIBE(TorvexPassRewardElement, Component) {
    FIELDS(m_rewardItem, m_emptyPanel, m_claimedElementsContainer, m_proLockedElementsContainer,
           m_unlockProPassContainer);
}
DESCRIBE(PassOffer, Component) {
    FIELDS(m_button, m_proPassUnlockedContainer, m_proPassCostText, m_proPassLabel, m_veteranPassLabel,
           m_source);
    OPERATIONS(OnButtonPressed);
}
DESCRIBE(TorvexPassButton, Component) {
    FIELDS(m_torvexPassLevelText, m_torvexPassNameText, m_progressRing, m_torvexPassChallengeElement,
           m_notificationImage);
    OPERATIONS(OnButtonPressed);
}

void OpenPassLesson(OverlayNames overlay, const std::vector<LocalisationKeys>& messages, FTUEStep completes) {
    const auto steps = List<Shared<FTUEStepData>>::New();
    for (const LocalisationKeys message : messages)
        steps.Add(Make<FTUEStepData>(steps.Count(), 0.5f, std::vector<FTUEStepMessageData>{message}));
    // Only the last step carries the story step, so the earlier messages don't complete it. This
    // needs at least one message, as an empty list has no last step.
    if (completes != FTUEStep::None) {
        steps.Last()->m_story = FTUEStory::TorvexPass;
        steps.Last()->m_step = completes;
    }
    Navigation::OpenOverlay(overlay, steps);
}

void PassTimer::OnUpdate() {
    // Updates once per second of real time. While there is no game or no pass the next time isn't
    // moved on, so the label fills in the first frame after both exist. The game is tested first
    // because Pass() goes through it.
    if (Clock::RealTime() < m_nextUpdateTime || !Game::Exists() || !Pass().GetCurrentPass()) return;
    m_nextUpdateTime = Clock::RealTime() + 1;
    const Duration left = Pass().GetCurrentPass()->endDate - Game::ServerUtcDateTime();
    // Exactly zero time left already counts as ended.
    if (left > Duration())
        return SetText(m_label, m_showsSeconds ? ToLongString(left) : FormatCountdown(left));
    SetText(m_label, Localise(Key::TORVEX_PASS_ENDED));
    // Reached again every second after the end, for as long as the ended pass remains the current
    // one.
    Pass().UpdateWhenAllowed();
}

// ---------------------------------------------------------------- the emblem

namespace {

// The name carries a manufacturer's number as text, and the picture is that manufacturer's enum
// name with _Panel behind it. Blank text, text that isn't a number and a number without a
// manufacturer each log their own error. All three return an empty string, for which Refresh hides
// the image.
std::string MakerPicture(const std::string& name) {
    const std::optional<int32_t> number = TryParseNumber<int32_t>(name);
    const std::string* const maker = number ? DescribeEnum(Manufacturer{}).NameOf(*number) : nullptr;
    if (maker) return *maker + "_Panel";
    if (name.empty())
        Debug::LogError("No front image manufacturer int value specified for Torvex Pass Icon");
    else if (!number)
        Debug::LogError("Unable to parse front image manufacturer int value {0} for Torvex Pass Icon", name);
    else
        Debug::LogError(
            "Unable to parse front image manufacturer int value {0} to a Manufacturer for Torvex Pass Icon",
            *number);
    return "";
}

Shared<Sprite> TierLetter(const std::string& name) {
    // Only the parsing is checked here. Which tiers have a letter is up to the palette.
    if (const auto tier = TryParseNumber<int32_t>(name)) return SpritesPalette::GetTierLetterSprite(*tier);
    if (name.empty())
        Debug::LogError("No front image tier int value specified for Torvex Pass Icon");
    else
        Debug::LogError("Unable to parse front image tier int value {0}for Torvex Pass icon", name);
    return nullptr;
}

std::optional<CarClass> ReadCarClass(const std::string& name) {
    const std::optional<int32_t> number = TryParseNumber<int32_t>(name);
    // The number must belong to a named class before the cast, so that no made-up value reaches
    // the palette. A failure hides the class image.
    if (number && DescribeEnum(CarClass{}).NameOf(*number)) return static_cast<CarClass>(*number);
    Debug::LogError("Unable to parse front image car class int value {0} for Torvex Pass Icon", name);
    return std::nullopt;
}

}  // namespace

// The type decides what the name means, and at most one of three results is filled: the name of a
// picture, a finished sprite for a tier letter, or a car class. The first two share m_iconImage,
// the third uses m_carClassImage, and an image without a result is hidden.
void TorvexPassIcon::Refresh(Type type, const std::string& name) {
    if (!m_iconImage || !m_carClassImage) return;
    std::string picture;
    Shared<Sprite> letter;
    std::optional<CarClass> carClass;
    switch (type) {
        case Type::Null: break;
        case Type::Car:
            // A car without a name leaves the icon hidden and logs nothing, unlike the types
            // below.
            if (!name.empty()) picture = name + (m_usePanelImages ? "_Panel" : "_Thumb");
            break;
        case Type::XP: picture = "torvex_racing_xp"; break;
        case Type::Manufacturer: picture = MakerPicture(name); break;
        case Type::Tier: letter = TierLetter(name); break;
        case Type::CarClass: carClass = ReadCarClass(name); break;
        // For the remaining types the name is the picture's own name.
        default:
            picture = name;
            if (name.empty())
                Debug::LogError("No front image {0} name specified for Torvex Pass Icon.", name);
    }

    SetActive(m_iconImage, letter || !picture.empty());
    SetActive(m_carClassImage, carClass.has_value());
    LoadPicture(m_iconImage, picture, ScreenImageFlags::TorvexPass);
    // For a tier the picture name above is empty, so the letter is set after that call to have the
    // last word on the image.
    if (letter) ReplacePicture(m_iconImage, letter);
    if (!carClass) return;
    m_carClassImage->SetSprite(SpritesPalette::GetCarClassIconSprite(*carClass));
    m_carClassImage->SetTint(Palette::CarClassIconColor(*carClass, false));
}

// ---------------------------------------------------------------- a goal, and a prize

void TorvexPassChallengeElement::RefreshData(const Goal& goal, bool isComplete, float progression) {
    // The fraction is cut off, and the text, the percentage and the bar all use the cut value. At
    // 2.9 of 3 they agree on 2, and none of them shows the goal as reached too early.
    const auto done = static_cast<int32_t>(progression);
    SetActive(m_activePanel, !isComplete);
    SetActive(m_completePanel, isComplete);
    SetText(m_challengeNameLabel, OrEmpty(goal.goalString));
    SetText(m_challengePointsLabel, FormatGain(goal.pointsWorth));
    if (m_pointsCanvasGroup) m_pointsCanvasGroup->SetAlpha(isComplete ? k_pointsAlpha : 1);
    // A goal with a minimum tier of 0 is open to all tiers and shows no letter.
    SetActive(m_challengeMinTierIcon, goal.minTier > 0);
    if (goal.minTier > 0)
        SetSprite(m_challengeMinTierIcon, SpritesPalette::GetTierLetterSprite(goal.minTier));
    SetText(m_challengeProgressLabel, Format("{0}/{1}", FormatAmount(done), FormatAmount(goal.targetAmount)));
    // Computed in 64 bits, because 100 * done leaves the 32-bit range once done is above
    // 21,474,836. It rounds down, so 7 of 9 gives 77%. A target of 0 counts as reached, here and
    // in the bar.
    const int64_t percent = goal.targetAmount == 0 ? 100 : int64_t{100} * done / goal.targetAmount;
    SetText(m_challengePercentageProgressLabel, Format("{0}%", percent));
    if (m_progressBar)
        m_progressBar->SetValue(
            goal.targetAmount == 0 ? 1 : static_cast<float>(done) / static_cast<float>(goal.targetAmount));
}

void TorvexPassRewardElement::RefreshItem(const PassPrize& prize) {
    // At most one of the three marks below shows. A reached prize that isn't locked is marked as
    // claimed, a locked one ahead shows the lock, and a locked one already reached invites to
    // unlock the pro pass. A free prize that lies ahead has no mark, and without a reward only the
    // empty panel is left.
    const bool isLocked = prize.isPro && !Pass().IsProUnlocked();
    SetActive(m_rewardItem, prize.reward != nullptr);
    SetActive(m_emptyPanel, !prize.reward);
    if (m_rewardItem && prize.reward) m_rewardItem->RefreshData(prize.reward);
    SetActive(m_claimedElementsContainer, prize.reward && prize.isReached && !isLocked);
    SetActive(m_proLockedElementsContainer, prize.reward && isLocked && !prize.isReached);
    SetActive(m_unlockProPassContainer, prize.reward && isLocked && prize.isReached);
}

// ---------------------------------------------------------------- the offer

void PassOffer::Refresh() {
    // There are three cases. Without the pro pass the button sells that one, with it the button
    // sells the veteran upgrade while that is available, and after that the button gives way to
    // the unlocked container.
    const bool isPro = Pass().IsProUnlocked(), isOffered = !isPro || Pass().IsVeteranAvailable();
    SetActive(m_button, isOffered);
    SetActive(m_proPassUnlockedContainer, !isOffered);
    SetActive(m_proPassLabel, !isPro);
    SetActive(m_veteranPassLabel, isPro);
    // The price may be missing, and then the button carries a general text to unlock instead.
    const auto price = IAPManager::GetIAPFormattedPrice(
        isPro ? TorvexPassManager::kTorvexVeteranPassUpgradeIAP : TorvexPassManager::kTorvexProPassIAP);
    SetText(m_proPassCostText, price.value_or(Localise(Key::TORVEX_PASS_REWARDS_UNLOCK_NOW)));
}

void PassOffer::OnButtonPressed() {
    const bool isPro = Pass().IsProUnlocked();
    // The same condition that hides the button in Refresh, tested again because the state can have
    // changed since.
    if (isPro && !Pass().IsVeteranAvailable()) return;
    Navigation::OpenPopup(PopupNames::TorvexPassProPassPopup, Make<TorvexPassProPassPopupData>(m_source));
    // The lesson on the rewards is closed only for a player who is still in the introduction and
    // has no pro pass, as the popup now takes its place.
    if (!isPro &&
        Game::FTUEManager()->IsCurrentlyInFTUEStep(FTUEStory::TorvexPass, FTUEStep::TorvexPassIntroduction))
        Navigation::CloseOverlay(OverlayNames::FTUETorvexPassRewardsOverlay);
}

// ---------------------------------------------------------------- the button

std::optional<TorvexPassButton::IncompleteGoal> TorvexPassButton::TryGetIncompleteGoal() {
    const Shared<BattlePassPlayerData>& player = Pass().GetBattlePassPlayerData();
    if (!player) return std::nullopt;
    std::optional<IncompleteGoal> best;
    std::pair<int64_t, float> rankOfBest;
    for (const bool isWeekly : {false, true}) {
        const auto& entries = isWeekly ? player->weeklyGoalProgress : player->dailyGoalProgress;
        const auto& goals = isWeekly ? Pass().WeeklyGoalDictionary() : Pass().DailyGoalDictionary();
        // Weekly progress also covers weeks that lie ahead, so only goals of begun weeks are
        // looked at. The smaller of both counts keeps the loop inside the list.
        const int count =
            isWeekly ? std::min(Pass().NumWeeklyGoalsBegun(), entries.Count()) : entries.Count();
        for (int i = 0; i < count; ++i) {
            const Shared<GoalProgress>& entry = entries[i];
            const Shared<Goal>* goal = entry && !entry->isComplete ? goals.Find(entry->goalIndex) : nullptr;
            if (!goal) continue;
            // A target of 0 is divided as 1, and the clamp below keeps a goal that went past its
            // target from ranking above 1.
            const float share = entry->progression / static_cast<float>(std::max((*goal)->targetAmount, 1));
            // Pairs compare by their first value and use the second only on a tie. A goal updated
            // at 200 with a share of 0.1 beats one updated at 100 with 0.9, while at equal times
            // the larger share wins.
            const std::pair rank(Pass().LastUpdateOf(entry->goalIndex, isWeekly), Clamp01(share));
            // Only a lower rank is passed over, so on a full tie the later entry wins, and a
            // weekly goal wins over a daily one because the weekly ones come second.
            if (best && rank < rankOfBest) continue;
            best = IncompleteGoal{*goal, entry};
            rankOfBest = rank;
        }
    }
    return best;
}

void TorvexPassButton::Setup() {
    const bool isShown = Pass().IsPassActive() && Game::FTUEManager()->IsFTUEStepCompleted(
                                                      FTUEStory::MainFTUE, FTUEStep::FirstBossRaceAvailable);
    GetNode()->SetActive(isShown);
    // Everything below needs a current pass, which is dereferenced without a test of its own.
    if (!isShown) return;
    const TXBattlePass& pass = *Pass().GetCurrentPass();
    // The preferences hold the id of the pass that was current at the last press. A new season has
    // another id, so the mark comes back until the button is pressed again.
    SetActive(m_notificationImage, VantorPlayerPrefs::GetString(
                                       TorvexPassManager::kPassPressedVersionPrefsKey) != pass.id.ToString());
    SetText(m_torvexPassLevelText, std::to_string(Pass().GetCurrentLevel()));
    SetText(m_torvexPassNameText, OrEmpty(pass.name));
    if (m_progressRing) m_progressRing->SetFill(Pass().GetLevelProgress());

    const auto goal = TryGetIncompleteGoal();
    if (!m_torvexPassChallengeElement) return;
    if (goal) return m_torvexPassChallengeElement->RefreshData(*goal->goal, *goal->progress);
    Goal allDone;
    allDone.goalString = Localise(Key::TORVEX_PASS_COMPLETE);
    m_torvexPassChallengeElement->RefreshData(allDone);
}

void TorvexPassButton::OnButtonPressed() {
    // Remembers this pass as seen. The mark itself goes at the next Setup, and without a pass the
    // screen opens all the same.
    if (const Shared<TXBattlePass>& pass = Pass().GetCurrentPass())
        VantorPlayerPrefs::SetString(TorvexPassManager::kPassPressedVersionPrefsKey, pass->id.ToString());
    Navigation::GoToScreen(ScreenNames::TorvexPassScreen);
}

}  // namespace torvex::game
