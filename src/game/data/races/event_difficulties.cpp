/*
 * Grades a race by comparing two PP values, and looks up stored PP data by car and track or by
 * race. The data is loaded once into g_asset and shared until Forget.
 */
#include "game/data/races/event_difficulties.h"

#include "game/data/data_source.h"

namespace torvex::game {
namespace {

Shared<EventDifficultiesAsset> g_asset;

}  // namespace

int32_t DifficultyIndex(float playerPP, float opponentPP, float easy, float medium, float hard) {
    if (playerPP >= easy * opponentPP) return kEasyDifficulty;
    if (playerPP >= medium * opponentPP) return kMediumDifficulty;
    return playerPP >= hard * opponentPP ? kHardDifficulty : kHardestDifficulty;
}

DESCRIBE(EventDifficultiesAsset, Record) {
    KEYS("m_car_track_data", m_car_track_data, "m_event_pp_data", m_event_pp_data);
}

const Shared<EventDifficultiesAsset>& EventDifficultiesAsset::Get() {
    if (!g_asset) g_asset = DatabaseAssetUtility::TryLoadDatabaseAsset<EventDifficultiesAsset>(ResourceName);
    // An empty asset stands in after a failed load, so look-ups simply find nothing and loading
    // isn't repeated.
    if (!g_asset) g_asset = Make<EventDifficultiesAsset>();
    return g_asset;
}

void EventDifficultiesAsset::Forget() { g_asset = nullptr; }

const CarTrackData* EventDifficultiesAsset::CarTrackDataForCarData(const CarData& car,
                                                                   const std::string& track) const {
    const TrackCarDataDictionary* tracks = m_car_track_data.Find(car.Guid);
    return tracks ? tracks->Find(track) : nullptr;
}

std::optional<float> EventDifficultiesAsset::TryGetEventPPData(const Guid& raceEventID) const {
    const float* pp = m_event_pp_data.Find(raceEventID);
    return pp ? std::optional(*pp) : std::nullopt;
}

}  // namespace torvex::game
