// Whose recorded drive the player races, in which car, and how that car is driven.
#pragma once

#include "game/data/cars/car_data.h"
#include "game/data/cars/car_variant.h"
#include "game/data/ghosts/ghost_config.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

struct GhostOpponent : Record {
    REGISTERED(GhostOpponent)
public:
    Shared<CarData> m_car;
    Shared<CarVariant> m_carVariant;       // as its owner has dressed it
    std::array<int32_t, 6> m_carLevels{};  // by CarUpgradeType; 0 without a recording
    int32_t m_carAugmentsEquipped = 0;
    // None until the recording has come, or a computer driver has taken its place: then the race can start.
    std::optional<GhostConfig> m_ghostConfig;

    virtual std::string SocialId() const { return ""; }
    virtual std::string SocialName() const { return ""; }

    // With the levels and augments of the car in the recording.
    void SetGhostConfig(const GhostConfig& config);
    // Between the car without and with all upgrades, 0 to 1.
    static float UpgradeShare(const Shared<CarData>& car, float pp);
    // The look that a ghost's record tells; as from the factory when it has no customisation.
    template <class Ghost>
    static Shared<CarVariant> VariantOf(const Shared<CarData>& car, const Ghost& ghost) {
        return VariantOf(car, ghost.HasCustomisation(), KeysOf(ghost), ghost.noDecal);
    }
    // False when the model's picture shows him as he is.
    template <class Ghost>
    static bool HasOwnLook(const Ghost& ghost) {
        return ghost.HasCustomisation() && !IsFactoryLook(KeysOf(ghost), ghost.noDecal);
    }
    // Makes him the race's one opponent.
    void EnterRace(RaceEventData& race, float pp) const;

private:
    using Keys = std::array<std::string, 4>;
    template <class Ghost>
    static Keys KeysOf(const Ghost& ghost) {
        return {ghost.caliperColourKey.value_or(""), ghost.decalKey.value_or(""),
                ghost.bodyPaintKey.value_or(""), ghost.wheelColourKey.value_or("")};
    }
    static Shared<CarVariant> VariantOf(const Shared<CarData>& car, bool isCustomised, const Keys& keys,
                                        bool noDecal);
    static bool IsFactoryLook(const Keys& keys, bool noDecal);
};

// One of those that matchmaking offers.
struct PVGRaceOpponentData : GhostOpponent {
    REGISTERED(PVGRaceOpponentData)
public:
    Shared<PvGMatchmakeOpponent> m_opponent;

    std::string SocialId() const override;
    std::string SocialName() const override;
};

// Of a milestone's level.
struct MilestoneEventRaceOpponentData : GhostOpponent {
    REGISTERED(MilestoneEventRaceOpponentData)
public:
    Shared<MilestoneEventGhostInfo> m_ghostInfo;

    // None, with an error, without a ghost or when its car is unknown.
    static Shared<MilestoneEventRaceOpponentData> Create(const Shared<MilestoneEventGhostInfo>& ghostInfo,
                                                         const GhostConfig& ghostConfig);

    std::string SocialId() const override;
    std::string SocialName() const override;
};

}  // namespace torvex::game
