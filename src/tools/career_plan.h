// What a player does next who wants to beat every boss. He knows his garage and the shop's prices by heart; how to get
// there he has to find out on the screens.
#pragma once

#include "game/player/race_event_payload.h"

namespace torvex::game {

struct UserCar;

struct CareerStep {
    // For Race: the car to race with; none when the race lends one. For Upgrade and ChangeCar: the car itself. Save is
    // for a car that costs too much as yet.
    enum class Kind { None, Race, Upgrade, ChangeCar, BuyCar, Save };
    Kind kind = Kind::None;
    Shared<RaceEventPayload> race;  // that it is for
    Shared<UserCar> car;
    Shared<CarData> model;  // of that car, or to be bought

    explicit operator bool() const { return kind != Kind::None; }
    std::string ToString() const;  // "upgrade Halden Coupe for Road D Boss 3"
};

class CareerPlan {
public:
    // None until the tutorial lets the player choose. Who saves his money races with what he has.
    CareerStep NextStep(bool saves) const;
    // What the game itself advises: its texts, the button that glows, the next boss. It looks no further ahead.
    CareerStep NextAdvice() const;
    static bool IsRoadOpen();  // all its tiers; before that he takes no long way round
    // With a road car far above the usual ones of its tier, unless that is too weak as well or has lost there.
    bool MayWinEvent(const RaceEventPayload& race) const;
    static std::optional<CarUpgradeType>
    FindPartForAugment();  // of the selected car; none without a spare one
    // The strongest of each tier, and the one that can become it. He neither sells them nor gives them up to another car.
    static bool IsNeeded(const Shared<UserCar>& car);
    static inline Guid unwanted;  // the only one that he gives away, needed or not; none by default
    static bool HasSpareCar();
    static Shared<CarData> FindCarToFuse();  // with enough credits and other cars for it; none as yet
    // He comes back to a lost race with a stronger car, or much later.
    void NoteResult(const RaceEventPayload& race, bool isWon,
                    float shortfall);  // as a share of the race's time

private:
    CareerStep TowardsLastBoss(bool saves) const;
    CareerStep TowardsBoss(CarClass carClass, int32_t budget) const;
    CareerStep EarnMoney(int32_t budget) const;
    CareerStep Prepare(CarClass carClass, int32_t tier, RaceEventType kind, int32_t budget) const;
    CareerStep PrepareCar(const Shared<RaceEventPayload>& race, const Shared<UserCar>& car,
                          int32_t budget) const;

    struct Loss {
        float neededPP = 0;
        int racesSince = 0;
    };
    bool IsPutOff(const std::string& race, const Shared<UserCar>& car) const;
    TextMap<Loss> m_losses;  // by race, until it is won
};

}  // namespace torvex::game
