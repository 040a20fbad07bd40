/*
 * Shows one race in a popup: it picks the panel that suits the kind of race, hides the others,
 * passes the race button's click on to that panel and rebuilds it when the player changes car. The
 * race comes in through RefreshContent and stays in m_raceEventPayload, which the panels, the help
 * popups and the tutorial all read. The wide popup keeps this flow and overrides the choices in
 * it: which panel, when to close, and what the tutorial says for a class. The tutorial overlay
 * opens when overlays are refreshed and closes on the race click. The samples at the end open both
 * popups with made-up races.
 */
#include "ui/entry/race_popup.h"

#include "core/events/game_event_codes.h"
#include "game/entry/race_facts.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/user_car_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_tier_manager.h"
#include "ui/entry/race_panels.h"
#include "ui/entry/sample_races.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Kind = RaceEventType;

// Changes the given step in place and hands the same one back, so it must not be null. Every story
// but Italy gets the off-road boss, so callers keep other stories away from here.
Shared<FTUEStepData> SaidByBoss(Shared<FTUEStepData> step) {
    const bool isItalian = step->m_story == FTUEStory::Italy;
    step->m_title = isItalian ? Key::ITALY_BOSS_NAME : Key::OFFROAD_BOSS_NAME;
    step->m_characterImageName = isItalian ? "IT_Thumb" : "OR_Thumb";
    return step;
}

}  // namespace

DESCRIBE(RacePopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_bossRacePanel, m_defaultRacePanel, m_easyMoneyRacePanel, m_rewardsHelpButton,
           m_tutorialOverlay, m_tutorialDelay);
    OPERATIONS(OnRaceClicked, OnHelpClicked, OnHelpRewardsClicked);
}
DESCRIBE(WideRacePopup, RacePopup) { FIELDS(m_ladderRacePanel, m_carLadderRacePanel); }

void RacePopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    // A list brings new popup data, so the race is taken from it, or cleared if there is none. Any
    // other payload keeps the race already held, perhaps renewed for another car, and just fills
    // the panels again.
    if (payload.Is<List<Value>>())
        m_raceEventPayload = m_popupData ? m_popupData->m_raceEventPayload : nullptr;
    SetupPanels();
}

Ref<RacePopupBasePanel> RacePopup::PanelFor(const RaceEventPayload& race) const {
    const Kind kind = race.RaceEventType();
    if (IsBossRace(kind)) return m_bossRacePanel;
    if (kind == Kind::EasyMoney) return m_easyMoneyRacePanel;
    return kind == Kind::Ladder || IsTimedRace(kind) ? m_defaultRacePanel : nullptr;
}

void RacePopup::SetupPanels() {
    // Without a race, or for a kind that has no panel, chosen stays null and the loop below hides
    // every panel it finds.
    const Ref<RacePopupBasePanel> chosen = m_raceEventPayload ? PanelFor(*m_raceEventPayload) : nullptr;
    // The search must include inactive nodes: a panel hidden by an earlier call would otherwise
    // not be found and could not be shown again.
    for (const auto& panel : GetNode()->FindAllInChildren<RacePopupBasePanel>(Inactive::Too))
        panel->GetNode()->SetActive(panel == chosen);
    if (chosen) chosen->Setup(m_raceEventPayload);
    SetActive(m_rewardsHelpButton, m_raceEventPayload && !IsBossRace(m_raceEventPayload->RaceEventType()));
}

void RacePopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SubscribeTo(GameEventCode::UserCar_SelectedCarChanged, &RacePopup::OnSelectedCarChanged);
}

void RacePopup::OnSelectedCarChanged(const Value& payload) {
    const auto car = payload.If<Shared<UserCar>>();
    // A wrong payload is logged and leaves the popup as it was.
    if (!car)
        return Debug::LogError("{0}.OnSelectedCarChanged expected to receive a UserCar parameter!",
                               NameText());
    if (!m_raceEventPayload) return;
    // The renewed race must be stored before the check below, because the wide popup's
    // HasNothingToOffer reads the stored race as well as the state. Both then speak of the same
    // car.
    m_raceEventPayload = Renewed(*m_raceEventPayload, CarDataUtils::CalculatePP(*car));
    // Closing comes before SetupPanels, so the panels are not filled for a race that the new car
    // leaves without an offer.
    if (HasNothingToOffer(DetermineState(*m_raceEventPayload))) return Close();
    SetupPanels();
}

void RacePopup::OnRaceClicked() {
    // The panel is worked out afresh by the same rule as in SetupPanels, so the click reaches the
    // panel that is on show.
    if (const auto panel = m_raceEventPayload ? PanelFor(*m_raceEventPayload) : nullptr)
        panel->OnRaceClicked();
    // The flag is cleared in the same step as it is read, so a second click doesn't close the
    // overlay again.
    if (std::exchange(m_showsTutorial, false)) Navigation::CloseOverlay(m_tutorialOverlay);
}

void RacePopup::OnHelpClicked() {
    Navigation::OpenPopup(PopupNames::RaceEventInfoPopup, Make<RaceEventInfoPopupData>(m_raceEventPayload));
}

void RacePopup::OnHelpRewardsClicked() {
    Navigation::OpenPopup(PopupNames::RaceRewardPopup, Make<RacePopupData>(m_raceEventPayload));
}

// ---------------------------------------------------------------- the tutorial points at the race button

void RacePopup::OnOverlaysRefreshed() {
    BlurredPopupBase::OnOverlaysRefreshed();
    constexpr std::pair<FTUEStep, Key> kFirstRaces[] = {
        {FTUEStep::EasyMoneyIntroduction, Key::FTUE_EASY_MONEY_INTRODUCTION_2},
        {FTUEStep::LadderIntroduction, Key::FTUE_LADDER_INTRODUCTION_2},
        {FTUEStep::FirstBossRaceAvailable, Key::FTUE_LADDER_INTRODUCTION_2}};
    // The first step that leads wins and ends the method, so a class's own tutorial is considered
    // only when none of these three leads.
    for (const auto& [step, message] : kFirstRaces)
        if (IsLedBy(step)) return ShowTutorial(TutorialStep(FTUEStory::MainFTUE, message));
    // The base ClassTutorialStep reads the race without a check, so this guard has to stay. A null
    // step is fine: ShowTutorial then just clears its flag.
    if (m_raceEventPayload) ShowTutorial(ClassTutorialStep());
}

Shared<FTUEStepData> RacePopup::ClassTutorialStep() const {
    constexpr std::tuple<CarClass, FTUEStory, FTUEStep, Key> kIntroductions[] = {
        {CarClass::Italy, FTUEStory::Italy, FTUEStep::ItalyIntroduction, Key::FTUE_ITALY_INTRO_DIALOGUE_4},
        {CarClass::OffRoad, FTUEStory::OffRoad, FTUEStep::OffRoadIntroduction,
         Key::FTUE_OFFROAD_INTRO_DIALOGUE_3},
        {CarClass::TracksAndLaps, FTUEStory::TracksAndLaps, FTUEStep::TracksAndLapsIntroduction, Key::None}};
    // A class has at most one row, and its row decides the result: null if the introduction is
    // completed, else a step to show. An off-road race skips the Italy row and stops at the
    // second. Other classes fall through to null.
    for (const auto& [carClass, story, step, message] : kIntroductions) {
        if (m_raceEventPayload->CarClass() != carClass) continue;
        if (Game::FTUEManager()->IsFTUEStepCompleted(story, step)) return nullptr;
        // Although const, the method has an effect outside: it starts the step in the manager.
        // Call it only when the tutorial is about to be shown.
        Game::FTUEManager()->StartFTUEStep(story, step);
        const Shared<FTUEStepData> data = TutorialStep(story, message);
        // SaidByBoss knows two bosses only, so the laps step keeps the title and picture it was
        // made with.
        return carClass == CarClass::TracksAndLaps ? data : SaidByBoss(data);
    }
    return nullptr;
}

// It completes nothing: that is for the race that starts.
Shared<FTUEStepData> RacePopup::TutorialStep(FTUEStory story, Key message) const {
    const auto data = Make<FTUEStepData>(0, m_tutorialDelay);
    data->m_story = story;
    // Without a message the list stays as it was made, and the step carries just its story and
    // delay.
    if (message != Key::None) data->m_messages = {message};
    return data;
}

void RacePopup::ShowTutorial(const Shared<FTUEStepData>& step) {
    // Remembers whether this popup has a tutorial for OnRaceClicked to close. A null step opens
    // nothing and makes the next race click leave the overlay alone.
    m_showsTutorial = step != nullptr;
    if (step) Navigation::OpenOverlay(m_tutorialOverlay, List<Shared<FTUEStepData>>{step});
}

// ---------------------------------------------------------------- the wide one

Ref<RacePopupBasePanel> WideRacePopup::PanelFor(const RaceEventPayload& race) const {
    // Two cases go to panels of this popup and the rest to the base rule. A ladder of the Road
    // class, for instance, passes both tests and ends up in the default panel.
    if (race.RaceEventType() == Kind::BossLadder) return m_carLadderRacePanel;
    if (race.RaceEventType() == Kind::Ladder && race.CarClass() != CarClass::Road) return m_ladderRacePanel;
    return RacePopup::PanelFor(race);
}

// What the player only browses stays open.
bool WideRacePopup::HasNothingToOffer(const RaceState& state) const {
    // Reads the stored race unchecked. OnSelectedCarChanged, which asks, has returned by then if
    // there is none.
    return IsUnavailable(*m_raceEventPayload, state);
}

void WideRacePopup::OnWillTransitionIn() {
    RacePopup::OnWillTransitionIn();
    // Subscribed before the transition, while the dialogue opens after it in OnHasTransitionedIn,
    // so its closing can't be missed. That closing is what brings up the pointer to the race
    // button.
    SubscribeTo(VantorUIEventCode::OverlayClosed, [this](const Value& payload) {
        const auto closed = payload.As<Ref<VantorScreenBase>>();  // it may be destroyed already
        if (closed && closed->OverlayName() == OverlayNames::FTUEDialogueTracksAndLapsOverlay)
            ShowTutorial(LapsButtonStep());
    });
}

void WideRacePopup::OnHasTransitionedIn() {
    RacePopup::OnHasTransitionedIn();
    // Before the first laps race the dialogue comes first and the button step follows when it
    // closes. After that race ClassTutorialStep gives the button step directly, with no dialogue.
    if (LapsIntroduction() == LapsIntroductionStage::BeforeFirstRace)
        Navigation::OpenOverlay(OverlayNames::FTUEDialogueTracksAndLapsOverlay, ConversationPartType::Part2);
}

// Replaces the base rule without calling it, so the class introductions listed there are not
// started from the wide popup.
Shared<FTUEStepData> WideRacePopup::ClassTutorialStep() const {
    if (IsLedBy(FTUEStep::OffRoadLadder1))
        return SaidByBoss(TutorialStep(FTUEStory::OffRoad, Key::FTUE_OFFROAD_LADDER_DIALOGUE_3));
    if (IsLedBy(FTUEStep::ItalyLadder1))
        return SaidByBoss(TutorialStep(FTUEStory::Italy, Key::FTUE_ITALY_LADDER_DIALOGUE_3));
    return LapsIntroduction() == LapsIntroductionStage::AfterFirstRace ? LapsButtonStep() : nullptr;
}

Shared<FTUEStepData> WideRacePopup::LapsButtonStep() const {
    const Shared<FTUEStepData> step = TutorialStep(FTUEStory::TracksAndLaps, Key::None);
    // Set on the fresh step, so steps made elsewhere by TutorialStep keep their own index.
    step->m_stepLocatorIndex = 1;
    return step;
}

namespace {

ScreenSample Sample(PopupNames popup, const char* variant, Kind kind) {
    // The race is made inside the function, when the sample asks for its data. The samples are
    // constants at namespace scope, set up before the game runs, so nothing here should touch game
    // data earlier.
    return ScreenSample(
        {.name = popup, .variant = variant, .data = [=] { return Make<RacePopupData>(SampleRace(kind)); }});
}

// Takes the lowest tier of the class, the same one whose unlocking WideSample checks.
Shared<RaceEventPayload> FirstRace(CarClass carClass, Kind kind) {
    return MapRace(carClass, TierDatabase::MinTierInClass(carClass), kind, MapSlotIndex::None, {}, 240);
}

// Opens the popup before the overlay that belongs on top of it. The step is built here, with a
// delay of half a second, so the lesson shows whatever the player's tutorial progress is.
void OpenLesson(PopupNames popup, OverlayNames overlay, const Shared<RaceEventPayload>& race) {
    Navigation::OpenPopup(popup, Make<RacePopupData>(race));
    Navigation::OpenOverlay(overlay,
                            List<Shared<FTUEStepData>>{Make<FTUEStepData>(
                                0, 0.5f, std::vector<FTUEStepMessageData>{Key::FTUE_LADDER_INTRODUCTION_2})});
}

const ScreenSample kLessonSamples[] = {
    ScreenSample({.name = OverlayNames::FTUERacePopupOverlay,
                  .open =
                      [] {
                          OpenLesson(PopupNames::RacePopup, OverlayNames::FTUERacePopupOverlay,
                                     SampleRace(Kind::Ladder));
                      }}),
    ScreenSample({.name = OverlayNames::FTUEWideRacePopupOverlay, .open = [] {
                      OpenLesson(PopupNames::WideRacePopup, OverlayNames::FTUEWideRacePopupOverlay,
                                 FirstRace(CarClass::OffRoad, Kind::Ladder));
                  }})};
// A class that the player doesn't race yet has nothing to show.
ScreenSample WideSample(const char* variant, CarClass carClass, Kind kind) {
    return ScreenSample({.name = PopupNames::WideRacePopup, .variant = variant, .data = [=] {
                             // Asked each time the data is made, so a sample follows the player's
                             // progress.
                             const bool isOpen = Game::UserTierManager()->IsUserTierUnlocked(
                                 carClass, TierDatabase::MinTierInClass(carClass));
                             // The substitute ignores both the class and the kind asked for: with
                             // the laps class locked, the "laps" sample shows Italy's boss ladder.
                             return Make<RacePopupData>(isOpen
                                                            ? FirstRace(carClass, kind)
                                                            : FirstRace(CarClass::Italy, Kind::BossLadder));
                         }});
}
const ScreenSample kWideSamples[] = {WideSample("", CarClass::OffRoad, Kind::Ladder),
                                     WideSample("rounds", CarClass::OffRoad, Kind::BossLadder),
                                     WideSample("italy", CarClass::Italy, Kind::BossLadder),
                                     WideSample("laps", CarClass::TracksAndLaps, Kind::Boss)};
const ScreenSample kSamples[] = {Sample(PopupNames::RacePopup, "", Kind::Ladder),
                                 Sample(PopupNames::RacePopup, "boss", Kind::Boss),
                                 Sample(PopupNames::RacePopup, "easy", Kind::EasyMoney),
                                 Sample(PopupNames::RacePopup, "daily", Kind::Daily)};

}  // namespace

}  // namespace torvex::game
