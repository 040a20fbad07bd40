/*
 * Records a drive as timed samples, boosts and lap times, plays one back by blending neighbouring
 * samples, and keeps drives in files. A recorder needs StartRecording first, then regular
 * TakeSample calls and a ProcessLap for each lap, until CreateGhost ends the recording and passes
 * on what was gathered. A player needs a ghost and StartPlaying, after which Play is called
 * repeatedly until the samples run out. Boosts travel beside the samples as start and end times,
 * and playback works the boosting flag out from those.
 */
#include "game/cars/ghost_recording.h"

#include "core/files.h"
#include "engine/store/data_folder.h"

namespace torvex::game {
namespace {

// A place past the end is dropped, so the lists keep the size that StartRecording gave them.
void StoreAt(std::vector<float>& list, uint8_t place, float value) {
    if (place < list.size()) list[place] = value;
}
// Stops at 255; wrapping to 0 would let later entries overwrite the first ones.
void CountUp(uint8_t& count) {
    if (count < 255) ++count;
}

GhostSample Between(const TransformSample& previous, const TransformSample& next, float time) {
    const float t = Fraction(time, previous.Time, next.Time);
    return {{Lerp(previous.Position(), next.Position(), t),
             LookRotation(Lerp(previous.Forward(), next.Forward(), t), Lerp(previous.Up(), next.Up(), t))},
            Lerp(previous.SteerAngle(), next.SteerAngle(), t),
            Lerp(previous.FrontAxleExtension(), next.FrontAxleExtension(), t),
            Lerp(previous.RearAxleExtension(), next.RearAxleExtension(), t)};
}

}  // namespace

// ---------------------------------------------------------------- recording

DESCRIBE(GhostRecorder, Component) {}

void GhostRecorder::StartRecording(const GhostSample& moment) {
    const auto laps = static_cast<size_t>(std::max(m_laps, 0));
    m_transform_samples = TransformSamples(m_laps);
    // The zeros matter: ProcessLap subtracts the whole list of laps, and IsBoosting takes an end
    // of 0 for an unused place.
    for (auto* list : {&m_boost_start_times, &m_boost_end_times, &m_lap_times}) list->assign(laps, 0.0f);
    m_current_boost_start_time = 0;
    m_boost_count = m_lap_count = 0;
    m_start_time = m_last_sample_time = Clock::Time();
    m_recording = true;
    // A first sample at time 0 gives playback something to blend from at once.
    m_transform_samples.AddSample(0, moment, 0);
}

// Positions are sampled once per period, but boosting is looked at on every call, so the start and
// end of a boost are timed more finely than the samples.
void GhostRecorder::TakeSample(const GhostSample& moment, const WheelTorques& torques) {
    if (!m_recording) return;
    constexpr double kRounding = 1e-4;  // of a clock that adds up frames
    // Without the tolerance, a sum of frames that falls a hair short of the period would put the
    // sample off to the next call.
    if (Clock::Time() - m_last_sample_time >= k_sample_period - kRounding) {
        const int32_t torque = TransformSample::Quantise(std::ranges::max(torques), 1);
        m_transform_samples.AddSample(TimeFromStart(), moment, static_cast<int16_t>(torque));
        m_last_sample_time = Clock::Time();
    }
    if (moment.boosting)
        StartBoost();
    else
        EndBoost();
}

// A start time above 0 doubles as the sign that a boost is running, so repeated calls during one
// boost change nothing. A time of exactly 0 doesn't count as running, and the next call then sets
// the start.
void GhostRecorder::StartBoost() {
    if (m_current_boost_start_time > 0) return;
    m_current_boost_start_time = TimeFromStart();
    StoreAt(m_boost_start_times, m_boost_count, m_current_boost_start_time);
}

void GhostRecorder::EndBoost() {
    if (m_current_boost_start_time <= 0) return;
    m_current_boost_start_time = 0;
    StoreAt(m_boost_end_times, m_boost_count, TimeFromStart());
    // Counted only at the end, so that a boost's start and end land in the same place of their
    // lists.
    CountUp(m_boost_count);
}

// Stores the lap's own duration, which is the time so far less all earlier laps. If lines are
// crossed at 60 and 125 s, the laps are 60 and 65; places not yet filled are 0 and take nothing
// away.
void GhostRecorder::ProcessLap(bool isLast) {
    float lap = TimeFromStart();
    for (const float earlier : m_lap_times) lap -= earlier;
    StoreAt(m_lap_times, m_lap_count, lap);
    CountUp(m_lap_count);
    // A boost still running at the finish would otherwise keep an end of 0, and playback would
    // pass over it.
    if (isLast) EndBoost();
}

Shared<Ghost> GhostRecorder::CreateGhost() {
    // Ends the recording and checks it in one go: a second call, or one without StartRecording,
    // gets null. A running boost isn't closed here, so the last ProcessLap has to come first.
    if (!std::exchange(m_recording, false)) return nullptr;
    return Make<Ghost>(Ghost::k_version, m_transform_samples, m_boost_start_times, m_boost_end_times,
                       m_boost_count, m_lap_times, m_lap_count);
}

void GhostRecorder::OnDestroy() {
    m_recording = false;
    m_transform_samples = {};
}

// ---------------------------------------------------------------- playing

DESCRIBE(GhostPlayer, Component) {}

bool GhostPlayer::LoadGhost(const std::string& name) {
    SetGhost(GhostFiles::DeserialiseFromFile(name));
    return static_cast<bool>(m_ghost);
}

void GhostPlayer::StartPlaying() {
    m_playing = true;
    m_start_time = Clock::Time();
    m_time = 0;
    m_current_sample_index = 0;
    // Only logged: the drive still plays, but IsBoosting answers false throughout.
    if (m_ghost && !m_ghost->BoostStartTimes.empty() && !m_ghost->BoostEndTimes.empty() &&
        m_ghost->BoostStartTimes.size() != m_ghost->BoostEndTimes.size())
        Debug::LogError("GhostPlayer:Play - mismatch in the number of boost start and end times.");
}

// The ghost itself is kept, so StartPlaying can run it again from the beginning.
void GhostPlayer::Reset() {
    m_playing = false;
    m_start_time = m_time = 0;
    m_current_sample_index = 0;
}

std::optional<GhostSample> GhostPlayer::Play() {
    if (!m_playing || !m_ghost || m_current_sample_index < 0) return std::nullopt;
    m_time = static_cast<float>(Clock::Time() - m_start_time);

    const std::vector<TransformSample>& samples = m_ghost->TransformSamples.Samples();
    const auto next = std::find_if(samples.begin() + m_current_sample_index, samples.end(),
                                   [&](const TransformSample& sample) { return sample.Time > m_time; });
    if (next == samples.end()) {
        // Marks the drive as over: later calls return at the top until StartPlaying or Reset sets
        // the index back to 0.
        m_current_sample_index = -1;
        return std::nullopt;
    }
    m_current_sample_index = static_cast<int>(next - samples.begin());
    // If even the first sample lies ahead, the first pair is used, as there is nothing before it.
    // A lone sample has no partner and yields nothing.
    if (m_current_sample_index == 0 && samples.size() > 1) m_current_sample_index = 1;
    if (m_current_sample_index == 0) return std::nullopt;

    const auto index = static_cast<size_t>(m_current_sample_index);
    GhostSample sample = Between(samples[index - 1], samples[index], m_time);
    sample.boosting = IsBoosting();
    return sample;
}

bool GhostPlayer::IsBoosting() const {
    const auto &starts = m_ghost->BoostStartTimes, &ends = m_ghost->BoostEndTimes;
    const auto isWithin = [&](float start, float end) {
        return end > 0 && m_time >= start && m_time <= end;  // a place that no boost took ends at 0
    };
    // A ghost that lacks either list is judged by its single pair of boost times instead.
    if (starts.empty() || ends.empty()) return isWithin(m_ghost->BoostStartTime, m_ghost->BoostEndTime);
    if (starts.size() != ends.size()) return false;
    for (size_t i = 0; i < starts.size(); ++i)
        if (isWithin(starts[i], ends[i])) return true;
    return false;
}

// Needs two samples because Between blends a pair; at time 0, a first sample taken at 0 comes out
// as it is. Boosting isn't worked out for a peek.
std::optional<GhostSample> GhostPlayer::PeekFirstSample() const {
    if (!m_ghost || m_ghost->TransformSamples.Count() < 2) return std::nullopt;
    const std::vector<TransformSample>& samples = m_ghost->TransformSamples.Samples();
    return Between(samples[0], samples[1], 0);
}

std::optional<GhostSample> GhostPlayer::PeekLastSample() const {
    if (!m_ghost || m_ghost->TransformSamples.Count() < 2) return std::nullopt;
    const std::vector<TransformSample>& samples = m_ghost->TransformSamples.Samples();
    // Asking for the last sample's own time puts the blend at its far end.
    return Between(samples[samples.size() - 2], samples.back(), samples.back().Time);
}

// ---------------------------------------------------------------- files

std::string GhostFiles::GhostFolderPath() { return DataFolder() + "/ghosts/"; }
std::string GhostFiles::GhostPath(const std::string& name) { return GhostFolderPath() + name + ".dat"; }

bool GhostFiles::SerialiseToFile(const Ghost& ghost, const std::string& name) {
    // Serialised before the file is touched, so a ghost that yields no bytes can't replace an
    // earlier recording.
    const std::string bytes = ghost.SerialiseToBinary();
    if (bytes.empty()) {
        Debug::LogError("The ghost {0} has no whole drive; its file stays as it was", name);
        return false;
    }
    return ReplaceFile(GhostPath(name), bytes);
}

Shared<Ghost> GhostFiles::DeserialiseFromFile(const std::string& name) {
    return Ghost::DeserialiseFromFilePath(GhostPath(name));
}

}  // namespace torvex::game
