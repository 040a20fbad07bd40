/*
 * Reads, stores and announces the race's on/off options. Each call looks its option up in one
 * constant table, whose row gives the preference key, the event and the stored form; an option
 * without a row reads as off and ignores writes. No state is held here, so a read asks the
 * preferences each time. A write stores first and routes the event after, so a listener that calls
 * IsOn gets the new state.
 */
#include "game/player/race_options.h"

#include <algorithm>

#include "core/events/event_router.h"
#include "core/events/game_event_codes.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

using enum OptionType;
using Code = GameEventCode;

constexpr const char *kShowHudOptionPrefs = "HUD.ShowHud",
                     *kShowOpponentTagOptionPrefs = "HUD.ShowOpponentTag",
                     *kShowOpponentGhostOptionPrefs = "HUD.ShowOpponentGhost",
                     *kShowRacingLineOptionPrefs = "HUD.ShowRacingLine",
                     *kShowTorvexPointsOptionPrefs = "HUD.ShowTorvexPoints",
                     *kSwapNitrousOptionPrefs = "HUD.SwapNitrous",
                     *kRearViewMirrorOptionPrefs = "HUD.RearViewMirror";

struct RaceOption {
    OptionType option;
    const char* key;
    EventCode changed;  // its payload is the new state
    // These two are off until the player says otherwise, and are stored and told as 1 or 0.
    bool isNumber = false;
};

// A new option is its own event, {NewOption, "HUD.NewOption", NewOption}: a new GameEventCode would compile half the game.
const RaceOption kOptions[] = {
    {ShowHud, kShowHudOptionPrefs, Code::ShowHudOptionChanged},
    {ShowOpponentTag, kShowOpponentTagOptionPrefs, Code::ShowOpponentTagOptionChanged},
    {ShowOpponentGhost, kShowOpponentGhostOptionPrefs, Code::ShowOpponentGhostOptionChanged},
    {ShowRacingLine, kShowRacingLineOptionPrefs, Code::ShowRacingLineOptionChanged},
    {ShowTorvexPoints, kShowTorvexPointsOptionPrefs, Code::ShowTorvexPointsOptionChanged},
    {SwapNitrous, kSwapNitrousOptionPrefs, Code::SwapNitrousChanged, true},
    {RearViewMirror, kRearViewMirrorOptionPrefs, Code::RearViewMirror_On, true}};

// Null for an option without a row, such as Music, so callers check before they use it. Otherwise
// it points into the constant table and stays valid.
const RaceOption* Find(OptionType option) {
    const auto found = std::ranges::find(kOptions, option, &RaceOption::option);
    return found != std::end(kOptions) ? found : nullptr;
}

}  // namespace

bool RaceOptions::Has(OptionType option) { return Find(option) != nullptr; }

bool RaceOptions::IsOn(OptionType option) {
    const RaceOption* const found = Find(option);
    if (!found) return false;
    // For a number only exactly 1 is on. The others pass true as the default, so HUD.ShowHud is on
    // while nothing has been stored for it.
    return found->isNumber ? VantorPlayerPrefs::GetInt(found->key) == 1
                           : VantorPlayerPrefs::GetBool(found->key, true);
}

void RaceOptions::Set(OptionType option, bool isOn) {
    const RaceOption* const found = Find(option);
    if (!found) return;
    if (found->isNumber)
        VantorPlayerPrefs::SetInt(found->key, isOn ? 1 : 0);
    else
        VantorPlayerPrefs::SetBool(found->key, isOn);

    // The mirror has one event for each state, and its row holds the one for on. Off must leave
    // here, or the last line would announce RearViewMirror_On.
    if (option == RearViewMirror && !isOn) return EventRouter::Route(Code::RearViewMirror_Off);
    // The payload has the type of the stored form: switching SwapNitrous off sends the number 0,
    // switching ShowHud off sends false.
    EventRouter::Route(found->changed, found->isNumber ? Value(isOn ? 1 : 0) : Value(isOn));
}

}  // namespace torvex::game
