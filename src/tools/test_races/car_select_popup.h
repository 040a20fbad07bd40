// Picks one car of the catalogue, by its name or by a filter.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/wrappers.h"
#include "game/garage/car_filters.h"

namespace torvex::game {

class CarSelectScrollRect;

struct TestRaceCarSelectPopupData : VantorPopupData {
    REGISTERED(TestRaceCarSelectPopupData)
public:
    using Callback = std::function<void(const Shared<CarData>&)>;
    // Without a list of its own, the popup offers the whole catalogue as it is when the data is
    // made.
    explicit TestRaceCarSelectPopupData(Shared<CarData> carSelected = nullptr, Callback onCarSelected = {},
                                        List<Shared<CarData>> cars = CarDatabase::All())
        : VantorPopupData("", ""),
          CarSelected(std::move(carSelected)),
          OnCarSelected(std::move(onCarSelected)),
          Cars(std::move(cars)) {}

    // Only the starting choice: the popup keeps later picks to itself and doesn't write them back
    // here.
    Shared<CarData> CarSelected;  // none at first, maybe
    // May be empty; the popup tests it before each call.
    Callback OnCarSelected;       // at each pick; the popup stays open
    List<Shared<CarData>> Cars;
};

class TestRaceCarSelectPopup : public BlurredPopupBase<TestRaceCarSelectPopupData> {
    REGISTERED(TestRaceCarSelectPopup)
public:
    using Data = TestRaceCarSelectPopupData;

    TestRaceCarSelectPopup();
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;

    void OnFilterClicked();
    void OnCarNameValueSearchChanged(const std::string& text);

private:
    void UpdateCarList();

    Ref<CarSelectScrollRect> m_testRaceCarSelectScrollRect;
    Shared<CarFilters> m_carFilter;
    // Compared by Guid, not by pointer. It stays set while a filter or the search text hides the
    // car.
    Shared<CarData> m_carSelected;
    // Kept in lower case, as it is searched for in lower-cased display names.
    std::string m_carNameFilter;
};

}  // namespace torvex::game
