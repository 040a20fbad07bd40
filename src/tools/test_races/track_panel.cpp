/*
 * Lets the developer choose between a single track and a race event, and writes the choice into
 * the payload given to Setup. LoadVantorPrefs restores the saved choice into a payload, and Setup
 * shows a payload in the lists and switches. Later choices pass through StoreTrackAndPrefabName or
 * StoreRaceEvent, which change the payload, renew its stats path and then route an event for the
 * rest of the tool. The handlers use the payload without a check, so Setup has to come before
 * them.
 */
#include "tools/test_races/track_panel.h"

#include "game/data/races/race_database.h"
#include "tools/test_races/choices.h"
#include "tools/test_races/opponent_panel.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Choices = TestRaceChoices;

// The result is both the key for grouping and the label in the filter list. A race without a class
// or with a negative tier goes to "Misc."; tier 0 still counts as a tier.
std::string GroupOf(const RaceEventData& race) {
    if (race.CarClass == CarClass::None || race.Tier < 0) return "Misc.";
    return Format("{0} - Tier {1}", NameOf(race.CarClass), race.Tier);
}

// Falls back to 0, the first entry, when the text is missing. An empty list gives 0 as well, which
// is no valid place in it.
int PlaceOf(const std::vector<std::string>& entries, const std::string& entry) {
    const auto found = std::ranges::find(entries, entry);
    return found != entries.end() ? static_cast<int>(found - entries.begin()) : 0;
}

// The options come first because the choice is a place among them. A caller that wants the choice
// stored does that itself afterwards.
void Fill(const Ref<VantorDropdown>& list, const std::vector<std::string>& entries, int chosen) {
    list->SetOptions(entries);
    list->ChooseQuietly(chosen);
}

}  // namespace

DESCRIBE(TestRaceTrackPanel, EventSubscriber) {
    FIELDS(m_trackDropDownContainer, m_raceEventContainer, m_trackFilterDropDown, m_trackDropDown,
           m_raceEventFilterDropDown, m_raceEventDropDown, m_useRaceEventToggle, m_doSmashEventToggle,
           m_eventUnlockedLabel);
    OPERATIONS(OnUseRaceEventToggle, OnDoSmashEventToggle, OnChangeRaceEventButtonPressed,
               OnTrackFilterDropdownValueChanged, OnTrackDropdownValueChanged,
               OnRaceEventFilterDropdownValueChanged, OnRaceEventDropdownValueChanged);
}

void TestRaceTrackPanel::Subscribe() {
    SubscribeTo(TestRaceUIEventCode::CarChanged, [this] { UpdateEventUnlockedText(); });
}

// ---------------------------------------------------------------- set-up

void TestRaceTrackPanel::LoadVantorPrefs(const Shared<TestRacePayload>& payload) {
    // A saved race takes precedence over a saved track: once it is found, the track is not looked
    // at.
    if (const auto name = Choices::Settings().TryGetString(kTestRaceRaceEventNameKey)) {
        if (const Shared<RaceEventData> race = RaceEventsDatabase::GetRaceEventByName(*name)) {
            Choices::SetRaceEvent(*payload, race);
            payload->RaceOpponents = CopyRaceOpponentsFromEvent(*race);
            // A race that lends a car replaces the player's car and look, so both are taken from
            // the race together.
            if (const Shared<CarData> lent = Choices::LentCar(*payload)) {
                payload->SetCarData(lent);
                payload->CarVariant = CarVariant::Load(race->PlayerCarVariant);
            }
            return;
        }
        Debug::LogError("Saved event name does not exist!");
        // The unknown name is removed so that the error doesn't return at the next start; the
        // saved track gets its turn below.
        Choices::Settings().Delete(kTestRaceRaceEventNameKey);
    }
    const Names tracks = Choices::AllTracks();
    // With no saved name the payload's track stays as it is, and ShowLists picks the first one if
    // there is none.
    if (!Choices::Settings().TryGetString(Choices::kTestRaceTrackNameKey) || tracks.empty()) return;
    const int saved =
        Choices::PositionOf(Choices::kTestRaceTrackNameKey, tracks, "Saved track name does not exist!");
    Choices::SetTrack(*payload, tracks[static_cast<size_t>(saved)]);
}

void TestRaceTrackPanel::Setup(const Shared<TestRacePayload>& payload) {
    // While this is false, the two switch handlers return at once, so filling the panel can't be
    // taken for a choice.
    m_setup = false;
    m_testRacePayload = payload;
    // The races are grouped once and kept; a second run would add each name again.
    if (m_raceEventDictionary.empty()) CollectRaceEventNames();

    const bool isRaceEvent = payload->RaceEventData != nullptr;
    SetActive(m_trackDropDownContainer, !isRaceEvent);
    SetActive(m_raceEventContainer, isRaceEvent);
    m_useRaceEventToggle->SetOnQuietly(isRaceEvent);
    m_doSmashEventToggle->SetOnQuietly(payload->SmashRace);
    SetActive(m_doSmashEventToggle, !isRaceEvent);
    ShowLists();
    UpdateEventUnlockedText();
    m_setup = true;
}

void TestRaceTrackPanel::CollectRaceEventNames() {
    for (const Shared<RaceEventData>& race : RaceEventsDatabase::All()) {
        const std::string group = GroupOf(*race);
        // The groups are kept in a vector of pairs, not a map, so they stand in the order in which
        // the database first mentions them. Races of groups A, B, A give A with two names, then B.
        auto known = std::ranges::find(m_raceEventDictionary, group, &std::pair<std::string, Names>::first);
        // The insertion returns the place of the new group, so the name can be added below in
        // either case.
        if (known == m_raceEventDictionary.end())
            known = m_raceEventDictionary.insert(known, {group, Names()});
        known->second.push_back(race->Name);
    }
}

TestRaceTrackPanel::Names TestRaceTrackPanel::FilterTrackNames() const {
    const auto filter = static_cast<size_t>(m_trackFilterDropDown->Chosen());
    // Place 0 is the label for all tracks. The label also stands at 0 in m_trackSceneNames, so the
    // other places match without a shift.
    return filter == 0 ? Choices::AllTracks() : Choices::TracksIn(m_trackSceneNames.at(filter));
}

TestRaceTrackPanel::Names TestRaceTrackPanel::FilterRaceEventNames() const {
    const auto filter = static_cast<size_t>(m_raceEventFilterDropDown->Chosen());
    // The dictionary has no entry for the label at the top of the list, so filter 1 means group 0.
    if (filter > 0) return m_raceEventDictionary.at(filter - 1).second;
    Names all;
    // The names come group by group, which can differ from the order in the database.
    for (const auto& [group, names] : m_raceEventDictionary) all = Concatenate(std::move(all), names);
    return all;
}

void TestRaceTrackPanel::ShowLists() {
    m_trackSceneNames = Prepend(Choices::TrackScenes(), kAllFilterLabel);
    m_trackFilterDropDown->SetOptions(m_trackSceneNames);
    // The filter list must have its options by now, because the filtering reads its chosen place.
    m_trackNames = FilterTrackNames();
    const TestRacePayload& test = *m_testRacePayload;
    // The entries join scene and prefab with a hyphen, so track "A" with prefab "B" is looked up
    // as "A-B".
    Fill(m_trackDropDown, m_trackNames, PlaceOf(m_trackNames, test.TrackName + "-" + test.TrackPrefab));
    // The list shows its first entry when nothing has been chosen, so that track is stored to make
    // the payload agree with it.
    if (test.TrackName.empty() && !test.RaceEventData && !m_trackNames.empty())
        StoreTrackAndPrefabName(m_trackNames.front());

    m_raceEventTierNames =
        Prepend(Map(m_raceEventDictionary, [](const auto& group) { return group.first; }), kAllFilterLabel);
    m_raceEventFilterDropDown->SetOptions(m_raceEventTierNames);
    m_raceEventNames = FilterRaceEventNames();
    Fill(m_raceEventDropDown, m_raceEventNames,
         test.RaceEventData ? PlaceOf(m_raceEventNames, test.RaceEventData->Name) : 0);
}

// ---------------------------------------------------------------- storing

void TestRaceTrackPanel::StoreTrackAndPrefabName(const std::string& track) {
    Choices::SetTrack(*m_testRacePayload, track);
    // The path is renewed after the change and before the event, so listeners find both up to
    // date.
    m_testRacePayload->UpdateStatsSavePath();
    EventRouter::Route(TestRaceUIEventCode::TrackChanged);
}

void TestRaceTrackPanel::StoreRaceEvent(const std::string& name) {
    TestRacePayload& test = *m_testRacePayload;
    // A race replaces what was set up for a single track, so track, AI parameters and ghost car
    // are cleared and the full race is switched on. This comes before the lookup and so happens
    // even for an unknown name.
    Choices::SetTrack(test, "");
    test.AIParamsName.clear();
    test.SetGhostCarData(nullptr);
    test.FullRace = true;
    if (const Shared<RaceEventData> race = RaceEventsDatabase::GetRaceEventByName(name)) {
        Choices::SetRaceEvent(test, race);
        test.RaceOpponents = CopyRaceOpponentsFromEvent(*race);
    }
    test.UpdateStatsSavePath();
    EventRouter::Route(TestRaceUIEventCode::RaceEventChanged);
}

// The opponent panel finds them again in the next run.
List<Shared<TestRacePayload::OpponentData>> TestRaceTrackPanel::CopyRaceOpponentsFromEvent(
    const RaceEventData& race) {
    auto opponents = List<Shared<TestRacePayload::OpponentData>>::New();
    // Counts the grid slots handed out, apart from i, because empty places use none. With looks
    // "a", "", "b" and slots 2 and 5, "a" gets 2 and "b" gets 5; if 2 were the only slot, "b"
    // would get its position plus one, 3.
    int nextGridSlot = 0;
    for (int i = 0; i < race.OpponentCarVariants.Count(); ++i) {
        const Shared<CarVariant> look =
            race.OpponentCarVariants[i].empty() ? nullptr : CarVariant::Load(race.OpponentCarVariants[i]);
        const auto opponent = look ? Make<TestRacePayload::OpponentData>() : nullptr;
        if (opponent) {
            opponent->CarVariant = look;
            // Models and parameters are read at the same position as the look, so the race's three
            // lists have to run in parallel.
            opponent->CarData = CarDatabase::GetByModel(race.OpponentCarModels[i]);
            opponent->OpponentParams = race.OpponentCarParams[i];
            opponent->GridSlot = nextGridSlot < race.OpponentGridSlotsInUse.Count()
                                     ? race.OpponentGridSlotsInUse[nextGridSlot++]
                                     : i + 1;  // as in the race itself
        }
        // Empty places are remembered and added too, so the positions stay those of the race.
        TestRaceOpponentItem::Remember(i, opponent);
        opponents.Add(opponent);
    }
    return opponents;
}

void TestRaceTrackPanel::UpdateEventUnlockedText() {
    // The payload is checked because a CarChanged event can arrive before Setup has provided one.
    const bool isRaceEvent = m_testRacePayload && m_testRacePayload->RaceEventData;
    SetActive(m_eventUnlockedLabel, isRaceEvent);
    if (isRaceEvent) SetText(m_eventUnlockedLabel, Choices::UnlockedText(*m_testRacePayload));
}

// ---------------------------------------------------------------- choices

void TestRaceTrackPanel::OnTrackFilterDropdownValueChanged(int32_t) {
    m_trackNames = FilterTrackNames();
    // Looks for the saved track in the narrowed list and takes the first entry if it isn't there.
    // The setting itself is left alone, so a return to the full list finds the saved track again.
    const int saved = PlaceOf(m_trackNames, Choices::Settings().GetString(Choices::kTestRaceTrackNameKey));
    Fill(m_trackDropDown, m_trackNames, saved);
    StoreTrackAndPrefabName(m_trackNames.at(static_cast<size_t>(saved)));
}

void TestRaceTrackPanel::OnTrackDropdownValueChanged(int32_t index) {
    // The index counts within the filtered names, not all tracks.
    const std::string& track = m_trackNames.at(static_cast<size_t>(index));
    Choices::Settings().SetString(Choices::kTestRaceTrackNameKey, track);
    StoreTrackAndPrefabName(track);
}

void TestRaceTrackPanel::OnRaceEventFilterDropdownValueChanged(int32_t) {
    m_raceEventNames = FilterRaceEventNames();
    const int saved = PlaceOf(m_raceEventNames, Choices::Settings().GetString(kTestRaceRaceEventNameKey));
    Fill(m_raceEventDropDown, m_raceEventNames, saved);
    // Unlike the track filter, this goes through the handler and therefore saves the name, so
    // narrowing the list can replace the saved race with the first of the group.
    OnRaceEventDropdownValueChanged(saved);
}

void TestRaceTrackPanel::OnRaceEventDropdownValueChanged(int32_t index) {
    if (m_raceEventNames.empty()) return;
    const std::string& name = m_raceEventNames.at(static_cast<size_t>(index));
    Choices::Settings().SetString(kTestRaceRaceEventNameKey, name);
    StoreRaceEvent(name);
    UpdateEventUnlockedText();
}

void TestRaceTrackPanel::OnChangeRaceEventButtonPressed(int32_t indexChange) {
    // The step counts from the current place in the filtered list: from place 3, a change of -1
    // asks for 2.
    if (m_raceEventDropDown->GetNode()->IsActive())
        m_raceEventDropDown->Choose(m_raceEventDropDown->Chosen() + indexChange);
}

void TestRaceTrackPanel::OnUseRaceEventToggle(bool isOn) {
    if (!m_setup) return;
    m_doSmashEventToggle->SetOn(false);
    SetActive(m_doSmashEventToggle, !isOn);
    SetActive(m_raceEventContainer, isOn);
    SetActive(m_trackDropDownContainer, !isOn);
    // The opponents of a race stay, and others find room beside them again.
    while (!isOn && m_testRacePayload->RaceOpponents.Count() < TestRacePayload::kNumOpponents)
        m_testRacePayload->RaceOpponents.Add(nullptr);
    // The place already chosen in the other list is applied at once, so the payload follows the
    // switch without a further choice.
    if (isOn)
        OnRaceEventDropdownValueChanged(m_raceEventDropDown->Chosen());
    else if (!m_trackNames.empty())
        StoreTrackAndPrefabName(m_trackNames.at(static_cast<size_t>(m_trackDropDown->Chosen())));
    UpdateEventUnlockedText();
    // Forgets the setting of the mode that was left. A race name left behind would win over the
    // track in LoadVantorPrefs and bring the race back.
    Choices::Settings().Delete(isOn ? Choices::kTestRaceTrackNameKey : kTestRaceRaceEventNameKey);
    // Sent last, when payload, lists and settings already reflect the new mode.
    EventRouter::Route(TestRaceUIEventCode::EventModeChanged, isOn);
}

void TestRaceTrackPanel::OnDoSmashEventToggle(bool isOn) {
    if (!m_setup) return;
    m_testRacePayload->SmashRace = isOn;
    // Renewed before the event, so listeners don't see the path from before the switch.
    m_testRacePayload->UpdateStatsSavePath();
    EventRouter::Route(TestRaceUIEventCode::SmashEventToggled, isOn);
}

}  // namespace torvex::game
