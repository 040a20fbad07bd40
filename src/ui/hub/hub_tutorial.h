// What the tutorial has to say in the hub now. Asking starts or completes the steps that this implies.
#pragma once

#include "game/popups/ftue_step_data.h"

namespace torvex::game {

struct HubTutorial {
    static constexpr const char* kHasSeenTracksAndLapsFTUEOutroPrefsKey = "HasSeenTracksAndLapsFTUEOutro";

    // The places of FTUECarScreenOverlay.
    enum Place : int32_t {
        Shop,
        Upgrades,
        Race,
        Middle,
        Welcome,
        Garage,
        Paint,
        RacePointer,
        ClubsPointer,
        Pass,
        PassPointer,
        EventsPointer
    };

    static HubTutorial Plan();
    static HubTutorial PlanCircuitCar();  // what follows the timekeeper's last talk
    static int32_t CampaignTier();
    static FTUEStep GetCompletedTierStep();               // of the tier before it
    static FTUEStepMessageData NewsOfTier(int32_t tier);  // that it has opened, and what its cars cost
    // The player has no car for the newest tier, and could pay for one.
    static bool IsFirstCarOfTierDue(int32_t cash);

    bool Show() const;  // false when there is nothing to say

    List<Shared<FTUEStepData>> Steps = List<Shared<FTUEStepData>>::New();
    bool PlaysCircuitOutro = false;
    bool ShopGlints = true, RaceGlows = true;

private:
    FTUEStepData& Add(Place place, std::vector<FTUEStepMessageData> messages = {}, float delay = 0.5f);
    // Begins the lesson and points to where it goes on.
    FTUEStepData& Teach(FTUEStory story, FTUEStep step, Place place,
                        std::vector<FTUEStepMessageData> messages = {});
    bool PlanFirstSteps();  // false once they are done
    bool PlanClubs();       // true until the player has seen them
    void PlanCampaign();
    bool PlanPass();  // true when the search ends there; the same for the next
    bool PlanCircuits();
    void PlanCircuitShop();
    void PlanFeaturedEvent();

    FTUEStep m_taught = FTUEStep::None;
};

}  // namespace torvex::game
