// The player's races in a ghost event, and those that others ran against his ghost.
#pragma once

#include "engine/uikit/group.h"
#include "engine/uikit/lists/scroll_rect.h"
#include "game/data/events/pvg_event.h"
#include "ui/ghost_events/people.h"

namespace torvex::game {

// One row of the list. It stores neither index nor entry, so a redraw needs both again.
class PvGEventRaceHistoryElement : public Component {
    REGISTERED(PvGEventRaceHistoryElement)
public:
    // The index sets the shade of the row and whether it asks for a picture. A null entry changes
    // nothing.
    void RefreshData(int index, const Shared<PvGRaceHistoryEntry>& raceHistoryEntry);
    static std::string GetTimeSinceRaceString(DateTime raceTime);

private:
    static constexpr int kRowsWithPicture = 10;
    static constexpr float kLightBGAlpha = 0.2f, kDarkBGAlpha = 0.3f;

    // The first two colour the win or loss label's background and also the time difference, so a
    // change affects both. The third is for equal or missing times.
    Colour m_winBGColour{0, 1, 0}, m_lossBGColour{1, 0, 0}, m_evenTimeColour = Colour::kWhite;
    Ref<CanvasGroup> m_background;
    Ref<Image> m_winLossBackground;
    Ref<Label> m_winLossLabel, m_opponentNameLabel, m_trackNameLabel;
    Ref<Label> m_opponentRaceTime, m_opponentRaceTimeDelta, m_playerRaceTime, m_playerRaceTimeStatus;
    Ref<Label> m_timeSinceRaceLabel, m_trophiesLabel;
    Ref<ProfilePicture> m_profilePicture;
};

// Owns the link between an index and its race; the items come here for their entry.
class PvGEventRaceHistoryScrollRect : public NestedVantorScrollRect {
    REGISTERED(PvGEventRaceHistoryScrollRect)
public:
    void Init(const List<Shared<PvGRaceHistoryEntry>>& raceHistoryEntries);
    Shared<PvGRaceHistoryEntry> EntryAt(int index) const;  // none outside the list

protected:
    void OnItemInstantiated(const Ref<VantorScrollerItem>& item) override;

private:
    List<Shared<PvGRaceHistoryEntry>> m_raceHistoryEntries;
};

class PvGEventRaceHistoryScrollRectItem : public VantorScrollerItem {
    REGISTERED(PvGEventRaceHistoryScrollRectItem)
public:
    // Called when the list instantiates the item. Until then a change of index shows nothing.
    void Init(const Ref<PvGEventRaceHistoryScrollRect>& list) { m_list = list; }

protected:
    void OnIndexChanged(int index) override;

private:
    Ref<PvGEventRaceHistoryElement> m_raceHistoryElement;
    Ref<PvGEventRaceHistoryScrollRect> m_list;
};

}  // namespace torvex::game
