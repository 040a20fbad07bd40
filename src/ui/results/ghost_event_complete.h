// A finished event against ghosts: the player's place, what that did to the trophies, and the leaderboard.
#pragma once

#include "game/data/events/pvg_event.h"
#include "ui/results/event_complete.h"

namespace torvex::game {

class NumberTicker;
class ProgressBar;
class PvGEventLeaderboardScrollRect;

struct PvGEventCompletePopupData : EventCompletePopupData {
    REGISTERED(PvGEventCompletePopupData)
public:
    int32_t m_position = 0;
    int32_t m_trophies = 0, m_trophiesScored = 0;  // now; won or lost in the event
    Shared<ContextLeaderboard> m_leaderboard;
};

// How a number of trophies moves within one band, and a bar of that band's width with it.
struct TrophyBandMove {
    int32_t band = 0;  // from 0
    int32_t from = 0, to = 0;
    float barFrom = 0, barTo = 0;  // 0 to 1

    // One for the band before, and one more when another band was reached.
    static std::vector<TrophyBandMove> Between(const Shared<PvGConfig>& config, int32_t before,
                                               int32_t after);
    friend bool operator==(const TrophyBandMove&, const TrophyBandMove&) = default;
};

class PvGEventCompletePopup : public EventCompletePopup {
    REGISTERED(PvGEventCompletePopup)
public:
    using Data = PvGEventCompletePopupData;

    // From PVG_ClaimedPrizes; none for another payload.
    static Shared<Data> CreatePopupDataFromEvent(const Value& payload);
    void OnWillTransitionOut() override;
    void OnShowLeaderboard();  // in place of the result and the prizes

private:
    void ShowResult() override;
    Routine PlayResult() override;
    void Show(const TrophyBandMove& move);
    void StopTicking();
    void SetLeaderboardShown(bool isShown);

    Ref<Label> m_playerPositionLabel, m_playerTrophiesAwardedLabel, m_trophiesCategoryLabel,
        m_bandChangeLabel;
    Ref<Image> m_playerShieldImage, m_trophiesCategoryImage;
    Ref<NumberTicker> m_trophiesAnimatedNumber;
    Ref<ProgressBar> m_trophiesFillBar;
    std::vector<Ref<Node>> m_resultRoots;
    Ref<Node> m_leaderboardRoot, m_leaderboardButton;
    Ref<PvGEventLeaderboardScrollRect> m_leaderboard;
    std::vector<TrophyBandMove> m_moves;
    bool m_isTicking = false;  // while trophies are counted
};

// "1st", "22nd", "111th".
std::string OrdinalText(int32_t position);

}  // namespace torvex::game
