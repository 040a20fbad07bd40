// A fusion from the decision to the reveal: confirm, cars not needed, skip the wait, complete.
// Each popup opens the next one when it has closed. The fused car keeps its record all the way.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/data/levels.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/hub_popup_data.h"

namespace torvex::game {

class Amount;
class CarFusionInfoElement;
class CarSelectElement;
class CarSelectScrollRect;
class StarRow;

struct FusionCarsData : VantorPopupData {
    REGISTERED(FusionCarsData)
public:
    explicit FusionCarsData(Shared<UserCar> target = nullptr, List<Shared<UserCar>> others = nullptr)
        : m_userCar(std::move(target)), m_userCarList(std::move(others)) {}

    Shared<UserCar> m_userCar;
    List<Shared<UserCar>> m_userCarList;  // the chosen fodder, or what was saved of it
};

// It sends only the fodder that is needed, and stays open when the fusion is refused.
class ConfirmCarFusionPopup : public VantorPopupBase<FusionCarsData> {
    REGISTERED(ConfirmCarFusionPopup)
public:
    void RefreshContent(const Value& payload) override;
    void Confirm(const Ref<Node>& source) override;
    void OnHasTransitionedOut() override;

private:
    Ref<Label> m_confirmButtonText;
    Ref<Image> m_confirmButtonIcon;
    Ref<CarFusionInfoElement> m_fusionInfoElement;
    Ref<CarSelectScrollRect> m_carSelectScrollRect;

    Shared<FusionCarsData> m_cars;
    List<Shared<UserCar>> m_savedCars;
    bool m_fusionStarted = false;
};

class CarsNotNeededToFusePopup : public VantorPopupBase<FusionCarsData> {
    REGISTERED(CarsNotNeededToFusePopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnHasTransitionedOut() override;

private:
    Ref<CarSelectScrollRect> m_carSelectScrollRect;
    Shared<UserCar> m_fusedCar;
};

// Closing it on the fusion screen leads to the list of cars, skipped or not.
class ConfirmCarFusionSkipPopup : public VantorPopupBase<ConfirmCarFusionSkipPopupData> {
    REGISTERED(ConfirmCarFusionSkipPopup)
public:
    void RefreshContent(const Value& payload) override;
    void Confirm(const Ref<Node>& source) override;
    void OnWillTransitionOut() override;
    void OnHasTransitionedOut() override;

private:
    Routine UpdateFusionLabel();
    float SecondsLeft() const;
    int32_t Price();
    void Finish();

    Ref<Amount> m_price;
    Ref<Label> m_timeRemainingText;
    Ref<CarSelectElement> m_fusedCarSelectElement;

    Shared<UserCar> m_userCar;
    Shared<CarData> m_previousCar;  // none when the catalogue lacks either model
    std::optional<CostToSkipGenerator> m_costToSkipGenerator;
    RoutineHandle m_fusionTimerCoroutine;
    bool m_fusionFinished = false;
};

// The new star drops into its row.
class FusionCompletePopup : public BlurredPopupBase<FusionCompletePopupData> {
    REGISTERED(FusionCompletePopup)
public:
    Shared<UserCar> FusedCar() const { return m_popupData ? m_popupData->m_userCar : nullptr; }

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void Skip();

private:
    Routine DropStar();

    Ref<CarSelectElement> m_carSelectElement;
    Ref<StarRow> m_stars;
    Ref<Node> m_starAnimated;
    RoutineHandle m_animation;
};

}  // namespace torvex::game
