/*
 * Sorts race kinds into families and ties them to slots of the map in both directions. One static
 * table, built on first use, serves GetMapSlotIndices, which looks a kind up, and ToRaceEventType,
 * which searches the lists for the way back. The family tests compare with fixed sets of their own
 * and don't consult that table, so a new kind or slot has to be entered in each place that
 * concerns it.
 */
#include "game/data/races/race_event_type.h"

namespace torvex::game {
namespace {

using Kind = RaceEventType;
using Slot = MapSlotIndex;

template <class E>
bool IsOneOf(E value, std::initializer_list<E> all) {
    return std::find(all.begin(), all.end(), value) != all.end();
}

// The slots of each kind that lives on the map.
const std::map<Kind, std::vector<Slot>>& MapSlots() {
    // A slot stands under one kind only. If two kinds shared one, ToRaceEventType would give the
    // kind with the smaller enum value, since the map is walked in key order.
    static const std::map<Kind, std::vector<Slot>> slots = {
        {Kind::LiveLadder,
         {Slot::LiveLadder1, Slot::LiveLadder2, Slot::LiveLadderGlobal1, Slot::LiveLadderGlobal2,
          Slot::LiveLadderGlobal3}},
        {Kind::PvG, {Slot::PvG1, Slot::PvG2, Slot::PvGGlobal1, Slot::PvGGlobal2, Slot::PvGGlobal3}},
        {Kind::Smash, {Slot::Smash}},
        {Kind::Milestone, {Slot::MilestoneGlobal, Slot::MilestoneGlobal2}}};
    return slots;
}

}  // namespace

bool RaceEventTypeExtensions::IsPvGEvent(Kind kind) {
    return IsOneOf(kind, {Kind::PvG, Kind::PvG2, Kind::PvGGlobal1, Kind::PvGGlobal2});
}
bool RaceEventTypeExtensions::IsLiveLadderEvent(Kind kind) {
    return IsOneOf(kind,
                   {Kind::LiveLadder, Kind::LiveLadder2, Kind::LiveLadderGlobal1, Kind::LiveLadderGlobal2});
}
bool RaceEventTypeExtensions::IsLiveEvent(Kind kind) {
    return IsLiveLadderEvent(kind) || IsPvGEvent(kind) || IsSmashEvent(kind) || IsMilestoneEvent(kind);
}
bool RaceEventTypeExtensions::IsUnusedEventType(Kind kind) {
    // What remains are variants such as PvG2 or LiveLadderGlobal1, which have no row in MapSlots.
    // Smash and Milestone give false.
    return (IsLiveLadderEvent(kind) || IsPvGEvent(kind)) && kind != Kind::LiveLadder && kind != Kind::PvG;
}

const std::vector<Slot>& RaceEventTypeExtensions::GetMapSlotIndices(Kind kind) {
    // Static because callers get a reference to it, which has to outlive the call.
    static const std::vector<Slot> kDefaultMapSlotIndex = {Slot::None};
    const auto found = MapSlots().find(kind);
    return found == MapSlots().end() ? kDefaultMapSlotIndex : found->second;
}

bool RaceEventTypeExtensions::IsGlobalSlotIndex(Slot slot) {
    return IsOneOf(
        slot, {Slot::LiveLadderGlobal1, Slot::LiveLadderGlobal2, Slot::LiveLadderGlobal3, Slot::PvGGlobal1,
               Slot::PvGGlobal2, Slot::PvGGlobal3, Slot::MilestoneGlobal, Slot::MilestoneGlobal2});
}

Kind RaceEventTypeExtensions::ToRaceEventType(Slot slot) {
    for (const auto& [kind, slots] : MapSlots())
        if (std::find(slots.begin(), slots.end(), slot) != slots.end()) return kind;
    // Slot::None stands in no list of the table, so it ends here as well.
    return Kind::None;
}

const std::vector<Kind>& RaceEventUtils::kRaceEventTypes() {
    // Built once from the enum's own description, so a kind that is added to the enum shows up
    // here and in kNumRaceEventTypes without a change.
    static const std::vector<Kind> kinds = [] {
        std::vector<Kind> all;
        for (const auto& [name, number] : DescribeEnum(Kind{}).Members())
            all.push_back(static_cast<Kind>(number));
        return all;
    }();
    return kinds;
}

}  // namespace torvex::game
