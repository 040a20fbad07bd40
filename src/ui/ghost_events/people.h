// Who races whom in ghost events: times, and the cards of the player and his opponents.
#pragma once

#include "game/data/wire/user_car.h"
#include "game/player/race_opponents.h"
#include "ui/kit/profile.h"

namespace torvex::game {

class CarSelectElement;
class ClubMark;

// "01:24:318"; "--:--:--" for a time of 0 or less.
std::string RaceTimeText(double seconds);
// "+00:01:500" when the opponent was slower. A difference below a millisecond counts as one; equal times have no sign.
std::string TimeDifferenceText(double seconds);
std::string WithSign(int64_t amount);  // "+8", "0", "-8"

// One of those whom the player can race.
class PvGEventOpponentElement : public Component {
    REGISTERED(PvGEventOpponentElement)
public:
    static constexpr const char* kNoChallengeTime = "--:--:--";

    // The player's own time is 0 without one. The picture replaces the model's.
    void Refresh(const Shared<PVGRaceOpponentData>& opponentData, float playerChallengeTime,
                 const Shared<Sprite>& opponentCarImage, bool showAITimes);
    void UseCarImage(const Shared<Sprite>& carImage);

private:
    void ShowDifficulty(const PvGMatchmakeOpponent& opponent);

    Ref<Label> m_name;
    Ref<ProfilePicture> m_profilePicture;
    Ref<ClubMark> m_clubMark;
    Ref<Image> m_difficultyImage;
    Ref<Label> m_difficultyLabel, m_difficultyWinTrophiesLabel, m_difficultyLoseTrophiesLabel;
    Ref<Label> m_challengeTime, m_challengeDelta;
    Colour m_positiveChallengeDeltaColour{0.118f, 1, 0.349f},
        m_negativeChallengeDeltaColour{1, 0.271f, 0.122f};
    Ref<Label> m_position, m_trophies;
    Ref<CarSelectElement> m_car;
};

class PvGEventPlayerElement : public Component {
    REGISTERED(PvGEventPlayerElement)
public:
    void Refresh(const Shared<UserCar>& playerUserCar, float challengeTime);
    void Refresh(const Shared<UserCar>& playerUserCar, int32_t playerEventPosition,
                 int64_t playerEventTrophies);

private:
    void ShowPlayer(const Shared<UserCar>& playerUserCar);

    Ref<Label> m_name, m_challengeTime, m_position, m_trophies;
    Ref<ProfilePicture> m_profilePicture;
    Ref<CarSelectElement> m_car;
};

}  // namespace torvex::game
