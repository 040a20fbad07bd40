// How far the player is in the stories of the tutorial, as the backend last told.
#pragma once

#include "core/events/event_payload.h"
#include "game/base/request.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

struct CarData;
struct FTUEProgressResponse;
struct UpgradeStage;
struct UserCar;

// The tutorial's free upgrade; the payload of Network_ReceivedUserCarUpgrade.
struct ReceivedCarUpgrade {
    Shared<UserCar> car;
    CarUpgradeType type = CarUpgradeType::Intake;
    Shared<UpgradeStage> stage;  // the one that it has reached
    bool isTutorial = false;
    static constexpr std::tuple kItems{&ReceivedCarUpgrade::car, &ReceivedCarUpgrade::type,
                                       &ReceivedCarUpgrade::stage, &ReceivedCarUpgrade::isTutorial};
};

class FTUEManager : public EventSubscriber {
    REGISTERED(FTUEManager)
public:
    // Before anything is known, none is completed or started.
    bool IsFTUEStepCompleted(FTUEStory story, FTUEStep step) const;
    bool IsFTUEStepStarted(FTUEStory story, FTUEStep step) const;  // this very step, and not completed
    bool IsCurrentlyInFTUEStep(FTUEStory story, FTUEStep step) const {
        return IsFTUEStepStarted(story, step);
    }
    // And not completed. A race counts only while the player can be led to it.
    bool IsAnyFTUEStepStarted() const;
    FTUEStep GetLastFTUEStepStarted(FTUEStory story) const;

    // Noted at once, with FTUE_StepStarted or FTUE_StepCompleted, and told to the backend. A story never goes back.
    // The callback comes with the backend's answer, or its failure.
    void StartFTUEStep(FTUEStory story, FTUEStep step, bool isQuietRequest = true);
    void CompleteFTUEStep(FTUEStory story, FTUEStep step, std::function<void()> successCallback = nullptr,
                          bool isQuietRequest = true);

    // ---- gifts (ftue_claims.cpp). A callback gets none when the response lacks the car, and isn't called on a failure.
    using CarCallback = std::function<void(const Shared<UserCar>&)>;
    RequestHandle ClaimFreeStarterCar(const CarData& car, CarCallback successCallback = nullptr);
    void ClaimFreeCarUpgrade(const Guid& userCarId, CarUpgradeType type, const Shared<UpgradeStage>& stage);
    void ClaimFreeCarCustomisation(const Guid& userCarId, const std::string& itemKey);
    void ClaimFreeFuel(std::function<void()> successAction = nullptr);
    void BuyCarAndCompleteTierFTUE(const CarData& car, Currency::Type currency, int32_t tier,
                                   CarCallback successCallback = nullptr);

    const List<Shared<FTUEProgress>>& Progress() const { return m_progress; }  // none before the sync
    static void RouteStep(GameEventCode event, FTUEStory story, FTUEStep step);
    void ReceiveFTUEProgress(const List<Shared<FTUEProgress>>& progress);  // of all stories
    void UpdateFTUEProgress(const Shared<FTUEProgress>& progress);         // of one that is known
    void DeleteProgress() { m_progress = nullptr; }

protected:
    void Subscribe() override;

private:
    FTUEProgress* Find(FTUEStory story) const;
    void ReceiveStep(const Shared<FTUEProgress>& progress);
    void ReceiveClaim(const FTUEProgressResponse& response, FTUEStory story, FTUEStep step,
                      GameEventCode itemEvent, const Value& item);
    void CompleteRaceLessons();
    void AnnounceTier();  // the highest of the road, once
    void OnFTUEStepCompleted(const Value& payload);

    List<Shared<FTUEProgress>> m_progress;
};

}  // namespace torvex::game
