// The root of the hub scene. It owns the 3D places, and shows the one that a screen stands in before the screen opens.
#pragma once

#include "engine/engine.h"
#include "engine/uikit/screens/names.h"

namespace torvex::game {

class CarDelivery;
class Hub;
class ShopHub;
class WorldMap;

class Frontend : public EventSubscriber {
    REGISTERED(Frontend)
public:
    NESTED_ENUM(Place, int32_t, None, Hub, Shop, WorldMap, ItalyMap, CarDelivery)
    static Place PlaceOf(ScreenNames screen);  // None for a screen that opens over any place

    static const Ref<Frontend>& Get() { return s_instance; }
    static bool Exists() { return static_cast<bool>(s_instance); }
    bool IsInitialised() const { return m_isInitialised; }

    // Changes the place in plain sight; screens go by way of the splash screen. The delivery's data is the kind of
    // pending car.
    static void GoToScreen(ScreenNames screen, const Value& data = {});
    // Takes what the screen manager's GoToScreen takes. A newer change ends one that is still loading.
    void SetupScreen(const Value& parameter);

    void OnCreate() override;
    void OnStart() override { Start(Initialise()); }

protected:
    void Subscribe() override;

private:
    Routine Initialise();
    static Routine BootByItself();
    void TearDownAllBut(Place place);
    Routine SetUpPlace(Place place, Value parameter);
    Routine SetUpHub();
    Routine SetUpShop();
    Routine SetUpMap(std::string resource);
    Routine SetUpDelivery(Value parameter);
    template <class T>
    Ref<T> LoadPlace(const std::string& resource, const char* what) const;

    static inline Ref<Frontend> s_instance;

    Ref<Hub> m_hub;
    std::string m_shopHubResource, m_worldMapResource, m_italyMapResource,
        m_carDeliveryResource;  // templates
    std::string m_roomEnvironment, m_mapEnvironment;

    Ref<ShopHub> m_shopHub;
    Ref<WorldMap> m_worldMap;
    Ref<CarDelivery> m_carDelivery;
    std::string m_currentWorldMapResource;
    RoutineHandle m_placeChange;
    bool m_isInitialised = false;
};

}  // namespace torvex::game
