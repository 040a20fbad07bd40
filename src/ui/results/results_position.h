// A row of the results: who finished where, in which car and when.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/cars/car_data.h"

namespace torvex::game {

class ClubPointsBonus;
class ProfilePicture;
class RaceEventPayload;
class StarRow;

class RaceResultsPositionElement : public Component {
    REGISTERED(RaceResultsPositionElement)
public:
    // The owned car's id is empty for a lent one.
    void RefreshPlayerData(const Shared<CarData>& car, const Guid& userCarId, int32_t pp, int position,
                           float time);
    // Without a time while the rival is still on the road; the row then says so, and has no picture of his car.
    void RefreshOpponentData(const Shared<CarData>& car, const Shared<Sprite>& carPicture, int32_t pp,
                             int position, const std::string& name, std::optional<float> time);
    // The boss, or the person whose recorded drive was raced; a helmet for anybody else. The race may be none.
    void ShowOpponentPicture(const Shared<RaceEventPayload>& race);
    // How far the player was ahead, or behind; both in seconds.
    void RefreshPlayerDeltaTime(float playerTime, float opponentTime);
    void ReceiveDelayedOpponentFinishingRecord(float time, const Shared<Sprite>& carPicture);

private:
    void RefreshImmediateData(bool isPlayer, int position, int32_t pp, const std::string& name,
                              const Shared<CarData>& car);
    void ShowTime(std::optional<float> time);
    void ShowOpponentsCar(const Shared<Sprite>& picture);  // none while he is still on the road

    Ref<Label> m_position, m_PP, m_name, m_carName, m_time, m_deltaTime;
    Ref<Image> m_positionBackImage, m_carTier;
    Ref<Image> m_image;       // of the car
    Ref<Node> m_stillRacing;  // stands for the picture of a car that is still on its way
    Ref<ProfilePicture> m_profilePicture;
    Ref<Image> m_bossPicture;  // over it
    Ref<StarRow> m_stars;
    Ref<ClubPointsBonus> m_bonusClubPoints;  // of the player's own car
    Colour m_playerColor = Colour::kWhite, m_opponentColor = Colour::kWhite;
    Colour m_aheadColour = Colour::kWhite, m_behindColour = Colour::kWhite;  // of the gap
};

}  // namespace torvex::game
