/*
 * Reads the written JSON back through the game's own databases and prints a line for each race
 * that a tier refers to, with its fault if it has one. ListRaces walks the tiers, ListEvent the
 * races of an event, and FaultOf judges a single race. The verdicts are joined on the way up, so
 * one fault makes the result false without ending the list.
 */
#include "generator/sheets/race_list.h"

#include <cstdio>

#include "core/files.h"
#include "game/data/data_source.h"
#include "game/data/races/race_database.h"

namespace torvex::generator {
namespace {

using namespace game;

// What a race lacks; empty when it is whole.
std::string FaultOf(const RaceEventData& race) {
    // The tests end at the first fault, so a race without track and reward is listed with "no
    // track".
    if (race.TrackScene.empty() || race.TrackPrefab.empty()) return "no track";
    if (race.OpponentCarModels.IsEmpty()) return "no opponent";
    for (const std::string& model : race.OpponentCarModels)
        if (!CarDatabase::DoesModelExist(model)) return "no car " + model;
    if (!RaceEventsDatabase::GetRewardByGUID(race.RewardID)) return "no reward";
    // An ID that isn't valid means that the race has no entry rule. A valid one must lead to a
    // rule.
    if (race.EntryCriteriaID.IsValid() && !RaceEventsDatabase::GetEntryCriteriaByGUID(race.EntryCriteriaID))
        return "no such entry rule";
    return "";
}

bool ListEvent(const char* kind, const TierEvent& event) {
    bool areWhole = true;
    for (const Shared<TierRaceEventData>& reference : event.RaceEvents) {
        // The lookup may find nothing. The printed name therefore comes from the reference, which
        // still tells which race is missing.
        const auto race = RaceEventsDatabase::GetRaceEventByGUID(reference->RaceEventGuid);
        const std::string fault = race ? FaultOf(*race) : "no such race";
        std::printf("  %-13s %-36s %-24s %s\n", kind, reference->RaceEventName.c_str(),
                    race ? race->TrackPrefab.c_str() : "", fault.c_str());
        areWhole &= fault.empty();
    }
    return areWhole;
}

}  // namespace

bool ListRaces(const std::string& output) {
    // The source has to be set before the tier database is first asked. The lambda copies the
    // path, since it can be called after this function has returned.
    SetDataSource([output](const std::string& name) { return ReadFile(output + "/data/" + name + ".json"); });
    bool areWhole = true;
    for (const Shared<TierData>& tier : TierDatabase::All()) {
        std::printf("%s %s\n", NameOf(tier->CarClass).c_str(), TierDatabase::GetString(tier->Tier).c_str());
        // The &= always evaluates its right side, so every event is printed. With && the list
        // would stop after the first fault.
        areWhole &= ListEvent("ladder", *tier->LadderEvent);
        areWhole &= ListEvent("easy money", *tier->EasyMoneyEvent);
        areWhole &= ListEvent("daily", *tier->DailyBattleEvent);
        areWhole &= ListEvent("daily class", *tier->DailyClassBattleEvent);
        areWhole &= ListEvent("double payout", *tier->DoublePayoutEvent);
        areWhole &= ListEvent("tutorial", *tier->FTUEEvent);
        for (const Shared<TierEvent>& boss : tier->BossEvents) areWhole &= ListEvent("boss", *boss);
        for (const Shared<TierEvent>& ladder : tier->BossLadderEvents)
            areWhole &= ListEvent("boss ladder", *ladder);
    }
    return areWhole;
}

}  // namespace torvex::generator
