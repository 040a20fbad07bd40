/*
 * Fills the widgets that show what races pay, in two separate ways. For the strip, the scroll rect
 * keeps the list of prizes, gives each new item a link back to itself, and the item looks up its
 * race by index and passes it to its card. For the row of texts, a race's reward is turned into an
 * ordered list of short prizes, which are laid into a fixed set of slots.
 */
#include "ui/entry/race_prizes.h"

#include "engine/uikit/localisation/texts.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {
namespace {

// One entry of the text row. A currency brings an icon and its tint, a picture brings a thumbnail,
// and a tier has neither.
struct TextPrize {
    std::string text;
    std::optional<Currency::Type> currency{};
    std::string picture{};
};

// The order of the pushes is the order of importance: slots are filled from the front, and prizes
// beyond the last slot are not shown.
std::vector<TextPrize> TextPrizesOf(const RaceEventReward& reward) {
    std::vector<TextPrize> prizes;
    if (reward.m_unlockTier > 0 && reward.m_unlockCarClass == CarClass::Road)
        prizes.push_back({LocaliseFormat(LocalisationKeys::REWARD_TYPE_TIER,
                                         TierDatabase::GetString(reward.m_unlockTier))});
    // Looks at the first bonus only, and adds it only if it is a car that the database finds.
    if (const auto& bonuses = reward.m_additionalRewardArray;
        !bonuses.empty() && bonuses[0].m_additionalRewardType == RewardType::Car)
        if (const Shared<CarData> car = CarDatabase::GetByGUID(bonuses[0].m_additionalRewardId))
            prizes.push_back({.text = car->DisplayName, .picture = car->ImageName + "_Thumb"});
    if (reward.m_goldForWin > 0) prizes.push_back({FormatAmount(reward.m_goldForWin), Currency::Type::Gold});
    if (reward.m_cashForWin > 0) prizes.push_back({FormatAmount(reward.m_cashForWin), Currency::Type::Cash});
    return prizes;
}

}  // namespace

DESCRIBE(RaceEventPrizeElement, Component) {
    FIELDS(m_background, m_selectedBackground, m_rewardItem, m_claimedPanelRoot);
}
DESCRIBE(RaceEventPrizesScrollRect, VantorScrollRect) { FIELDS(m_prizeSnapPadding); }
DESCRIBE(RaceEventPrizesScrollItem, VantorScrollerItem) {
    FIELDS(m_raceTitleLabel, m_raceNumberLabel, m_raceEventPrizeElement);
}
DESCRIBE_VALUE(RaceEventPrizesElement::Prize) { FIELDS(m_root, m_label, m_labelIcon, m_thumbnail); }
DESCRIBE(RaceEventPrizesElement, Component) { FIELDS(m_prizes); }

void RaceEventPrizeElement::Refresh(const RaceEventPrizeData& race, ShowBonusOption option, bool hideReward,
                                    std::pair<int32_t, int32_t> cashRange) {
    SetActive(m_background, !race.RaceSelected);
    SetActive(m_selectedBackground, race.RaceSelected);
    SetActive(m_claimedPanelRoot, race.RaceCompleted);
    if (m_rewardItem)
        m_rewardItem->RefreshData(GetRewardItemData(race.RaceEventReward, option),
                                  {cashRange.first, cashRange.second, hideReward});
}

void RaceEventPrizesScrollRect::Init(RacePrizeList prizes) {
    // Stored before the count is set, since items read their race from this list through Prizes().
    m_raceEventPrizes = std::move(prizes);
    const int count = static_cast<int>(m_raceEventPrizes.prizes.size());
    SetItemCount(count);
    // A snapTo of -1 means no target, and a short list has nothing to scroll. The padding is
    // counted in entries: with -0.4, entry 3 of 10 gives (3 + 0.4) / 10 = 0.34. The clamp keeps
    // the result between 0 and 1, and the max avoids dividing by zero for an empty list.
    if (m_raceEventPrizes.snapTo != -1 && !IsShort())
        SnapNormalized(Clamp01((static_cast<float>(m_raceEventPrizes.snapTo) - m_prizeSnapPadding) /
                               static_cast<float>(std::max(count, 1))));
    RefreshContent();
}

void RaceEventPrizesScrollRect::OnItemInstantiated(const Ref<VantorScrollerItem>& item) {
    if (const auto prize = item.As<RaceEventPrizesScrollItem>()) prize->Init(this);
}

void RaceEventPrizesScrollItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    // An item without a list, or with an index outside it, keeps its old texts. std::ssize is
    // signed, so the comparison with index stays a signed one.
    if (!m_list || index < 0 || index >= std::ssize(m_list->Prizes().prizes)) return;
    const RacePrizeList& list = m_list->Prizes();
    // This must stay a reference: the test for the last entry below compares addresses, and a copy
    // would never match.
    const RaceEventPrizeData& race = list.prizes[static_cast<size_t>(index)];
    SetText(m_raceTitleLabel, race.RaceName);
    SetText(m_raceNumberLabel, std::to_string(race.RaceNumber));
    if (m_raceEventPrizeElement)
        m_raceEventPrizeElement->Refresh(race, list.showBonusRewards,
                                         list.hideLastReward && &race == &list.prizes.back(),
                                         list.GetCashPrizeRange());
}

void RaceEventPrizesElement::Refresh(const Shared<RaceEventData>& race) {
    // No race and an unknown reward both lead to an empty list, which hides every slot below.
    const Shared<RaceEventReward> reward =
        race ? RaceEventsDatabase::GetRewardByGUID(race->RewardID) : nullptr;
    const std::vector<TextPrize> prizes = reward ? TextPrizesOf(*reward) : std::vector<TextPrize>();
    for (size_t i = 0; i < m_prizes.size(); ++i) {
        const Prize& slot = m_prizes[i];
        // With gold and cash as the only prizes and three slots, slots 0 and 1 are filled and slot
        // 2 is hidden. A hidden slot keeps its old content.
        SetActive(slot.m_root, i < prizes.size());
        if (i >= prizes.size()) continue;

        const TextPrize& prize = prizes[i];
        SetText(slot.m_label, prize.text);
        SetActive(slot.m_thumbnail, !prize.picture.empty());
        LoadPicture(slot.m_thumbnail, prize.picture, ScreenImageFlags::Car);
        SetActive(slot.m_labelIcon, prize.currency.has_value());
        if (!prize.currency) continue;
        SetSprite(slot.m_labelIcon, SpritesPalette::GetCurrencySprite(*prize.currency));
        // Whatever isn't gold gets the cash colour, which is enough while TextPrizesOf gives no
        // other currency.
        SetTint(slot.m_labelIcon,
                Palette::GetColour(*prize.currency == Currency::Type::Gold ? Palette::Key::Gold
                                                                           : Palette::Key::Cash));
    }
}

}  // namespace torvex::game
