// Points for what the player dares: driving in another car's wake, drifting, jumping, overtaking. Points that follow
// each other make a streak, whose multiplier grows; it is banked once nothing has scored for a moment.
#pragma once

#include "engine/engine.h"

namespace torvex {
class Collider;
}

namespace torvex::game {

class CarController;

// What the actions bring; content/data/CarSkillActionTrackingAsset.yaml. Seconds, metres, degrees.
class CarSkillActionTrackingAsset : public DataAsset {
    REGISTERED(CarSkillActionTrackingAsset)
public:
    float m_score_streak_timer = 1;  // without any points, then the streak ends

    // An action that lasts: points per second, and what each whole period of it adds to the multiplier.
    float m_drafting_score_per_second = 100, m_drafting_time_active_to_increase_multiplier = 1,
          m_drafting_multiplier_increase = 1;
    float m_drafting_distance = 5, m_drafting_angle_degrees = 45;  // where a car ahead counts
    float m_drafting_min_time = 1;                                 // behind it before points come
    float m_drifting_score_per_second = 100, m_drifting_time_active_to_increase_multiplier = 1,
          m_drifting_multiplier_increase = 1;
    float m_drifting_min_time = 1;  // of drifting before points come
    float m_jumping_score_per_second = 100, m_jumping_time_active_to_increase_multiplier = 1,
          m_jumping_multiplier_increase = 1;
    float m_jumping_min_time = 1;  // the rest of a longer jump brings nothing

    float m_overtaking_score_per_overtake = 1000;
    float m_overtaking_time_between_overtakes_to_increase_multiplier = 1,
          m_overtaking_multiplier_increase = 1;
};

// One kind of action: its points, and how much there was of it.
class CarSkillActionTracker {
public:
    explicit CarSkillActionTracker(Ref<CarController> car) : m_car_controller(std::move(car)) {}
    virtual ~CarSkillActionTracker() = default;

    void UpdateTracker(float step);
    void FinishedStreak(float finalMultiplier);

    float PointsScored() const { return m_total_points_scored; }  // banked
    float PointsScoredThisUpdate() const { return m_points_scored_this_update; }
    float MultiplierIncreaseThisUpdate() const { return m_multiplier_increase_this_update; }
    virtual float TotalActionTime() const { return 0; }      // seconds
    virtual float TotalActionDistance() const { return 0; }  // metres; of overtaking, places gained

protected:
    // The points of this frame. It may raise the multiplier.
    virtual float UpdateTrackerInternal(float step) = 0;

    Ref<CarController> m_car_controller;
    float m_multiplier_increase_this_update = 0;

private:
    float m_total_points_scored = 0, m_points_streak = 0, m_points_scored_this_update = 0;
};

class CarSkillActionTracking {
public:
    enum class TrackedAction : uint8_t { Drafting, Drifting, Jumping, Overtaking };

    explicit CarSkillActionTracking(const Ref<CarController>& car);

    void UpdateTrackers(float step);  // in each frame of the race
    void RaceFinished();              // banks the running streak
    void Reset();                     // the display starts from zero; the actions keep their own sums

    int TotalScore() const { return ToInt32(m_total_score); }
    int ScoreThisUpdate() const { return ToInt32(m_score_this_update); }
    int ScoreStreak() const { return ToInt32(m_score_streak); }  // without its multiplier
    float CurrentMultiplier() const { return m_current_multiplier; }

    // ---- by action
    bool TrackerScoredThisUpdate(TrackedAction action) const {
        return TrackerValue(action, &CarSkillActionTracker::PointsScoredThisUpdate) > 0;
    }
    int TrackerScoreThisUpdate(TrackedAction action) const {
        return ToInt32(TrackerValue(action, &CarSkillActionTracker::PointsScoredThisUpdate));
    }
    int TrackerTotalScore(TrackedAction action) const {
        return ToInt32(TrackerValue(action, &CarSkillActionTracker::PointsScored));
    }
    float TrackerTotalActionTime(TrackedAction action) const {
        return TrackerValue(action, &CarSkillActionTracker::TotalActionTime);
    }
    float TrackerTotalActionDistance(TrackedAction action) const {
        return TrackerValue(action, &CarSkillActionTracker::TotalActionDistance);
    }

private:
    float TrackerValue(TrackedAction action, float (CarSkillActionTracker::*value)() const) const {
        const auto index = static_cast<size_t>(action);
        return index < m_action_trackers.size() ? (*m_action_trackers[index].*value)() : 0;
    }
    void FinishStreak();

    std::vector<std::unique_ptr<CarSkillActionTracker>> m_action_trackers;  // none when nothing counts
    float m_current_multiplier = 1, m_time_since_last_score_change = 0, m_score_streak_reset_time = 1;
    float m_total_score = 0, m_score_this_update = 0, m_score_streak = 0;
};

}  // namespace torvex::game
