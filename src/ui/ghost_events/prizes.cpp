/*
 * Shows what the places of a ghost event win, for one band of trophies at a time. The panel keeps
 * the event, the player's data and the band in view; opening it or pressing previous or next sets
 * the band and then redraws through UpdateUI. That hands the band's tiers to the container, which
 * turns numbers of people into ranges of places and fills a row for each range. A row splits its
 * rewards into a car and other cards. A newer player position goes down the same path without a
 * refill, so the rows must remember the range and band they were last filled with.
 */
#include "ui/ghost_events/prizes.h"

#include "engine/uikit/localisation/texts.h"
#include "game/data/races/race_database.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/user_profile_manager.h"
#include "ui/ghost_events/leaderboard.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {
namespace {

constexpr const char* kRowTemplate = "GhostPrizeRow";

// Worked out from the current trophies at each call, so a redraw notices when the player has moved
// to another band.
int PlayersTrophyBand() {
    return Game::PVGEventManager()->CalculateTrophyBandIndex(Game::UserProfileManager()->Trophies());
}

}  // namespace

DESCRIBE(PvGEventPrizeItem, Component) { FIELDS(m_rewardItem, m_bottomBorder); }
DESCRIBE(PvGEventPrizesTierContainer, Component) {
    FIELDS(m_positionText, m_backgroundImage, m_positionImage, m_positionSprites, m_carRewardItem,
           m_rewardItemArrayContainer, m_rewardItemArray, m_profileImage);
}
DESCRIBE(PvGEventPrizesContainer, Component) { FIELDS(m_contentContainer); }
DESCRIBE(PvGEventPrizes, Component) {
    FIELDS(m_prizesContainer, m_previousTierButton, m_nextTierButton, m_backgroundImage,
           m_backgroundImagePath, m_panelTitle, m_yourTierObject, m_trophyIconImage);
    OPERATIONS(OnPreviousTierPressed, OnNextTierPressed);
}

// ---------------------------------------------------------------- one row of places

void PvGEventPrizeItem::RefreshData(const Shared<RewardItemData>& reward, int rewardTierIndex) {
    // Without a reward the card keeps its contents, but the border still takes the colour of the
    // row.
    if (m_rewardItem && reward) m_rewardItem->RefreshData(reward);
    SetTint(m_bottomBorder, PvGEventLeaderboardElement::GetColourForPrizeBandIndex(rewardTierIndex));
}

void PvGEventPrizesTierContainer::RefreshData(const Shared<LiveEventRewardTier>& tier, const Places& places,
                                              bool isPlayerTrophyGroup, int playerPosition,
                                              int rewardTierIndex) {
    if (!tier) return;
    // Both must be stored before UpdatePlayerPosition below, which decides from them whether this
    // is the player's row.
    m_places = places;
    m_isPlayerTrophyGroup = isPlayerTrophyGroup;
    SetTint(m_backgroundImage, PvGEventLeaderboardElement::GetColourForPrizeBandIndex(rewardTierIndex));
    UpdatePlayerPosition(playerPosition);

    // A car has a card of its own; what finds no card isn't shown.
    Shared<RewardItemData> car;
    // There is one card for a car, so if a tier holds several, the last one is shown. The others
    // keep the order of the tier.
    std::vector<Shared<RewardItemData>> others;
    for (const Shared<LiveEventRaceReward>& each : tier->rewards) {
        const Shared<RewardItemData> reward = each ? RewardItemData::GetDataFromLiveReward(*each) : nullptr;
        if (!reward) continue;
        if (each->rewardType == RewardType::Car)
            car = reward;
        else
            others.push_back(reward);
    }
    SetActive(m_carRewardItem, car != nullptr);
    if (m_carRewardItem && car) m_carRewardItem->RefreshData(car, rewardTierIndex);
    SetActive(m_rewardItemArrayContainer, !others.empty());
    FillRows(m_rewardItemArray, others, [=](PvGEventPrizeItem& card, const Shared<RewardItemData>& reward) {
        card.RefreshData(reward, rewardTierIndex);
    });

    // Places 11 and up without limit read "11+", 1 to 1 reads "1", and 4 to 10 reads "4-10".
    SetText(m_positionText, places.isLimitless            ? Format("{0}+", places.first)
                            : places.first == places.last ? std::to_string(places.first)
                                                          : Format("{0}-{1}", places.first, places.last));
    // As an unsigned number a negative index becomes huge, so the one comparison with the size
    // rejects it too.
    const auto index = static_cast<size_t>(rewardTierIndex);
    SetActive(m_positionImage, index < m_positionSprites.size());
    if (index < m_positionSprites.size()) SetSprite(m_positionImage, m_positionSprites[index].Get());
}

void PvGEventPrizesTierContainer::UpdatePlayerPosition(int playerPosition) {
    // A limitless row has no usable last place, so only its start counts: from 51 on, position 80
    // is inside. First places start at 1, so a position of 0, used when there is no player data,
    // marks no row.
    SetActive(m_profileImage, m_isPlayerTrophyGroup && playerPosition >= m_places.first &&
                                  (m_places.isLimitless || playerPosition <= m_places.last));
}

// ---------------------------------------------------------------- all places of a band

std::vector<PvGEventPrizesContainer::RewardTierCollection> PvGEventPrizesContainer::AssignRewardTierToArray(
    const Tiers& tiers, int bucketSize) {
    // Tiers follow one another: 1, 2 and 7 people and then a tier for the rest start at 1, 2, 4
    // and 11. The order of the input therefore decides who wins what.
    std::vector<RewardTierCollection> rows;
    int start = 1;
    for (const Shared<LiveEventRewardTier>& tier : tiers) {
        // A skipped tier doesn't move the start, so the next one begins at the place it would have
        // had.
        if (!tier || !tier->rewards.Exists()) continue;
        const bool takesTheRest = tier->numPeopleInTier < 1;
        // With a bucket of 10 and a start of 11 no place is left and the row is dropped. A start
        // of 10 still leaves one. A size of -1 means no end, so the row stays.
        if (takesTheRest && bucketSize != -1 && start > bucketSize) continue;
        rows.push_back({tier, start});
        // A tier for the rest doesn't move the start, so it belongs at the end of the list.
        if (!takesTheRest) start += tier->numPeopleInTier;
    }
    return rows;
}

void PvGEventPrizesContainer::Init(const Tiers& tiers, bool isPlayerTrophyGroup, int playerPosition,
                                   int bucketSize) {
    // Counts the rows made and not the tiers given, so a skipped tier uses up no colour or
    // position sprite. The callback changes it by reference and needs the rows to come in order.
    int index = 0;
    FillRows<PvGEventPrizesTierContainer>(
        m_contentContainer, kRowTemplate, AssignRewardTierToArray(tiers, bucketSize),
        [&](PvGEventPrizesTierContainer& row, const RewardTierCollection& tier) {
            // A start of 4 with 7 people ends at 4 + 7 - 1 = 10. A tier for the rest ends at the
            // bucket size, or is limitless when that is -1.
            const int people = tier.TrophyGroupReward->numPeopleInTier, start = tier.StartingTierPosition;
            row.RefreshData(
                tier.TrophyGroupReward,
                {start, people < 1 ? bucketSize : start + people - 1, people < 1 && bucketSize == -1},
                isPlayerTrophyGroup, playerPosition, index++);
        });
}

void PvGEventPrizesContainer::UpdatePlayerPosition(int playerPosition) {
    if (!m_contentContainer) return;
    for (const auto& row : m_contentContainer->FindAllInChildren<PvGEventPrizesTierContainer>())
        row->UpdatePlayerPosition(playerPosition);
}

// ---------------------------------------------------------------- the panel

int PvGEventPrizes::GroupCount() const {
    // A missing event or list counts as 0, which spares the callers those checks.
    return m_pvgEvent && m_pvgEvent->rewardTrophyGroups.Exists() ? m_pvgEvent->rewardTrophyGroups.Count() : 0;
}

// It opens on the player's own band.
void PvGEventPrizes::RefreshContent(const Shared<PvGEvent>& pvgEvent,
                                    const Shared<PvGEventPlayerData>& eventPlayerData) {
    // Stored before the check, so a null event also replaces the old one and the buttons then do
    // nothing.
    m_pvgEvent = pvgEvent;
    m_eventPlayerData = eventPlayerData;
    if (!pvgEvent) return;
    const Shared<PvGConfig>& config = Game::PVGEventManager()->PvGConfig();
    if (config && config->bands.Exists() && pvgEvent->rewardTrophyGroups.Exists()) {
        const int bands = config->bands.Count();
        m_activeTrophyBand = PlayersTrophyBand();
        if (m_activeTrophyBand >= bands || m_activeTrophyBand < bands - GroupCount())
            m_activeTrophyBand = bands - 1;
    }
    UpdateUI();
}

void PvGEventPrizes::UpdateUI() {
    // Without an event GroupCount() is 0, so a band from 0 up gets a group only if m_pvgEvent is
    // set. The bucket size below is read on that condition.
    const Shared<PvGEventRewardTrophyGroup> group =
        m_activeTrophyBand < GroupCount() ? m_pvgEvent->rewardTrophyGroups[m_activeTrophyBand] : nullptr;
    const bool isPlayersBand = PlayersTrophyBand() == m_activeTrophyBand;
    if (m_prizesContainer && group) {
        PvGEventPrizesContainer::Tiers tiers(group->tiers.begin(), group->tiers.end());
        // Added last so that it starts behind the places of the others. If it is null,
        // AssignRewardTierToArray skips it.
        tiers.push_back(group->defaultTier);
        m_prizesContainer->Init(tiers, isPlayersBand, m_eventPlayerData ? m_eventPlayerData->position : 0,
                                m_pvgEvent->bucketSize);
    }
    SetSprite(m_trophyIconImage, SpritesPalette::GetTrophySmallSprite(m_activeTrophyBand));
    SetText(m_panelTitle, LocaliseFormat(LocalisationKeys::PVG_PRIZES_TIER_TITLE,
                                         PVGEventManager::GetTrophyBandName(m_activeTrophyBand)));
    SetActive(m_yourTierObject, isPlayersBand);
    if (m_pvgEvent)
        LoadPicture(m_backgroundImage, m_backgroundImagePath + TierDatabase::GetString(m_pvgEvent->tier),
                    ScreenImageFlags::Map);
    if (GroupCount() == 0) return;
    // With three groups, band 0 turns off the previous button and band 2 the next one.
    SetInteractable(m_previousTierButton, m_activeTrophyBand > 0);
    SetInteractable(m_nextTierButton, m_activeTrophyBand < GroupCount() - 1);
}

void PvGEventPrizes::UpdatePlayerPosition(int playerPosition) {
    if (m_prizesContainer) m_prizesContainer->UpdatePlayerPosition(playerPosition);
}

void PvGEventPrizes::OnPreviousTierPressed() {
    if (GroupCount() == 0) return;
    m_activeTrophyBand = std::max(m_activeTrophyBand - 1, 0);
    UpdateUI();
}

void PvGEventPrizes::OnNextTierPressed() {
    // Without this return the upper limit below would be -1 and become the active band.
    if (GroupCount() == 0) return;
    m_activeTrophyBand = std::min(m_activeTrophyBand + 1, GroupCount() - 1);
    UpdateUI();
}

}  // namespace torvex::game
