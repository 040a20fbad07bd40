/*
 * Lists the payload's cars that pass both the filters and the search text, and reports each pick
 * to the callback. New content, a filter event and a new search text all lead to UpdateCarList,
 * which rebuilds the list and finds the selected car again.
 */
#include "tools/test_races/car_select_popup.h"

#include "core/letter_case.h"
#include "ui/cars/car_list.h"
#include "ui/garage/list_popups.h"
#include "ui/kit/screen_sample.h"

namespace torvex::game {

DESCRIBE(TestRaceCarSelectPopupData, VantorPopupData) {}
DESCRIBE(TestRaceCarSelectPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_testRaceCarSelectScrollRect);
    OPERATIONS(OnFilterClicked, OnCarNameValueSearchChanged);
}

TestRaceCarSelectPopup::TestRaceCarSelectPopup() : m_carFilter(Make<CarFilters>()) {
    m_carFilter->Register(Make<TierCarFilter>())
        .Register(Make<CarClassCarFilter>())
        .Register(Make<ManufacturerCarFilter>());
}

void TestRaceCarSelectPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    // New content replaces an earlier pick, with none if there is no popup data.
    m_carSelected = m_popupData ? m_popupData->CarSelected : nullptr;
    UpdateCarList();
}

void TestRaceCarSelectPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    for (const GameUIEventCode code : {GameUIEventCode::FilterApplied, GameUIEventCode::ResetFilter})
        SubscribeTo(code, [this] { UpdateCarList(); });
    SubscribeTo(GameUIEventCode::CarSelected, [this](const Value& payload) {
        const auto car = payload.If<Shared<CarData>>();
        if (!car) return;
        // Kept before the callback runs, so that the next rebuild marks this car and not the one
        // from the payload.
        m_carSelected = *car;
        if (m_popupData && m_popupData->OnCarSelected) m_popupData->OnCarSelected(*car);
    });
    m_carFilter->Subscribe();
}

void TestRaceCarSelectPopup::OnWillTransitionOut() {
    BlurredPopupBase::OnWillTransitionOut();
    m_carFilter->Unsubscribe();
}

void TestRaceCarSelectPopup::OnFilterClicked() {
    Navigation::OpenPopup(PopupNames::CarFilterPopup, Make<CarFilterPopupData>(m_carFilter));
}

void TestRaceCarSelectPopup::OnCarNameValueSearchChanged(const std::string& text) {
    m_carNameFilter = ToLower(text);
    UpdateCarList();
}

void TestRaceCarSelectPopup::UpdateCarList() {
    auto cars = List<Shared<CarData>>::New();
    int selected = -1;
    // Without popup data the loop runs over the new, still empty list and so does nothing.
    for (const Shared<CarData>& car : m_popupData ? m_popupData->Cars : cars) {
        if (!m_carFilter->MatchesFilter(nullptr, car)) continue;
        if (ToLower(car->DisplayName).find(m_carNameFilter) == std::string::npos) continue;
        // The count before the car is added is the place it is about to get: after two accepted
        // cars it is 2. A selected car that is filtered out leaves -1.
        if (selected < 0 && m_carSelected && car->Guid == m_carSelected->Guid) selected = cars.Count();
        cars.Add(car);
    }
    CarSelectScrollRect& list = *m_testRaceCarSelectScrollRect;
    list.Init(cars);
    list.SetSelectedIndex(selected);
    // Snaps to the entry before the selected one, so 5 gives 4, while 0 stays 0.
    if (selected >= 0 && !list.IsShort()) list.Snap(static_cast<float>(std::max(selected - 1, 0)));
}

namespace {

const ScreenSample kSample({.name = PopupNames::TestRaceCarSelectPopup,
                            .data = [] { return Make<TestRaceCarSelectPopupData>(CarDatabase::Get(40)); }});

}  // namespace

}  // namespace torvex::game
