// The race doesn't accept the selected car: the player picks one that it does.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "game/entry/race_entry_data.h"

namespace torvex::game {

class CarSelectElement;
class CarSelectScrollRect;
class FrameColour;
class LiveEventLogoElement;
class RaceEventNameElement;

class CarSelectPopup : public BlurredPopupBase<CarSelectPopupData> {
    REGISTERED(CarSelectPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedOut() override;  // after a choice, the race's popup may follow
    // A car from beyond the hub changes places with the selected one; the popup stays until the backend has agreed.
    void Confirm(const Ref<Node>& source) override;
    void OnGoToShop();

private:
    void OnCarSelected(const Value& payload);
    void OnCarFusionSkipped(const Value& payload);
    void CloseOnceSelected();
    void ShowHeading();

    Ref<FrameColour> m_frameColour;
    Ref<Label> m_title;
    Ref<Node> m_pvgTopPanelRoot;  // the logo and the race of a ghost event
    Ref<LiveEventLogoElement> m_pvgTopPanelLogo;
    Ref<RaceEventNameElement> m_pvgTopPanelRaceName;
    Ref<CarSelectElement> m_defaultTopPanelCarSelectElement;  // the car that is selected so far
    Ref<Label> m_defaultTopPanelTierMessageLabel;
    Ref<CarSelectScrollRect> m_carSelectScrollRect;
    Ref<VantorButton> m_confirmButton;
    Ref<Node> m_noCarsPanel, m_shopButton;  // in place of the list and its button

    Shared<CarSelectPopupData> m_request;  // outlives news for all screens
    Shared<UserCar> m_selectedUserCar;     // picked in the list
    bool m_hasConfirmed = false;
};

}  // namespace torvex::game
