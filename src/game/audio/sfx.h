// All sounds that code plays by name: SFX::Car::Boosting is the event "Car_Boosting".
#pragma once

#include "core/memoise.h"
#include "engine/uikit/screens/names.h"
#include "game/data/cars/car_data.h"

namespace torvex::game {

// The enum of a sound also decides which switch applies: AudioManager::Enabled asks the music
// switch for Music and the SFX switch for the others.
struct SFX {
    NESTED_ENUM(Music, int32_t, BGM, LoseSting, WinSting)
    NESTED_ENUM(Race, int32_t, Excitement, IntoFTUE)
    NESTED_ENUM(Car, int32_t, Boosting, CollisionPumpkin, CollisionTradingPaint, CollisionVehicle,
                CollisionWood, Dirt, GearChange, Skid1, Water)
    using Engine = EngineSound;
    using UI = SoundClipNames;

    template <DescribedEnum E>
    static std::string EventName(E sound) {
        // Being static in a template, it exists once for each enum type, so equal numbers from two
        // enums can't get each other's names.
        static const auto nameOf = Memoise([](E one) {
            // Engine and UI are aliases of enums with other names, so their prefixes are written
            // out. Music::BGM takes its own and becomes "Music_BGM".
            const std::string kind = std::is_same_v<E, UI>       ? "UI"
                                     : std::is_same_v<E, Engine> ? "Engine"
                                                                 : DescribeEnum(one).Name();
            return kind + "_" + NameOf(one);
        });
        return nameOf(sound);
    }
};

}  // namespace torvex::game
