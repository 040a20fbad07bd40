/*
 * Chooses the popup for a race by its kind and by the player's cars, and puts a one-time help in
 * front of many of them. OpenRacePopup sorts the kinds: live events go through a check of dates,
 * and kinds without a case of their own end in DefaultRacePopupOpen, which looks at the selected
 * car. When the help is due it opens instead of the race popup, and its data carries the payload
 * for the way back.
 */
#include "game/entry/race_popups.h"

#include "game/entry/car_choice.h"
#include "game/entry/race_entry_data.h"
#include "game/entry/race_facts.h"
#include "game/entry/race_gate.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

using Kind = RaceEventType;
using Payload = Shared<RaceEventPayload>;

// The help comes back here when it closes.
bool TryShowHelpPopupFirst(const Payload& payload) {
    if (payload->RaceEventType() == Kind::FTUE) return false;
    const std::string key = ShowIntroductionKey(payload->RaceEventType());
    if (!VantorPlayerPrefs::GetBool(key, true)) return false;
    // Cleared before the help opens, so that the next attempt goes straight to the race popup. A
    // key that was never written reads as true, which means not yet shown.
    VantorPlayerPrefs::SetBool(key, false);
    Navigation::OpenPopup(PopupNames::RaceEventInfoPopup, Make<RaceEventInfoPopupData>(payload, true));
    return true;
}

bool OpenAfterHelp(PopupNames popup, const Payload& payload) {
    if (!TryShowHelpPopupFirst(payload)) Navigation::OpenPopup(popup, Make<RacePopupData>(payload));
    return true;
}

bool OwnsCarOfClass(const Payload& payload) {
    return Game::UserCarManager()->HasUserCarInCarClass(payload->CarClass());
}

void OpenCarRequiredPopup(const Payload& payload) {
    Navigation::OpenPopup(PopupNames::CarRequiredPopup, Make<CarRequiredPopupData>(payload->CarClass()));
}

bool DefaultRacePopupOpen(const Payload& payload, bool showCarSelectOnInvalidTier) {
    if (SelectedCarFits(*payload)) return OpenAfterHelp(PopupNames::RacePopup, payload);
    // A race open to any tier is rebuilt for the selected car, which still has to belong to the
    // race's class.
    if (const auto car = Game::UserCarManager()->SelectedUserCarData();
        car && AcceptsAnyTier(*payload) && car->ContainsCarClass(payload->CarClass()))
        return OpenAfterHelp(PopupNames::RacePopup, RaceForSelectedCar(*payload));
    // Nothing has opened here, yet the answer is true; a caller that passes false has to expect
    // that.
    if (!showCarSelectOnInvalidTier) return true;
    if (OwnsCarOfClass(payload))
        Navigation::OpenPopup(PopupNames::CarSelectPopup, Make<CarSelectPopupData>(payload, true));
    else
        OpenCarRequiredPopup(payload);
    return false;
}

bool OpenLiveEventPopup(PopupNames popup, const Payload& payload) {
    if (!payload->TierEvent()) return payload->RaceEventType() != Kind::Milestone;
    auto [event, entry] = LiveRaceOf(*payload);
    if (!event) return false;

    // A ladder runs on each player's own clock. In the others an entry counts only while the event runs.
    const DateTime now = Game::ServerUtcDateTime();
    if (const auto climber = entry.As<LadderEventPlayerData>()) {
        if (now > climber->endDateTime) return true;
    } else if (now < event->startDate || now > event->endDate) {
        // Without the entry the popup opens as PreEntry, or the race is refused below once
        // registration is over.
        entry = nullptr;
    }
    // Registration may close before the event ends: with day 5 and day 10, an entrant still gets
    // in on day 7, while a newcomer is turned away.
    if (!entry && now > event->registrationEndDateTime) return false;
    if (!TryShowHelpPopupFirst(payload))
        Navigation::OpenPopup(popup, Make<LiveEventRacePopupData>(payload, event, entry));
    return true;
}

void OpenSmashPopup(const Payload& payload) {
    if (!payload->TierEvent()) return;
    const auto [event, entry] = LiveRaceOf(*payload);
    const bool isFirst = event && event.As<SmashEvent>()->raceScene == SmashEventManager::kOldSmashEventScene;
    Navigation::OpenPopup(isFirst ? PopupNames::SmashEventRacePopup : PopupNames::SmashEventRacePopupNew,
                          Make<LiveEventRacePopupData>(payload, event, entry));
}

}  // namespace

bool OpenRacePopup(const Payload& payload, bool showCarSelectOnInvalidTier) {
    if (!payload) return true;
    switch (payload->RaceEventType()) {
        case Kind::Boss:
        case Kind::Ladder:
            // Road races leave the switch for the default path, which checks the selected car;
            // other classes get the wide popup without that check.
            if (payload->CarClass() == CarClass::Road) break;
            [[fallthrough]];
        case Kind::BossLadder: return OpenAfterHelp(PopupNames::WideRacePopup, payload);
        case Kind::DailyClass:
            if (!OwnsCarOfClass(payload)) {
                OpenCarRequiredPopup(payload);
                return true;
            }
            [[fallthrough]];
        case Kind::Daily: return OpenAfterHelp(PopupNames::RacePopup, payload);
        case Kind::LiveLadder: return OpenLiveEventPopup(PopupNames::PvELadderRacePopup, payload);
        case Kind::PvG: return OpenLiveEventPopup(PopupNames::PvGEventRacePopup, payload);
        case Kind::Milestone: return OpenLiveEventPopup(PopupNames::MilestoneEventRacePopup, payload);
        case Kind::Smash: OpenSmashPopup(payload); return true;
        default: break;
    }
    return DefaultRacePopupOpen(payload, showCarSelectOnInvalidTier);
}

std::string ShowIntroductionKey(Kind kind) {
    // Saved preferences depend on this text: a changed key would bring the help back for players
    // who have seen it.
    return Format("{0}_ShowIntroduction", RaceEventTypeExtensions::IsLiveLadderEvent(kind) ? "PvE"
                                          : RaceEventTypeExtensions::IsPvGEvent(kind)
                                              ? "PvG"
                                              : std::string(NameOf(kind)));
}

}  // namespace torvex::game
