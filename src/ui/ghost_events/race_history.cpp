/*
 * Draws the races of a ghost event as rows of a scrolling list. The list holds the entries and
 * hands itself to its items as they are instantiated. When an item gets an index, it asks the list
 * for that entry and has its element draw it. Rows keep no entry themselves, so the list has to
 * hold the new entries before it announces their number.
 */
#include "ui/ghost_events/race_history.h"

#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

using Key = LocalisationKeys;

DESCRIBE(PvGEventRaceHistoryElement, Component) {
    FIELDS(m_winBGColour, m_lossBGColour, m_evenTimeColour, m_background, m_winLossBackground, m_winLossLabel,
           m_opponentNameLabel, m_trackNameLabel, m_opponentRaceTime, m_opponentRaceTimeDelta,
           m_playerRaceTime, m_playerRaceTimeStatus, m_timeSinceRaceLabel, m_trophiesLabel, m_profilePicture);
}
DESCRIBE(PvGEventRaceHistoryScrollRect, NestedVantorScrollRect) {}
DESCRIBE(PvGEventRaceHistoryScrollRectItem, VantorScrollerItem) { FIELDS(m_raceHistoryElement); }

// Whoever has no name gave up.
void PvGEventRaceHistoryElement::RefreshData(int index, const Shared<PvGRaceHistoryEntry>& entry) {
    if (!entry) return;
    const std::string opponent = entry->opponentName.value_or("");
    // A forfeit counts as no time, whatever the entry says. Both the opponent's time and the
    // difference then show dashes.
    const double opponentTime = opponent.empty() ? 0 : entry->opponentFinishTime;
    if (m_background) m_background->SetAlpha(index % 2 == 0 ? kDarkBGAlpha : kLightBGAlpha);
    SetTint(m_winLossBackground, entry->win ? m_winBGColour : m_lossBGColour);
    SetText(m_winLossLabel, Localise(entry->win ? Key::WIN : Key::LOSS));
    SetText(m_opponentNameLabel, opponent.empty() ? Localise(Key::PVG_RACE_HISTORY_FORFEIT) : opponent);
    if (!entry->raceTrack.value_or("").empty()) SetText(m_trackNameLabel, Localise(entry->raceTrackKey()));

    SetText(m_opponentRaceTime, RaceTimeText(opponentTime));
    SetText(m_playerRaceTime, RaceTimeText(entry->playerFinishTime));
    const bool hasBoth = opponentTime > 0 && entry->playerFinishTime > 0;
    // Positive when the opponent was slower: 71.25 against the player's 69.75 gives 1.5, shown as
    // "+00:01:500" in the winning colour. If either time is missing it stays 0 and takes the even
    // colour.
    const double difference = hasBoth ? opponentTime - entry->playerFinishTime : 0;
    SetText(m_opponentRaceTimeDelta,
            hasBoth ? TimeDifferenceText(difference) : PvGEventOpponentElement::kNoChallengeTime);
    // Follows the times and not entry->win, so it can differ from the colour of the win or loss
    // label.
    SetTint(m_opponentRaceTimeDelta, difference > 0   ? m_winBGColour
                                     : difference < 0 ? m_lossBGColour
                                                      : m_evenTimeColour);

    SetText(m_playerRaceTimeStatus, Localise(entry->wasAway ? Key::PVG_RACE_HISTORY_GHOST_LABEL
                                                            : Key::PVG_RACE_HISTORY_ACTIVE_LABEL));
    SetText(m_timeSinceRaceLabel, GetTimeSinceRaceString(entry->timestamp));
    SetText(m_trophiesLabel, WithSign(entry->trophiesEarned));
    // Indexes 0 to 9 pass the opponent's id; rows further down pass none.
    if (m_profilePicture)
        m_profilePicture->Show(index < kRowsWithPicture ? entry->opponentSocialId.value_or("") : "");
}

std::string PvGEventRaceHistoryElement::GetTimeSinceRaceString(DateTime raceTime) {
    // Measured against the server's clock, the one that the samples use for their timestamps too.
    const int64_t minutes = ToInt32((Game::ServerUtcDateTime() - raceTime).TotalSeconds() / 60);
    // Only the largest unit is told. 500 minutes are 0 days and 8 hours, so "8 hours"; 2000
    // minutes are 1 day and 9 hours, so "1 day".
    const int64_t days = minutes / 1440, hours = minutes / 60 % 24;
    if (days >= 2) return LocaliseFormat(Key::RACE_HISTORY_DAYS_AGO, std::to_string(days));
    if (days == 1) return Localise(Key::RACE_HISTORY_1_DAY_AGO);
    if (hours >= 2) return LocaliseFormat(Key::RACE_HISTORY_HOURS_AGO, std::to_string(hours));
    if (hours == 1) return Localise(Key::RACE_HISTORY_1_HOUR_AGO);
    if (minutes >= 2) return LocaliseFormat(Key::RACE_HISTORY_MINUTES_AGO, std::to_string(minutes));
    // Also covers a single minute, which has no text of its own, and a race time that lies ahead
    // of the clock.
    return Localise(Key::RACE_HISTORY_JUST_NOW);
}

// ---------------------------------------------------------------- the list

void PvGEventRaceHistoryScrollRect::Init(const List<Shared<PvGRaceHistoryEntry>>& raceHistoryEntries) {
    // Must come before SetItemCount, since items that get an index look their entry up here.
    m_raceHistoryEntries = raceHistoryEntries;
    if (m_raceHistoryEntries.Exists()) SetItemCount(m_raceHistoryEntries.Count());
    RefreshContent();
}

Shared<PvGRaceHistoryEntry> PvGEventRaceHistoryScrollRect::EntryAt(int index) const {
    // Outside the list the answer is null, and RefreshData then leaves the row as it was.
    const bool isInside = m_raceHistoryEntries.Exists() && index >= 0 && index < m_raceHistoryEntries.Count();
    return isInside ? m_raceHistoryEntries[index] : nullptr;
}

void PvGEventRaceHistoryScrollRect::OnItemInstantiated(const Ref<VantorScrollerItem>& item) {
    if (const auto row = item.As<PvGEventRaceHistoryScrollRectItem>()) row->Init(this);
}

void PvGEventRaceHistoryScrollRectItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    // An index that arrives before Init has set m_list draws nothing.
    if (m_list && m_raceHistoryElement) m_raceHistoryElement->RefreshData(index, m_list->EntryAt(index));
}

}  // namespace torvex::game
