// The way from one map to the other: a popup with a ticket for each, and the screen that covers the flight.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/lists/scroll_rect.h"
#include "engine/uikit/screens/blurred_background.h"
#include "game/hub/world_map.h"

namespace torvex {
class UITag;
}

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

// A boarding pass, or an empty one.
class AirportTicketScrollItem : public VantorScrollerItem {
    REGISTERED(AirportTicketScrollItem)
public:
    void OnPressTicket();

protected:
    void OnIndexChanged(int index) override;

private:
    void RefreshData(const WorldLocationData& to, const WorldLocationData& from);

    Ref<Node> m_activeTicketContainer, m_inactiveTicketContainer, m_notificationContainer;
    Ref<Image> m_ticketImage;
    Ref<Graphic> m_bottomBarBackground, m_toLabel;
    Ref<Label> m_ticketName, m_flightName, m_seatNumber, m_fromValue, m_toValue;
    Ref<UITag> m_uiTag;
    ScreenNames m_target = ScreenNames::None;
};

// The last ticket is an empty one.
class AirportTicketScrollRect : public VantorScrollRect {
    REGISTERED(AirportTicketScrollRect)
public:
    void Init(std::vector<WorldLocationData> tickets, const WorldLocationData& currentLocation);
    const std::vector<WorldLocationData>& Tickets() const { return m_locationDataList; }
    const WorldLocationData& CurrentLocation() const { return m_currentLocation; }

private:
    std::vector<WorldLocationData> m_locationDataList;
    WorldLocationData m_currentLocation;
};

struct AirportPopupData : VantorPopupData {
    REGISTERED(AirportPopupData)
public:
    explicit AirportPopupData(WorldLocation currentLocation = WorldLocation::World)
        : CurrentLocation(currentLocation) {}

    WorldLocation CurrentLocation;
};

class AirportPopup : public BlurredPopupBase<AirportPopupData> {
    REGISTERED(AirportPopup)
public:
    void RefreshContent(const Value& payload) override;

protected:
    void OnOverlaysRefreshed() override;

private:
    WorldLocation Location() const {
        return m_popupData ? m_popupData->CurrentLocation : WorldLocation::World;
    }

    std::vector<WorldLocationData> m_locationDataArray;
    Ref<AirportTicketScrollRect> m_ticketScrollRect;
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
