/*
 * Works out how long a live event still runs and shows it in the event hub, ahead of a ghost event
 * and in the bar on top of the popups. EventCountdown::Of turns an event, the player's entry and
 * the server time into a label and a duration, which all three displays use. The two small timers
 * redraw from a coroutine once a second, the bar from OnUpdate while its canvas is enabled. In the
 * bar, Refresh stores the event and player data, then UpdateTimers reads them through
 * CalculateTimes, which subclasses adapt with their own end, ticket rules and display.
 */
#include "ui/live_events/event_top_bar.h"

#include "core/time_text.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/localisation/texts.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/user_profile_manager.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

constexpr double kSecondsBetweenUpdates = 1;

// Empty text means hide. The label then keeps its former text out of sight until there is
// something new to show.
void ShowOrHide(const Ref<Label>& label, const std::string& text) {
    SetActive(label, !text.empty());
    if (!text.empty()) SetText(label, text);
}

}  // namespace

DESCRIBE(LiveEventTimer, Component) { FIELDS(m_eventTimerLabel, m_eventTimerText); }
DESCRIBE(PvGEventTimer, Component) { FIELDS(m_eventTimerLabel, m_eventTimerText); }
DESCRIBE(LiveEventTopBarElement, Component) {
    FIELDS(m_titleBg, m_titleText, m_logo, m_logoBackground, m_defaultLogoBackgroundColor, m_tierImage,
           m_eventTimerLabel, m_eventTimerText, m_eventTimerRoot, m_ticketTimerTextRoot, m_ticketTimerText,
           m_ticketImageRoot, m_ticketImage, m_ticketFillColour, m_ticketEmptyFillColour, m_ticketCountText);
}
DESCRIBE(MilestoneEventTopBarElement, LiveEventTopBarElement) {}
DESCRIBE(PvELadderTopBarElement, LiveEventTopBarElement) {}
DESCRIBE(PvGEventTopBarElement, LiveEventTopBarElement) { FIELDS(m_trophiesTotalLabel, m_trophiesTotalIcon); }

// Take a start at 12:00, a registration end at 18:00 and an end for the player at 20:00. At 10:00
// an unregistered player gets STARTS_IN with 2 hours. At 13:00 that player gets ENDS_IN with 5
// hours, the time left to enter, while a registered one gets 7 hours.
EventCountdown EventCountdown::Of(const EventBase& event, bool isRegistered, DateTime endForPlayer,
                                  DateTime now) {
    const DateTime start = event.registrationStartDateTime;
    if (!isRegistered && now < start) return {Key::STARTS_IN, start - now};
    const DateTime end = isRegistered ? endForPlayer : std::min(endForPlayer, event.registrationEndDateTime);
    // Held at zero, so callers can test for "left > Duration()" and never have to show a negative
    // time.
    return {Key::ENDS_IN, std::max(end - now, Duration())};
}

// ---------------------------------------------------------------- in the event hub

void LiveEventTimer::Refresh(const Shared<EventBase>& event) {
    m_eventBase = event;
    StopUpdating();
    // On an inactive node only the event is stored. Nothing starts the loop later, so the caller
    // has to refresh again once the node is on.
    if (GetNode()->IsActive()) m_updateCoroutine = Start(Update());
}

void LiveEventTimer::StopUpdating() { Stop(m_updateCoroutine); }

Routine LiveEventTimer::Update() {
    while (true) {
        UpdateTimers();
        co_await RealSeconds(kSecondsBetweenUpdates);
    }
}

void LiveEventTimer::UpdateTimers() {
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(m_eventBase);
    if (!manager) return;
    const DateTime now = Game::ServerUtcDateTime(), end = manager->GetEventEndDate(m_eventBase);
    const bool hasBegun = now >= m_eventBase->registrationStartDateTime;
    // The very moment of the end already counts as ended. The label then says so alone, and the
    // time is hidden.
    if (hasBegun && now >= end) {
        ShowOrHide(m_eventTimerLabel, Localise(Key::HUB_EVENT_ENDED));
        return ShowOrHide(m_eventTimerText, "");
    }
    // Before the start nobody counts as entered, so that Of gives the time to the start even to a
    // registered player. After it, an event without a registration period counts as entered by
    // everyone and runs to its end, not to a registration end.
    const bool isEntered =
        hasBegun && (manager->IsRegisteredForEvent(m_eventBase) || !manager->HasRegistrationPeriod());
    const auto [label, left] = EventCountdown::Of(*m_eventBase, isEntered, end, now);
    // Nothing is left once registration has closed for a player who didn't enter, even if the
    // event goes on: with registration until 18:00 and the end at 20:00, the label is hidden at
    // 19:00.
    ShowOrHide(m_eventTimerLabel, left > Duration() ? Localise(label) : "");
    ShowOrHide(m_eventTimerText, ToLongString(left));
}

// ---------------------------------------------------------------- before a ghost event

void PvGEventTimer::Refresh(const Shared<PvGEvent>& event) {
    m_pvgEvent = event;
    StartUpdating();
}

// On an inactive node the start is only noted, and OnEnable makes up for it. StopUpdating must
// come first: it ends an earlier loop and clears the note, which would otherwise be lost if it
// were set before.
void PvGEventTimer::StartUpdating() {
    StopUpdating();
    if (GetNode()->IsActive())
        m_updateCoroutine = Start(Update());
    else
        m_updateQueued = true;
}

void PvGEventTimer::StopUpdating() {
    Stop(m_updateCoroutine);
    // A stop also cancels a start that is still waiting for the node, or OnEnable would bring the
    // countdown back.
    m_updateQueued = false;
}

void PvGEventTimer::OnEnable() {
    Component::OnEnable();
    if (m_updateQueued) StartUpdating();
}

Routine PvGEventTimer::Update() {
    while (true) {
        UpdateTimers();
        co_await RealSeconds(kSecondsBetweenUpdates);
    }
}

void PvGEventTimer::UpdateTimers() {
    // Refresh may be given no event. The loop then goes on ticking and leaves the labels as they
    // are.
    if (!m_pvgEvent) return;
    const bool isRegistered = Game::PVGEventManager()->IsRegisteredForEvent(m_pvgEvent);
    const auto [label, left] =
        EventCountdown::Of(*m_pvgEvent, isRegistered, m_pvgEvent->endDate, Game::ServerUtcDateTime());
    SetText(m_eventTimerLabel, Localise(label));
    SetText(m_eventTimerText, ToLongString(left));
}

// ---------------------------------------------------------------- the bar

void LiveEventTopBarElement::OnCreate() {
    Component::OnCreate();
    m_parentCanvas = FindInParents<Canvas>();
}

void LiveEventTopBarElement::Refresh(const Shared<EventBase>& event,
                                     const Shared<EventPlayerDataBase>& playerData) {
    m_event = event;
    m_eventPlayerData = playerData;
    // Without an event the title, logo and colours stay as they were. The next tick in OnUpdate
    // blanks the times, as UpdateTimers uses empty ones then.
    if (!event) return;
    const bool isHalloween = Game::HalloweenAssetsEnabled();
    SetSprite(m_tierImage, SpritesPalette::GetTierLetterSprite(event->tier));
    // Halloween goes before the event's own colour, and the palette's colour is the fallback for
    // an event that has none.
    SetTint(m_titleBg, isHalloween              ? Palette::GetColour(Palette::Key::HalloweenBackground)
                       : event->backImageColour ? event->backImageColour->ToColor()
                                                : Palette::GetColour(Palette::Key::PvEMapNode));
    SetTint(m_logoBackground, isHalloween ? Palette::GetColour(Palette::Key::HalloweenDarkBackground)
                                          : m_defaultLogoBackgroundColor);
    SetText(m_titleText, event->name.value_or(""));
    if (m_logo) m_logo->Refresh(event);
    // Needed besides UpdateTimers, which redraws the tickets only for registered players: this
    // call hides them for a player without data.
    UpdateTicketImages();
    UpdateTimers();
}

// Only in sight, and at once when it comes into sight.
void LiveEventTopBarElement::OnUpdate() {
    if (!m_parentCanvas || !m_parentCanvas->IsEnabled()) {
        m_lastUpdateTime = 0;
    } else if (m_lastUpdateTime == 0 || Clock::RealTime() - m_lastUpdateTime >= kSecondsBetweenUpdates) {
        UpdateTimers();
    }
}

void LiveEventTopBarElement::UpdateTimers() {
    // Refresh comes through here too, so the next tick is a full second after whichever update was
    // last.
    m_lastUpdateTime = Clock::RealTime();
    const Times times = m_event ? CalculateTimes() : Times();
    // Tickets can grow back while the bar is open, so the count is redone at each tick and not
    // just in Refresh.
    if (m_event && IsRegistered()) UpdateTicketImages();
    UpdateEventTimer(times.time, times.label);
    UpdateTicketTimer(times.ticket);
}

bool LiveEventTopBarElement::IsRegistered() const {
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(m_event);
    return m_eventPlayerData && manager && manager->IsRegisteredForEvent(m_event);
}

// Needs m_event, which UpdateTimers checks beforehand. The ticket text is the note before entry,
// the wait for the next ticket while time is left, and a zero duration afterwards.
LiveEventTopBarElement::Times LiveEventTopBarElement::CalculateTimes() const {
    const bool isRegistered = IsRegistered();
    const auto [label, left] =
        EventCountdown::Of(*m_event, isRegistered, EndForPlayer(), Game::ServerUtcDateTime());
    return {ToLongString(left), Localise(label),
            !isRegistered       ? TicketNote()
            : left > Duration() ? NextTicketText()
                                : ToLongString(Duration())};
}

std::string LiveEventTopBarElement::TicketNote() const {
    if (m_event->disableTicketRegen)
        return Localise(m_event->disableTicketRefill
                            ? Key::LIVE_EVENT_TICKET_REGEN_AND_PURCHASE_DISABLED_SHORT
                            : Key::LIVE_EVENT_TICKET_REGEN_DISABLED_SHORT);
    return m_event->disableTicketRefill ? Localise(Key::LIVE_EVENT_TICKET_PURCHASE_DISABLED_SHORT) : "";
}

std::string LiveEventTopBarElement::NextTicketText() const {
    const Duration left =
        LiveEventUtil::TimeUntilNextTicketRegeneration(m_event, m_eventPlayerData, Game::ServerUtcDateTime());
    // The wait is shown only if tickets grow back, one is due and the player can still use it.
    // Otherwise the note takes its place, and an empty note hides the text.
    return !m_event->disableTicketRegen && left > Duration() && CanEarnTickets() ? ToLongString(left)
                                                                                 : TicketNote();
}

void LiveEventTopBarElement::UpdateTicketImages() {
    if (!m_ticketImageRoot) return;
    m_ticketImageRoot->SetActive(m_eventPlayerData != nullptr);
    if (!m_eventPlayerData) return;
    const int tickets = LiveEventUtil::NumTicketsForEvent(m_event, m_eventPlayerData);
    SetText(m_ticketCountText, Format("x{0}", tickets));
    SetTint(m_ticketImage, tickets <= 0 ? m_ticketEmptyFillColour : m_ticketFillColour);
}

void LiveEventTopBarElement::UpdateEventTimer(const std::string& time, const std::string& label) {
    SetText(m_eventTimerText, time);
    SetText(m_eventTimerLabel, label);
}

void LiveEventTopBarElement::UpdateTicketTimer(const std::string& text) {
    SetActive(m_ticketTimerTextRoot, !text.empty());
    if (!text.empty()) SetText(m_ticketTimerText, text);
}

// ---------------------------------------------------------------- by kind

bool MilestoneEventTopBarElement::CanEarnTickets() const {
    const auto entry = m_eventPlayerData.As<MilestoneEventPlayerData>();
    return entry && !entry->hasFinished;
}

DateTime PvELadderTopBarElement::EndForPlayer() const {
    const auto entry = m_eventPlayerData.As<LadderEventPlayerData>();
    // Before entry there is no clock of the player's own, so the event's end stands in.
    return entry ? entry->endDateTime : m_event->endDate;
}

bool PvELadderTopBarElement::CanEarnTickets() const {
    const auto entry = m_eventPlayerData.As<LadderEventPlayerData>();
    const auto ladder = m_event.As<LadderEvent>();
    // Rungs count from 0, so in a ladder of 10 the last race is rung 9, and rung 10 means that all
    // are beaten.
    return entry && ladder && entry->rung != ladder->totalRungs;
}

void PvGEventTopBarElement::Refresh(const Shared<EventBase>& event,
                                    const Shared<EventPlayerDataBase>& playerData) {
    const int32_t trophies = Game::UserProfileManager()->Trophies();
    SetText(m_trophiesTotalLabel, FormatAmount(trophies));
    SetSprite(m_trophiesTotalIcon, SpritesPalette::GetTrophySmallSprite(
                                       Game::PVGEventManager()->CalculateTrophyBandIndex(trophies)));
    // Comes last because the base returns early without an event, and the trophies are shown in
    // any case.
    LiveEventTopBarElement::Refresh(event, playerData);
}

LiveEventTopBarElement::Times PvGEventTopBarElement::CalculateTimes() const {
    // The empty time makes UpdateEventTimer hide the whole countdown until the player has entered.
    if (!IsRegistered()) return {"", "", TicketNote()};
    Times times = LiveEventTopBarElement::CalculateTimes();
    // After the end the base gives a zero duration for the ticket. Where none grow back, the note
    // replaces it.
    if (Game::ServerUtcDateTime() > m_event->endDate && m_event->disableTicketRegen)
        times.ticket = TicketNote();
    return times;
}

void PvGEventTopBarElement::UpdateEventTimer(const std::string& time, const std::string& label) {
    SetActive(m_eventTimerRoot, !time.empty());
    if (!time.empty()) LiveEventTopBarElement::UpdateEventTimer(time, label);
}

}  // namespace torvex::game
