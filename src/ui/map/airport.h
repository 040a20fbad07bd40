// The way from one map to the other: a popup with a ticket for each, and the screen that covers the flight.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/screens/blurred_background.h"
#include "game/hub/world_map.h"

namespace torvex::game {

struct WorldLocationData {
    REGISTERED_VALUE(WorldLocationData)
    WorldLocation Location = WorldLocation::World;
    LocalisationKeysClass LocationKey, LocationAirportNameKey, LocationAirportShortNameKey;
    Colour LocationColor = Colour::kWhite;
    CarClass LocationCarClass = CarClass::None;  // that must be open to fly there
    std::string LocationImagePath, FlightName, SeatNumber;
    ScreenNames LocationTargetScene = ScreenNames::None;
};

// The class is open, but the player hasn't seen its daily race yet.
bool HasNewsAbroad(CarClass carClass);

class AirportTicket : public Component {
    REGISTERED(AirportTicket)
public:
    void RefreshData(const WorldLocationData& to, const WorldLocationData& from);
    void OnPressTicket();

private:
    Ref<Image> m_ticketImage;
    Ref<Graphic> m_bottomBarBackground;
    Ref<Label> m_ticketName, m_flightName, m_seatNumber, m_fromValue, m_toValue;
    Ref<Node> m_notificationContainer;
    ScreenNames m_target = ScreenNames::None;
};

// Of the map that is shown.
class AirportPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(AirportPopup)
public:
    void RefreshContent(const Value& payload) override;

protected:
    void OnOverlaysRefreshed() override;

private:
    std::vector<WorldLocationData> m_locationDataArray;
    std::vector<Ref<AirportTicket>> m_tickets;
    Ref<Label> m_airportName;
};

// The flight, frame by frame.
class AirportSplashSpinner : public Component {
    REGISTERED(AirportSplashSpinner)
public:
    void OnUpdate() override;

private:
    Ref<Image> m_spinnerImage;
    std::vector<Asset<Sprite>> m_spinnerFrames;
    float m_spinTime = 0.1f;  // seconds a frame
};

// It is opened with the name of the map's screen, and goes on to that by itself.
class AirportSplashScreen : public VantorScreenBase {
    REGISTERED(AirportSplashScreen)
public:
    static constexpr float kFadeGroupFadeInTime = 0.45f;  // seconds

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedOut() override;

private:
    Routine Reveal(ScreenNames target);  // None to stay

    Ref<torvex::CanvasGroup> m_fadeGroup;
    float m_minSplashScreenDisplayTime = 0.85f;   // seconds
    std::optional<ScreenNames> m_screenToFollow;  // none when it was opened without a map
};

}  // namespace torvex::game
