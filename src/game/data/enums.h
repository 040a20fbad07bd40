// Enumerations that tables, answers and rules share.
#pragma once

#include "core/registry.h"

namespace torvex::game {

// clang-format off
ENUM(CarClass, int32_t, None, Road, OffRoad, Buggy, TracksAndLaps, Italy)
ENUM(CarUpgradeType, int32_t, Intake, Exhaust, Engine, Boost, Gearbox, Tyres)
ENUM(CarReceivedSource, int32_t, Unknown, FTUE, Shop, IAP, Boss, LootCrate, EndRace, DailyGift, Event, LevelUp,
     Migration, Offer, Admin, Debug, BattlePass)
ENUM(Manufacturer, int32_t, None, Halden, Mirasaki, Pavone, Brandt, Bellecourt, Crestline, Kalder, Larkspur, Makoto,
     Merrow, Stahlberg, Monomark, Nishino, Orrery, Prairie, Rudel, Sorano, Tarn, Wisp, Tessel, Dunmore, Pip, Cobham,
     Ridgeway, Pfeil, KDX, Solari, Dravik, Lucerna, Ashdown, Auric, Corwin, Varga, Voltari, Vesper, Carrick, Arden)

// Where a thing can be won that can't be bought.
ENUM(UnpurchasableShopItemAvailability, int32_t, None, Events, LootCrates, Both, Clubs, Offers, TorvexPass)

// What can be given to the player.
ENUM(RewardType, int32_t, None = -1, Cash, Gold, XP, Resource, Car, Augment, FusionCredits, GoldKeys, SilverKeys,
     BronzeKeys, Customisation, ClubPoints, ResourceKeys, FusionKeys, CustomisationCredits)

// The kinds of race.
ENUM(RaceEventType, int32_t, None = -1, Boss, Ladder, EasyMoney, Daily, DoublePayout, FTUE, LiveLadder, LiveLadder2,
     PvG, PvG2, BossLadder, DailyClass, LiveLadderGlobal1, LiveLadderGlobal2, PvGGlobal1, PvGGlobal2, Smash, Milestone)
ENUM(LiveEventType, int32_t, None, PvG, Ladder, ClubSeason, Smash, Milestone)
// Places on the world map where live events stand.
ENUM(MapSlotIndex, int32_t, None = -1, LiveLadder1 = 6, LiveLadder2 = 7, PvG1 = 8, PvG2 = 9, LiveLadderGlobal1 = 12,
     LiveLadderGlobal2 = 13, PvGGlobal1 = 14, PvGGlobal2 = 15, Smash = 16, Hub = 17, MilestoneGlobal = 19,
     MilestoneGlobal2 = 20, LiveLadderGlobal3 = 21, PvGGlobal3 = 22)

// The stories of the tutorial and their steps; all stories share one numbering.
ENUM(FTUEStory, int32_t, None, MainFTUE, LootCrate, Augments, Customisations, Fuel, Tiers, Fusion, CarInventory,
     OffRoad, Italy, Clubs, TorvexPass, TracksAndLaps)
ENUM(FTUEStep, int32_t, None, SteeringTutorial, BoostTutorial, FixerIntroduction, ShopIntroduction, ChooseStarterCar,
     EasyMoneyIntroduction, CurrencyIntroduction, DriftingTutorial, ClaimFreeUpgrade, BossIntroduction,
     UpgradeIntroduction, UpgradeReinforcement1, BossRematch, UpgradeReinforcement2, DailyReward,
     StarterPackAndMysteryGiftOffer, LadderIntroduction, FirstBossRaceAvailable, LadderReinforcement,
     DailyBattleIntroduction, LootCrateIntroduction, AugmentIntroduction, CustomisationIntroduction,
     ClaimFreeCustomisation, FuelIntroduction, FuelReminder, CompleteTier1, CompleteTier2, CompleteTier3,
     CompleteTier4, CompleteTier5, FusionIntroduction, CarInventoryIntroduction, OffRoadIntroduction, OffRoadLadder1,
     ItalyIntroduction, ItalyLadder1, ClubsIntroduction, TorvexPassIntroduction, TorvexPassProPass,
     TracksAndLapsIntroduction, TracksAndLapsShopIntroduction)
// clang-format on

// What the player pays with.
struct Currency {
    NESTED_ENUM(Type, int32_t, None, Cash, Gold, CustomisationCredits, GoldKey, SilverKey, BronzeKey,
                ResourceKey, FusionKey)

    // The server name is the currency's key in the profile and in requests: gold is "hardCurrency1", cash
    // "hardCurrency2". What is unknown gives an empty text, or None.
    static std::string GetCurrencyServerName(Type type);
    static std::string GetCurrencyServerName(std::string_view typeName);
    static Type GetCurrencyType(std::string_view typeName);
    static Type TryGetCurrencyBasedOnServerName(std::string_view serverName);
    static void PlayCurrencySound(Type type);  // that of a purchase; not in the backend
};

}  // namespace torvex::game
