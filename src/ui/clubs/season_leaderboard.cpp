/*
 * Shows ranked clubs as rows, either in a scrolling list or in a fixed handful. Init joins the
 * best clubs and those around the player's into one list and notes where ranks are missing between
 * them. When a scroller item gets an index, it asks the list for that entry; the list works out
 * the position and hands both to the row. The small board skips this and counts up from a given
 * rank. Both paths end in the row's RefreshData, which settles colours, name, points and whether a
 * press does anything.
 */
#include "ui/clubs/season_leaderboard.h"

#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "ui/clubs/report_popups.h"
#include "ui/ghost_events/leaderboard.h"
#include "ui/kit/profile.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// The score is 64 bits wide, but the mark for "no score" is the lowest 32-bit value; RefreshData
// shows "---" for exactly that number.
constexpr int64_t kNoScore = std::numeric_limits<int32_t>::min();

// Compares ids with the club the user is in at this moment, so the answer can change between two
// draws. UserClub is read only after IsUserInClub holds.
bool IsPlayersClub(const TXGlobalLeaderboardClubEntry& entry) {
    const auto& clubs = Game::ClubManager();
    return clubs->IsUserInClub() && clubs->UserClub()->Club->clubId == entry.clubId;
}

}  // namespace

DESCRIBE(ClubSeasonLeaderboardElement, Component) {
    FIELDS(m_playerBackgroundColour, m_playerTextColour, m_textColour, m_background, m_posBackground,
           m_posLabel, m_clubIconElement, m_clubNameLabel, m_clubPointsLabel, m_optionEllipsis,
           m_topBorderImage, m_bottomBorderImage);
    OPERATIONS(OnElementPressed);
}
DESCRIBE(ClubSeasonLeaderboardScrollRect, NestedVantorScrollRect) {}
DESCRIBE(ClubSeasonLeaderboardScrollRectItem, VantorScrollerItem) { FIELDS(m_leaderboardElement); }
DESCRIBE(ClubSeasonLeaderboardSmall, Component) { FIELDS(m_clubSeasonLeaderboardArray); }

// ---------------------------------------------------------------- a row

void ClubSeasonLeaderboardElement::RefreshData(int position, const ClubSeasonRewardGroups& rewardGroups,
                                               const Shared<TXGlobalLeaderboardClubEntry>& entry,
                                               bool topBorderActive, bool bottomBorderActive) {
    // Without an entry the row keeps its old look and also its old entry for a press.
    if (!entry) return;
    m_leaderboardEntry = entry;
    m_isPlayersClub = IsPlayersClub(*entry);

    SetTint(m_background, m_isPlayersClub ? m_playerBackgroundColour
                                          : PvGEventLeaderboardElement::GetColourForPosition(position));
    // Callers pass no groups when the entries aren't of the current season. The band is then -1,
    // and no prize tier is looked up.
    const int band = rewardGroups.IsEmpty() ? -1
                                            : ClubManagerSeasonLeaderboard::GetRewardTierIndexForPosition(
                                                  rewardGroups[0], position);
    SetTint(m_posBackground, PvGEventLeaderboardElement::GetColourForPrizeBandIndex(band));
    SetText(m_posLabel, FormatAmount(position));

    // The player's club is drawn from the club object the manager holds, the others from what the
    // leaderboard entry says.
    if (m_clubIconElement && m_isPlayersClub)
        m_clubIconElement->RefreshData(Game::ClubManager()->UserClub()->Club);
    if (m_clubIconElement && !m_isPlayersClub) m_clubIconElement->RefreshData(Make<ClubIcon>(entry));
    SetText(m_clubNameLabel, NameOf(*entry, m_isPlayersClub));
    SetText(m_clubPointsLabel, entry->score == kNoScore ? "---" : FormatAmount(entry->score));
    for (const Ref<Label>& label : {m_clubNameLabel, m_clubPointsLabel})
        SetTint(label, m_isPlayersClub ? m_playerTextColour : m_textColour);
    SetActive(m_optionEllipsis, !m_isPlayersClub);
    SetVisible(m_topBorderImage, topBorderActive);
    SetVisible(m_bottomBorderImage, bottomBorderActive);
}

// A club that was reported shows its id instead.
std::string ClubSeasonLeaderboardElement::NameOf(const TXGlobalLeaderboardClubEntry& entry,
                                                 bool isPlayersClub) {
    const Ref<TXClubManager> clubs = Game::ClubManager();
    // The player's own club keeps its name even if its entry is marked hidden.
    if (!isPlayersClub && (entry.hidden || clubs->Reporting().IsClubReported(entry.clubId)))
        return entry.clubId.ToString();
    return NameOrUnknown(OrEmpty(isPlayersClub ? clubs->UserClub()->Club->name : entry.clubName));
}

void ClubSeasonLeaderboardElement::OnElementPressed() {
    // Uses the answer kept by the last RefreshData, the same one that hid the ellipsis, so look
    // and behaviour agree.
    if (m_leaderboardEntry && !m_isPlayersClub)
        ClubReportPopup::OpenFor(Make<ClubPopupData>(m_leaderboardEntry));
}

// ---------------------------------------------------------------- the whole board

void ClubSeasonLeaderboardScrollRect::Init(const ClubSeasonRewardGroups& rewardGroups,
                                           const ClubSeasonEntries& top, const ClubSeasonEntries& playerZone,
                                           int playerZoneStart) {
    m_leaderboardRewardGroups = rewardGroups;
    // A fresh list, so that joining the two parts leaves the caller's lists untouched.
    m_leaderboardEntries = ClubSeasonEntries::New();
    for (const auto& entries : {top, playerZone})
        for (const auto& entry : entries) m_leaderboardEntries.Add(entry);
    m_breakRank = playerZoneStart;
    // With 10 top clubs, a zone starting at rank 11 follows on directly and has no gap. Starting
    // at 12, rank 11 is missing, so the break lies at index 10.
    m_breakIndex = !playerZone.IsEmpty() && playerZoneStart >= top.Count() + 2 ? top.Count() : -1;

    SetItemCount(m_leaderboardEntries.Count());
    if (const auto place = CanScrollToPlayersPosition() ? PlayersPlace() : std::nullopt)
        SnapNormalized(*place);
    RefreshContent();
}

bool ClubSeasonLeaderboardScrollRect::CanScrollToPlayersPosition() const {
    return !m_leaderboardEntries.IsEmpty() && ItemCount() >= std::ssize(Items());
}

std::optional<float> ClubSeasonLeaderboardScrollRect::PlayersPlace() const {
    const auto own =
        std::ranges::find_if(m_leaderboardEntries, [](const auto& entry) { return IsPlayersClub(*entry); });
    if (own == m_leaderboardEntries.end()) return std::nullopt;
    // Divides by the count, not by the last index: the third of 12 clubs lies at 2/12, and the
    // last one at 11/12, never at 1.
    return static_cast<float>(own - m_leaderboardEntries.begin()) /
           static_cast<float>(m_leaderboardEntries.Count());
}

void ClubSeasonLeaderboardScrollRect::ScrollToPlayersClubPosition() {
    if (const auto place = CanScrollToPlayersPosition() ? PlayersPlace() : std::nullopt)
        AutoScrollNormalized(*place);
}

void ClubSeasonLeaderboardScrollRect::OnItemInstantiated(const Ref<VantorScrollerItem>& item) {
    // The item needs its list before it can fetch an entry; until then OnIndexChanged leaves the
    // row alone.
    if (const auto row = item.As<ClubSeasonLeaderboardScrollRectItem>()) row->Init(this);
}

void ClubSeasonLeaderboardScrollRect::ShowEntry(ClubSeasonLeaderboardElement& row, int index) const {
    if (index < 0 || index >= m_leaderboardEntries.Count()) return;
    const bool hasBreak = m_breakIndex >= 0;
    // With 10 top clubs and a zone from rank 57, index 9 is position 10, index 10 is 57 and index
    // 12 is 59.
    const int position = hasBreak && index >= m_breakIndex ? index - m_breakIndex + m_breakRank : index + 1;
    // The gap is marked from both sides: by the top border of the first row behind it and the
    // bottom border of the row before it.
    row.RefreshData(position, m_leaderboardRewardGroups, m_leaderboardEntries[index],
                    hasBreak && index == m_breakIndex, hasBreak && index + 1 == m_breakIndex);
}

void ClubSeasonLeaderboardScrollRectItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    if (m_list && m_leaderboardElement) m_list->ShowEntry(*m_leaderboardElement, index);
}

// ---------------------------------------------------------------- a few rows

void ClubSeasonLeaderboardSmall::Refresh(const ClubSeasonRewardGroups& rewardGroups,
                                         const ClubSeasonEntries& entries, int firstRank) {
    int position = firstRank;
    FillRows(m_clubSeasonLeaderboardArray, entries,
             [&](ClubSeasonLeaderboardElement& row, const auto& entry) {
                 // The rank goes up once per filled row, so this relies on the entries being
                 // visited in order: from rank 4, three rows show 4, 5 and 6.
                 row.RefreshData(position++, rewardGroups, entry);
             });
}

}  // namespace torvex::game
