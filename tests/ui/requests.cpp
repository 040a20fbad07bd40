// The cover over the display while the backend works, and what a failure shows.
#include <filesystem>

#include "core/events/game_event_codes.h"
#include "core/files.h"
#include "engine/app/app.h"
#include "engine/app/display.h"
#include "engine/input/script.h"
#include "engine/object/lifecycle.h"
#include "engine/store/data_folder.h"
#include "engine/uikit/group.h"
#include "engine/uikit/picture.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/base/request.h"
#include "game/data/api/sync.h"
#include "platform/device/vantor_core.h"
#include "recorded_analytics.h"
#include "ui/dialogs/network_request_overlay.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

// Most of the work here is done by routed events instead of a backend: Ask announces a request and
// opens the cover, Fail or the success event answers it, and IsCovered and Text read what stands
// on the display. FailForReal is the exception and boots the game.
class Requests : public testing::Test {
protected:
    // The display gets its size before the screens are created. The recorded analytics are cleared
    // last, after the first frames, so that a test counts just its own events.
    void SetUp() override {
        Display::Simulate({1136, 640});
        Game::Create();
        ScreenManager::Create();
        Analytics::Create();
        RunFor(0.3);
        m_analytics.Clear();
    }
    // The dialog is cancelled by itself, because it is held by VantorCore and not below either
    // root. The frame after the two calls lets the destruction finish before the display gets its
    // usual size again.
    void TearDown() override {
        VantorCore::AlertCancelled();
        Lifecycle::DestroyChildren(Lifecycle::PersistentRoot());
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        App::RunFrame();
        Display::Simulate({1280, 720});
    }
    // This waits by the real clock, so the number of frames differs from run to run; checks after
    // it can rely on time but not on a frame count.
    static void RunFor(double seconds) {
        for (const double end = Clock::RealTime() + seconds; Clock::RealTime() < end;) App::RunFrame();
    }
    // As Game tells of a request of its own.
    static Shared<EndPointPayload> Ask(const std::string& path) {
        const auto request = Make<EndPointPayload>(path);
        EventRouter::Route(GameEventCode::Network_RequestStarted, path);
        EventRouter::Route(VantorUIEventCode::OpenOverlay,
                           List<Value>{OverlayNames::NetworkRequestOverlay, request});
        // The overlay was given this same object, so a test can still change the request after
        // asking, as MayEndBeforeTheirCoverStands does.
        return request;
    }
    static void Fail(int32_t status, const std::string& message) {
        EventRouter::Route(GameEventCode::Network_RequestFailed, List<Value>{status, message});
    }
    static bool IsCovered() {
        return ScreenManager::Get()->IsOverlayOpen(OverlayNames::NetworkRequestOverlay);
    }
    // What stands there; empty when nobody sees it.
    static std::string Text(const std::string& label) {
        // A missing node and an inactive one both give an empty text, so comparing with "" can't
        // tell them apart.
        const Ref<Node> node = ScreenManager::Get()->FindNode("NetworkRequestOverlay/Error/" + label);
        return node && node->IsActive() ? node->Find<Label>()->GetText() : "";
    }
    static void SavePicture(const std::string& name) {
        const Pixels picture = PictureOfUi(1136, 640, *Colour::FromHex("#59544C"));
        EXPECT_TRUE(WritePng(TORVEX_BUILD "/pictures/request_" + name + ".png", picture));
        // The size is set anew after drawing, so that the test goes on at 1136 by 640 whatever the
        // picture needed.
        Display::Simulate({1136, 640});
    }

    RecordedAnalytics m_analytics;
};

TEST_F(Requests, AreCoveredUntilTheAnswer) {
    Ask("api/game/startracev2");
    EXPECT_TRUE(IsCovered());
    RunFor(3);
    SavePicture("waiting");
    EXPECT_EQ(m_analytics.Names(), std::vector<std::string>{"NetworkRequest.InProgress"});
    EXPECT_EQ(m_analytics.Last("NetworkRequest.").Text("Endpoint"), "api/game/startracev2");
    EventRouter::Route(GameEventCode::Network_RequestSucceeded);
    EXPECT_FALSE(IsCovered());
    // The same three seconds that brought the InProgress event before must bring no second one
    // after the answer.
    RunFor(3);
    EXPECT_EQ(m_analytics.Names().size(), 1u);
}

TEST_F(Requests, ShowWhatWentWrong) {
    struct Case {
        const char *name, *message, *shown, *serverId;
    };
    // The message is read in its compact form: one blank after the colon leaves both values empty,
    // though that is valid JSON. Plain text serves as reason and as server id, an empty one gives
    // "NA" for both, and a text that is cut off gives "NA" as reason but is kept whole as server
    // id.
    const Case cases[] = {
        {"a compact answer", R"({"message":"Server busy","serverId":"s-12"})", "Server busy", "s-12"},
        {"blanks after the colons", R"({"message": "Server busy","serverId": "s-12"})", "", ""},
        {"no JSON", "Bad gateway", "Bad gateway", "Bad gateway"},
        {"nothing", "", "NA", "NA"},
        {"cut off", R"({"message":"Serv)", "NA", R"({"message":"Serv)"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // The failure of the round before still covers the display here, so each further round
        // also tests a request that is made over an old error.
        Ask("api/game/retryrace");
        EXPECT_EQ(Text("Reason"), "");  // the error text of the last one is gone
        Fail(500, c.message);
        EXPECT_EQ(Text("Reason"), "Status: 500, Message: " + std::string(c.shown));
        EXPECT_EQ(m_analytics.Names().back(), "NetworkRequest.Fail");
        EXPECT_EQ(m_analytics.Last("NetworkRequest.").Text("ServerId"), c.serverId);
        EXPECT_TRUE(IsCovered());
    }
    RunFor(1);
    SavePicture("failed");
    InputScript::Play("- {tap: /Game/ScreenManager/NetworkRequestOverlay/Error}", "");
    RunFor(0.5);
    EXPECT_FALSE(IsCovered());
    EXPECT_TRUE(ScreenManager::Get()->IsScreenOpen(ScreenNames::SplashScreen));
}

TEST_F(Requests, AskForNewerDataOrANewerGame) {
    Ask("api/game/sync");
    Fail(406, "");
    RunFor(0.5);
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::DataUpdateRequiredPopup));
    SavePicture("data");
    // The popup of status 406 is closed first, so that the picture of status 426 doesn't show
    // both.
    EventRouter::Route(VantorUIEventCode::CloseAllPopups);

    Fail(426, "");
    // The dialog must exist before its label is read below. The label is also what names the
    // pressed button to AlertButtonClicked.
    ASSERT_TRUE(VantorCore::OpenDialog());
    const std::string label = VantorCore::OpenDialog()->trueLabel;
    EXPECT_FALSE(label.empty());
    RunFor(0.5);
    SavePicture("upgrade");
    VantorCore::AlertButtonClicked(label);
    EXPECT_FALSE(VantorCore::OpenDialog());
    App::SetPaused(true);  // to the store, and back without a newer game
    App::SetPaused(false);
    EXPECT_TRUE(VantorCore::OpenDialog());
}

TEST_F(Requests, OfASignInOnlyClose) {
    // The overlay is opened without Network_RequestStarted, unlike in Ask. For this endpoint a
    // failure closes the cover instead of showing a reason, and neither the wait nor the failure
    // is recorded.
    EventRouter::Route(VantorUIEventCode::OpenOverlay,
                       List<Value>{OverlayNames::NetworkRequestOverlay,
                                   Make<EndPointPayload>(NetworkRequestOverlay::kSocialLoginEndPoint)});
    RunFor(5);
    EXPECT_TRUE(IsCovered());
    Fail(401, "no");
    EXPECT_FALSE(IsCovered());
    EXPECT_TRUE(m_analytics.Names().empty());
}

// The whole way, from the game to its backend and back.
TEST_F(Requests, FailForReal) {
    // A folder with a random name keeps this boot apart from the data of other runs; it is removed
    // at the end of the test.
    SetDataFolder(
        (std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString())).string());
    const auto runUntil = [](const std::function<bool()>& isDone) {
        // This waits by frames, 2000 at most, and the condition is asked once more after the last
        // of them.
        for (int i = 0; i < 2000 && !isDone(); ++i) App::RunFrame();
        return isDone();
    };
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(runUntil([] { return Game::BootStage() == BootStageType::Done; }));
    VantorBackend::Get()->Client().AllowRequestRequeue = false;
    // The backend is told to answer the time sync with status 500. The order itself is a quiet
    // request, which is why no cover stands after it.
    const auto forcing =
        Request(Api::DebugForceResponse, {"api/user/timesync", 500, "Server busy", 3}, kQuiet);
    ASSERT_TRUE(runUntil([&] { return forcing.HasSucceeded(); }));

    EXPECT_FALSE(IsCovered());
    Request(Api::TimeSync);
    EXPECT_TRUE(IsCovered());
    // Clearing drops what the boot recorded. The cover already stands, yet its InProgress event is
    // still to come, so the count below is exactly one.
    m_analytics.Clear();
    ASSERT_TRUE(runUntil([] { return !Text("Reason").empty(); }));
    EXPECT_EQ(m_analytics.Count("NetworkRequest.InProgress"), 1);
    EXPECT_EQ(Text("Reason"), "Status: 500, Message: Server busy");
    EXPECT_EQ(m_analytics.Last("NetworkRequest.").Text("ServerId"), "local");
    SavePicture("busy");

    InputScript::Play("- {tap: /Game/ScreenManager/NetworkRequestOverlay/Error}", "");
    EXPECT_TRUE(runUntil([] { return Game::SyncRequested(); }));
    EXPECT_FALSE(IsCovered());
    // What lives below the persistent root goes before the folder does, so that none of it can use
    // a file there afterwards. TearDown then finds these children gone.
    Lifecycle::DestroyChildren(Lifecycle::PersistentRoot());
    Lifecycle::EndFrame();
    std::filesystem::remove_all(DataFolder());
}

TEST_F(Requests, WithAQuickAnswerMakeNoFlash) {
    Ask("api/game/startracev2");
    RunFor(0.1);
    const Ref<CanvasGroup> cover =
        ScreenManager::Get()->FindNode("NetworkRequestOverlay")->Find<CanvasGroup>();
    float dark = cover->Alpha();
    EXPECT_LT(dark, 0.5f);
    EventRouter::Route(GameEventCode::Network_RequestSucceeded);
    // The cover may be destroyed during any of these frames, so the reference is tested before
    // each use. Its darkness may stay equal from one frame to the next but must not grow.
    for (int frame = 0; cover && frame < 10; ++frame) {
        App::RunFrame();
        if (cover) EXPECT_LE(cover->Alpha(), dark);
        if (cover) dark = cover->Alpha();
    }
}

// A quick answer comes while the cover is still loading.
TEST_F(Requests, MayEndBeforeTheirCoverStands) {
    // The success comes first and the failure second, because the text that is checked after the
    // loop is the one the last round leaves.
    for (const bool fails : {false, true}) {
        EventRouter::Route(VantorUIEventCode::DestroyAllOverlays);
        const auto request = Ask("api/game/startracev2");
        // No event is routed here: the cover has to find the result in the payload once it is
        // loaded. Failure has the same shape as the list that Fail sends, status first and message
        // second.
        request->IsOver = true;
        if (fails) request->Failure = List<Value>{int32_t{500}, "Server busy"};
        RunFor(0.5);
        EXPECT_EQ(IsCovered(), fails);
    }
    EXPECT_EQ(Text("Reason"), "Status: 500, Message: Server busy");
}

}  // namespace
}  // namespace torvex::game
