// Two popups about live events: a ladder that is over, and the bands of trophies.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/data/events/live_event.h"

namespace torvex::game {

class PvELadderTopBarElement;
class ProgressBar;

struct PvELadderEventEndedPopupData : VantorPopupData {
    REGISTERED(PvELadderEventEndedPopupData)
public:
    PvELadderEventEndedPopupData() = default;
    PvELadderEventEndedPopupData(Shared<LadderEvent> event, Shared<LadderEventPlayerData> playerData)
        : m_ladder_event(std::move(event)), m_ladder_event_player_data(std::move(playerData)) {}

    Shared<LadderEvent> m_ladder_event;
    Shared<LadderEventPlayerData> m_ladder_event_player_data;
};

// How far the player climbed.
class PvELadderEventEndedPopup : public BlurredPopupBase<PvELadderEventEndedPopupData> {
    REGISTERED(PvELadderEventEndedPopup)
public:
    using Data = PvELadderEventEndedPopupData;

    void RefreshContent(const Value& payload) override;

private:
    Ref<PvELadderTopBarElement> m_top_bar;
    Ref<Label> m_event_ended_info_text;
    Ref<Image> m_background_image;
    Ref<ProgressBar> m_rungs;
};

// One band in the list of all.
class PvGEventTrophyBandElement : public Component {
    REGISTERED(PvGEventTrophyBandElement)
public:
    // Bands are counted from 0. An unknown one changes nothing.
    void Refresh(int32_t trophyBandIndex, int32_t currentPlayerTrophyBandIndex,
                 int32_t currentPlayerTrophyTotal);

private:
    Ref<Image> m_trophyImage;
    Colour m_trophyImageNotReachedColour{0, 0, 0, 0.3f};
    Ref<Label> m_name, m_trophiesRequiredValueLabel;
    Ref<ProgressBar> m_trophiesRequiredProgress;
    Ref<Node> m_currentMark;
};

class PvGEventTrophyPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(PvGEventTrophyPopup)
public:
    void RefreshContent(const Value& payload) override;

private:
    Ref<Label> m_currentTrophyBandName, m_currentTrophyBandTotal;
    Ref<Image> m_currentTrophyBandBigImage;
    std::vector<Ref<PvGEventTrophyBandElement>> m_trophyBandElements;
};

std::string TrophyBandName(int32_t band);  // from 0
std::string BigTrophyPicture(int32_t band);

}  // namespace torvex::game
