// What the shop, its showroom and its popups are opened with.
#pragma once

#include "engine/uikit/screens/popup_base.h"
#include "game/data/cars/car_data.h"

namespace torvex::game {

// The shop also takes the name of a tab alone.
struct ShopScreenData : Record {
    REGISTERED(ShopScreenData)
public:
    explicit ShopScreenData(OverlayNames overlay = OverlayNames::None, Value parameter = {})
        : m_overlayName(overlay), m_overlayParam(std::move(parameter)) {}

    OverlayNames m_overlayName;
    Value m_overlayParam;
};

struct ShopCarsSelectData : Record {
    REGISTERED(ShopCarsSelectData)
public:
    using Cars = List<Shared<CarData>>;

    explicit ShopCarsSelectData(Cars cars = {}, int32_t selectedIndex = 0)
        : m_carList(std::move(cars)), m_selectedCarIndex(selectedIndex) {}

    // New lists of the cars that the shop shows, whether or not they can be bought. By tier, then by store order.
    static Cars GetValidatedSortedStoreCarsByTier(int32_t tier);
    static Cars GetValidatedSortedStoreCarsByClass(CarClass carClass);
    static Cars GetValidatedSortedStoreCarsByManufacturer(Manufacturer maker);
    static Cars GetValidatedSortedStoreCarsByCarModelNames(const List<std::string>& modelNames);
    static Cars GetValidatedUnsortedStoreCars();  // in the catalogue's order

    Cars m_carList;
    int32_t m_selectedCarIndex;  // the first car for one outside the list
};

struct IAPBlockerPopupData : VantorPopupData {
    REGISTERED(IAPBlockerPopupData)
public:
    explicit IAPBlockerPopupData(std::string productId = "") : ProductID(std::move(productId)) {}

    std::string ProductID;  // empty to wait for a restore that the caller starts
};

struct ResourceShopConfirmationPopupData : VantorPopupData {
    REGISTERED(ResourceShopConfirmationPopupData)
public:
    Guid m_resourceID;
    Currency::Type m_currency = Currency::Type::None;
    int32_t m_price = 0, m_resourceNumber = 0, m_amount = 1;
};

}  // namespace torvex::game
