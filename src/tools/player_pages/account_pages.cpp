// Developer pages for the profile, the fuel, the daily gift and the resource shop.
#include "core/enum_utils.h"
#include "core/events/game_event_codes.h"
#include "core/time_text.h"
#include "game/base/game.h"
#include "game/data/levels.h"
#include "game/player/daily_reward_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/shop/resource_shop_manager.h"
#include "platform/services/social.h"
#include "tools/player_pages/foldout.h"

namespace torvex::game {
namespace {

using Flag = TorvexRacingUserAppProfileFlags;

// Draws developer pages with an immediate-mode GUI: the functions run anew on each draw, read the
// current state from the managers of Game and build labels and buttons from it. Apart from the
// save reset, a pressed button sends a request through a manager; the profile, fuel and gift pages
// then show a waiting text in place of the buttons until the request is done. Stat and DrawStat
// give the profile's and the manufacturers' numbers rows of the same kind. Pages that read game
// data first check that it exists.
constexpr int32_t kUnbounded = std::numeric_limits<int32_t>::max();

// ---------------------------------------------------------------- profile

struct Stat {
    std::string label;
    int32_t value;
    std::array<int32_t, 3> steps;
    // The range that a change may lead to. With kUnbounded as max, DrawStat also shows the bare
    // value without a limit.
    int32_t min = 0, max = kUnbounded;

    // Gives the change that is left when delta is held within min and max. With value 30, max 100
    // and delta 250 the sum 280 is cut to 100, so 70 comes back; with delta -50 and min 0 it is
    // -30. The sum is made in 64 bits, since a value near the top of int32_t plus a step would
    // overflow.
    int32_t ValidateRowDelta(int64_t delta) const {
        return static_cast<int32_t>(std::clamp<int64_t>(value + delta, min, max) - value);
    }
};

// Gives the change that was pressed.
std::optional<int32_t> DrawStat(const Stat& stat, const char* waitingText) {
    const GuiHorizontal row(GuiAlign::Left);
    Gui::Label(Format(stat.max == kUnbounded ? "{0}: {1}" : "{0}: {1}/{2}", stat.label, stat.value, stat.max),
               Width(220));
    if (waitingText) {
        Gui::Label(waitingText);
        return std::nullopt;
    }
    std::optional<int32_t> delta;
    // Reset leads to min, which need not be zero: a level of 7 with min 1 gives -6.
    if (EnabledButton("Reset", stat.value != stat.min, 70)) delta = stat.min - stat.value;
    for (const int32_t step : stat.steps) {
        // At a limit the buttons stay visible but disabled. A step larger than the room left can
        // still be pressed, and ValidateRowDelta shortens it.
        if (EnabledButton(Format("-{0}", step), stat.value > stat.min, 75))
            delta = stat.ValidateRowDelta(-step);
        if (EnabledButton(Format("+{0}", step), stat.value < stat.max, 75))
            delta = stat.ValidateRowDelta(step);
    }
    return delta;
}

std::string NameAtProvider() {
    // The service may be absent, or nobody may be signed in; both give "N/A".
    const auto user = VantorSocial_New::Exists() ? VantorSocial_New::Get()->SignedInUser() : nullptr;
    return user ? user->Name : "N/A";
}

void DrawStats(UserProfileManager& manager, const TorvexRacingUserAppProfile& profile) {
    constexpr std::array<int32_t, 3> kSmall{10, 100, 1000};
    // The first string is the key under which the manager tracks and changes the value, the second
    // is the label; they can differ widely, as hardCurrency2 and Cash do. XP is held to the amount
    // that the next level needs, and the level starts at 1 instead of 0.
    const std::pair<const char*, Stat> stats[] = {
        {"hardCurrency2", {"Cash", profile.cash(), {1000, 10000, 100000}}},
        {"hardCurrency1", {"Gold", profile.gold(), {100, 1000, 10000}}},
        {"customisationCredits", {"Customisation Credits", profile.customisationCredits, kSmall}},
        {"bronzeKeys", {"Bronze Keys", profile.bronzeKeys, kSmall}},
        {"silverKeys", {"Silver Keys", profile.silverKeys, kSmall}},
        {"goldKeys", {"Gold Keys", profile.goldKeys, kSmall}},
        {"hardCurrency3", {"Resource Keys", profile.resourceKeys(), kSmall}},
        {"softCurrency1", {"Fusion Keys", profile.fusionKeys(), kSmall}},
        {"xp", {"XP", profile.xp, {50, 250, 1000}, 0, Levelling::GetXPToNextLevel(profile.level)}},
        {"level", {"Level", profile.level, {1, 10, 25}, 1, Levelling::GetMaxLevel()}},
        {"trophies", {"Trophies", profile.trophies, kSmall}}};
    for (const auto& [key, stat] : stats) {
        // Waiting is tracked by key, so an open request blocks its own row and leaves the others
        // usable.
        const bool isWaiting = manager.IsWaitingForDebugValueChange(key);
        if (const auto delta =
                DrawStat(stat, isWaiting ? "Requested debug network value change..." : nullptr))
            manager.DebugNetworkChangeValue(key, *delta);
    }
}

void DrawFusionCredits(UserProfileManager& manager) {
    if (!Foldout("Manufacturer Fusion Credits:", "fusion credits")) return;
    // One flag covers all manufacturers, so a single open request takes the buttons from each of
    // their rows.
    const char* waitingText = manager.IsWaitingForDebugFusionCredits()
                                  ? "Requested debug network adjust fusion credits..."
                                  : nullptr;
    for (const Manufacturer maker : EnumUtils::GetValues<Manufacturer>()) {
        // None and makers without a car approved for the game get no row.
        if (maker == Manufacturer::None || CarDatabase::GetNumByManufacturerApprovedForGame(maker) == 0)
            continue;
        // No range is given, so the credits run from 0 upward and Reset takes away all that are
        // held.
        const Stat credits{NameOf(maker), manager.GetFusionCreditsForManufacturer(maker), {100, 1000, 10000}};
        if (const auto delta = DrawStat(credits, waitingText))
            manager.DebugNetworkAdjustFusionCredits(maker, *delta);
    }
}

void DrawFlags(const UserProfileManager& manager) {
    constexpr std::pair<Flag, const char*> kFlags[] = {{Flag::Staff, "Staff"},
                                                       {Flag::Influencer, "Influencer"},
                                                       {Flag::Banned, "Banned"},
                                                       {Flag::VIP1, "VIP1"},
                                                       {Flag::VIP2, "VIP2"},
                                                       {Flag::VIP3, "VIP3"},
                                                       {Flag::VIP4, "VIP4"},
                                                       {Flag::Spender, "Spender"},
                                                       {Flag::LimitDataUse, "CCPA LDU"},
                                                       {Flag::HideSocialName, "Social Name Hidden"}};
    const GuiHorizontal row(GuiAlign::Left);
    Gui::Label("Flags:");
    // Only flags that are set appear; with none set the row is just its caption.
    for (const auto& [flag, name] : kFlags)
        if (manager.HasFlag(flag)) Gui::Label(name);
}

void RenderProfileDebugPanel() {
    // The manager can be asked only when the Game exists, so that test comes first. Both a missing
    // Game and a missing profile end in the same message.
    const auto profile = Game::Exists() ? Game::UserProfileManager()->UserProfile() : nullptr;
    if (!profile) return Gui::Label("User Profile not received yet...");

    UserProfileManager& manager = *Game::UserProfileManager();
    const std::string hidden =
        manager.HasFlag(Flag::HideSocialName) ? " (hidden social name: " + NameAtProvider() + ")" : "";
    Gui::Label("Social name: " + OrEmpty(profile->socialName) + hidden);
    DrawStats(manager, *profile);
    DrawFusionCredits(manager);
    DrawFlags(manager);
}

void RenderProfileResetDebugPanel() {
    if (!Gui::Button("Reset Save", Width(180))) return;
    // The event is routed before the game is told to quit; in the other order its listeners might
    // miss it.
    EventRouter::Route(GameEventCode::Save_Reset);
    Game::QuitGame();
}

// ---------------------------------------------------------------- fuel, gift and shop

void RenderFuelDebugPanel() {
    if (!Game::Exists() || !Game::FuelManager()->HasFuelRecord())
        return Gui::Label("No server response received yet...");

    FuelManager& fuel = *Game::FuelManager();
    // Read once, so that the label, the button states and the requested amounts rest on the same
    // numbers.
    const int pips = fuel.FuelRemaining(), max = fuel.MaxFuel();
    Gui::Label(Format(fuel.IsUpgraded() ? "Fuel: {0}/{1} UPGRADED" : "Fuel: {0}/{1}", pips, max));
    if (fuel.IsWaitingForDebugRequest()) {
        Gui::Label("Requested debug network set fuel...");
    } else {
        const GuiHorizontal row(GuiAlign::Left);
        // These requests carry the new total, not a change: at 4 of 10, "-1" sends 3, "+1" sends 5
        // and "Fill" sends 10. The conditions that enable the buttons keep the total from 0 to
        // max.
        if (EnabledButton("Empty", pips > 0)) fuel.DebugNetworkSetFuel(0);
        if (EnabledButton("-1", pips > 0)) fuel.DebugNetworkSetFuel(pips - 1);
        if (EnabledButton("+1", pips < max)) fuel.DebugNetworkSetFuel(pips + 1);
        if (EnabledButton("Fill", pips < max)) fuel.DebugNetworkSetFuel(max);
        if (EnabledButton("Permanent +2 upgrade", !fuel.IsUpgraded(), 200))
            fuel.DebugNetworkPermanentUpgrade();
    }
    // With full fuel there is no next pip to wait for.
    if (pips < max) Gui::Label("Next fuel pip: " + Format(fuel.GetTimeUntilNextFuel()));
}

void RenderDailyRewardDebugPanel() {
    if (!Game::Exists()) return;
    DailyRewardManager& gifts = *Game::DailyRewardManager();
    // The early return leaves out the button, so no second unlock can be asked for here while one
    // is open.
    if (gifts.IsWaitingForDebugUnlock()) return Gui::Label("Requested debug unlock next daily reward...");

    const GuiHorizontal row(GuiAlign::Left);
    Gui::Label("Unlock next daily reward: ");
    if (Gui::Button("Unlock", Width(90))) gifts.DebugUnlockNextDailyReward();
}

void RenderResourceShopDebugPanel() {
    if (!Game::Exists()) return;
    if (Gui::Button("Reset Resource Shop Purchases", Width(280)))
        Game::ResourceShopManager()->NetworkResetResourceShopPurchases(0);
    if (Gui::Button("Refresh Resource Shop", Width(280)))
        Game::ResourceShopManager()->NetworkRequestResourceShopItem();
}

// The initialisers run at program start and add the pages in this order. The stored results are
// not read, hence maybe_unused. A new page needs a draw function and an entry here.
[[maybe_unused]] const bool kHasPages[] = {
    DeveloperPanel::AddPage("Profile", RenderProfileDebugPanel),
    DeveloperPanel::AddPage("Profile Reset", RenderProfileResetDebugPanel),
    DeveloperPanel::AddPage("Fuel", RenderFuelDebugPanel),
    DeveloperPanel::AddPage("Daily Reward", RenderDailyRewardDebugPanel),
    DeveloperPanel::AddPage("Resource Shop", RenderResourceShopDebugPanel)};

}  // namespace
}  // namespace torvex::game
