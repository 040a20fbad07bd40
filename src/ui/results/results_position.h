// A row of the results: who finished where, in which car and when.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/cars/car_data.h"

namespace torvex::game {

class StarRow;

class RaceResultsPositionElement : public Component {
    REGISTERED(RaceResultsPositionElement)
public:
    void RefreshPlayerData(const Shared<CarData>& car, int position, float time);
    // Without a time while the rival is still on the road; the row then says so.
    void RefreshOpponentData(const Shared<CarData>& car, int position, const std::string& name,
                             std::optional<float> time);
    // How far the player was ahead, or behind; both in seconds.
    void RefreshPlayerDeltaTime(float playerTime, float opponentTime);
    void ReceiveDelayedOpponentFinishingRecord(float time);

private:
    void RefreshImmediateData(bool isPlayer, int position, const std::string& name,
                              const Shared<CarData>& car);
    void ShowTime(std::optional<float> time);

    Ref<Label> m_position, m_name, m_carName, m_time, m_deltaTime;
    Ref<Image> m_positionBackImage, m_carTier;
    Ref<StarRow> m_stars;
    Colour m_playerColor = Colour::kWhite, m_opponentColor = Colour::kWhite;
    Colour m_aheadColour = Colour::kWhite, m_behindColour = Colour::kWhite;  // of the gap
};

}  // namespace torvex::game
