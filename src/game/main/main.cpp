#include "game/main/main.h"

#include "engine/app/arguments.h"
#include "engine/object/scene.h"
#include "game/audio/audio_manager.h"
#include "game/data/api/tutorial.h"
#include "game/main/ftue_manager.h"
#include "game/main/game.h"
#include "game/main/request.h"
#include "game/player/user_car_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"

namespace torvex::game {
namespace {

constexpr const char* kStarterCar = "Halden_Coupe_1_Star";
constexpr double kPatience = 10;  // seconds until the backend is asked again; the tank may have to fill up

}  // namespace

DESCRIBE(Main, Component) {}

std::string Main::HubScene() { return Scenes::Exists("Frontend") ? "Frontend" : "Start"; }

void Main::GoToHub() {
    SplashScreenData::GoToScene(HubScene(), SplashScreenData::RevealImageType::NightTime);
}

Routine Main::Initialise() {
    if (!Game::Exists()) {
        Game::StartBoot(BootModeType::DoServerLogin);
        co_await Until([] { return Game::BootStage() == BootStageType::Done; });
    } else {
        ShowSplashScreen();
    }
    if (!AudioManager::MusicStarted) AudioManager::StartMusic();
    if (Game::UserCarManager()->NumUserCars() == 0) co_await ClaimStarterCar();
    co_await StartRace();
}

// It stays until the race has a screen of its own.
void Main::ShowSplashScreen() {
    using Data = SplashScreenData;
    Data::Show(Make<Data>(Data::RevealType::ShowNow, Data::RevealImageType::Daytime));
}

// The player's first car is a gift.
Routine Main::ClaimStarterCar() {
    const CarModelRequest request{CarDatabase::GetByModel(kStarterCar)->Guid};
    while (Game::UserCarManager()->NumUserCars() == 0) {
        if (const auto response = co_await Request(Api::ClaimFreeStarterCar, request)) {
            if (response->ftueProgress) Game::FTUEManager()->UpdateFTUEProgress(response->ftueProgress);
            EventRouter::Route(GameEventCode::Network_ReceivedUserCar, response->userCar);
        } else {
            co_await RealSeconds(kPatience);
        }
    }
}

// As long as the player can't choose, each win leads on: first races that teach, then the ladder.
std::string Main::NextRace() {
    const Shared<TierData> tier = TierDatabase::Get(CarClass::Road, 1);
    const Shared<UserTier> progress = Game::UserTierManager()->GetUserTier(CarClass::Road, 1);
    if (!tier || !progress) return kFirstRace;
    const auto& lessons = tier->EasyMoneyEvent->RaceEventsEasy;
    if (progress->easyMoneyRacesWon < lessons.Count())
        return lessons[progress->easyMoneyRacesWon]->RaceEventName;
    const auto& ladder = tier->LadderEvent->RaceEvents;
    return ladder.IsEmpty() ? kFirstRace
                            : ladder[std::min(progress->ladderRacesWon, ladder.Count() - 1)]->RaceEventName;
}

Routine Main::StartRace() {
    const std::string name = Arguments::Text("race", NextRace());
    const Shared<RaceEventPayload> payload = RaceEventPayload::ForRace(name);
    if (!payload) throw Error("there is no race called " + name);
    RaceController::SetRaceEventPayload(payload);
    const bool isLesson = payload->RaceEventType() == RaceEventType::FTUE;  // none of the backend's business
    // Only the first race teaches drifting. Who starts with another one would never be let out of a race.
    if (!isLesson && name != kFirstRace)
        Game::FTUEManager()->CompleteFTUEStep(FTUEStory::MainFTUE, FTUEStep::DriftingTutorial, nullptr, true);
    while (!isLesson && !payload->NetworkRaceToken.IsValid()) {
        RaceController::NetworkRaceStart(payload);
        co_await Until([] { return !RaceController::WaitingForNetworkResponse; });
        if (!payload->NetworkRaceToken.IsValid()) co_await RealSeconds(kPatience);
    }
    Scenes::Load(payload->RaceEvent()->TrackSceneName());
}

}  // namespace torvex::game
