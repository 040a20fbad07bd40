// The shop's tab of cars: the car of the day, and tiles that each open the showroom on a group of cars.
#pragma once

#include "engine/uikit/screens/screen_base.h"
#include "game/popups/shop_data.h"
#include "ui/cars/car_card.h"

namespace torvex {
class ScrollView;
}

namespace torvex::game {

class FrameColour;

// Stands for a tier, a class, a maker or some models: the first of these that is set. A tap routes TierSelected,
// CarClassSelected, ManufacturerSelected or CarModelNamesSelected.
class ShopFilterTile : public Component {
    REGISTERED(ShopFilterTile)
public:
    void Setup();
    void SetupForManufacturer(Manufacturer maker);
    ShopCarsSelectData::Cars Cars() const;
    void OnClicked();

private:
    int32_t m_tier = 0;
    CarClass m_carClass = CarClass::None;
    Manufacturer m_manufacturer = Manufacturer::None;
    std::vector<std::string> m_carModelNames;
    std::string m_imageName;
    Ref<Image> m_classBackground;  // over the stripe; only a class has one
    Ref<Image> m_image, m_icon;
    Ref<Label> m_label;
    Ref<Node> m_newBannerImage;  // for a week after one of the cars has come to the shop
    Ref<FrameColour> m_frameColour;
};

// The same car on every device. Each store car has its day before any comes again.
class CarOfTheDayElement : public Component {
    REGISTERED(CarOfTheDayElement)
public:
    static Shared<CarData> GetCarDataOfDay(DateTime day);  // none without store cars

    void Refresh();
    void OnCarPressed();

private:
    Ref<CarSelectElement> m_carElement;
};

class ShopCarsFilterOverlay : public VantorScreenBase {
    REGISTERED(ShopCarsFilterOverlay)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;

private:
    void ShowTutorial() const;
    void OnTierSelected(const Value& payload);
    void OpenShowroomUnlessEmpty(const ShopCarsSelectData::Cars& cars, const std::string& groupName);
    void OpenShowroom(const ShopCarsSelectData::Cars& cars);

    Ref<Label> m_advice;  // which car the player could do with
    Ref<CarOfTheDayElement> m_carOfTheDayElement;
    Ref<Node> m_highlights;  // the car of the day and the large tile; not in the tutorial
    Ref<Node> m_featureTiles, m_manufacturersParent;
    Ref<ScrollView> m_scrollView;
};

bool HasChosenStarterCar();
bool IsInTracksAndLapsShopIntroduction();

}  // namespace torvex::game
