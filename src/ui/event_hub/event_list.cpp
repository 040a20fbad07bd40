/*
 * Draws the rows of the event hub, each with its icon, timers and progress, and the badge of the
 * button that leads there. Init stores the events; a row then fetches its own through its parent's
 * EventAt, so the list is the one place that maps an index to an event. A selection leaves as
 * EventHub_EventSelected. Progress panels redraw themselves when a leaderboard for their event
 * arrives, until StopUpdating, passed from the list to its rows, makes them forget it. The button
 * works without the list and asks the event managers directly.
 */
#include "ui/event_hub/event_list.h"

#include "core/events/game_event_codes.h"
#include "core/number_text.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/animated_ui.h"
#include "engine/uikit/screens/navigation.h"
#include "game/data/races/race_database.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "game/player/user_tier_manager.h"
#include "ui/ghost_events/leaderboard.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_top_bar.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Front = EventForegroundImageType;

// ShowGhostEvent compares the position it receives with this and prints a dash for it. Other
// numbers, 0 included, are printed as a place.
constexpr int32_t kNone = std::numeric_limits<int32_t>::min();  // no place

}  // namespace

DESCRIBE(EventHubIcon, Component) {
    FIELDS(m_iconImage, m_bossImage, m_tierImage, m_carClassImage, m_carImage, m_usePanelImages);
}
DESCRIBE_VALUE(EventHubEventProgressPanel::DualTextLayout) { MEMBER_KEYS(Panel, TopText, BottomText); }
DESCRIBE_VALUE(EventHubEventProgressPanel::SingleTextLayout) { MEMBER_KEYS(Panel, Text); }
DESCRIBE(EventHubEventProgressPanel, EventSubscriber) {
    FIELDS(m_dualTextLayout, m_singleTextLayout, m_smashPanel, m_smashPrizesClaimedPanel,
           m_smashHighValueCratesPanel, m_ticketsPanel, m_ticketsLabel);
}
DESCRIBE(EventHubNewScrollRect, VantorScrollRect) {}
DESCRIBE(EventHubNewScrollRectItem, VantorScrollerItem) {
    FIELDS(m_eventName, m_eventColour, m_bannerBackground, m_bannerIcon, m_bottomTimer, m_topTimer,
           m_eventTypePanel, m_selectedHighlight, m_eventStatusOverlay, m_eventStatusOverlayText,
           m_specialEventFrame, m_specialEventAnimation, m_eventProgressPanel);
    OPERATIONS(OnPressed);
}
DESCRIBE(EventHubButton, EventSubscriber) {
    FIELDS(m_notification);
    OPERATIONS(OnButtonPressed);
}

// ---------------------------------------------------------------- the icon

void EventHubIcon::Refresh(Front imageType, const std::string& imageName) {
    // Refresh picks at most one of the five images and notes it in shown; the loop at the end
    // switches the others off. A missing or unreadable value is logged and leaves shown empty, so
    // no stale picture of an earlier event remains.
    const auto fail = [&](const char* what) {
        Debug::LogError("No front image {0} specified for Event Hub Icon", what);
    };
    // Turns the text of a number into an enum member. The argument kind serves for its type alone;
    // its value isn't used. Text that is no number, and a number that no member has, are both
    // logged and give nullopt, so the callers can cast without a check of their own.
    const auto asMember = [&](auto kind, const char* what) -> std::optional<decltype(kind)> {
        const std::optional<int32_t> number = TryParseNumber<int32_t>(imageName);
        if (number && DescribeEnum(kind).NameOf(*number)) return static_cast<decltype(kind)>(*number);
        Debug::LogError("Unable to parse front image {0} int value {1} for Event Hub Icon", what, imageName);
        return std::nullopt;
    };
    // Applies to cars and bosses: with m_usePanelImages off, a car picture "abc" is loaded as
    // "abc_Thumb", otherwise as "abc_Panel". The other kinds build their names themselves.
    const std::string size = m_usePanelImages ? "_Panel" : "_Thumb";
    Ref<Image> shown;
    // For pictures that are loaded by name; showSprite below is for sprites that are already at
    // hand and need a tint. Both must set shown, or the final loop would hide the image again.
    const auto show = [&](const Ref<Image>& image, const std::string& picture) {
        shown = image;
        LoadPicture(image, picture, ScreenImageFlags::Event);
    };
    const auto showSprite = [&](const Ref<Image>& image, const Shared<Sprite>& sprite, const Colour& tint) {
        shown = image;
        ReplacePicture(image, sprite, tint);
    };
    switch (imageType) {
        // No picture is wanted here, so all five images go off without an error.
        case Front::Null: break;
        case Front::XP: show(m_iconImage, "torvex_racing_xp"); break;
        // The value is the number of the maker, whose enum name becomes the picture's name. It
        // takes the "_Panel" picture in both sizes.
        case Front::Manufacturer:
            if (imageName.empty())
                fail("manufacturer int value");
            else if (const auto maker = asMember(Manufacturer(), "manufacturer"))
                show(m_iconImage, std::string(NameOf(*maker)) + "_Panel");
            break;
        // A tier is a plain number, so it is parsed without the check for an enum member. The
        // large icon is loaded by a name built from the tier's text, the small one comes from the
        // palette untinted.
        case Front::Tier:
            if (imageName.empty())
                fail("tier int value");
            else if (const auto tier = TryParseNumber<int32_t>(imageName); !tier)
                Debug::LogError("Unable to parse front image tier int value {0} for Event Hub Icon",
                                imageName);
            else if (m_usePanelImages)
                show(m_tierImage, Format("Tier_{0}_Icon_Panel", TierDatabase::GetString(*tier)));
            else
                showSprite(m_tierImage, SpritesPalette::GetTierSprite(*tier), Colour::kWhite);
            break;
        // The sprite is shared by name of the class and gets its colour from the palette, in both
        // sizes.
        case Front::CarClass:
            if (imageName.empty())
                fail("car class int value");
            else if (const auto carClass = asMember(CarClass(), "car class"))
                showSprite(m_carClassImage, SpritesPalette::GetCarClassIconSprite(*carClass),
                           Palette::CarClassIconColor(*carClass, false));
            break;
        // Here the value is itself a picture name. Cars and bosses get the size suffix and an
        // image of their own; the remaining types use the name unchanged in the general icon.
        default:
            if (imageName.empty())
                fail(Format("{0} name", NameOf(imageType)).c_str());
            else if (imageType == Front::Car)
                show(m_carImage, imageName + size);
            else if (imageType == Front::Boss)
                show(m_bossImage, imageName + size);
            else
                show(m_iconImage, imageName);
    }
    // Runs after failures too, which is what clears the icon of a row that is used again for
    // another event.
    for (const Ref<Image>& image : {m_iconImage, m_bossImage, m_tierImage, m_carClassImage, m_carImage})
        SetActive(image, image == shown);
}

void ShowEnding(const Ref<Node>& cover, const Ref<Label>& text, const IRaceEventManager::Ending& ending) {
    // The cover follows the ending as a whole, while the text depends on its parts. An event that
    // is both ended and completed reads as ended, because that is asked first.
    SetActive(cover, static_cast<bool>(ending));
    SetText(text, Localise(ending.ended       ? Key::EVENT_HUB_EVENT_ENDED
                           : ending.completed ? Key::EVENT_HUB_EVENT_COMPLETE
                                              : Key::None));
}

// ---------------------------------------------------------------- what the player has reached

void EventHubEventProgressPanel::Subscribe() {
    // The payload counts only as a list of two whose first item is the event. Leaderboards of
    // other events are ignored, and so is everything after StopUpdating, when m_eventBase is null.
    SubscribeTo(GameEventCode::PVG_ReceivedLeaderboard, [this](const Value& payload) {
        const auto items = payload.If<List<Value>>();
        const auto event =
            items && items->Count() == 2 ? (*items)[0].If<Shared<EventBase>>().value_or(nullptr) : nullptr;
        if (m_eventBase && event && event->id == m_eventBase->id) RefreshData(event);
    });
}

void EventHubEventProgressPanel::RefreshData(const Shared<EventBase>& event) {
    // Stored before the checks, since ShowTickets and ShowGhostEvent read the member and not the
    // parameter. A null event is therefore remembered as well, and the panel stops reacting to
    // leaderboards.
    m_eventBase = event;
    if (!event) return Debug::LogError("EventHubEventProgressPanel:RefreshData - eventBase cannot be null");
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(event);
    if (!manager) return;
    const Shared<EventPlayerDataBase> entry = manager->GetPlayerDataForEvent(event);
    // Null when the manager has no data of the player for this event. The tickets and the texts
    // below then keep what they showed; the row hides the panel of a player who doesn't take part.
    if (entry) ShowTickets(*entry);

    // The three layouts exclude each other by event type, so switching them together also removes
    // the one of the previous event.
    SetActive(m_smashPanel, event->eventType == LiveEventType::Smash);
    SetActive(m_dualTextLayout.Panel, event->eventType == LiveEventType::PvG);
    SetActive(m_singleTextLayout.Panel,
              event->eventType == LiveEventType::Ladder || event->eventType == LiveEventType::Milestone);
    // Ghost events take their numbers from the leaderboard and not from entry, so they need none
    // of the casts below.
    if (event->eventType == LiveEventType::PvG) return ShowGhostEvent();
    // Event and player data must both be of the ladder kind before the text is written. With rung
    // 4 of 10 rungs, the text receives 4 and 10.
    if (const auto ladder = event.As<LadderEvent>())
        if (const auto climber = entry.As<LadderEventPlayerData>())
            SetText(m_singleTextLayout.Text, LocaliseFormat(Key::EVENT_HUB_LADDER_ROUNDS_COMPLETED,
                                                            climber->rung, ladder->totalRungs));
    if (const auto milestones = event.As<MilestoneEvent>())
        if (const auto racer = entry.As<MilestoneEventPlayerData>())
            SetText(m_singleTextLayout.Text,
                    LocaliseFormat(Key::EVENT_HUB_MILESTONES_REACHED, racer->currentStage,
                                   milestones->stages.Exists() ? milestones->stages.Count() : -1));
    if (const auto smash = event.As<SmashEvent>())
        if (const auto driver = entry.As<SmashEventPlayerData>()) {
            // Prizes won are set against the number of prizes in the event: 2 won of 12 passes 2
            // and 12 to the text.
            SetText(m_smashPrizesClaimedPanel,
                    LocaliseFormat(Key::EVENT_HUB_SMASH_PRIZES_CLAIMED, driver->prizesWon.Count(),
                                   smash->prizes.Count()));
            SetText(m_smashHighValueCratesPanel,
                    LocaliseFormat(Key::EVENT_HUB_SMASH_HIGH_VALUE_CRATES, smash->prizes.Count()));
        }
}

void EventHubEventProgressPanel::ShowTickets(const EventPlayerDataBase& entry) {
    // Isn't checked for null here, because RefreshData calls this after it has found a manager for
    // the same event.
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(m_eventBase);
    // A smash event shows tickets from a cost of 1 upwards; at a cost of 0 the panel is hidden.
    // Other kinds show them without asking for the cost.
    const bool areUsed =
        m_eventBase->eventType != LiveEventType::Smash || manager->GetTicketCost(m_eventBase) >= 1;
    SetActive(m_ticketsPanel, areUsed);
    // Worked out for the present server time, so the label is right as of this refresh and doesn't
    // count on by itself. With 3 tickets of at most 5 it reads "3/5".
    const int32_t tickets = LiveEventUtil::NumTicketsForEvent(*m_eventBase, entry, Game::ServerUtcDateTime());
    SetText(m_ticketsLabel, Format("{0}/{1}", tickets, m_eventBase->maxTickets));
}

void EventHubEventProgressPanel::ShowGhostEvent() {
    // Score and place are judged apart: a player without an entry or score gets a dash above, and
    // one without a place gets a dash below.
    const auto [entry, position] =
        Game::PVGEventManager()->GetPlayerLeaderboardEntry(m_eventBase.As<PvGEvent>());
    SetText(m_dualTextLayout.TopText,
            entry && entry->HasScore()
                ? LocaliseFormat(Key::EVENT_HUB_PVG_SCORE, ScoreText(entry->eventScore))
                : "-");
    SetText(m_dualTextLayout.BottomText,
            position != kNone ? LocaliseFormat(Key::EVENT_HUB_PVG_POS, position) : "-");
}

// ---------------------------------------------------------------- the list

void EventHubNewScrollRect::Init(Events liveEvents, int eventSelectedIndex) {
    // The events have to be in place before the count and the refresh, because rows look theirs up
    // through EventAt. The selection is set before RefreshContent for a like reason: a row reads
    // IsSelected when it draws its highlight.
    m_liveEvents = std::move(liveEvents);
    SetItemCount(static_cast<int>(m_liveEvents.size()));
    SetSelectedIndex(eventSelectedIndex);
    RefreshContent();
}

Shared<EventBase> EventHubNewScrollRect::EventAt(int index) const {
    // The size is taken as a signed number, so the comparison with an int index holds for negative
    // values as well.
    return index >= 0 && index < std::ssize(m_liveEvents) ? m_liveEvents[static_cast<size_t>(index)]
                                                          : nullptr;
}

void EventHubNewScrollRect::OnItemSelected(int index) {
    // The base class takes the selection in first, so whoever hears the event finds the list
    // already up to date. An index without an event sends nothing.
    VantorScrollRect::OnItemSelected(index);
    if (const Shared<EventBase> event = EventAt(index))
        EventRouter::Route(GameUIEventCode::EventHub_EventSelected, event);
}

void EventHubNewScrollRect::StopUpdating() {
    // Items of another type are passed over, since the base class holds them as plain scroller
    // items.
    for (const Ref<VantorScrollerItem>& item : Items())
        if (const auto row = item.As<EventHubNewScrollRectItem>()) row->StopUpdating();
}

void EventHubNewScrollRectItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    // Inactive parents count too, because a row may get its index while the list is still switched
    // off, and it would find no event otherwise.
    const auto list = FindInParents<EventHubNewScrollRect>(Inactive::Too);
    const Shared<EventBase> event = list ? list->EventAt(index) : nullptr;
    // A row with no event keeps its old content instead of being cleared.
    if (!event) return;

    SetText(m_eventName, event->name.value_or(""));
    SetTint(m_eventColour, event->backImageColour ? event->backImageColour->ToColor() : Colour::kWhite);
    // Without a back image there is a warning, and the banner keeps the picture it had. Otherwise
    // "abc" is loaded as "abc_Thumb".
    if (event->eventHubBackImage.value_or("").empty())
        Debug::LogWarning("EventHubNewScrollRectItem:RefreshData - {0} does not specify a hub back image.",
                          event->name.value_or(""));
    else
        LoadPicture(m_bannerBackground, *event->eventHubBackImage + "_Thumb", ScreenImageFlags::Event);
    if (m_bannerIcon)
        m_bannerIcon->Refresh(event->eventHubFrontImageType, event->eventHubFrontImageValue.value_or(""));
    if (m_eventTypePanel) m_eventTypePanel->Refresh(event);

    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(event);
    // An event kind without a manager gets a default ending, and takesPart is false for it.
    const auto ending = manager ? manager->HasEventEndedOrCompleted(event) : IRaceEventManager::Ending();
    const bool isOver = static_cast<bool>(ending),
               takesPart = manager && manager->IsRegisteredForEvent(event);
    // A running event has one visible timer: the lower one before the player takes part, the upper
    // one after. An event that is over shows neither, as the cover takes their place. Both are
    // given the event, also the hidden one, so neither holds on to that of an earlier row.
    for (const auto& [timer, isShown] :
         {std::pair(m_bottomTimer, !isOver && !takesPart), std::pair(m_topTimer, !isOver && takesPart)}) {
        SetActive(timer, isShown);
        if (timer) timer->Refresh(event);
    }
    ShowEnding(m_eventStatusOverlay, m_eventStatusOverlayText, ending);
    // Filled even when it is hidden on the next line, so that m_eventBase belongs to this row's
    // event and not to the one shown before.
    if (m_eventProgressPanel) m_eventProgressPanel->RefreshData(event);
    SetActive(m_eventProgressPanel, !isOver && takesPart);
    SetActive(m_specialEventFrame, !isOver && event->isSpecialEvent);
    if (m_specialEventAnimation) m_specialEventAnimation->WakeAnimator();
    // Needed besides Select, because a row that moves to another index has to take on the
    // highlight of that index without being pressed.
    SetVisible(m_selectedHighlight, IsSelected());
}

void EventHubNewScrollRectItem::Select(bool isSelected, bool fromScrollRect) {
    // Both ways of selecting pass through here: OnPressed calls it with fromScrollRect false. The
    // base class must hear of it, and the highlight follows the new state.
    VantorScrollerItem::Select(isSelected, fromScrollRect);
    SetVisible(m_selectedHighlight, isSelected);
}

void EventHubNewScrollRectItem::StopUpdating() {
    // Timers and progress are stopped together, since each would otherwise go on following its
    // event. The next OnIndexChanged with an event gives them one again.
    for (const Ref<LiveEventTimer>& timer : {m_bottomTimer, m_topTimer})
        if (timer) timer->StopUpdating();
    if (m_eventProgressPanel) m_eventProgressPanel->StopUpdating();
}

// ---------------------------------------------------------------- the way there

void EventHubButton::Subscribe() {
    using enum GameEventCode;
    // The payloads aren't needed, because the badge is worked out anew from the managers each
    // time.
    for (const GameEventCode code :
         {LiveEvents_SyncedEvents, PVE_RegisteredForLadder, PVG_RegisteredForEvent,
          Milestone_RegisteredForEvent, PVE_EventRemoved, PVG_EventRemoved, Milestone_EventRemoved,
          Smash_EventRemoved, PVG_EventEnded, Smash_EventEnded})
        SubscribeTo(code, [this] { RefreshContent(); });
}

// He has seen an event here or on the map, which shows one of each kind. Smash events are entered by their first run.
bool EventHubButton::HasNews() {
    // An event is news while its registration is open, the player hasn't entered it, and neither
    // the hub nor the map has introduced it. A ghost event that he has entered is thus no news,
    // but a smash event can be, since registration isn't asked for there. An end of registration
    // exactly at now counts as closed.
    const DateTime now = Game::ServerUtcDateTime();
    for (const LiveEventType type :
         {LiveEventType::PvG, LiveEventType::Ladder, LiveEventType::Smash, LiveEventType::Milestone}) {
        const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(type);
        if (!manager) continue;
        // The first event that passes all tests settles the answer, so their order doesn't matter
        // here and nothing is sorted.
        for (const Shared<EventBase>& event : manager->GetUnlockedActiveEvents(true))
            if (event->registrationEndDateTime > now &&
                (type == LiveEventType::Smash || !manager->IsRegisteredForEvent(event)) &&
                !Game::LiveEventsManager()->IsHubEventIntroduced(event->id) &&
                !UserTierManager::IsLiveEventIntroduced(event->carClass, event->tier,
                                                        LiveEventsManager::GetRaceEventType(event),
                                                        event->slotIndex, event->id))
                return true;
    }
    return false;
}

void EventHubButton::RefreshContent() { SetActive(m_notification, HasNews()); }

void EventHubButton::OnButtonPressed() {
    // A waiting event means that the tutorial may be pointing at this button, so its overlay is
    // closed before the screen changes. The hub screen then opens a pointer of its own.
    if (Game::LiveEventsManager()->GetHubEventToFocus())
        Navigation::CloseOverlay(OverlayNames::FTUECarScreenOverlay);
    Navigation::GoToScreen(ScreenNames::EventHubScreenNew);
}

}  // namespace torvex::game
