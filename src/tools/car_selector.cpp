/*
 * Hides the tool's controls while the car popup is open, passes each pick on as an index, and
 * shows the controls again when the event for that popup's closing arrives.
 */
#include "tools/car_selector.h"

#include "tools/test_races/car_select_popup.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(CarSelector, EventSubscriber) { FIELDS(m_uiContainer); }

void CarSelector::Subscribe() {
    SubscribeTo(VantorUIEventCode::PopupClosed, [this](const Value& payload) {
        const auto closed = payload.If<Ref<VantorScreenBase>>();
        if (closed && *closed && (*closed)->PopupName() == PopupNames::TestRaceCarSelectPopup)
            SetActive(m_uiContainer, true);
    });
}

void CarSelector::Open(const std::vector<Shared<CarData>>& cars, int chosen,
                       std::function<void(int index)> choose) {
    // The popup outlives this call, so the list is copied. A pick does nothing once the selector
    // is gone.
    const auto pick = [cars, choose, self = Ref(this)](const Shared<CarData>& car) {
        const auto found = std::ranges::find(cars, car);
        if (self && found != cars.end()) choose(static_cast<int>(found - cars.begin()));
    };
    auto list = List<Shared<CarData>>::New();
    for (const Shared<CarData>& car : cars) list.Add(car);
    SetActive(m_uiContainer, false);
    Navigation::OpenPopup(PopupNames::TestRaceCarSelectPopup,
                          Make<TestRaceCarSelectPopupData>(cars.at(static_cast<size_t>(chosen)), pick, list));
}

}  // namespace torvex::game
