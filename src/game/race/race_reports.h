// What a race tells of how it was played, and what it notes for that while it runs.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class RaceController;

// What a car has hit last. Scraping along the same thing isn't hitting it again.
struct LastCollision {
    Ref<Node> Object;
    double Time = 0;                                          // game time
    bool IsNew(const Ref<Node>& other, double secondsApart);  // notes it, too
};

struct RaceRecorder {
    void ReportFrame(const RaceController& race, float raceTotalDistance, bool isMidPoint);

    LastCollision AnalyticsCollision, AudioCollision;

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
