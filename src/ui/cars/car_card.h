// The card that shows one car wherever cars are listed. Its templates are CarCard and the variants of that.
#pragma once

#include "engine/uikit/widgets/screen_image_loader.h"
#include "game/data/cars/car_data.h"
#include "game/data/wire/user_car.h"

namespace torvex {
class CanvasGroup;
class Control;
class Label;
}  // namespace torvex

namespace torvex::game {

class StarRow;

// Loads the photograph of a player's own car, or else the catalogue's image of its model.
class CarImageLoader : public ScreenImageLoader {
    REGISTERED(CarImageLoader)
public:
    static CarImageLoader& Of(const Ref<Image>& image);  // added on first use

    // The owned car's id is empty for a catalogue car.
    void LoadCarPanel(const Guid& userCarId, const Guid& carId);
    void LoadCarThumbnail(const Guid& userCarId, const Guid& carId);

private:
    void LoadCarCapture(const Guid& userCarId, const Guid& carId, const char* directory, const char* format,
                        const char* suffix);
};

// "+20%": what a car adds to the club points of its races. It hides for a car that adds nothing.
class ClubPointsBonus : public Component {
    REGISTERED(ClubPointsBonus)
public:
    void Show(const Shared<CarData>& car);

private:
    Ref<Label> m_label;
};

// It subscribes to nothing: its owner passes on what changes. Every widget is optional.
class CarSelectElement : public Component {
    REGISTERED(CarSelectElement)
public:
    // No car shows a silhouette. Both leave the card deselected and interactable.
    void RefreshData(const Shared<game::CarData>& car, const Shared<Sprite>& overrideCarImage = nullptr,
                     bool hideCarImage = false);
    void RefreshData(const Shared<game::UserCar>& userCar, const Shared<Sprite>& overrideCarImage = nullptr,
                     bool hideCarImage = false);
    void SetUserCar(const Shared<game::UserCar>& userCar);  // redraws nothing
    void UseCarImage(const Shared<Sprite>& sprite);
    // A photograph that stands for something else than the car itself, with two lines in place of maker and model.
    void ShowPhotograph(const Shared<Sprite>& photograph, const std::string& upperLine,
                        const std::string& name);

    const Shared<game::UserCar>& UserCar() const { return m_userCar; }  // none for a catalogue car
    const Shared<game::CarData>& CarData() const { return m_carData; }
    const Ref<StarRow>& Stars() const { return m_stars; }

    // ---- looks
    void Select(bool isSelected);
    void SelectLock(bool isSelectLocked);  // looks selected and highlighted, whatever those two say
    void Highlight(bool isHighlighted);
    void Interactable(bool isInteractable);
    bool IsSelected() const { return m_isSelected; }
    bool IsSelectLocked() const { return m_isSelectLocked; }
    bool IsHighlighted() const { return m_isHighlighted; }

    // ---- partial redraws
    void RefreshPP();
    void ShowPP(int32_t points);  // in place of the model's, for a car that isn't raced as it is sold
    void RefreshStars();
    void UpdateUpgradingState();
    void UpdateFusionState();
    void UpdateLockedState();
    void OnCarFusionStateChanged();

    void OnUpdate() override;

private:
    void Refresh(const Shared<Sprite>& overrideCarImage, bool hideCarImage);
    void RefreshName();
    void RefreshImage(const Shared<Sprite>& overrideCarImage, bool hideCarImage);
    void RefreshTierAndClass();
    void RefreshHeroTag();
    void RefreshFusionPoints();
    void RefreshBonusClubPoints();
    bool IsFusing() const;

    Ref<Label> m_carName;
    Ref<Label> m_makerName;  // with it, the name is that of the model alone
    Ref<Image> m_carImage, m_carManufacturerImage;
    bool m_useCarImageThumbnail = true;
    Ref<Node> m_bottomPanelRoot;
    Ref<Label> m_carPP;
    Ref<Graphic> m_carPPIcon;
    Ref<StarRow> m_stars;
    Colour m_fusingStarColor{0.8823f, 0.2352f, 0.149f, 1};
    Ref<Image> m_tierBG, m_tierImage;
    bool m_useSmallTierIcon = true;
    Ref<Node> m_heroCarTag;
    Ref<Label> m_heroCarTagLabel;
    bool m_shortHeroCarTagLabel = true;
    Ref<Image> m_selectedBackground, m_deselectedBackground, m_highlightOutline;
    bool m_useBigBackgroundSprite = false;
    Ref<Image> m_carClassIcon;
    bool m_overrideUseDarkCarClassIcon = false;
    Ref<Label> m_fusionPointsLabel;
    bool m_showLongFusionPointsLabel = false;
    Ref<Node> m_fusionRoot, m_upgradingRoot, m_lockedCarTag;
    Ref<Label> m_fusionTimeLabel, m_upgradingTimeLabel;
    Ref<ClubPointsBonus> m_bonusClubPoints;
    Ref<CanvasGroup> m_elementCanvasGroup;
    Ref<Control> m_selectButton;
    float m_disabledAlpha = 0.4f;

    Shared<game::UserCar> m_userCar;
    Shared<game::CarData> m_carData;
    bool m_isSelected = false, m_isSelectLocked = false, m_isHighlighted = false;
    std::optional<double> m_nextTimerTick;  // real time; none while no countdown is shown
};

// Four icons that tell how a car of the shop can be had.
class CarAvailabilityElement : public Component {
    REGISTERED(CarAvailabilityElement)
public:
    void RefreshData(const CarData& car);

private:
    Ref<Graphic> m_cashUnlockImage, m_goldUnlockImage, m_lootCratesUnlockImage, m_eventsUnlockImage;
    Colour m_unlockedColor = Colour::kWhite, m_lockedColor = Colour::kWhite;
};

}  // namespace torvex::game
