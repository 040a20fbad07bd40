/*
 * Looks up the page that explains a race's kind and class in a table, and shows its title,
 * pictures and joined sentences beside a portrait chosen by class. RefreshContent takes over the
 * request, and Setup draws it and restarts the delay of the continue button. While the popup is
 * open, a sync of live events may swap the race inside the request. Once it has closed, the
 * request is used up and, if it asks for it, the race's own popup opens with the race held by
 * then.
 */
#include "ui/entry/race_event_info_popup.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/analytics.h"
#include "game/entry/race_popups.h"
#include "ui/entry/sample_races.h"
#include "ui/kit/elements.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Kind = RaceEventType;
using Info = Analytics::FTUE::InfoType;

// An empty picture name or an empty list of sentences hides that part of the layout, so a page can
// consist of its title alone.
struct Page {
    Kind kind;
    CarClass carClass;         // None for any
    std::optional<Info> info;  // as it is reported; none for what isn't
    Key title;
    std::vector<Key> sentences;
    const char *picture1, *picture2 = "";
};

// Order matters, because Setup takes the first match and a page with class None fits every class:
// the BossLadder page for None has to stay below those for Italy and OffRoad, or they would never
// be reached. DailyClass has no such catch-all, so a class without its own entry there gets no
// page.
const Page kPages[] = {
    {Kind::Boss,
     CarClass::None,
     Info::Boss,
     Key::EVENT_INFO_POPUP_BOSS_TITLE,
     {Key::EVENT_INFO_POPUP_BOSS_MESSAGE},
     "FTUE_Info_Boss"},
    {Kind::BossLadder,
     CarClass::Italy,
     Info::BossLadder,
     Key::EVENT_INFO_POPUP_BOSS_LADDER_TITLE,
     {Key::EVENT_INFO_POPUP_BOSS_LADDER_ITALY_MESSAGE},
     "Pip_City_S_Custom_Panel"},
    {Kind::BossLadder,
     CarClass::OffRoad,
     Info::BossLadder,
     Key::EVENT_INFO_POPUP_BOSS_LADDER_TITLE,
     {Key::EVENT_INFO_POPUP_BOSS_LADDER_MESSAGE},
     "Crestline_Trail_Custom_Panel"},
    {Kind::BossLadder, CarClass::None, Info::BossLadder, Key::EVENT_INFO_POPUP_BOSS_LADDER_TITLE, {}, ""},
    {Kind::Ladder,
     CarClass::None,
     Info::Ladder,
     Key::EVENT_INFO_POPUP_LADDER_TITLE,
     {Key::EVENT_INFO_POPUP_LADDER_MESSAGE_1, Key::EVENT_INFO_POPUP_LADDER_MESSAGE_2},
     "FTUE_Info_Ladder"},
    {Kind::EasyMoney,
     CarClass::None,
     Info::EasyMoney,
     Key::EVENT_INFO_POPUP_EASY_MONEY_TITLE,
     {Key::EVENT_INFO_POPUP_EASY_MONEY_MESSAGE_1, Key::EVENT_INFO_POPUP_EASY_MONEY_MESSAGE_2},
     "FTUE_Info_EasyMoney"},
    {Kind::Daily,
     CarClass::None,
     Info::Daily,
     Key::EVENT_INFO_POPUP_DAILY_TITLE,
     {Key::EVENT_INFO_POPUP_DAILY_MESSAGE},
     "FTUE_Info_Daily1",
     "FTUE_Info_Daily2"},
    {Kind::DailyClass,
     CarClass::Italy,
     Info::ClassDaily,
     Key::EVENT_INFO_POPUP_DAILY_ITALY_TITLE,
     {Key::EVENT_INFO_POPUP_DAILY_ITALY_MESSAGE},
     "FTUE_Info_Daily_Italy1",
     "FTUE_Info_Daily_Italy2"},
    {Kind::DailyClass,
     CarClass::TracksAndLaps,
     Info::ClassDaily,
     Key::EVENT_INFO_POPUP_DAILY_TRACKS_AND_LAPS_TITLE,
     {Key::EVENT_INFO_POPUP_DAILY_TRACKS_AND_LAPS_MESSAGE},
     "FTUE_Info_Daily_TracksAndLaps1",
     "FTUE_Info_Daily_TracksAndLaps2"},
    {Kind::DailyClass,
     CarClass::OffRoad,
     Info::ClassDaily,
     Key::EVENT_INFO_POPUP_DAILY_OFFROAD_TITLE,
     {Key::EVENT_INFO_POPUP_DAILY_OFFROAD_MESSAGE},
     "FTUE_Info_Daily_OffRoad1",
     "FTUE_Info_Daily_OffRoad2"},
    {Kind::DoublePayout,
     CarClass::None,
     Info::DoublePayout,
     Key::EVENT_INFO_POPUP_DOUBLE_PAYOUT_TITLE,
     {Key::EVENT_INFO_POPUP_DOUBLE_PAYOUT_MESSAGE_1, Key::EVENT_INFO_POPUP_DOUBLE_PAYOUT_MESSAGE_2},
     "FTUE_Info_DoublePayout"},
    {Kind::LiveLadder,
     CarClass::None,
     Info::PvE,
     Key::EVENT_INFO_POPUP_PVE_TITLE,
     {Key::EVENT_INFO_POPUP_PVE_MESSAGE_1, Key::EVENT_INFO_POPUP_PVE_MESSAGE_2,
      Key::EVENT_INFO_POPUP_PVE_MESSAGE_3, Key::EVENT_INFO_POPUP_PVE_MESSAGE_4},
     "FTUE_Info_PvE"},
    {Kind::PvG,
     CarClass::None,
     Info::PvG,
     Key::EVENT_INFO_POPUP_PVG_TITLE,
     {Key::EVENT_INFO_POPUP_PVG_MESSAGE_1, Key::EVENT_INFO_POPUP_PVG_MESSAGE_2,
      Key::EVENT_INFO_POPUP_PVG_MESSAGE_3},
     "FTUE_Info_PvP"},
    {Kind::Milestone,
     CarClass::None,
     Info::PvM,
     Key::EVENT_INFO_POPUP_MILESTONE_TITLE,
     {Key::EVENT_INFO_POPUP_MILESTONE_MESSAGE_1, Key::EVENT_INFO_POPUP_MILESTONE_MESSAGE_2},
     "FTUE_Info_Milestone"},
    {Kind::Smash,
     CarClass::None,
     std::nullopt,
     Key::SMASH_TITLE,
     {Key::SMASH_INFO_REPEATED_RUNS_INFO, Key::SMASH_MAP_POPUP_HIT_3_STAR_PRIZE,
      Key::SMASH_EVENT_2_MYSTERY_BOXES_INFO},
     "smash_common",
     "smash_gift"},
};

const char* GuideOf(CarClass carClass) {
    switch (carClass) {
        case CarClass::OffRoad: return "BossTier_OR_Panel";
        case CarClass::Italy: return "BossTier_IT_Panel";
        case CarClass::TracksAndLaps: return "BossTier_TL_Panel";
        default: return "Fixer_01_Panel";
    }
}

}  // namespace

DESCRIBE(RaceEventInfoElement, Component) { FIELDS(m_image1, m_image2, m_text); }
DESCRIBE(RaceEventInfoPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_eventTitle, m_characterImage, m_continueButton, m_layout,
           m_continueDelaySeconds);
}

void RaceEventInfoElement::RefreshData(const std::string& imageId1, const std::string& imageId2,
                                       const std::string& text) {
    // The name alone decides whether a picture is visible: "FTUE_Info_Boss" with an empty second
    // name leaves just the first one active.
    for (const auto& [image, name] : {std::pair(m_image1, imageId1), std::pair(m_image2, imageId2)}) {
        SetActive(image, !name.empty());
        LoadPicture(image, name, ScreenImageFlags::Map);
    }
    SetActive(m_text, !text.empty());
    SetText(m_text, text);
}

void RaceEventInfoPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    // Only a list brings a new request. Any other payload ends here and leaves m_request and the
    // page as they were.
    if (!payload.Is<List<Value>>()) return;
    m_request = m_popupData;
    if (m_request && m_request->m_raceEventPayload) Setup(*m_request->m_raceEventPayload);
}

void RaceEventInfoPopup::Setup(const RaceEventPayload& race) {
    // A refresh starts the wait afresh. Left running, the earlier routine would enable the button
    // too soon: with a delay of 1.5 seconds and a refresh after 1 second, it would do so 0.5
    // seconds into the new wait.
    Stop(m_activation);
    m_activation = Start(ActivateContinueButton());
    if (m_characterImage) m_characterImage->Show(GuideOf(race.CarClass()));

    // A BossLadder race of TracksAndLaps passes over the pages for Italy and OffRoad and ends at
    // the one for None, which has a title but no text or picture.
    const auto page = std::ranges::find_if(kPages, [&](const Page& candidate) {
        return candidate.kind == race.RaceEventType() &&
               (candidate.carClass == CarClass::None || candidate.carClass == race.CarClass());
    });
    const bool hasPage = page != std::end(kPages);
    SetActive(m_layout, hasPage);
    SetText(m_eventTitle, hasPage ? Localise(page->title) : "");
    if (!hasPage) return;
    std::string text;
    // The space goes before each sentence but the first: "A" and "B" become "A B", and no
    // sentences give an empty text, which hides the label.
    for (const Key sentence : page->sentences) text += (text.empty() ? "" : " ") + Localise(sentence);
    if (m_layout) m_layout->RefreshData(page->picture1, page->picture2, text);
    // Reported on each Setup that finds a page with an info type, so a refresh with a race reports
    // again.
    if (page->info) Analytics::FTUE::InfoPopup(*page->info);
}

Routine RaceEventInfoPopup::ActivateContinueButton() {
    SetInteractable(m_continueButton, false);
    co_await RealSeconds(m_continueDelaySeconds);
    SetInteractable(m_continueButton, true);
}

void RaceEventInfoPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SubscribeTo(GameEventCode::LiveEvents_SyncedEvents, &RaceEventInfoPopup::OnLiveEventsSynced);
}

// A sync replaces the events, and with them their races.
void RaceEventInfoPopup::OnLiveEventsSynced() {
    // Only the request is updated and the page isn't drawn again. The renewed race counts when the
    // popup closes and hands it on.
    const Shared<RaceEventPayload> race = m_request ? m_request->m_raceEventPayload : nullptr;
    if (race && RaceEventTypeExtensions::IsLiveEvent(race->RaceEventType()))
        m_request->m_raceEventPayload = Renewed(*race, race->CurrentCarPP());
}

void RaceEventInfoPopup::OnHasTransitionedOut() {
    BlurredPopupBase::OnHasTransitionedOut();
    // m_request is emptied before the race popup opens, so one request opens it at most once and a
    // later sync finds nothing to renew.
    const Shared<RaceEventInfoPopupData> request = std::exchange(m_request, nullptr);
    if (request && request->m_openRacePopup) OpenRacePopup(request->m_raceEventPayload, true);
}

namespace {

// The kind is captured by value because the function that builds the data outlives this call.
ScreenSample Sample(const char* variant, Kind kind) {
    return ScreenSample({.name = PopupNames::RaceEventInfoPopup, .variant = variant, .data = [=] {
                             return Make<RaceEventInfoPopupData>(SampleRace(kind));
                         }});
}

const ScreenSample kSamples[] = {Sample("", Kind::Boss), Sample("daily", Kind::Daily),
                                 Sample("smash", Kind::Smash)};

}  // namespace

}  // namespace torvex::game
