// The tutorial's lessons that send the player to one race: when each begins, what it leaves open and how it ends.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

struct RaceLesson {
    FTUEStory story;
    FTUEStep step;
    FTUEStep after;  // begins it; None for a step that has to be started
    CarClass carClass;
    RaceEventType race;
    bool closesWayBack = true;  // from the map
    bool endsWithWin = false;   // else with the first start
};
inline constexpr RaceLesson kRaceLessons[] = {
    {FTUEStory::MainFTUE, FTUEStep::EasyMoneyIntroduction, FTUEStep::ChooseStarterCar, CarClass::Road,
     RaceEventType::EasyMoney},
    {FTUEStory::MainFTUE, FTUEStep::LadderIntroduction, FTUEStep::EasyMoneyIntroduction, CarClass::Road,
     RaceEventType::Ladder},
    {FTUEStory::MainFTUE, FTUEStep::FirstBossRaceAvailable, FTUEStep::LadderIntroduction, CarClass::Road,
     RaceEventType::Boss},
    {FTUEStory::OffRoad, FTUEStep::OffRoadIntroduction, FTUEStep::None, CarClass::OffRoad,
     RaceEventType::DailyClass},
    {FTUEStory::OffRoad, FTUEStep::OffRoadLadder1, FTUEStep::OffRoadIntroduction, CarClass::OffRoad,
     RaceEventType::Ladder, false},
    {FTUEStory::Italy, FTUEStep::ItalyIntroduction, FTUEStep::None, CarClass::Italy,
     RaceEventType::DailyClass},
    {FTUEStory::Italy, FTUEStep::ItalyLadder1, FTUEStep::ItalyIntroduction, CarClass::Italy,
     RaceEventType::Ladder},
    {FTUEStory::TracksAndLaps, FTUEStep::TracksAndLapsIntroduction, FTUEStep::None, CarClass::TracksAndLaps,
     RaceEventType::Boss, true, true}};

// The one that the player is in and can follow: its sign is open, and car and fuel for it are at hand. It closes all
// other races; without one nothing is closed. Map, home screen and "back" all ask this (game/entry/race_state.cpp).
const RaceLesson* LeadingLesson();
bool IsLedBy(FTUEStep step);

}  // namespace torvex::game
