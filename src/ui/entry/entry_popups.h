// What stands between the player and a race: a car that he lacks, or one that is too slow.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "game/entry/race_entry_data.h"

namespace torvex::game {

class CarSelectElement;

// Names what the race needs, shows such a car, and leads to the shop.
class CarRequiredPopup : public BlurredPopupBase<CarRequiredPopupData> {
    REGISTERED(CarRequiredPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnGoToShop();

private:
    Ref<Node> m_carImageContainer, m_shopButton;
    Ref<Image> m_carImage;
    Ref<Label> m_carRequiredText;
    List<Shared<CarData>> m_cars;  // that would do
};

// The race is out of the selected car's reach: race anyway, or upgrade first.
class HardRacePopup : public BlurredPopupBase<RacePopupData> {
    REGISTERED(HardRacePopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnRaceAnywayClicked();
    void OnUpgradeClicked();

private:
    Ref<CarSelectElement> m_carCard;
    Shared<RaceEventPayload> m_raceEventPayload;
};

// Its template says it all.
class EventTypeInfoPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(EventTypeInfoPopup)
};

// The race button of a live event, with what it costs.
class RaceButtonElement : public Component {
    REGISTERED(RaceButtonElement)
public:
    void Refresh(int fuelCost, int ticketCost, bool completed);

private:
    Ref<VantorButton> m_race_button;
    Ref<Node> m_race_button_fuel_container, m_race_button_tickets_container;
    Ref<Label> m_race_button_fuel_text, m_race_button_tickets_text;
    Ref<Node> m_race_button_completed_parent, m_race_button_race_elements_parent;
};

}  // namespace torvex::game
