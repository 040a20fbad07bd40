/*
 * Claims the prizes of a finished season and shows where the club ended up. Opening resets the
 * popup to waiting and subscribes to the answer; once fully open, it sends the claim. ReceiveClaim
 * then either closes the popup or shows a few rows around the player's club together with the
 * button. The response is kept until the button or the back key takes it, which closes this popup
 * and opens the one with the rewards. A test popup feeds a made-up response into the same path.
 */
#include "ui/clubs/season_results.h"

#include "core/random.h"
#include "engine/uikit/screens/animated_ui.h"
#include "game/audio/audio_manager.h"
#include "game/base/game.h"
#include "game/base/level_up_rewards.h"
#include "game/clubs/club_manager.h"
#include "game/data/wire/prizes.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/rewards_popup_data.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// Outside a club the id is empty. WindowAround isn't expected to find it and then starts with the
// first entry.
Guid OwnClubId() {
    const auto& clubs = Game::ClubManager();
    return clubs->IsUserInClub() ? clubs->UserClub()->Club->clubId : Guid();
}

// The seasonId stays at its default; RefreshLeaderboard compares it with the current season's
// before it uses any reward groups.
Shared<TXGlobalLeaderboardClubEntry> EntryOf(const TXClub& club, int64_t score) {
    const auto entry = Make<TXGlobalLeaderboardClubEntry>();
    entry->clubId = club.clubId;
    entry->clubName = club.name;
    entry->score = score;
    entry->backgroundName = club.backgroundName;
    entry->backgroundColor = club.backgroundColor;
    entry->iconName = club.iconName;
    entry->iconColor = club.iconColor;
    return entry;
}

// The player's club on the fourth place.
Shared<ClubSeasonClaimRewardsResponse> SampleResults() {
    const auto& clubs = Game::ClubManager();
    const auto results = Make<ClubSeasonClaimRewardsResponse>();
    results->seasonNumber = 1;
    results->eventRewards = Make<Prizes>();
    results->eventRewards->gold = 20;
    results->eventRewards->cash = 500;
    results->contextLeaderboard = Make<SeasonContextLeaderboard>();
    // There is no player zone here, and -1 makes WindowAround use the top list, with ranks from 1.
    results->contextLeaderboard->playerZoneStart = -1;
    results->contextLeaderboard->top = ClubSeasonEntries::New();
    for (const int64_t score : {1000, 975, 950, 925, 900, 875}) {
        // 925 is the fourth score. A user without a club gets a made-up one in this place too.
        Shared<TXClub> club = score == 925 && clubs->IsUserInClub() ? clubs->UserClub()->Club : nullptr;
        if (!club) {
            club = clubs->NewClub();
            club->name = Format("TX {0}", Random::Effects().Index(20'000));
        }
        results->contextLeaderboard->top.Add(EntryOf(*club, score));
    }
    return results;
}

}  // namespace

DESCRIBE(ClubSeasonResultsPopupData, VantorPopupData) {}
DESCRIBE(ClubSeasonResultsPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_seasonCountText, m_clubSeasonLeaderboardSmall, m_waiting, m_claimButton);
    OPERATIONS(OnClaimReward);
}

void ClubSeasonResultsPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    // The back key runs OnClaimReward even while waiting, so a response left from an earlier
    // opening would be paid out as if it were new.
    m_claimRewardResponse = nullptr;
    SetText(m_seasonCountText, "");
    SetActive(m_waiting, true);
    if (m_waiting) m_waiting->StartSpinner();
    SetActive(m_claimButton, false);
    SetActive(m_clubSeasonLeaderboardSmall, false);
    AudioManager::HoldMusic(2.5f);
    // Subscribed before OnHasTransitionedIn sends the claim, so the answer can't be missed. A
    // payload of another type counts as a failed claim.
    SubscribeTo(ClubSeasonLeaderboardEventCode::Club_SeasonClaimReward, [this](const Value& payload) {
        ReceiveClaim(payload.If<Shared<ClubSeasonClaimRewardsResponse>>().value_or(nullptr));
    });
}

void ClubSeasonResultsPopup::OnHasTransitionedIn() {
    BlurredPopupBase::OnHasTransitionedIn();
    if (m_popupData && m_popupData->m_testPopup) return ReceiveClaim(SampleResults());

    const auto season = Game::ClubManager()->SeasonLeaderboard();
    // The first reward is dereferenced below, so there has to be one.
    if (!season->HasSeasonRewards()) return Close();
    season->NetworkClaimReward(season->GetFirstSeasonReward()->eventId);
}

// Without a response the claim has failed, which the player has been told.
void ClubSeasonResultsPopup::ReceiveClaim(const Shared<ClubSeasonClaimRewardsResponse>& response) {
    // Both cases leave before the response is stored, so OnClaimReward has nothing to hand out.
    if (!response || response->alreadyClaimed) {
        Close();
        if (response)
            Navigation::OpenPopup(
                PopupNames::MessagePopup,
                Make<MessagePopupData>(LocalisationKeys::CLUB_SEASON_REWARDS_ALREADY_CLAIMED));
        return;
    }
    m_claimRewardResponse = response;
    SetText(m_seasonCountText, std::to_string(response->seasonNumber));
    SetActive(m_waiting, false);
    SetActive(m_claimButton, true);
    // The board was switched off on opening. This turns it back on, if there is a leaderboard,
    // before the animation is triggered.
    RefreshLeaderboard(response->contextLeaderboard);
    if (m_clubSeasonLeaderboardSmall)
        if (const auto animated = m_clubSeasonLeaderboardSmall->Find<VantorAnimatedUI>())
            animated->SetTrigger("ShowLeaderboard");
    PlaySound(SoundClipNames::ClubSeasonComplete);
}

ClubSeasonResultsPopup::Window ClubSeasonResultsPopup::WindowAround(
    const Guid& clubId, const SeasonContextLeaderboard& leaderboard, int size) {
    std::vector<Shared<TXGlobalLeaderboardClubEntry>> all;
    // With 10 top clubs and a zone from rank 11, both parts form one unbroken list from rank 1.
    // From 12 on there is a gap, so the top is dropped and the ranks begin at the zone's start.
    const bool touchesTop = leaderboard.top.Count() + 1 >= leaderboard.playerZoneStart;
    if (touchesTop) all.assign(leaderboard.top.begin(), leaderboard.top.end());
    all.insert(all.end(), leaderboard.playerZone.begin(), leaderboard.playerZone.end());

    const int count = static_cast<int>(all.size());
    const auto own = std::ranges::find(all, clubId, [](const auto& entry) { return entry->clubId; });
    // With 20 clubs and 5 rows, a club at index 19 would start at 17 and is held at 15, so all
    // rows are filled; index 1 would give -1 and is held at 0. The inner max keeps the upper bound
    // from going negative when there are fewer clubs than rows, as std::clamp needs ordered
    // bounds.
    const int start = own == all.end() ? 0
                                       : std::clamp(static_cast<int>(own - all.begin()) - size / 2, 0,
                                                    std::max(count - size, 0));
    Window window{ClubSeasonEntries::New(), (touchesTop ? 1 : leaderboard.playerZoneStart) + start};
    for (int i = start; i < std::min(start + size, count); ++i)
        window.entries.Add(all[static_cast<size_t>(i)]);
    return window;
}

void ClubSeasonResultsPopup::RefreshLeaderboard(const Shared<SeasonContextLeaderboard>& leaderboard) {
    SetActive(m_clubSeasonLeaderboardSmall, leaderboard != nullptr);
    if (!leaderboard || !m_clubSeasonLeaderboardSmall) return;

    const Window window = WindowAround(OwnClubId(), *leaderboard, m_clubSeasonLeaderboardSmall->Size());
    const auto season = Game::ClubManager()->SeasonLeaderboard();
    // The claimed season may be over and another one running, whose prizes wouldn't fit these
    // places. The first entry speaks for the whole window.
    const bool isCurrent = season->SeasonActive() && !window.entries.IsEmpty() &&
                           window.entries[0]->seasonId == season->SeasonId();
    m_clubSeasonLeaderboardSmall->Refresh(isCurrent ? season->ClubSeason()->rewardTrophyGroups : nullptr,
                                          window.entries, window.firstRank);
}

// Cars and a new level are revealed later, in the hub.
void ClubSeasonResultsPopup::OnClaimReward() {
    // Taking the response out means a second press finds nothing and can't open the rewards twice.
    // While still waiting, this only closes the popup.
    const auto response = std::exchange(m_claimRewardResponse, nullptr);
    Close();
    if (!response) return;
    // Queued before the check below, so level-up rewards count even when the season itself gave
    // none.
    QueueLevelUpRewards(response->levelUpRewards, nullptr);
    if (!response->eventRewards) return;
    const auto prizes = Make<RewardsPopupData>();
    prizes->m_rewards = RewardItemData::GetRewardsDataList(response->eventRewards, response->refunds);
    prizes->m_refunds = response->refunds;
    prizes->m_rewardsTitleKey = LocalisationKeys::SEASON_REWARDS;
    Game::Get()->AddPendingCarsFromRewards(PendingCarsToReveal::PrizeCars, prizes->m_rewards);
    Navigation::OpenPopup(PopupNames::RewardsPopup, prizes);
}

void ClubSeasonResultsPopup::OnWillTransitionOut() {
    BlurredPopupBase::OnWillTransitionOut();
    // Ends the hold from OnWillTransitionIn, whichever way the popup was closed.
    AudioManager::StartMusic();
}

namespace {

// The true makes it a test popup, so opening the sample sends no claim.
const ScreenSample kResults({.name = PopupNames::ClubSeasonResultsPopup,
                             .data = [] { return Make<ClubSeasonResultsPopupData>(true); }});

}  // namespace

}  // namespace torvex::game
