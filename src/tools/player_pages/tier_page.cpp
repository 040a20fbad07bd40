// The developer page for the player's progress through the tiers.
#include "core/enum_utils.h"
#include "core/list.h"
#include "core/time_text.h"
#include "game/data/races/race_database.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/player/user_tier_manager.h"
#include "tools/player_pages/foldout.h"
#include "tools/player_pages/live_event_pages.h"

namespace torvex::game {
namespace {

using Kind = RaceEventType;

std::string DateText(const std::optional<DateTime>& date) {
    return date ? Format("{0:M/d/yyyy h:mm:ss tt}", *date) : "N/A";
}

// A label, with room for buttons behind it.
struct Row : GuiHorizontal {
    explicit Row(const std::string& label) : GuiHorizontal(GuiAlign::Left) { Gui::Label(label, Width(360)); }
};

bool HasRacesLeft(const TierData& data, Kind type, int32_t won) {
    if (type == Kind::Ladder) return won < data.LadderEvent->RaceEvents.Count();
    return type != Kind::Boss || won < data.BossEvents.Count();
}

void DrawRaceType(UserTierManager& tiers, const UserTier& tier, const TierData& data, Kind type) {
    const auto count = [&](int32_t won, int32_t attempted) {
        tiers.DebugNetworkSetTierCounters(tier.carClass, tier.tierIndex, type, won, attempted, kQuiet);
    };
    const auto setDates = [&](std::optional<DateTime> won, std::optional<DateTime> attempt) {
        tiers.DebugNetworkSetTierDates(tier.carClass, tier.tierIndex, type, won, attempt, kQuiet);
    };
    const int32_t won = tier.getNumRacesWon(type);
    const std::optional<DateTime> lastWon = tier.getLastRaceWonDateTime(type);
    {
        const Row row(Format("    Races won: {0}", won));
        if (EnabledButton("+1", HasRacesLeft(data, type, won))) count(1, 1);
        if (EnabledButton("-1", won > 0)) count(-1, -1);
    }
    if (const Row row(Format("    Races attemped: {0}", tier.getNumRacesAttempted(type)));
        EnabledButton("+1", true))
        count(0, 1);
    if (const Row row(Format("    Last race won: {0}", DateText(lastWon))); EnabledButton("Set", true))
        setDates(Clock::UtcNow(), {});
    if (const Row row(Format("    Last race attempt: {0}", DateText(tier.getLastRaceAttemptDateTime(type))));
        EnabledButton("Set", true))
        setDates({}, Clock::UtcNow());
    if (lastWon && (RaceEventTypeExtensions::IsDailyRace(type) || type == Kind::DoublePayout))
        if (const Row row("    Reset timers"); EnabledButton("Reset", true))
            setDates(*lastWon - SingleDay, *lastWon - SingleDay);

    const Row row("    Entry animation");
    const bool isIntroduced = tiers.IsEventIntroduced(tier.carClass, tier.tierIndex, type);
    if (EnabledButton("Activate", isIntroduced))
        tiers.SetEventIntroduced(tier.carClass, tier.tierIndex, type, false);
    if (EnabledButton("Deactivate", !isIntroduced))
        tiers.SetEventIntroduced(tier.carClass, tier.tierIndex, type, true);
}

// The hub can hold several events of a tier; the map has one in each place.
void DrawLiveEventSlots(const UserTier& tier, Kind type, const std::string& key) {
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(type);
    const IRaceEventManager::Events events = manager->AllEvents();
    for (const MapSlotIndex slot :
         Append(RaceEventTypeExtensions::GetMapSlotIndices(type), MapSlotIndex::Hub)) {
        if (!Foldout("    " + NameOf(slot), key + NameOf(slot))) continue;
        bool isEmpty = true;
        for (const Shared<EventBase>& event : events) {
            if (event->carClass != tier.carClass || event->tier != tier.tierIndex || event->slotIndex != slot)
                continue;
            if (manager->GetTierEventForEvent(event))  // others have no state yet
                Gui::Label("        " + NameOf(UserTierManager::GetEventState(tier.carClass, tier.tierIndex,
                                                                              type, slot, event->id)));
            DrawLiveEvent(event);
            isEmpty = false;
        }
        if (isEmpty) Gui::Label(Format("No {0} event exists for this event type", type));
    }
}

void DrawSuperBoost(UserTierManager& tiers, const UserTier& tier) {
    const char* labels[] = {"    Won the super boost event: ", "    Attempted the super boost event: ",
                            "    Purchased the super boost IAP: "};
    for (size_t i = 0; i < std::size(labels); ++i) {
        std::array flags{tier.wonSuperBoostBossEvent, tier.attemptedSuperBoostBossEvent,
                         tier.purchasedSuperBoost};
        const Row row(labels[i] + std::string(flags[i] ? "TRUE" : "FALSE"));
        const bool isSet = EnabledButton("Set", !flags[i]), isCleared = EnabledButton("Clear", flags[i]);
        if (!isSet && !isCleared) continue;
        flags[i] = isSet;
        tiers.DebugNetworkSetTierFlags(tier.carClass, tier.tierIndex, flags[0], flags[1], flags[2], kQuiet);
    }
}

void DrawUnlockedTier(UserTierManager& tiers, const UserTier& tier, const TierData& data) {
    const std::string key = Format("tier {0} {1} ", tier.carClass, tier.tierIndex);
    if (!Foldout(Format("T{0}:", tier.tierIndex), key)) return;
    if (tiers.DebugNetworkSetTierDataRequested(tier.carClass, tier.tierIndex) ||
        Game::PVELadderManager()->WaitingForNetworkResponse())
        return Gui::Label("Requested debug network set tier data...");

    for (const Kind type : RaceEventUtils::kRaceEventTypes()) {
        if (type == Kind::None || RaceEventTypeExtensions::IsUnusedEventType(type)) continue;
        if (!Foldout(NameOf(type), key + NameOf(type))) continue;
        if (RaceEventTypeExtensions::IsLiveEvent(type))
            DrawLiveEventSlots(tier, type, key);
        else
            DrawRaceType(tiers, tier, data, type);
    }
    DrawSuperBoost(tiers, tier);
}

// "Unlock" also unlocks the locked tiers before it.
void DrawClass(UserTierManager& tiers, CarClass carClass) {
    if (!Foldout(Format("{0}:", carClass), "tiers " + NameOf(carClass))) return;
    const int numUnlocked = tiers.NumClassUserTiers(carClass);
    Gui::Label(Format(numUnlocked == 1 ? "1 Tier Unlocked" : "{0} Tiers Unlocked", numUnlocked));

    std::optional<int32_t> firstLocked;
    for (const Shared<TierData>& data : TierDatabase::GetCarClassTiers(carClass)) {
        if (const Shared<UserTier> tier = tiers.GetUserTier(carClass, data->Tier)) {
            DrawUnlockedTier(tiers, *tier, *data);
            continue;
        }
        if (!firstLocked) firstLocked = data->Tier;
        const Row row(Format("T{0}:", data->Tier));
        if (tiers.DebugNetworkUnlockTierRequested())
            Gui::Label("Requested debug network unlock tier...");
        else if (EnabledButton("Unlock", true))
            tiers.Start(tiers.DebugUnlockMultipleTiers(carClass, *firstLocked, data->Tier));
    }
}

void RenderDebugPanel() {
    if (!Game::Exists()) return;
    UserTierManager& tiers = *Game::UserTierManager();
    const int32_t won = tiers.TotalNumRacesWon(), attempted = tiers.TotalNumRacesAttempted();
    Gui::Label(Format(won == 1 ? "1 Race Won" : "{0} Races Won", won));
    Gui::Label(Format(attempted == 1 ? "1 Race Attempted" : "{0} Races Attempted", attempted));
    for (const CarClass carClass : EnumUtils::GetValues<CarClass>())
        if (carClass != CarClass::None) DrawClass(tiers, carClass);
    {
        const Row row("Entry Animations:");
        if (Gui::Button("Activate all", Width(130))) tiers.ClearEventsIntroduced();
        if (Gui::Button("Deactivate all", Width(130))) tiers.UpdateEventsIntroduced();
    }
    if (Gui::Button("Clear Focused Live Events", Width(260))) tiers.ClearFocusedLiveEvents();
}

[[maybe_unused]] const bool kHasPage = DeveloperPanel::AddPage("Tiers", RenderDebugPanel);

}  // namespace
}  // namespace torvex::game
