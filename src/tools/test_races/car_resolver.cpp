/*
 * Turns the command line into one measured race. After the boot, CollectParameters fills the
 * members, Validate checks them and looks up the car and augment, and Setup passes them to the
 * race in a payload. Setup relies on what Validate has found, so it runs only after a successful
 * check; otherwise the program quits with code 1.
 */
#include "tools/test_races/car_resolver.h"

#include <charconv>

#include "core/letter_case.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"

namespace torvex::game {
namespace {

bool Read(const std::string& text, std::string& value) {
    value = text;
    return true;
}
// The whole text has to be a number. "12x" stops at the x and fails, although value already holds
// 12, and an empty text fails too.
bool Read(const std::string& text, int32_t& value) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size();
}
// Upper and lower case are alike, so "True" works. Any other word, even "1", sets false and counts
// as unreadable.
bool Read(const std::string& text, bool& value) {
    const std::string word = ToLower(text);
    value = word == "true";
    return value || word == "false";
}
bool Read(const std::string& text, Guid& value) {
    const auto id = Guid::Parse(text);
    value = id.value_or(Guid());
    return id.has_value();
}

}  // namespace

DESCRIBE(CarResolver, Component) {}

void CarResolver::OnCreate() {
    constexpr uint64_t kSeed = 123456789;  // every run drives alike
    // Seeded before the boot starts, so that numbers drawn from it during the boot repeat as well.
    Random::Game().Seed(kSeed);
    Start(Initialise());
}

Routine CarResolver::Initialise() {
    co_await CarResolverRun::Boot();
    CollectParameters(Arguments::WithProgram());
    if (Validate())
        Setup();
    else
        Quit();
}

void CarResolver::Quit() { App::Quit(1); }

// ---------------------------------------------------------------- the command line

void CarResolver::CollectParameters(const std::vector<std::string>& arguments) {
    // The last word is never tried as a name, since no value follows it. Only one dash is cut off:
    // "--scene CarResolver" becomes "-scene", which Take doesn't know, so the engine's own
    // argument can't be mistaken for "-scene BeachCoast_Day".
    for (size_t i = 0; i + 1 < arguments.size(); ++i)
        if (arguments[i].starts_with('-') && Take(arguments[i].substr(1), arguments[i + 1])) ++i;
}

bool CarResolver::Take(const std::string& name, const std::string& value) {
    // True even for an unreadable value: the name was known, so its value is used up, and Validate
    // reports it later.
    const auto read = [&](auto& to) {
        if (!Read(value, to)) m_unreadable.push_back("-" + name + " " + value);
        return true;
    };
    if (name == "scene") return read(m_run.SceneName);
    if (name == "track") return read(m_run.TrackName);
    if (name == "car_id") return read(m_car_guid);
    if (name == "time_scale") return read(m_run.TimeScale);
    if (name == "augment_id") return read(m_augment_guid);
    if (name == "race_event_id") return read(m_race_event_guid);
    if (name == "start_position_index") return read(m_override_start_position_index);
    if (name == "play_ghost_file") return read(m_play_ghost_file);
    if (name == "record_ghost_file") return read(m_record_ghost_file);
    return false;
}

bool CarResolver::Validate() {
    bool isValid = m_unreadable.empty();
    const auto fail = [&](const std::string& why) {
        Debug::Log("{0}", why);
        isValid = false;
    };
    for (const std::string& parameter : m_unreadable) Debug::Log("{0} can't be understood.", parameter);

    const bool isRaceEvent = m_race_event_guid.IsValid();
    if (!isRaceEvent && m_run.SceneName.empty()) fail("No scene name provided!");
    if (!isRaceEvent && m_run.TrackName.empty()) fail("No track name provided!");
    if (!isRaceEvent && !m_car_guid.IsValid()) fail("No car or race event guid provided!");
    if (isRaceEvent && (m_car_guid.IsValid() || !m_run.SceneName.empty() || !m_run.TrackName.empty()))
        fail("Race event guid provided along with car, track or scene!");
    if (m_run.TimeScale < 1) fail("No time scale provided!");
    // Unlike &&, the &= makes the call even when isValid is already false, so an early failure
    // doesn't keep the later checks from running.
    if (isRaceEvent) isValid &= m_run.TakeRaceEvent(m_race_event_guid);
    isValid &= m_run.CheckTrack();

    if (!isRaceEvent && m_car_guid.IsValid()) {
        m_car_data = CarDatabase::GetByGUID(m_car_guid);
        if (!m_car_data) fail(Format("No car data for guid {0}!", m_car_guid));
    }
    if (!m_augment_guid.IsValid()) return isValid;
    m_augment_data = CarUpgradesDatabase::GetAugment(m_augment_guid);
    // An augment whose manufacturer is None fits every car. For a race event m_car_data is still
    // null here, so the manufacturers aren't compared.
    if (!m_augment_data)
        fail(Format("No augment data for guid {0}!", m_augment_guid));
    else if (m_car_data && m_augment_data->manufacturer != Manufacturer::None &&
             m_augment_data->manufacturer != m_car_data->Manufacturer)
        fail(Format(
            "Mismatched manufacturers for augment {0}, augment manufacturer {1}, car manufacturer {2}!",
            m_augment_guid, m_augment_data->manufacturer, m_car_data->Manufacturer));
    return isValid;
}

void CarResolver::Setup() {
    const auto payload = Make<TestRacePayload>();
    payload->SetCarData(m_car_data);
    payload->PlayerCarAugment = m_augment_data;
    payload->OverrideStartPositionIndex = m_override_start_position_index;
    payload->PlayGhostFile = m_play_ghost_file;
    payload->RecordGhostFile = m_record_ghost_file;
    // A race event is named by its id alone. A single car's file also carries scene and track, as
    // in CARRESOLVER_ID_BeachCoast_Day-Tier1_1_CliffBeach.csv, so that its runs on different
    // tracks stay apart.
    const std::string file =
        m_run.RaceEvent ? Format("CARRESOLVER_{0}.csv", m_race_event_guid)
                        : Format("CARRESOLVER_{0}_{1}-{2}.csv", m_car_guid, m_run.SceneName, m_run.TrackName);
    m_run.GoToRace(payload, file);
}

}  // namespace torvex::game
