// The developer page of the tutorial: shortcuts, single steps, introductions and information popups.
#include "engine/uikit/screens/navigation.h"
#include "game/base/game.h"
#include "game/data/tutorial.h"
#include "game/data/wire/economy.h"
#include "game/entry/race_entry_data.h"
#include "game/entry/race_popups.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/ftue_step_data.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "tools/player_pages/foldout.h"
#include "tools/player_pages/tutorial_shortcuts.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

using Shortcuts = TutorialShortcuts;

bool IsFinished(const Shared<FTUEProgress>& story) {
    const FTUEStep last = GetFirstAndLastStoryStep(story->ftueStory).second;
    return story->lastStepStarted == last && story->lastStepComplete == last;
}

void RenderShortcuts(const FTUEManager& tutorial) {
    static constexpr std::pair<const char*, Shortcuts::Goal> kSkips[] = {
        {"Skip Initial FTUE (first race, buy car, upgrade, etc)", Shortcuts::Goal::InitialFTUE},
        {"Skip To PvE/PvG Unlocked", Shortcuts::Goal::LiveEvents},
        {"Skip To Off Road Unlocked", Shortcuts::Goal::OffRoad},
        {"Skip To Italy Unlocked", Shortcuts::Goal::Italy},
        {"Skip To Last Boss Race Of Tier S", Shortcuts::Goal::LastBossRaceOfTierS},
        {"Skip To T&L Unlocked And Campaign Complete (includes all previous unlocks)",
         Shortcuts::Goal::CampaignComplete}};
    const auto button = [](const char* text) { return Gui::Button(text, Height(45)); };

    Gui::Label("NOTE: Clicking any of the following will result in multiple server calls taking place.");
    Gui::Label("NOTE: The game will shutdown automatically when they have all completed, so please wait.");
    const GuiEnable enable(!Shortcuts::IsBatchRunning());
    if (!tutorial.IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::ChooseStarterCar)) {
        for (const auto& [text, goal] : kSkips)
            if (button(text)) Shortcuts::SkipTo(goal);
        return;
    }
    const bool hasLockedTiers = Game::UserTierManager()->GetCurrentTierInCarClass(CarClass::Road) <
                                TierDatabase::InClassTierCount(CarClass::Road);
    if (hasLockedTiers && button("Unlock Remaining Road Tiers")) Shortcuts::UnlockRemainingRoadTiers();
    if (!std::ranges::all_of(tutorial.Progress(), IsFinished) && button("Complete All FTUE Steps"))
        Shortcuts::CompleteAllSteps();
}

void RenderStory(const FTUEManager& tutorial, const FTUEProgress& progress) {
    const FTUEStory story = progress.ftueStory;
    if (!Foldout(NameOf(story), "story " + NameOf(story))) return;
    Gui::Label(Format("Last Step Started: {0}", progress.lastStepStarted));
    Gui::Label(Format("Last Step Completed: {0}", progress.lastStepComplete));

    const bool isChanging = Shortcuts::IsChanging(story);
    const auto [first, last] = GetFirstAndLastStoryStep(story);
    for (FTUEStep step = first; step <= last; step = static_cast<FTUEStep>(static_cast<int>(step) + 1)) {
        const GuiHorizontal row(GuiAlign::Left);
        Gui::Label("    " + NameOf(step), Width(400));
        if (isChanging || tutorial.IsFTUEStepCompleted(story, step)) {
            Gui::Label(isChanging ? "Network change requested..." : "Completed");
            continue;
        }
        if (EnabledButton("Start Step", !tutorial.IsFTUEStepStarted(story, step), 150))
            Shortcuts::StartStep(story, step);
        if (Gui::Button("Complete Step", Width(150))) Shortcuts::CompleteStep(story, step);
    }
}

void RenderIntroductions() {
    if (!Foldout("Race Events", "introductions")) return;
    for (const auto& [name, number] : DescribeEnum(RaceEventType{}).Members()) {
        const auto type = static_cast<RaceEventType>(number);
        if (type == RaceEventType::None || type == RaceEventType::FTUE) continue;
        const std::string key = ShowIntroductionKey(type);
        const bool isActive = VantorPlayerPrefs::GetBool(key, true);
        const GuiHorizontal row(GuiAlign::Left);
        Gui::Label("  " + key, Width(400));
        if (EnabledButton("Activate Step", !isActive, 200)) VantorPlayerPrefs::SetBool(key, true);
        if (EnabledButton("Deactivate Step", isActive, 200)) VantorPlayerPrefs::SetBool(key, false);
    }
}

// ---------------------------------------------------------------- information popups

void ShowInfoPopup(FTUEInfo info) {
    Navigation::OpenPopup(PopupNames::FTUEInfoPopup, Make<FTUEInfoPopupData>(info));
}

void ShowInfoPopup(RaceEventType type) {
    const auto payload =
        Make<RaceEventPayload>(CarClass::Road, 1, type, 0, RaceEventOpenContext::WorldMap, false);
    Navigation::OpenPopup(PopupNames::RaceEventInfoPopup, Make<RaceEventInfoPopupData>(payload, false));
}

template <class Topic>
Routine ShowInTurn(PopupNames popup, std::vector<Topic> topics) {
    for (const Topic topic : topics) {
        ShowInfoPopup(topic);
        co_await NextFrame();
        co_await Until([popup] {
            return ScreenManager::Get()->AllAssetsLoaded() && !ScreenManager::Get()->IsPopupOpen(popup);
        });
    }
}

template <class Topic>
void RenderInfoPopups(const char* title, PopupNames popup, const std::vector<Topic>& topics) {
    static RoutineHandle sequence;
    if (!Foldout(title, Format("info {0}", title))) return;
    for (const Topic topic : topics) {
        const GuiHorizontal row(GuiAlign::Left);
        Gui::Label(NameOf(topic), Width(300));
        if (Gui::Button("Show Info", Width(180))) ShowInfoPopup(topic);
    }
    const GuiHorizontal row(GuiAlign::Left);
    Gui::Space(305);
    if (!Gui::Button("Show All", Width(180))) return;
    Game::StopDelegateCoroutine(sequence);
    sequence = Game::StartDelegateCoroutine(ShowInTurn(popup, topics));
}

void RenderDebugPanel() {
    if (!Game::Exists() || !Game::FTUEManager()->Progress().Exists()) return;
    const FTUEManager& tutorial = *Game::FTUEManager();
    RenderShortcuts(tutorial);
    for (const Shared<FTUEProgress>& story : tutorial.Progress()) RenderStory(tutorial, *story);
    RenderIntroductions();

    if (!Foldout("FTUE Info Panels", "info panels")) return;
    using Race = RaceEventType;
    RenderInfoPopups<FTUEInfo>(
        "Features", PopupNames::FTUEInfoPopup,
        {FTUEInfo::Resources, FTUEInfo::Augments, FTUEInfo::CarImports, FTUEInfo::Customisation});
    RenderInfoPopups<Race>("Events", PopupNames::RaceEventInfoPopup,
                           {Race::Boss, Race::BossLadder, Race::Daily, Race::DailyClass, Race::DoublePayout,
                            Race::EasyMoney, Race::Ladder, Race::LiveLadder, Race::PvG});
}

[[maybe_unused]] const bool kHasPage = DeveloperPanel::AddPage("FTUE", RenderDebugPanel);

}  // namespace
}  // namespace torvex::game
