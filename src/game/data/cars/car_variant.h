// One way that a car can look: from the factory, or as a rival drives it. Races and cars name them.
#pragma once

#include "core/registry.h"

namespace torvex::game {

struct CarVariant : Record {
    REGISTERED(CarVariant)
public:
    std::string Name;
    std::string PrefabName;  // the template of its car

    static Shared<CarVariant> Load(const std::string& name);  // none when there is no such variant
    static void Forget();                                     // the next question loads them again
};

struct CarVariantsAsset : Record {
    REGISTERED(CarVariantsAsset)
public:
    static constexpr const char* ResourceName = "CarVariants";
    List<Shared<CarVariant>> Variants = List<Shared<CarVariant>>::New();
};

}  // namespace torvex::game
