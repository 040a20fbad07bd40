// What a race tells of how it was played, and what it notes for that while it runs.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class RaceController;

struct RaceRecorder {
    void ReportFrame(const RaceController& race, float raceTotalDistance, bool isMidPoint);

    // What the player's car has hit last, and at which game time.
    Ref<Node> LastAnalyticsCollisionObject, LastAudioCollisionObject;
    double LastAnalyticsCollisionTime = 0, LastAudioCollisionTime = 0;

    // The drive as a line of samples.
    std::vector<float> RaceSpeedCurveTimes, RaceSpeedCurveSpeeds;
    std::vector<int> RaceSpeedCurveXPositions, RaceSpeedCurveZPositions;

private:
    void SampleSpeedCurve(const RaceController& race, float raceTotalDistance);
    void UpdateAnalyticsFrameRate();

    bool BoostAnalyticSent = false;
    float PreviousTimeScale = 0, MeanFrameRate = 0;
    int FrameCount = 0;
};

void ReportStart(const RaceController& race);
void ReportBreak(const RaceController& race, bool isRestart);  // else the player has left

}  // namespace torvex::game
