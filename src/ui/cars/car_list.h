// A scrolling list of car cards. A tap routes CarSelected with the owned car, or else with the catalogue's.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "ui/cars/car_card.h"

namespace torvex::game {

class RaceEventPayload;

class CarSelectScrollRect : public VantorScrollRect {
    REGISTERED(CarSelectScrollRect)
public:
    // With a race, the cards of owned cars show how hard it is for each. The caller's list keeps its order.
    void Init(const List<Shared<UserCar>>& cars, const Shared<RaceEventPayload>& race);
    void Init(const List<Shared<CarData>>& cars);
    void Init();  // again, with the same cars
    void OnCarFusionStateChanged(const Shared<UserCar>& car);

    // None beyond the end, and from a list of the other kind.
    Shared<UserCar> GetUserCar(int index) const;
    Shared<CarData> GetCarData(int index) const;
    const Shared<RaceEventPayload>& Race() const { return m_raceEventPayload; }

protected:
    void OnItemInstantiated(const Ref<VantorScrollerItem>& item) override;

private:
    void SortCars();

    bool m_sortCarsByAdequacy = false;  // those for which the race is easiest first, then the strongest
    List<Shared<UserCar>> m_userCarList;
    List<Shared<CarData>> m_carDataList;
    Shared<RaceEventPayload> m_raceEventPayload;
};

class CarSelectScrollItem : public VantorScrollerItem {
    REGISTERED(CarSelectScrollItem)
public:
    void Init(const Ref<CarSelectScrollRect>& list) { m_list = list; }
    void Select(bool isSelected, bool fromScrollRect) override;
    void OnCarFusionStateChanged(const Shared<UserCar>& car);
    void OnClicked();

protected:
    void OnIndexChanged(int index) override;

    Ref<CarSelectElement> m_carElement;

private:
    void RefreshDifficulty(const Shared<UserCar>& car);

    Ref<Image> m_raceDifficultyImage;
    bool m_selectOnClick = false;
    Ref<CarSelectScrollRect> m_list;
};

}  // namespace torvex::game
