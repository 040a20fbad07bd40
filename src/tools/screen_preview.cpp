/*
 * Opens samples of the game's screens, popups and overlays in a booted game with a sample player,
 * looks for problems in them and saves pictures if asked to. RunFromArguments picks the samples
 * and starts Run, which boots once and then takes each sample through Prepare, Open, the checks
 * and the capture. Those steps are routines of their own that report through m_isBooted,
 * m_isPrepared and m_shown, as Run goes on even when one of them throws. A sample that fails
 * doesn't stop the others, but it turns the exit code into 1.
 */
#include "tools/screen_preview.h"

#include <filesystem>

#include "core/files.h"
#include "core/text.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/app/display.h"
#include "engine/render/capture.h"
#include "engine/render/renderer.h"
#include "engine/uikit/control.h"
#include "engine/uikit/screens/navigation.h"
#include "engine/uikit/widgets/gesture_controller.h"
#include "engine/uikit/widgets/spinner_element.h"
#include "game/base/game.h"
#include "game/base/request.h"
#include "game/cars/car_controller.h"
#include "game/data/api/sync.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/frontend.h"
#include "game/hub/hub.h"
#include "game/hub/idle_camera.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/player/torvex_pass_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"
#include "game/scenery/shader_consts.h"
#include "game/shop/offers_manager.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/campaigns.h"
#include "tools/quit_on_error.h"
#include "tools/screen_problems.h"
#include "tools/scripted_player.h"
#include "ui/main/screen_manager.h"
#include "ui/smash_events/race_popup.h"
#include "ui/startup/boot_popups.h"

namespace torvex::game {
namespace {

using Stage = ScreenSample::Stage;

constexpr double kPatience = 150;  // seconds that any step may take: the driver may compile shaders first

// The condition holds, or it has taken too long.
Wait UntilOrTimeout(std::function<bool()> isReady, double seconds = kPatience) {
    // The deadline is fixed when the wait is made. The caller isn't told which of the two ended
    // the wait, so one that cares has to test the condition again, as Boot and Open do.
    return Until(
        [isReady, end = Clock::RealTime() + seconds] { return isReady() || Clock::RealTime() > end; });
}

// Works for screens, popups and overlays alike, as the value brings the shape of its enumeration
// along. It has to be a named enumerator, since the name is dereferenced without a check.
std::string NameIn(const Value& name) {
    return *name.GetShape()->enumeration->NameOf(name.GetShape()->number(name.Data()));
}

Ref<VantorScreenBase> InstanceOf(const Value& name) {
    const ScreenManager& screens = *ScreenManager::Get();
    if (const auto popup = name.If<PopupNames>()) return screens.GetPopupInstance(*popup);
    if (const auto overlay = name.If<OverlayNames>()) return screens.GetOverlayInstance(*overlay);
    // What is neither a popup nor an overlay has to be a screen. The result can be null, which
    // Open tests for.
    return screens.GetScreenInstance(name.As<ScreenNames>());
}

bool IsCurrent(ScreenNames name) { return ScreenManager::Get()->IsScreenOpen(name); }

// With the 3D place that it stands in, if it has one.
void GoToScreen(ScreenNames name, const Value& data = {}) {
    if (Frontend::Exists() && Frontend::PlaceOf(name) != Frontend::Place::None)
        Frontend::GoToScreen(name, data);
    else
        Navigation::GoToScreen(name, data);
}

[[noreturn]] void ThrowUnknown(const char* kind, const std::string& name,
                               const std::vector<std::string>& known) {
    // A near miss makes the message end in a suggestion, such as "there is no sample player
    // vetran; veteran?".
    const auto nearest = NearestName(name, known);
    throw Error(Format("there is no {0} {1}{2}", kind, name, nearest ? "; " + *nearest + "?" : ""));
}

// ---------------------------------------------------------------- contact sheets

constexpr int kColumns = 3, kTilesOnSheet = kColumns * 4, kGap = 8;

// At half size: each pixel is the mean of four.
void PasteTile(Pixels& sheet, const Pixels& picture, int tile) {
    // Halving drops the last column or row of an odd size, so the four pixels read below stay
    // inside the picture.
    const int width = picture.width / 2, height = picture.height / 2;
    // Tiles run from left to right, then down. For pictures of 800 by 600, tile 4 is in column 1
    // of row 1, at 408, 308.
    const int left = tile % kColumns * (width + kGap), top = tile / kColumns * (height + kGap);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            for (int channel = 0; channel < 4; ++channel) {
                int sum = 0;
                // i % 2 and i / 2 go through the offsets 0,0 then 1,0 then 0,1 then 1,1. The sum
                // is at most 4 * 255, so a quarter of it fits a byte again.
                for (int i = 0; i < 4; ++i) sum += picture.At(2 * x + i % 2, 2 * y + i / 2)[channel];
                sheet.At(left + x, top + y)[channel] = static_cast<uint8_t>(sum / 4);
            }
}

bool WriteContactSheets(const std::vector<Pixels>& pictures, const std::string& folder) {
    bool isWritten = true;
    for (int first = 0; first < std::ssize(pictures); first += kTilesOnSheet) {
        const int count = std::min(kTilesOnSheet, static_cast<int>(pictures.size()) - first);
        // Rounds up: 14 pictures make a full sheet of 4 rows and a second one with 2 pictures in
        // (2 + 2) / 3 = 1 row.
        const int rows = (count + kColumns - 1) / kColumns;
        // The first picture sets the size of the tiles for all sheets, so the others must not be
        // larger. No gap follows the last column or row, hence the subtraction: three tiles of 400
        // need 3 * 408 - 8 = 1216 pixels.
        Pixels sheet(kColumns * (pictures[0].width / 2 + kGap) - kGap,
                     rows * (pictures[0].height / 2 + kGap) - kGap);
        for (int tile = 0; tile < count; ++tile)
            PasteTile(sheet, pictures[static_cast<size_t>(first + tile)], tile);
        // The write comes first in the evaluation whatever the flag holds, so one failed sheet
        // doesn't keep the next from being written.
        isWritten &= WritePng(Format("{0}/sheet-{1}.png", folder, first / kTilesOnSheet + 1), sheet);
    }
    return isWritten;
}

// ---------------------------------------------------------------- what is in sight

// Some overlays wait for what the screen below them has to show. Some screens speak by popups.
bool ShowsAnything(const VantorScreenBase& screen) {
    // A label counts only if it can be seen and has text. A spinner is enough by itself, and so is
    // an open popup, whichever screen it came from.
    const auto isRead = [](const Ref<Label>& label) {
        return IsInSight(*label) && !label->GetText().empty();
    };
    return std::ranges::any_of(screen.GetNode()->FindAllInChildren<Label>(), isRead) ||
           screen.GetNode()->FindInChildren<SpinnerElement>() || ScreenManager::Get()->IsAnyPopupOpen();
}

}  // namespace

DESCRIBE(ScreenPreview, Component) {}

Ref<ScreenPreview> ScreenPreview::Create() {
    const Ref<Node> node = Node::Make("ScreenPreview");
    // Prepare loads other scenes while the routines of this component are running, so its node has
    // to outlive them.
    node->KeepAcrossScenes();
    return node->Add<ScreenPreview>();
}

// ---------------------------------------------------------------- samples

std::string ScreenPreview::NameOf(const Sample& sample) {
    return NameIn(sample.name) + (sample.variant.empty() ? "" : "." + sample.variant);
}

std::vector<ScreenPreview::Sample> ScreenPreview::AllSamples() {
    std::vector<Sample> samples = ScreenSample::All();
    // Stops at the first index that is none of the three, so the indices have to follow each other
    // without a hole.
    for (int index = 0;
         ScreenManager::IsScreen(index) || ScreenManager::IsPopup(index) || ScreenManager::IsOverlay(index);
         ++index) {
        const Value name = ScreenManager::ResourceIndexToEnum(index);
        // The full name is compared, variant included. A screen whose samples all have variants
        // therefore gets a plain sample too, provided that it has a template.
        const bool hasSample = std::ranges::any_of(
            samples, [&](const Sample& sample) { return NameOf(sample) == NameIn(name); });
        if (!hasSample && !Resources::PathOf(Template::kFolder, NameIn(name)).empty())
            samples.push_back({.name = name});
    }
    // Sorting by stage first keeps the samples of a stage together, which spares Prepare needless
    // changes between the menus and the race.
    std::ranges::sort(samples, {},
                      [](const Sample& sample) { return std::pair(sample.stage, NameOf(sample)); });
    return samples;
}

// ---------------------------------------------------------------- opening one

Routine ScreenPreview::Boot(std::string player) {
    Game::StartBoot(BootModeType::DoServerLogin);
    co_await UntilOrTimeout([] { return Game::BootStage() == BootStageType::Done; });
    // The wait may have ended by its deadline, so the stage is tested once more.
    if (Game::BootStage() != BootStageType::Done) throw Error("the game doesn't boot");

    const auto result = co_await Request(Api::DebugMakeSamplePlayer, {player}, kQuiet);
    if (!result) throw Error("the backend makes no sample player: " + result.failure.message);
    // The sample player was made on the backend, so the game has to fetch the new state before
    // anything below reads it.
    co_await Game::DoDataUpdateAndSync(false);
    Game::AcceptTermsOfService();
    VantorPlayerPrefs::SetBool(TargetedAdsPopup::kHasSeenPrefsKey, true);
    VantorPlayerPrefs::SetBool(SmashEventRacePopup::kSmashEventFTUESeenKey, true);

    // Else they cover the hub.
    if (const auto pass = Game::TorvexPassManager()->GetCurrentPass())
        VantorPlayerPrefs::SetString(TorvexPassManager::kProPassSeenVersionPrefsKey, pass->id.ToString());
    for (const Shared<EventBase>& event : Game::PVELadderManager()->AllEvents())
        if (event->focusOnMap) Game::LiveEventsManager()->AddHubEventFocused(event->id);
    for (const char* key : {"ShowStarterOffer", "ShowStarterLockbox"}) VantorPlayerPrefs::SetBool(key, false);
    // Clearing the list while offers are still being triggered could let new ones in afterwards.
    co_await UntilOrTimeout([] { return !Game::OffersManager()->IsTriggering(); });
    Game::OffersManager()->OffersToReveal().Clear();
    VantorCampaigns& campaigns = *VantorCampaigns::Get();
    // A player may have no campaigns at all, so this wait gets 2 seconds instead of the usual
    // patience.
    co_await UntilOrTimeout([&] { return campaigns.HasAnyCampaigns(); }, 2);
    // Marking each one as seen is what lets the loop come to an end.
    while (const Shared<Campaign> news = campaigns.NextInterstitial())
        campaigns.AddSeenCampaign(news->Id(), news->Version());
    m_isBooted = true;
}

Routine ScreenPreview::Prepare(Sample sample) {
    // Stays false if anything below throws, and Run then skips the sample.
    m_isPrepared = false;
    for (const VantorUIEventCode code :
         {VantorUIEventCode::DestroyAllPopups, VantorUIEventCode::DestroyAllOverlays})
        EventRouter::Route(code);
    // The sample before may have left the game paused or the input off.
    Game::PauseGame(false);
    GestureController::EnableInput(true);

    // A race that ends meanwhile would leave its scene.
    const Ref<RaceController> race = RaceController::Get();
    const auto& way = race ? race->PlayerCar->SplineTracker : std::nullopt;
    // A race beyond 70 percent of its way is started anew, so that its end doesn't come in the
    // middle of a sample.
    const bool isRaceOver = way && way->TotalFragment() > 0.7f;
    // The scene is compared as well as the stage, because a sample can have led to another scene
    // while the stage on record stayed the same.
    if (m_stage != sample.stage || m_stageScene != Scenes::Current() || isRaceOver) {
        co_await (sample.stage == Stage::Race ? EnterRace() : EnterMenus());
        m_stage = sample.stage;
        m_stageScene = Scenes::Current();
    }
    if (sample.stage == Stage::Race)
        RaceController::SetRaceEventPayload(m_race);  // a sample may bring its own

    if (Hub::Exists() && !Hub::Get()->IsSetup()) {  // the last sample stood in another place
        Frontend::GoToScreen(ScreenNames::CarScreen);
        co_await UntilOrTimeout(
            [this] { return m_homeScreen != ScreenNames::CarScreen || IsCurrent(m_homeScreen); });
    }

    // By way of the empty screen, so that the next one opens anew, with its overlays.
    const bool isScreen = sample.name.Is<ScreenNames>() && sample.stage != Stage::Race;
    // A sample's own choice of what lies below it comes first. A screen of the menus starts from
    // the empty screen; popups, overlays and samples in a race lie over the home screen, which is
    // CarScreen or HUD.
    const ScreenNames under = sample.over != ScreenNames::None ? sample.over
                              : isScreen                       ? ScreenNames::EmptyScreen
                                                               : m_homeScreen;
    // In a race both entries are the same screen, so the empty one isn't visited on the way.
    for (const ScreenNames screen : {sample.stage == Stage::Race ? under : ScreenNames::EmptyScreen, under}) {
        GoToScreen(screen);
        co_await UntilOrTimeout([screen] { return IsCurrent(screen); });
    }
    if (sample.stage == Stage::Race) EventRouter::Route(GameUIEventCode::HUD_Enable, 1);
    // Popups that arrive with the screen need a moment to appear, or the clearing below would come
    // too early for them.
    co_await RealSeconds(0.6);
    EventRouter::Route(VantorUIEventCode::DestroyAllPopups);  // whatever the hub had to say
    m_isPrepared = true;
}

// Nobody touches the screen while samples are shown, so the idle camera stays off.
Routine ScreenPreview::EnterMenus() {
    m_homeScreen = ScreenNames::CarScreen;
    RaceController::SetRaceEventPayload(nullptr);
    co_await Scenes::LoadInBackground(SplashScreenData::FrontendSceneName());
    co_await UntilOrTimeout([] { return Frontend::Get()->IsInitialised() && !ShaderWarmup::Warming(); });
    // The search includes inactive nodes, so the camera is found even if it hasn't been switched
    // on yet.
    First<IdleCamera>(Inactive::Too)->SetEnabled(false);
    co_await UntilOrTimeout([] { return IsCurrent(ScreenNames::CarScreen); });
}

// The backend isn't told of it, so any car may take part.
Routine ScreenPreview::EnterRace() {
    if (!Game::UserCarManager()->SelectedUserCar()) throw Error("the player has no car for a race");
    m_homeScreen = ScreenNames::HUD;
    m_race = RaceEventPayload::ForRace("Road D Easy Money Easy 1");
    RaceController::SetRaceEventPayload(m_race);
    Navigation::GoToScreen(ScreenNames::EmptyScreen);
    co_await Scenes::LoadInBackground(m_race->RaceEvent()->TrackSceneName());
    // Covers everything up to the start of the race and so gets twice the patience, 300 seconds.
    co_await UntilOrTimeout(
        [] { return RaceController::Exists() && RaceController::Get()->RaceStartTime > 0; }, 2 * kPatience);
    co_await Seconds(3);
    // The display is whole once it offers the boost.
    co_await UntilOrTimeout([] { return RaceController::Get()->PlayerCar->HasHitFirstBoostVolume; });
    co_await Seconds(0.2f);
}

Routine ScreenPreview::Open(Sample sample) {
    // The data is made only now, by a function, so it can draw on the player that Boot has
    // fetched.
    const Value name = sample.name, data = sample.data ? sample.data() : Value();
    if (sample.open)
        sample.open();
    else if (const auto popup = name.If<PopupNames>())
        Navigation::OpenPopup(*popup, data);
    else if (const auto overlay = name.If<OverlayNames>())
        Navigation::OpenOverlay(*overlay, data);
    else
        GoToScreen(name.As<ScreenNames>(), data);

    const auto isInSight = [](const Value& wanted) {
        const Ref<VantorScreenBase> screen = InstanceOf(wanted);
        // A screen that is still fading in doesn't count yet; one without a canvas group counts as
        // soon as it is open.
        return screen && screen->IsOpen() && (!screen->CanvasGroup() || screen->CanvasGroup()->Alpha() >= 1);
    };
    co_await UntilOrTimeout([=] { return isInSight(name); }, 10);
    co_await RealSeconds(0.1);  // a new screen is opaque until its animator has run
    // The first wait can end before the fade-in has begun, so this one waits for the fade itself.
    co_await UntilOrTimeout([=] { return isInSight(name); }, 10);
    // Tested again, since a wait may have run out. Null tells Run that the sample didn't open.
    m_shown = isInSight(name) ? InstanceOf(name) : nullptr;
    // The action comes before the wait for until, which can thus depend on what the action sets
    // off.
    if (m_shown && sample.then) sample.then();
    if (m_shown && sample.until) co_await UntilOrTimeout(sample.until, 10);
    if (sample.opens != PopupNames::None)
        co_await UntilOrTimeout([=] { return isInSight(sample.opens); }, 10);
    co_await NextFrame();
    co_await UntilOrTimeout([] { return ScreenManager::Get()->AllAssetsLoaded(); });  // it may open a popup
    co_await RealSeconds(1);
}

// ---------------------------------------------------------------- the command line

void ScreenPreview::RunFromArguments() {
    const std::string player = Arguments::Text("player", "mid");
    Debug::isDebugBuild = true;  // only developers may ask for a sample player
    const std::vector<std::string> players{"new", "early", "mid", "veteran"};
    if (std::ranges::count(players, player) == 0) ThrowUnknown("sample player", player, players);

    // Options that would have no effect are refused rather than ignored.
    if (Arguments::Has("screens") || Arguments::Has("picture"))
        for (const char* option : {"at", "input"})
            if (Arguments::Has(option))
                throw Error(Format("A screen is pictured once it stands, so --{0} does nothing", option));

    std::vector<Sample> samples = AllSamples();
    const std::string wanted = Arguments::Text("screen");
    // Answered before a preview exists, so listing the names doesn't boot the game.
    if (wanted == "list") {
        for (const Sample& sample : samples) std::puts(NameOf(sample).c_str());
        return App::Quit();
    }
    std::vector<std::string> names;
    // Collected before the samples are thinned out, so that an error can suggest any of the names.
    for (const Sample& sample : samples) names.push_back(NameOf(sample));
    if (Arguments::Has("screens")) {
        if (Arguments::Has("screen")) throw Error("--screens takes --only, not --screen");
        const std::vector<std::string> parts = Split(Arguments::Text("only"), ',');
        // A sample stays if its name holds at least one of the parts: "Car,Pass" keeps every name
        // with either word in it.
        std::erase_if(samples, [&](const Sample& sample) {
            const std::string name = NameOf(sample);
            return std::ranges::none_of(
                parts, [&](const std::string& part) { return name.find(part) != name.npos; });
        });
        if (samples.empty()) ThrowUnknown("screen whose name holds", Arguments::Text("only"), names);
    } else {
        // Here the whole name has to match, variant included.
        std::erase_if(samples, [&](const Sample& sample) { return NameOf(sample) != wanted; });
        if (samples.empty()) ThrowUnknown("screen with a template called", wanted, names);
    }
    const Ref<ScreenPreview> preview = Create();
    preview->Start(QuitOnError(preview->Run(player, std::move(samples))));
}

// Nothing is drawn between the pictures.
Routine ScreenPreview::Run(std::string player, std::vector<Sample> samples) {
    constexpr int kSettlingFrames = 3;
    const std::string folder = Arguments::Text("screens"), file = Arguments::Text("picture");
    const bool takesPictures = !folder.empty() || !file.empty();
    if (takesPictures) Renderer::SetDrawing(false);
    if (!folder.empty()) std::filesystem::create_directories(folder);

    co_await Start(Boot(player));  // on its own, so that this goes on when that throws
    if (!m_isBooted) co_return App::Quit(1);

    std::vector<Pixels> pictures;
    bool isSound = true;
    for (const Sample& sample : samples) {
        Debug::Log("Opening {0}", NameOf(sample));
        co_await Start(Prepare(sample));
        isSound &= m_isPrepared;
        if (!m_isPrepared) continue;
        if (takesPictures) {  // a popup blurs what was drawn last
            Renderer::SetDrawing(true);
            for (int i = 0; i < kSettlingFrames; ++i) co_await NextFrame();
        }
        // Open may throw before it sets this, and the screen of the sample before would then pass
        // for this one.
        m_shown = nullptr;
        co_await Start(Open(sample));  // a new player lacks what some samples show
        if (!m_shown) Debug::LogError("{0} doesn't open", NameOf(sample));
        // Popups stay where they belong to the sample: in a race, when the sample is a popup,
        // opens one, or has a way of its own to open.
        if (takesPictures && sample.stage != Stage::Race && !sample.name.Is<PopupNames>() && !sample.open &&
            sample.opens == PopupNames::None) {
            EventRouter::Route(
                VantorUIEventCode::DestroyAllPopups);  // what a screen says first would hide it
            co_await RealSeconds(0.5);
        }
        for (const std::string& problem : m_shown ? FindScreenProblems(*m_shown) : std::vector<std::string>())
            Debug::LogWarning("{0}", problem);
        isSound &= static_cast<bool>(m_shown);
        // Not asked of a whole folder of pictures, nor of samples that act after opening.
        if (m_shown && folder.empty() && !sample.then && !ShowsAnything(*m_shown)) {
            Debug::LogError("{0} shows nothing on its own; --screen list has the samples of whole screens",
                            NameOf(sample));
            isSound = false;
        }
        if (!takesPictures) continue;

        const std::optional<Pixels> picture = co_await CaptureWindow();
        // Off again until the next sample is prepared, so the way there isn't drawn.
        Renderer::SetDrawing(false);
        isSound &=
            picture && WritePng(folder.empty() ? file : folder + "/" + NameOf(sample) + ".png", *picture);
        // Kept even if its own file couldn't be written, as the contact sheet needs just the
        // pixels.
        if (picture) pictures.push_back(*picture);
    }
    if (!folder.empty()) isSound &= WriteContactSheets(pictures, folder);
    // The scripted player takes over only if every sample was sound. Without pictures, in a window
    // and with nothing amiss, neither branch runs and the last sample stays open to be looked at.
    if (isSound && Arguments::Has("autoplay"))
        ScriptedPlayer::RunFromArguments();
    else if (takesPictures || Clock::IsHeadless() || !isSound)
        App::Quit(isSound ? 0 : 1);
}

}  // namespace torvex::game
