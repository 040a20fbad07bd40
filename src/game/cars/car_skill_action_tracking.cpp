/*
 * Turns what the car does into points, with one tracker for each kind of action. In each update
 * the trackers report their new points and any rise of the multiplier, and CarSkillActionTracking
 * adds both to the running streak. When nothing has scored for the set time, or the race ends, the
 * streak is multiplied as a whole and banked, in the total and in each tracker for its own share.
 * Drafting, drifting and jumping share the code that pays by the second, while overtaking pays by
 * the place.
 */
#include "game/cars/car_skill_action_tracking.h"

#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"
#include "game/tracks/collision_layers.h"

namespace torvex::game {

DESCRIBE(CarSkillActionTrackingAsset, DataAsset) {
    FIELDS(m_score_streak_timer);
    FIELDS(m_drafting_score_per_second, m_drafting_time_active_to_increase_multiplier,
           m_drafting_multiplier_increase, m_drafting_distance, m_drafting_angle_degrees,
           m_drafting_min_time);
    FIELDS(m_drifting_score_per_second, m_drifting_time_active_to_increase_multiplier,
           m_drifting_multiplier_increase, m_drifting_min_time);
    FIELDS(m_jumping_score_per_second, m_jumping_time_active_to_increase_multiplier,
           m_jumping_multiplier_increase, m_jumping_min_time);
    FIELDS(m_overtaking_score_per_overtake, m_overtaking_time_between_overtakes_to_increase_multiplier,
           m_overtaking_multiplier_increase);
}

// ---------------------------------------------------------------- the actions

void CarSkillActionTracker::UpdateTracker(float step) {
    // Cleared first, because the actions write it only when they have earned a rise. Left
    // standing, one rise would be added again in every later frame.
    m_multiplier_increase_this_update = 0;
    m_points_scored_this_update = UpdateTrackerInternal(step);
    m_points_streak += m_points_scored_this_update;
}

void CarSkillActionTracker::FinishedStreak(float finalMultiplier) {
    // The share of this action in the streak, with the multiplier that all actions have reached
    // together: 200 points at a multiplier of 3 bank 600.
    m_total_points_scored += m_points_streak * finalMultiplier;
    m_points_streak = 0;
}

namespace {

// An action that scores for as long as it lasts.
class CarSkillActionTrackerOverTime : public CarSkillActionTracker {
public:
    CarSkillActionTrackerOverTime(const Ref<CarController>& car, float scorePerSecond,
                                  float timeToIncreaseMultiplier, float multiplierIncrease)
        : CarSkillActionTracker(car),
          m_score_per_second(scorePerSecond),
          m_time_active_to_increase_multiplier(timeToIncreaseMultiplier),
          m_multiplier_increase(multiplierIncrease) {}

    float TotalActionTime() const override { return m_total_action_time; }
    float TotalActionDistance() const override { return m_total_action_distance; }

protected:
    virtual bool CheckActionPerformedThisUpdate(float step) = 0;

    // Pays for the step if the action counts in it. With the default numbers, a drift of 4 s
    // brings nothing for about the first second, then some 300 points and three rises, from 1 to
    // 4. If nothing else scores, that streak banks about 1200.
    float UpdateTrackerInternal(float step) override {
        if (!CheckActionPerformedThisUpdate(step)) {
            // An interrupted period is lost; the next one starts from nothing.
            m_time_active = 0;
            return 0;
        }
        m_time_active += step;
        m_total_action_time += step;
        m_total_action_distance += step * Length(m_car_controller->Velocity());
        if (m_time_active >= m_time_active_to_increase_multiplier) {
            m_multiplier_increase_this_update = m_multiplier_increase;
            // Starts the next period, so a long action raises the multiplier again and again. What
            // ran over the period is dropped.
            m_time_active = 0;
        }
        return step * m_score_per_second;
    }

private:
    float m_score_per_second, m_time_active_to_increase_multiplier, m_multiplier_increase;
    float m_time_active = 0, m_total_action_time = 0, m_total_action_distance = 0;
};

class CarSkillActionTrackerDrafting : public CarSkillActionTrackerOverTime {
public:
    // The angle is kept as a cosine to compare with a dot product: 45 degrees gives about 0.71.
    // Angles above 90 degrees are cut to 90, so a car behind does not count.
    CarSkillActionTrackerDrafting(const Ref<CarController>& car, const CarSkillActionTrackingAsset& asset)
        : CarSkillActionTrackerOverTime(car, asset.m_drafting_score_per_second,
                                        asset.m_drafting_time_active_to_increase_multiplier,
                                        asset.m_drafting_multiplier_increase),
          m_drafting_distance(asset.m_drafting_distance),
          m_drafting_angle_cosine(std::cos(Radians(std::min(asset.m_drafting_angle_degrees, 90.0f)))),
          m_drafting_min_time_seconds(asset.m_drafting_min_time) {}

private:
    static constexpr size_t kMaxNumCarHitColliders = 16;

    bool CheckActionPerformedThisUpdate(float step) override {
        m_drafting_current_time_seconds = IsBehindCar() ? m_drafting_current_time_seconds + step : 0;
        // The first test matters when the minimum time is 0: without it, 0 >= 0 would pay a car
        // that follows nobody.
        return m_drafting_current_time_seconds > 0 &&
               m_drafting_current_time_seconds >= m_drafting_min_time_seconds;
    }

    // Looks for a car body within the distance and inside the cone ahead. The direction goes to
    // the position of the collider's node, not to the nearest point of its surface.
    bool IsBehindCar() {
        const Node& own = *m_car_controller->GetNode();
        const size_t found = Physics::OverlapSphere(own.Position(), m_drafting_distance,
                                                    1u << CollisionLayers::kCarBody, m_car_hit_colliders);
        return std::any_of(
            m_car_hit_colliders.begin(), m_car_hit_colliders.begin() + static_cast<std::ptrdiff_t>(found),
            [&](const Ref<Collider>& hit) {
                const Node& other = *hit->GetNode();
                const Vector3 to = Normalised(other.Position() - own.Position());
                return !other.IsChildOf(own) && Dot(own.Forward(), to) >= m_drafting_angle_cosine;
            });
    }

    float m_drafting_distance, m_drafting_angle_cosine, m_drafting_min_time_seconds;
    float m_drafting_current_time_seconds = 0;
    std::array<Ref<Collider>, kMaxNumCarHitColliders> m_car_hit_colliders;
};

class CarSkillActionTrackerDrifting : public CarSkillActionTrackerOverTime {
public:
    CarSkillActionTrackerDrifting(const Ref<CarController>& car, const CarSkillActionTrackingAsset& asset)
        : CarSkillActionTrackerOverTime(car, asset.m_drifting_score_per_second,
                                        asset.m_drifting_time_active_to_increase_multiplier,
                                        asset.m_drifting_multiplier_increase),
          m_drifting_min_time_seconds(asset.m_drifting_min_time) {}

private:
    bool CheckActionPerformedThisUpdate(float step) override {
        const bool isDrifting = m_car_controller->IsDrifting();
        m_drifting_current_time_seconds = isDrifting ? m_drifting_current_time_seconds + step : 0;
        return isDrifting && m_drifting_current_time_seconds >= m_drifting_min_time_seconds;
    }

    float m_drifting_min_time_seconds, m_drifting_current_time_seconds = 0;
};

class CarSkillActionTrackerJumping : public CarSkillActionTrackerOverTime {
public:
    CarSkillActionTrackerJumping(const Ref<CarController>& car, const CarSkillActionTrackingAsset& asset)
        : CarSkillActionTrackerOverTime(car, asset.m_jumping_score_per_second,
                                        asset.m_jumping_time_active_to_increase_multiplier,
                                        asset.m_jumping_multiplier_increase),
          m_jumping_min_time_seconds(asset.m_jumping_min_time) {}

private:
    // Only the first moments of a jump count, so that nobody is paid for falling off a cliff.
    bool CheckActionPerformedThisUpdate(float step) override {
        // Here the minimum time is an upper limit: at the default of 1 s, a jump of 3 s pays for
        // its first second, about 100 points. A multiplier period longer than this limit can never
        // fill, because landing clears it.
        const bool isInAir = m_car_controller->NumWheelsOnGround == 0;
        m_jumping_current_min_time = isInAir ? m_jumping_current_min_time + step : 0;
        return isInAir && m_jumping_current_min_time <= m_jumping_min_time_seconds;
    }

    float m_jumping_min_time_seconds, m_jumping_current_min_time = 0;
};

class CarSkillActionTrackerOvertaking : public CarSkillActionTracker {
public:
    CarSkillActionTrackerOvertaking(const Ref<CarController>& car, const CarSkillActionTrackingAsset& asset)
        : CarSkillActionTracker(car),
          m_score_per_overtake(asset.m_overtaking_score_per_overtake),
          m_time_between_overtakes_to_increase_multiplier(
              asset.m_overtaking_time_between_overtakes_to_increase_multiplier),
          m_multiplier_increase(asset.m_overtaking_multiplier_increase) {}

    float TotalActionDistance() const override { return static_cast<float>(m_total_overtakes); }

private:
    // Compares the race position with that of the last update; a smaller number is a gain. From
    // fifth to third counts as two overtakes and, by default, 2000 points, but raises the
    // multiplier at most once. A lost place costs nothing, and winning it back pays again.
    float UpdateTrackerInternal(float step) override {
        const Ref<CurrentRace>& race = CurrentRace::Get();
        if (!race) return 0;
        const int before = std::exchange(m_position_this_update, race->GetPlayerRacePosition());
        // A position below 1 is not a place, so it earns nothing. It is stored all the same, and
        // the next real position is then not taken for a gain. The starting value of 0 protects
        // the first update in the same way.
        if (m_position_this_update < 1 || m_position_this_update >= before) {
            m_time_since_last_overtake += step;
            return 0;
        }
        const int overtakes = before - m_position_this_update;
        m_total_overtakes += overtakes;
        // Tested before the time is cleared below, since it asks how long ago the previous
        // overtake was.
        if (m_time_since_last_overtake <= m_time_between_overtakes_to_increase_multiplier)
            m_multiplier_increase_this_update = m_multiplier_increase;
        m_time_since_last_overtake = 0;
        return static_cast<float>(overtakes) * m_score_per_overtake;
    }

    float m_score_per_overtake, m_time_between_overtakes_to_increase_multiplier, m_multiplier_increase;
    int m_position_this_update = 0, m_total_overtakes = 0;
    float m_time_since_last_overtake = 1000;  // the first one follows no other
};

}  // namespace

// ---------------------------------------------------------------- all together

CarSkillActionTracking::CarSkillActionTracking(const Ref<CarController>& car) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    // Without trackers every query by action returns 0 and no score ever builds up.
    if (race && race->IsSmashRace()) return;
    const auto asset = Resources::Load<CarSkillActionTrackingAsset>("CarSkillActionTrackingAsset");
    if (!asset) return;

    m_score_streak_reset_time = asset->m_score_streak_timer;
    // The order must be that of TrackedAction, whose values serve as indices into this list.
    // Overtaking is last, so leaving it out moves no other action, and questions about it give 0.
    m_action_trackers.push_back(std::make_unique<CarSkillActionTrackerDrafting>(car, *asset));
    m_action_trackers.push_back(std::make_unique<CarSkillActionTrackerDrifting>(car, *asset));
    m_action_trackers.push_back(std::make_unique<CarSkillActionTrackerJumping>(car, *asset));
    const auto& payload = CurrentRace::RaceEventPayload();
    if (!payload || !RaceEventTypeExtensions::IsPvGEvent(payload->RaceEventType()))
        m_action_trackers.push_back(std::make_unique<CarSkillActionTrackerOvertaking>(car, *asset));
}

void CarSkillActionTracking::UpdateTrackers(float step) {
    m_score_this_update = 0;
    for (const auto& tracker : m_action_trackers) {
        tracker->UpdateTracker(step);
        // Read after the tracker's own update, which sets it anew. The multiplier counts for the
        // whole streak at its end, also for points scored before the rise.
        m_current_multiplier += tracker->MultiplierIncreaseThisUpdate();
        m_score_this_update += tracker->PointsScoredThisUpdate();
    }
    m_score_streak += m_score_this_update;
    m_time_since_last_score_change = m_score_this_update > 0 ? 0 : m_time_since_last_score_change + step;
    // The time is not cleared here, so this runs again in each frame until something scores. The
    // streak is empty by then and adds nothing.
    if (m_time_since_last_score_change >= m_score_streak_reset_time) FinishStreak();
}

void CarSkillActionTracking::FinishStreak() {
    m_total_score += m_score_streak * m_current_multiplier;
    // The trackers need the multiplier before it goes back to 1.
    for (const auto& tracker : m_action_trackers) tracker->FinishedStreak(m_current_multiplier);
    m_current_multiplier = 1;
    m_score_streak = 0;
}

void CarSkillActionTracking::RaceFinished() { FinishStreak(); }

void CarSkillActionTracking::Reset() {
    // A running streak is dropped here without being banked.
    m_total_score = m_score_this_update = m_score_streak = m_time_since_last_score_change = 0;
    m_current_multiplier = 1;
}

}  // namespace torvex::game
