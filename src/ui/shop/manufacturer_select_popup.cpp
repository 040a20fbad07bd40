// A grid of all makers that have cars, and one entry for all of them. Whoever opens it listens for
// ManufacturerSelected; the entry for all routes None.
#include "engine/uikit/screens/popup_base.h"
#include "game/data/cars/car_data.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/shop/car_filter_tab.h"

namespace torvex::game {

class ManufacturerSelectPopup : public VantorPopupBase<VantorPopupData> {
    REGISTERED(ManufacturerSelectPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnAllClicked() { EventRouter::Route(GameUIEventCode::ManufacturerSelected, Manufacturer::None); }

private:
    Ref<Node> m_manufacturerSelectGridRect;
};

DESCRIBE(ManufacturerSelectPopup, VantorScreenBase) {
    FIELDS(m_manufacturerSelectGridRect);
    OPERATIONS(OnAllClicked);
}

void ManufacturerSelectPopup::RefreshContent(const Value& payload) {
    VantorPopupBase::RefreshContent(payload);
    std::map<std::string, Manufacturer> makers;  // by name
    for (const Shared<CarData>& car : CarDatabase::All())
        if (car->ApprovedForGame) makers[NameOf(car->Manufacturer)] = car->Manufacturer;
    FillRows<ShopFilterTile>(
        m_manufacturerSelectGridRect, "ShopMakerTile", makers,
        [](ShopFilterTile& tile, const auto& maker) { tile.SetupForManufacturer(maker.second); });
}

void ManufacturerSelectPopup::OnWillTransitionIn() {
    VantorPopupBase::OnWillTransitionIn();
    SubscribeTo(GameUIEventCode::ManufacturerSelected, [this] { Close(); });
}

namespace {

const ScreenSample kSample({.name = PopupNames::ManufacturerSelectPopup,
                            .data = [] { return Make<VantorPopupData>(); }});

}  // namespace

}  // namespace torvex::game
