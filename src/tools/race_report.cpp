#include "tools/race_report.h"

#include <cstdio>
#include <filesystem>

#include "core/events/game_event_codes.h"
#include "engine/app/app.h"
#include "engine/render/renderer.h"
#include "engine/store/data_folder.h"
#include "game/base/game.h"
#include "game/cars/car_controller.h"
#include "game/data/wire/prizes.h"
#include "game/race/race_controller.h"

namespace torvex::game {
namespace {

constexpr double kPatience = 900;  // seconds of simulated time for everything

}  // namespace

PassingPlayer::PassingPlayer()
    : m_folder((std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString())).string()) {
    SetDataFolder(m_folder);
}
PassingPlayer::~PassingPlayer() { std::filesystem::remove_all(m_folder); }

DESCRIBE(RaceReport, EventSubscriber) {}

void RaceReport::OnCreate() {
    EventSubscriber::OnCreate();
    GetNode()->KeepAcrossScenes();
    Start(Watch());
}

void RaceReport::OnFixedUpdate() {
    const Ref<RaceController> race = RaceController::Get();
    if (!race || m_isFinished) return;
    for (const RaceController::RacePositionData& position : race->RacePositions()) {
        if (!position.CarController) continue;
        const Pose pose = position.CarController->GetNode()->WorldPose();
        for (const float value : {pose.position.x, pose.position.y, pose.position.z, pose.rotation.x,
                                  pose.rotation.y, pose.rotation.z, pose.rotation.w})
            m_fingerprint = (m_fingerprint ^ std::bit_cast<uint32_t>(value)) * 1099511628211u;
    }
}

void RaceReport::Subscribe() {
    SubscribeTo(GameEventCode::Race_Finished, [this] { m_isFinished = true; });
    SubscribeTo(GameEventCode::RaceEnd_ReceivedRewardsBreakdown,
                [this](const Value& payload) { m_reward = payload.As<Shared<RaceEventRewardBreakdown>>(); });
}

Routine RaceReport::Watch() {
    co_await Until([this] {
        return m_isFinished || (Game::Exists() && Game::LoginFailed()) || Clock::RealTime() > kPatience;
    });
    if (Renderer::IsRunning()) co_return;  // somebody takes a picture and quits
    if (m_isFinished) {
        co_await Seconds(RaceController::kDelayedEndRaceWithTokenDelay + 0.25);  // then it is being reported
        co_await Until([] { return !RaceController::WaitingForNetworkResponse(); });
    }
    // Lessons are driven without the backend.
    const auto& race = RaceController::RaceEventPayload();
    const bool isWell = m_isFinished && (m_reward || !race->NetworkRaceToken.IsValid());
    if (isWell)
        Print();
    else
        std::fputs("The race has no stored result.\n", stderr);
    App::Quit(isWell ? 0 : 1);
}

void RaceReport::Print() const {
    const RaceController& race = *RaceController::Get();
    std::string text = race.RaceEvent->Name + "\n";
    int place = 0;
    for (const RaceController::RacePositionData& position : race.RacePositions()) {
        const CarController& car = *position.CarController;
        text += Format("  {0}. {1}{2}{3}\n", ++place, car.CarData->DisplayName,
                       car.FinishTime > 0 ? Format("  {0:F2} s", car.FinishTime) : "",
                       position.CarController == race.PlayerCar ? "  <- player" : "");
    }
    if (m_reward)
        text += Format("Stored: place {0} in {1:F2} s, {2} cash, {3} XP\n", race.RacePlayerFinishPosition,
                       race.RaceDuration, m_reward->AllCash(), m_reward->AllXp());
    text += Format("Fingerprint of all drives: {0:x16}\n", m_fingerprint);
    std::fputs(text.c_str(), stdout);
}

}  // namespace torvex::game
