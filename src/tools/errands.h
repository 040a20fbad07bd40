// What the scripted player wants besides racing, and the controls that lead there.
#pragma once

#include <regex>

#include "game/data/races/race_event_data.h"
#include "tools/career_plan.h"

namespace torvex::game {

// Something to have done once. The way leads there from the hub.
struct Errand {
    std::string name;
    const char* done;  // an event or a screen
    std::optional<std::regex> way;
    RaceEventType race = RaceEventType::None;  // whose sign on the map he looks for
    bool isForPayer = false;
    bool (*isPossible)() = nullptr;
    bool isRepeated = false;  // whenever it is possible
    bool isAdvised = false;   // a badge in the hub tells of it
};
std::span<const Errand> AllErrands();
constexpr const char *kFusion = "a car fused", *kAugment = "an augment", *kSale = "a car sold";

// The controls that lead to a step's end, each as its path and its text, which is without commas.
std::regex WayTo(const CareerStep& step);

}  // namespace torvex::game
