/*
 * Shows a scrolling leaderboard with the player's row, prize bands and the trophies of the last
 * race. Init stores what the rows need, snaps to the player's place if it can, and refreshes. The
 * list hands itself to each item that is created; when an item's index changes, it asks the list
 * for ShowEntry, which works out position and borders and passes them on to the row's element. The
 * list thus holds the shared data, and it must be stored before rows are asked to show anything.
 */
#include "ui/ghost_events/leaderboard.h"

#include "game/base/login_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "ui/clubs/club_mark.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// Stands for an entry without a score. ScoreText must test for it before applying the lower bound,
// which could turn it into an ordinary number.
constexpr int64_t kNoScore = std::numeric_limits<int32_t>::min();

}  // namespace

std::string ScoreText(int64_t score) {
    if (score == kNoScore) return "---";
    const Shared<PvGConfig>& config = Game::PVGEventManager()->PvGConfig();
    // With a minimum of 0, a score of -5 is shown as 0. Without a config the score is compared
    // with itself and stays unchanged.
    return FormatAmount(std::max<int64_t>(score, config ? config->minLeaderboardScore : score));
}

DESCRIBE(PvGEventLeaderboardElement, Component) {
    FIELDS(m_playerBackgroundColour, m_playerTextColour, m_textColour, m_background, m_posBackground,
           m_posLabel, m_profilePicture, m_clubMark, m_profileNameLabel, m_pointsLabel, m_pointsDeltaLabel,
           m_pointsDeltaBackground, m_pointsDeltaWonColor, m_pointsDeltaLostColor, m_topBorderImage,
           m_bottomBorderImage);
}
DESCRIBE(PvGEventLeaderboardScrollRect, NestedVantorScrollRect) {}
DESCRIBE(PvGEventLeaderboardScrollRectItem, VantorScrollerItem) { FIELDS(m_leaderboardElement); }

Colour PvGEventLeaderboardElement::GetColourForPosition(int position) {
    // Positions count from 1, so 1 to 3 have colours of their own, and 0 or less falls to the
    // rest.
    return Palette::GetColour(position >= 1 && position <= 3
                                  ? Palette::PvGLeaderboardPositionToPvGLeaderboardPositionKey(position)
                                  : Palette::Key::PvGLeaderboardPositionRest);
}

Colour PvGEventLeaderboardElement::GetColourForPrizeBandIndex(int index) {
    // Bands count from 0, so 0 to 3 are four bands; a negative index gets the colour of the rest.
    return Palette::GetColour(index >= 0 && index <= 3
                                  ? Palette::PvGLeaderboardPrizeBandIndexToPvGLeaderboardPrizeBandKey(index)
                                  : Palette::Key::PvGLeaderboardPrizeBandRest);
}

void PvGEventLeaderboardElement::RefreshData(int position, const Shared<PvGLeaderboardEntry>& entry,
                                             const Shared<PvGEventRewardTrophyGroup>& rewardTrophyGroup,
                                             const Guid& playerVantorId, const PvGRaceOutcome& outcome,
                                             bool topBorderActive, bool bottomBorderActive) {
    // A missing entry leaves the row with whatever it showed before.
    if (!entry) return;
    const bool isPlayer = entry->vantorId == playerVantorId;
    SetTint(m_background, isPlayer ? m_playerBackgroundColour : GetColourForPosition(position));
    const int band = PVGEventManager::PvGEventRewardTierIndexForPosition(rewardTrophyGroup, position);
    SetTint(m_posBackground, GetColourForPrizeBandIndex(band));
    SetText(m_posLabel, std::to_string(position));

    const std::string name = entry->socialName.value_or("");
    SetText(m_profileNameLabel, isPlayer ? PlayerSocialName() : NameOrUnknown(name));
    SetText(m_pointsLabel, ScoreText(entry->HasScore() ? entry->eventScore : kNoScore));
    for (const Ref<Label>& label : {m_profileNameLabel, m_pointsLabel})
        SetTint(label, isPlayer ? m_playerTextColour : m_textColour);
    if (m_profilePicture && isPlayer) m_profilePicture->ShowOwn();
    // Past the last position with a picture an empty id is passed even if the entry has one. The
    // call is still made, because the row may have shown another player before.
    if (m_profilePicture && !isPlayer)
        m_profilePicture->Show(position <= kLastPositionWithPicture ? entry->socialId.value_or("") : "");

    if (m_clubMark) m_clubMark->Show(entry->clubId, entry->clubBadge);

    // The opponent's id is checked for validity first, or an entry with an equally empty id would
    // count as the opponent when there was no race.
    ShowDelta(outcome, isPlayer,
              outcome.opponentVantorId.IsValid() && entry->vantorId == outcome.opponentVantorId);
    SetVisible(m_topBorderImage, topBorderActive);
    SetVisible(m_bottomBorderImage, bottomBorderActive);
}

// What the race has brought or cost the two who ran it.
void PvGEventLeaderboardElement::ShowDelta(const PvGRaceOutcome& outcome, bool isPlayer, bool isOpponent) {
    const bool isShown = outcome.opponentVantorId.IsValid() && (isPlayer || isOpponent);
    SetVisible(m_pointsDeltaLabel, isShown);
    SetVisible(m_pointsDeltaBackground, isShown);
    if (!isShown) return;
    // Holds for both rows, as only the two racers get past the return above. If the player lost,
    // won is false: his row compares true with false and has lost, the opponent's compares false
    // with false and has won.
    const bool hasWon = isPlayer == outcome.won;
    const int32_t trophies =
        isPlayer ? (hasWon ? outcome.playerTrophiesForWin : outcome.playerTrophiesForLose)
                 : (hasWon ? outcome.opponentTrophiesForWin : outcome.opponentTrophiesForLose);
    SetText(m_pointsDeltaLabel, hasWon ? FormatGain(trophies) : FormatAmount(trophies));
    SetTint(m_pointsDeltaLabel, hasWon ? m_pointsDeltaWonColor : m_pointsDeltaLostColor);
}

// ---------------------------------------------------------------- the list

void PvGEventLeaderboardScrollRect::Init(const Entries& leaderboardEntries,
                                         const Shared<PvGEventRewardTrophyGroup>& rewardTrophyGroup,
                                         const PvGRaceOutcome& outcome, int positionBreakIndex,
                                         int positionBreakValue) {
    m_leaderboardEntries = leaderboardEntries;
    m_rewardTrophyGroup = rewardTrophyGroup;
    m_outcome = outcome;
    m_positionBreakIndex = positionBreakIndex;
    m_positionBreakValue = positionBreakValue;
    // An id that cannot be parsed becomes a default Guid, which ScrollToPlayersPosition checks
    // for.
    m_playerVantorId = Guid::Parse(LoginManager::UserId()).value_or(Guid());
    if (m_leaderboardEntries.Exists()) {
        // The count has to be set before the check below, which reads it through ItemCount.
        SetItemCount(m_leaderboardEntries.Count());
        if (const auto place = CanScrollToPlayersPosition() ? PlayersPlace() : std::nullopt)
            SnapNormalized(*place);
    }
    RefreshContent();
}

// Scrolling needs at least as many entries as there are row items: with 10 items, 6 entries are
// too few and 10 are enough.
bool PvGEventLeaderboardScrollRect::CanScrollToPlayersPosition() const {
    return m_leaderboardEntries.Exists() && !Items().empty() && ItemCount() >= std::ssize(Items());
}

std::optional<float> PvGEventLeaderboardScrollRect::PlayersPlace() const {
    // The place is the index as a share of the count: index 25 of 100 gives 0.25, and the last
    // gives 0.99. The casts prevent a whole-number division, which would give 0 for each row, and
    // an empty list skips the loop and so the division.
    for (int i = 0; i < m_leaderboardEntries.Count(); ++i)
        if (m_leaderboardEntries[i]->vantorId == m_playerVantorId)
            return Clamp01(static_cast<float>(i) / static_cast<float>(m_leaderboardEntries.Count()));
    return std::nullopt;
}

// Moves there by AutoScrollNormalized, where Init snaps. It does nothing if the player is not in
// the list.
void PvGEventLeaderboardScrollRect::ScrollToPlayersPosition() {
    if (!CanScrollToPlayersPosition() || !m_playerVantorId.IsValid()) return;
    if (const auto place = PlayersPlace()) AutoScrollNormalized(*place);
}

void PvGEventLeaderboardScrollRect::OnItemInstantiated(const Ref<VantorScrollerItem>& item) {
    if (const auto row = item.As<PvGEventLeaderboardScrollRectItem>()) row->Init(this);
}

void PvGEventLeaderboardScrollRect::ShowEntry(PvGEventLeaderboardElement& row, int index) const {
    // An index outside the entries leaves the row unchanged.
    if (!m_leaderboardEntries.Exists() || index < 0 || index >= m_leaderboardEntries.Count()) return;
    const bool hasBreak = m_positionBreakIndex >= 0,
               isBehindBreak = hasBreak && index >= m_positionBreakIndex;
    // A negative break index means no break, and positions are index + 1. With the break at index
    // 3 and value 50, indices 2, 3 and 4 show positions 3, 50 and 51; index 3 gets the top border
    // and index 2 the bottom one. A break at index 0 has no row before it and so no bottom border.
    row.RefreshData(isBehindBreak ? index - m_positionBreakIndex + m_positionBreakValue : index + 1,
                    m_leaderboardEntries[index], m_rewardTrophyGroup, m_playerVantorId, m_outcome,
                    hasBreak && index == m_positionBreakIndex, hasBreak && index + 1 == m_positionBreakIndex);
}

void PvGEventLeaderboardScrollRectItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    // An index may change before Init has handed over the list, so both pointers are checked.
    if (m_list && m_leaderboardElement) m_list->ShowEntry(*m_leaderboardElement, index);
}

}  // namespace torvex::game
