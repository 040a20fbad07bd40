// All sounds that code plays by name: SFX::Car::Boosting is the event "Car_Boosting".
#pragma once

#include "engine/uikit/screens/names.h"

namespace torvex::game {

struct SFX {
    NESTED_ENUM(Music, int32_t, BGM, LoseSting, WinSting)
    NESTED_ENUM(Race, int32_t, Excitement, IntoFTUE)
    NESTED_ENUM(Car, int32_t, Boosting, CollisionPumpkin, CollisionTradingPaint, CollisionVehicle,
                CollisionWood, Dirt, GearChange, Skid1, Water)
    using UI = SoundClipNames;

    template <DescribedEnum E>
    static std::string EventName(E sound) {
        return (std::is_same_v<E, UI> ? "UI" : DescribeEnum(sound).Name()) + "_" + NameOf(sound);
    }
};

}  // namespace torvex::game
