// How driving feels, in figures: what skill, mistakes, short cuts and the boost are worth. Races have theirs in
// ./test --races.
#include <cstdio>
#include <cstdlib>

#include "engine/app/app.h"
#include "game/driving/driver.h"

namespace torvex::game {
namespace {

struct Kind {
    const char *name, *model, *layout;
};
// Model and layout must exist in the content: both are looked up by these names.
constexpr Kind kKinds[] = {{"starter car", "Halden_Coupe_1_Star", "Tier1_1_CliffBeach"},
                           {"supercar", "Corwin_Stormcrow_3_Star", "Tier4_3_GrandBeachTour"},
                           {"buggy", "Wisp_Sandhopper_1_Star", "OffRoad7_5_HairPinSwitchback"},
                           {"circuit racer", "Stahlberg_Langstrecke_3_Star", "TracksAndLaps_9_2"}};

// Somebody who drives alone, from the start to the finish.
struct Drive {
    std::optional<Thumb> thumb{Thumb()};  // none: he never steers
    std::function<void(TestPlayer&)> watch;
    int putBack = 0;

    // Builds a fresh race for each call, lets the car stand for kSecond / 2 frames, then starts it
    // and hands over the thumb. A run ends at the finish or after 7500 frames, which is 300
    // simulated seconds at two fixed steps a frame.
    float Seconds(const Kind& kind) {
        const Spline& course = NewRace(kind.layout, 1)->Spline->InWorld();
        const Spline::Frame start = course.At(course.TF(30));
        const Ref<CarController> car =
            AddCar(CarDatabase::GetByModel(kind.model), 0.5f, {start.position, start.Rotation()},
                   CarController::ePlayerType::Local);
        const Ref<TestPlayer> player = car->GetNode()->Add<TestPlayer>();
        for (int i = 0; i < kSecond / 2; ++i) App::RunFrame();
        StartRace();
        player->thumb = thumb;
        player->watch = [&] {
            if (watch) watch(*player);
        };
        for (int i = 0; i < 300 * kSecond / 2 && !car->Finished; ++i) App::RunFrame();
        putBack = player->restarts;
        return car->FinishTime;
    }
};

// For a second the thumb stays down.
struct Mistakes {
    float mean = 0, most = 0;
    int putBack = 0;
};
// Drives the course twelve times with one mistake in each run and compares with the time of the
// same driver without any.
Mistakes MeasureMistakes(const Kind& kind, float good) {
    constexpr int kCount = 12;
    Mistakes result;
    for (int i = 0; i < kCount; ++i) {
        // Spreads the mistakes over the course: the first comes at 0.7 / 13 = 0.05 of it, the last
        // at 11.7 / 13 = 0.9. The side alternates from run to run.
        const float share = (static_cast<float>(i) + 0.7f) / (kCount + 1), side = i % 2 ? 1.0f : -1.0f;
        int steps = 0;
        std::optional<Thumb> lifted;
        Drive drive;
        drive.watch = [&](TestPlayer& player) {
            if (player.Controller->SplineTracker->TotalFragment() < share || steps > kSecond) return;
            if (++steps == 1) {
                // With the thumb taken away, OnFixedUpdate falls back to the held side. The thumb
                // is kept in lifted, so it comes back with its own settings.
                lifted = std::exchange(player.thumb, std::nullopt);
                player.Hold(side);
            } else if (steps == kSecond) {
                // The held side stays set, but it no longer matters, as OnFixedUpdate asks the
                // thumb first.
                player.thumb = lifted;
            }
        };
        const float lost = drive.Seconds(kind) - good;
        result.mean += lost / kCount;
        result.most = std::max(result.most, lost);
        result.putBack += drive.putBack;
    }
    return result;
}

// With all four wheels.
bool IsBesideTheRoad(const CarController& car) {
    return std::ranges::count(car.FloorMaterialTypesCurrent, eFloorMaterial::Grass) == CarWheel::Count;
}

// The best time along the inside of each bend, with and without short cuts over the verge.
struct Lines {
    // Far above the 300 seconds at which a run is broken off, so the first run of either sort
    // replaces it.
    float onRoad = 999, cutting = 999;
};

// Aims that many metres beyond the road's edge.
void DriveAlongTheInside(const Kind& kind, float beyond, Lines& best) {
    constexpr int kCut = kSecond;  // steps beside the road
    int beside = 0;
    Drive drive;
    drive.watch = [&](TestPlayer& player) {
        constexpr float kHalf = 10;  // metres over which a bend is measured
        const CarSplineTracker& tracker = *player.Controller->SplineTracker;
        const Spline& course = tracker.Spline()->InWorld();
        // Looks 0.7 seconds ahead, so that the car has time to move over: 21 m at 30 m/s, and no
        // less than 10 m when it is slow.
        const float at = tracker.CurrentSplineDistance() + std::max(10.0f, 0.7f * player.Controller->SpeedMS);
        const Vector3 before = course.At(course.TF(at - kHalf)).tangent,
                      after = course.At(course.TF(at + kHalf)).tangent;
        // The cross product of two unit tangents is the sine of the angle between them. Divided by
        // the 20 m that separate them it is roughly one over the radius, positive for a bend to
        // the right.
        const float bend = (before.z * after.x - before.x * after.z) / (2 * kHalf);
        const auto& points = course.Points();
        // Takes the width from the control point nearest before this place by index, which
        // presumes evenly spread points.
        const float width = points[static_cast<size_t>(course.TF(at) * static_cast<float>(points.size() - 1))]
                                .values[0]
                                .z;
        // From a radius of about 90 m downwards the full offset applies; wider bends get a share
        // of it and straights none. On a road 14 m wide, beyond = -2 aims 5 m from the centre.
        if (player.thumb) player.thumb->aside = std::clamp(bend * 90, -1.0f, 1.0f) * (width / 2 + beyond);
        beside += IsBesideTheRoad(*player.Controller);
    };
    const float seconds = drive.Seconds(kind);
    // The steps beside the road are summed over the whole run, so several short excursions can
    // also add up to a cut.
    float& time = beside < kCut ? best.onRoad : best.cutting;
    time = std::min(time, seconds);
}

// What the race's only boost gains at each place that invites to it.
std::vector<float> MeasureBoosts(const Kind& kind, float good) {
    std::vector<float> gains;
    // The number of places is known once the first run has sized gains, hence the extra condition
    // for i = 0. The layout needs at least one boost volume, as that run already looks at
    // volumes[0].
    for (size_t i = 0; i == 0 || i < gains.size(); ++i) {
        Drive drive;
        drive.watch = [&](TestPlayer& player) {
            const auto& volumes = RaceController::Get()->TrackBoostVolumes;
            gains.resize(volumes.size());
            const Vector3 way = player.GetNode()->Position() - volumes[i]->GetNode()->Position();
            // Within 20 m and already past the volume: the way from it to the car points forwards.
            const bool isThere = Length(way) < 20 && Dot(way, player.GetNode()->Forward()) > 0;
            if (isThere) player.Controller->OnBoostClick();
        };
        gains[i] = good - drive.Seconds(kind);
    }
    return gains;
}

TEST(DrivingFeel, Benchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    for (const Kind& kind : kKinds) {
        const auto by = [&](float reactionTime, float tolerance) {
            return Drive{Thumb(reactionTime, tolerance)}.Seconds(kind);
        };
        // A shorter reaction time and a smaller tolerance make the better driver. The middle one
        // is the yardstick for mistakes and boosts.
        const float rough = by(0.3f, 12), good = by(0.16f, 8), perfect = by(0.04f, 3);
        const float unsteered = Drive{std::nullopt}.Seconds(kind);
        const Mistakes mistakes = MeasureMistakes(kind, good);
        Lines best;
        for (const float beyond : {-4.0f, -3.0f, -2.0f, -1.0f, 0.0f, 1.0f, 2.0f, 3.0f, 4.5f, 6.0f})
            DriveAlongTheInside(kind, beyond, best);
        std::printf("%s on %s\n  rough, good, perfect driver: %.1f, %.1f, %.1f s\n", kind.name, kind.layout,
                    rough, good, perfect);
        std::printf("  who never steers takes %.0f %% longer\n", 100 * (unsteered / good - 1));
        std::printf("  a second of full lock costs %.1f s, at most %.1f; put back %d times in 12\n",
                    mistakes.mean, mistakes.most, mistakes.putBack);
        std::printf("  cutting bends gains %.1f s\n  the boost gains, by its place:", best.onRoad - best.cutting);
        for (const float gain : MeasureBoosts(kind, good)) std::printf(" %.1f", gain);
        std::printf(" s\n");
    }
    EndScene();
}

}  // namespace
}  // namespace torvex::game
