// Choosing the cars that a fusion uses up: the screen, its picker, and the preview that the confirmation shares.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "game/data/wire/user_car.h"
#include "game/garage/car_filters.h"
#include "ui/garage/inventory_home.h"

namespace torvex::game {

class CarSelectElement;
class ProgressBar;

// The car, what it becomes, and how far the chosen points go.
class CarFusionInfoElement : public Component {
    REGISTERED(CarFusionInfoElement)
public:
    void ShowCars(const Shared<UserCar>& car);
    void UpdateInfo(const CarData& car, int32_t fusionPoints, bool instant);

private:
    Ref<CarSelectElement> m_carSelectElement, m_fusedCarSelectElement;
    Ref<Label> m_currentCarPP, m_currentCarMaxPP, m_fusedCarPP, m_fusedCarMaxPP;
    Ref<ProgressBar> m_fusionPointsBar;
    Ref<Label> m_fusionPointsText, m_excessFusionPointsText;
    Colour m_fusingStarColor{0.8823f, 0.2352f, 0.149f, 1};  // of the star that the fusion brings
};

// The candidates. Each change of the choice routes CarSelected.
class FusionCarSelectScrollRect : public VantorScrollRect {
    REGISTERED(FusionCarSelectScrollRect)
public:
    enum class Lock : uint8_t { None, FullBar, LastCarOnTier };

    void SetFusionCarData(const Shared<CarData>& target);  // empties the choice
    void Init(const List<Shared<UserCar>>& candidates);    // chosen cars stay, also those that aren't listed

    Shared<UserCar> GetUserCar(int index) const;
    const List<Shared<UserCar>>& SelectedCars() const { return m_selectedCars; }
    int32_t FusionPoints() const { return m_fusionPoints; }
    bool IsSelected(const UserCar& car) const;
    Lock LockOf(const UserCar& car) const;

    void OnCarClicked(const Shared<UserCar>& car);

private:
    bool IsLastCarOnTier(const CarData& car) const;
    bool IsLastUnselectedCarOfFamily(const std::string& familyName) const;
    void ToggleSelect(const Shared<UserCar>& car);

    Ref<Node> m_noCarAvailableText;
    Shared<CarData> m_fusionCarData;
    List<Shared<UserCar>> m_userCarList, m_selectedCars = List<Shared<UserCar>>::New();
    int32_t m_fusionPoints = 0;
};

class FusionCarSelectScrollItem : public VantorScrollerItem {
    REGISTERED(FusionCarSelectScrollItem)
public:
    void ShowChoice();
    void OnClicked();

protected:
    void OnIndexChanged(int index) override;

private:
    Ref<CarSelectElement> m_carElement;
    Ref<Node> m_fullBarLock, m_lastCarLock;
    Ref<FusionCarSelectScrollRect> m_parentScrollRect;
};

// Opened with the car to fuse.
class FusionScreen : public GarageScreen {
    REGISTERED(FusionScreen)
public:
    void OnCreate() override;
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnBackButton() override;

    void OnFuseClicked();
    void OnFilterClicked();
    void OnHelpClicked();

private:
    void UpdateView();
    void UpdateFusionInfo(bool instant);

    Ref<FusionCarSelectScrollRect> m_scrollRect;
    Ref<CarFusionInfoElement> m_fusionInfoElement;
    Ref<VantorButton> m_fuseButton;
    Ref<Label> m_carFusionCreditsText, m_userFusionCreditsText, m_noCarText;
    Ref<Image> m_carFusionCreditsIcon, m_userFusionCreditsIcon;

    Shared<CarFilters> m_carFilter = Make<CarFilters>();
    Shared<UserCar> m_selectedCar;
    Shared<CarData> m_carData;  // its model before the fusion
    bool m_cameFromUpgradeScreen = false;
};

void ShowFusionCreditIcon(const Ref<Image>& icon, Manufacturer maker);

// For screen samples: the first owned car that can be fused now, else the selected one.
Shared<UserCar> SampleFusionTarget();

}  // namespace torvex::game
