/*
 * Boots the game inside the test process against a scripted server and checks what it asks for,
 * what it tells its listeners and what it keeps. Work goes on in frames, so a test starts
 * something and then calls RunUntil or Run until the effect shows. Server trouble comes in through
 * m_outage, m_tamper and Script, which replaces the reply to one request. Paths hands over the
 * paths seen since it was last asked, so a bare call throws away what came before. Much of the
 * state is static and outlasts a test, so the fixture puts some of it back and several tests rely
 * on the order of their cases.
 */
#include "core/crypto.h"
#include "core/events/game_event_codes.h"
#include "core/files.h"
#include "core/list.h"
#include "game/base/ad_privacy.h"
#include "game/base/database_asset_manager.h"
#include "game/base/game.h"
#include "game/base/level_up_rewards.h"
#include "game/base/login_manager.h"
#include "game/base/request.h"
#include "game/clubs/club_manager.h"
#include "game/data/api/pvg.h"
#include "game/data/api/sync.h"
#include "game/data/race_seal.h"
#include "game/data/reward_item_data.h"
#include "game/data/wire/prizes.h"
#include "game/scenery/device_quality.h"
#include "platform/scripted_server.h"
#include "platform/services/privacy.h"
#include "platform/services/support.h"
#include "recorded_analytics.h"

namespace torvex::game {
namespace {

// Has to match the path behind Api::TimeSync, since it both picks the request that Script answers
// and is compared with what Paths reports.
constexpr const char* kPath = "api/user/timesync";

class GameRoot : public ScriptedServer {
protected:
    // Runs before the base class is torn down, so a game the test left behind may still exist
    // here. A pause left on is lifted, as the test of the server's clock ends in one. The data
    // update flag is static: left set by the 406 case, it would fail the first check of that test
    // on a second run in the same process.
    ~GameRoot() override {
        if (Game::Exists()) Game::PauseGame(false);
        // ADD_FAILURE does not return, so the flag below is reset even when a dialog was left
        // open.
        if (VantorCore::OpenDialog()) ADD_FAILURE() << "a dialog is still open";
        DatabaseAssetManager::m_dataUpdateRequired = false;
    }

    // Does not merely ask: it runs the game until the boot is done, and gives false if that does
    // not happen. It returns at once when the stage is still Done from an earlier boot, so a
    // reboot has to be seen to begin first.
    bool IsDone() {
        return RunUntil([] { return Game::BootStage() == BootStageType::Done; });
    }
    // A failed ASSERT leaves only this helper, and the test that called it carries on.
    void Boot() {
        Game::StartBoot(BootModeType::DoServerLogin);
        ASSERT_TRUE(IsDone());
    }
    // The faults are lifted before the button is clicked, because the click sets off the retry,
    // which has to meet a healthy server. A test that wants another fault must therefore set it
    // after this call. The label is copied into a string of its own, so the argument does not
    // depend on the dialog while the click is handled.
    void TryAgain() {
        ASSERT_TRUE(RunUntil([] { return VantorCore::OpenDialog() != nullptr; }));
        m_outage.reset();
        m_tamper = nullptr;
        VantorCore::AlertButtonClicked(std::string(VantorCore::OpenDialog()->trueLabel));
    }
    int Sent(const char* name) const { return m_analytics.Count(name); }

    RecordedAnalytics m_analytics;
};

TEST_F(GameRoot, BootsThroughItsStages) {
    Boot();
    std::string steps;
    // Picks the boot steps out of the log. The marker is 9 characters long, so a line ending in ":
    // Game - Login." adds "Login." to the text. Joining them all checks order, gaps and repeats in
    // one comparison; lines without a full stop at the end are passed over.
    for (const std::string& line : CaughtLog::lines)
        if (const size_t at = line.find(": Game - "); at != line.npos && line.ends_with('.'))
            steps += line.substr(at + 9);
    EXPECT_EQ(
        steps,
        "OnCreate.Initialise.ScreenManager.Database Asset Manager.Platform.Audio.Clubs.Torvex Pass.Profanity."
        "Login.Data Update.Sync.Legal.Analytics.Finished.");
    // The first boot has to register before it can log in. The second one below goes straight to
    // the login, so the registration must have outlasted EndGame.
    EXPECT_EQ(Paths(), "reg/factory api/game/register api/game/login_v2 api/game/asset/sync api/game/sync");
    EXPECT_EQ(CaughtLog::errors, 0) << Join(CaughtLog::lines, "\n");
    App::RunFrame();

    EndGame();
    Boot();
    EXPECT_EQ(Paths(), "api/game/login_v2 api/game/asset/sync api/game/sync");
    // The recorder lives as long as the fixture and is not cleared between the boots, so a count
    // of 1 means that the second boot did not send the event again.
    EXPECT_EQ(Sent("Flow.FirstBoot"), 1);

    EndGame();
    Game::StartBoot(BootModeType::NoServerLogin);
    ASSERT_TRUE(IsDone());
    // One more second, so that a request sent late would still show up in Paths.
    Run(1);
    EXPECT_EQ(Paths(), "");
    EXPECT_FALSE(LoginManager::Exists());
}

// Two failures in one boot: first the connection drops during the login, then the sync answers
// without a field it needs. Each one opens a dialog, and its button takes the boot onwards from
// there.
TEST_F(GameRoot, AFailedLoginOrSyncOffersARetry) {
    m_outage = kHangUp;
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::LoginFailed(); }));
    TryAgain();

    // Set only now, since TryAgain clears m_tamper.
    m_tamper = [](const std::string& path, std::string& body) {
        // The 11 characters are the key with its two quotes. Renaming it keeps the body valid JSON
        // but leaves the field out, which makes the sync malformed rather than unreadable. The key
        // has to be there: with npos as the position, replace throws std::out_of_range.
        if (path == "api/game/sync") body.replace(body.find("\"userTiers\""), 11, "\"otherTiers\"");
    };
    ASSERT_TRUE(RunUntil([] { return Game::SyncFailed(); }));
    EXPECT_TRUE(Game::SyncMalformed());
    // Nothing of the malformed answer is kept, so callers cannot come upon a half-filled one.
    EXPECT_FALSE(Game::SyncResponse());
    TryAgain();
    EXPECT_TRUE(IsDone());
}

// Pins down the order of events and callbacks around one request. A quiet request leaves out
// RequestStarted, RequestSucceeded and RequestFailed, but still announces the profile and content
// version it received. A 200 whose body cannot be read counts as a failure with status 0, whereas
// a malformed time alone does not spoil the answer.
TEST_F(GameRoot, EventsStandAroundARequest) {
    struct Case {
        const char* name;
        int status;  // 0: the backend's own answer
        const char* body;
        bool isQuiet;
        // Event names without their prefix, mixed with what the callbacks write, in the order in
        // which they came.
        const char* told;
    };
    // The 406 case has to stay last: it sets DataUpdateRequired, which the loop expects to be
    // false at the start of each case.
    const Case cases[] = {
        {"success", 0, "", false,
         "RequestStarted ReceivedUserProfile ReceivedContentVersion ok RequestSucceeded"},
        {"quiet", 0, "", true, "ReceivedUserProfile ReceivedContentVersion ok"},
        {"a wrong time", 200, R"({"serverTime":"soon"})", true, "ok"},
        {"refused", 409, "no", false, "RequestStarted 409:no RequestFailed"},
        {"null", 200, "null", false,
         "RequestStarted 0:Unreadable response from api/user/timesync RequestFailed"},
        {"unreadable", 200, R"({"user":3})", true, "0:Unreadable response from api/user/timesync"},
        {"old tables", 406, "old", true, "406:old"},
    };
    Boot();
    std::vector<std::string> told;
    // The handler writes to told by reference, so told is declared before the token and outlives
    // it.
    const auto token =
        EventRouter::Global().Subscribe<GameEventCode>(EventHandler([&](const EventCode& code, const Value&) {
            // Drops the 8 characters of "Network_", so Network_RequestStarted is noted as
            // RequestStarted.
            if (const std::string name = NameOf(*code.If<GameEventCode>()); name.starts_with("Network_"))
                told.push_back(name.substr(8));
        }));
    // Sends one request and returns everything told about it. The callbacks refer to locals of
    // this lambda, so it runs the game until one of them has been called before it returns.
    const auto ask = [&](bool isQuiet) {
        told.clear();
        bool isOver = false;
        const auto success = [&](const TimeSyncResponse&) {
            told.push_back("ok");
            isOver = true;
            // Thrown after isOver is set, or the wait would not end. The expected texts show that
            // an exception in the caller's callback does not turn the success into a failure, nor
            // hold back RequestSucceeded.
            throw Error("the caller's own fault");
        };
        const auto failure = [&](const RequestFailure& why) {
            told.push_back(Format("{0}:{1}", why.status, why.message));
            isOver = true;
        };
        EXPECT_TRUE(Request(Api::TimeSync, isQuiet).OnSuccess(success).OnFailure(failure).WasSent());
        // No callback runs inside the call that sends, not even for the failure forced below, so a
        // caller can finish its own setup first.
        EXPECT_FALSE(isOver);
        RunUntil([&] { return isOver; });
        return Join(told, " ");
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_FALSE(DatabaseAssetManager::DataUpdateRequired());
        if (c.status != 0) Script(kPath, c.status, c.body);
        EXPECT_EQ(ask(c.isQuiet), c.told);
    }
    EXPECT_TRUE(DatabaseAssetManager::DataUpdateRequired());

    // The flag is used up by one request: the next one gets through. The failed one still counts
    // as sent and reports status 0.
    Game::m_debugFailNextNetworkRequest = true;
    EXPECT_EQ(ask(true), "0:Failed on purpose");
    EXPECT_TRUE(ask(true).ends_with("ok"));
}

// Takes the pointer by value, so the coroutine frame keeps the text alive whatever becomes of the
// caller. A failure comes back as a response that tests false, not as an exception, and its status
// is written as text.
Routine AskTheTime(std::shared_ptr<std::string> outcome) {
    const auto response = co_await Request(Api::TimeSync, kQuiet);
    *outcome = response ? *response->serverId : std::to_string(response.failure.status);
}

TEST_F(GameRoot, ARoutineGetsTheResponseOrTheFailure) {
    const auto ask = [&] {
        const auto outcome = std::make_shared<std::string>();
        Game::StartDelegateCoroutine(AskTheTime(outcome));
        // Empty text stands for no answer yet. This works because both branches of the routine
        // write something, even for a status of 0.
        RunUntil([&] { return !outcome->empty(); });
        return *outcome;
    };
    // Creates the game without booting it. A request made now is not sent, but the routine still
    // resumes, with kNotSent.
    Game::Create();
    EXPECT_EQ(ask(), std::to_string(RequestFailure::kNotSent));
    Boot();
    EXPECT_EQ(ask(), "local");
    Script(kPath, 409);
    EXPECT_EQ(ask(), "409");

    const Ref<Node> owner = Node::Make("Owner");
    // Ties the callback to a node. Once the node is destroyed the callback must not run, though
    // the request itself goes on and succeeds.
    const RequestHandle request =
        Request(Api::TimeSync, kQuiet).OnSuccess(owner.Get(), [](auto&) { ADD_FAILURE(); });
    // Shows that the answer is still on its way when the owner goes; otherwise the test would
    // prove nothing.
    EXPECT_TRUE(request.IsWaiting());
    Destroy(owner);
    EXPECT_TRUE(RunUntil([&] { return request.HasSucceeded(); }));
}

// An endpoint of the test's own, which the backend learns of only through the route added below.
const Endpoint<PvGEndRaceRequest, BaseResponse> kUpload{Method::Form, "test/upload"};

TEST_F(GameRoot, AGhostArrivesByteForByteUnderItsSeal) {
    // Static because the route takes a plain function pointer: the unary plus converts the lambda,
    // which is possible only if it captures nothing.
    static PvGEndRaceRequest arrived;
    static std::string sealed;
    m_pipeline->GetRoutes().Add(
        kUpload, +[](backend::Call& call, const PvGEndRaceRequest& request) {
            arrived = request;
            // Made from the values as the backend read them, to be compared further down with the
            // text made from the sender's own encoding. If the two differed by a digit, the seals
            // would not agree.
            sealed = RoundedRaceEnd(call.body.values);
            return Make<BaseResponse>();
        });
    Boot();
    PvGEndRaceRequest sent;
    sent.bucketId = Guid::Random();
    // Values that are easily bent on the way: 31.2 and 31.3 have no exact binary form, and "True"
    // is a text that could be taken for a boolean.
    sent.lapTimes = {31.2f, 31.3f};
    sent.decalKey = "True";
    sent.noDecal = sent.haveGoalsProgressed = true;
    sent.numberOfOvertakes = 12.3f;
    // Begins and ends with the line breaks and dashes that separate the parts of a multipart form,
    // with random bytes between them. A reader that trims, or cuts at the wrong place, would lose
    // some.
    sent.file = "\r\n--\r\n\r\n" + RandomBytes(200'000) + "\r\n";
    const RequestHandle request = Request(kUpload, sent, kQuiet);
    ASSERT_TRUE(RunUntil([&] { return request.HasSucceeded(); }));
    // Compared inside EXPECT_TRUE, because EXPECT_EQ would print 200,000 binary bytes on a
    // mismatch.
    EXPECT_TRUE(arrived.file == sent.file);
    // driftSeconds was not set above, so this also checks that a default value arrives unchanged.
    EXPECT_EQ(
        std::tie(arrived.bucketId, arrived.lapTimes, arrived.decalKey, arrived.noDecal, arrived.driftSeconds),
        std::tie(sent.bucketId, sent.lapTimes, sent.decalKey, sent.noDecal, sent.driftSeconds));
    EXPECT_EQ(sealed, RoundedRaceEnd(EncodeRequest(kUpload, &sent).payload));

    // Replays the upload straight into the pipeline, with a nonce of its own so that it is not
    // simply the same request twice. The flipped bit in the middle of the body falls within the
    // file, and one bit is enough for a refusal.
    backend::HttpRequest changed = m_seen.back();
    changed.headers["vantor-nonce"] = Guid::Random().ToString();
    changed.body[changed.body.size() / 2] ^= 1;
    m_pipeline->Run({{changed, [](const backend::HttpReply& reply) {
                          EXPECT_EQ(reply.body,
                                    R"({"message":"The request has a wrong hash","serverId":"local"})");
                      }}});
}

TEST_F(GameRoot, TheServersClockRunsInAPauseAndIsAskedForAfterALongOne) {
    Boot();
    Script(kPath, 200, R"({"serverTime":"2030-01-01T00:00:00.000Z"})");
    Paths();
    // The limit lies between the two: 29 seconds away sends nothing, 30.1 seconds asks for the
    // time. Paths must then hold kPath exactly once.
    for (const double away : {29.0, 30.1}) {
        App::SetPaused(true);
        Run(away);
        App::SetPaused(false);
        Run(1);
    }
    RunUntil([] { return Game::ServerUtcDateTime() > *DateTime::ParseIso("2030"); });
    EXPECT_EQ(Paths(), kPath);

    const DateTime before = Game::ServerUtcDateTime();
    // This is the game's own pause, not the app's as above. The server's clock has to go on by the
    // full 10 seconds through it.
    Game::PauseGame(true);
    Run(10);
    EXPECT_NEAR((Game::ServerUtcDateTime() - before).TotalSeconds(), 10, 0.05);
}

TEST_F(GameRoot, AServerTimeInAnotherFormLeavesTheClockAlone) {
    Boot();
    const DateTime before = Game::ServerUtcDateTime();
    // DateTime::ParseIso does read a bare year, as the test above relies on, but the clock must
    // not take this one. Had it done so, it would have jumped back to 2020 and fallen behind
    // before. The request still succeeds.
    Script(kPath, 200, R"({"serverTime":"2020"})");
    const auto request = Request(Api::TimeSync, kQuiet);
    ASSERT_TRUE(RunUntil([&] { return request.HasSucceeded(); }));
    EXPECT_GE(Game::ServerUtcDateTime(), before);
}

// The backend may run on another machine, so no file of its own helps.
TEST_F(GameRoot, TheLoginBringsWhatSealsTheResultsOfRaces) {
    // Removed before the boot, so the key and vector must reach the game through the login. If
    // there is no such file, remove does nothing and reports no error.
    std::filesystem::remove(DataFolder() + "/backend/shared.key");
    Boot();
    EXPECT_EQ(LoginManager::Get()->EncryptionKey().size(), 16u);
    EXPECT_EQ(LoginManager::Get()->EncryptionVector().size(), 16u);
}

TEST_F(GameRoot, ARebootForgetsTheDeletedPlayer) {
    Boot();
    Game::ClubManager()->AddPendingLeaveMessage(ClubLeaveReason::Kicked);
    const std::string first = LoginManager::UserId();
    const auto exists = [](const char* file) { return std::filesystem::exists(DataFolder() + file); };
    // The new player's run may write these files again, so the check at the end is on their
    // content and not on whether they exist.
    const char* files[] = {"/analyticsSaveData.dat", "/offerSaveData.dat", "/userEventsSaveData.dat",
                           "/clubReportingSaveData.dat"};
    for (const char* file : files) ReplaceFile(DataFolder() + file, "his");
    ReplaceFile(DataFolder() + "/Panels/car.png", "stays");
    Game::AcceptTermsOfService();

    VantorBackend::Get()->DeleteAccount([](const std::string&) { Game::StartReboot(); }, nullptr);
    // Waits for the reboot to begin. Without this IsDone would return at once, as the stage is
    // still Done from the first boot, and the checks would see the old player.
    ASSERT_TRUE(RunUntil([] { return Game::BootStage() != BootStageType::Done; }));
    ASSERT_TRUE(IsDone());
    EXPECT_NE(LoginManager::UserId(), first);
    EXPECT_EQ(Game::SyncResponse()->user->vantorId.ToString(), LoginManager::UserId());
    EXPECT_FALSE(Game::TermsOfServiceAccepted());
    EXPECT_FALSE(Game::ClubManager()->HasPendingLeaveMessage());
    for (const char* file : files) EXPECT_NE(ReadFile(DataFolder() + file), "his") << file;
    EXPECT_TRUE(exists("/Panels/car.png"));
}

// A stored method that cannot be used gives way to the device. Without an account on the device no
// request is wasted on it, so there is 1 login; a forged token is first refused by the backend,
// which makes 2.
TEST_F(GameRoot, AWayOfLoggingInThatFailsLeadsToTheNext) {
    using Method = LoginManager::LoginMethod;
    struct Case {
        const char* name;
        Method stored;
        bool isOnDevice;  // the account; the backend knows none
        Method after;
        int logins;
    };
    // The case that puts an account on the device comes last, since nothing in the loop takes it
    // away again.
    const Case cases[] = {
        {"the device", Method::DeviceId, false, Method::DeviceId, 1},
        {"uses the device too", Method::Apple, false, Method::Apple, 1},
        {"no sign-in", Method::Facebook, false, Method::DeviceId, 1},
        {"refused by the backend", Method::Facebook, true, Method::DeviceId, 2},
    };
    Boot();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Empties the record of requests, so that m_seen counts those of this case alone.
        Paths();
        if (c.isOnDevice)
            VantorSocial_New::Get()->SetDeviceAccount(ESocialProvider::k_eFacebook, {"ann", "forged"});
        LoginManager::SetServerLoginMethod(c.stored);
        LoginManager::Get()->StartLogin();
        ASSERT_TRUE(RunUntil([] { return LoginManager::Get()->HasOutcome(); }));
        EXPECT_TRUE(LoginManager::Get()->LoginSucceeded());
        EXPECT_EQ(LoginManager::ServerLoginMethod(), c.after);
        EXPECT_EQ(std::ssize(m_seen), c.logins);
    }
}

TEST_F(GameRoot, ALinkedAccountIsRemembered) {
    Boot();
    const Ref<LoginManager> login = LoginManager::Get();
    const JsonObject account{{"socialType", Value("facebook")}, {"socialId", Value("ann")}};
    // Fetches a real token first, as the backend refuses an invented one. The account has to be on
    // the device before Associate links it.
    VantorBackend::Get()->Execute<RefreshResponse>(
        "signin/token", account,
        [&](const Shared<RefreshResponse>& answer) {
            VantorSocial_New::Get()->SetDeviceAccount(ESocialProvider::k_eFacebook,
                                                      {"ann", answer->GetToken()});
            login->Associate(ESocialProvider::k_eFacebook);
        },
        nullptr);
    ASSERT_TRUE(RunUntil([] { return LoginManager::IsAssociated(ESocialProvider::k_eFacebook); }));
    EXPECT_EQ(LoginManager::ServerLoginMethod(), LoginManager::LoginMethod::Facebook);
    EXPECT_EQ(LoginManager::GetUserIdString(), LoginManager::UserId() + " (FB: ann)");

    std::map<std::string, std::string> facts;
    std::vector<std::string> tags;
    VantorSupport::Get()->UpdateMetadata(facts, tags);
    // A missing fact reads as empty text from the map, so any gap or extra tag changes the joined
    // string.
    EXPECT_EQ(facts["facebookId"] + Join(tags) + facts["VantorID"], "annfacebook" + LoginManager::UserId());

    const std::string player = LoginManager::UserId();
    EndGame();
    Boot();
    EXPECT_TRUE(VantorSocial_New::Get()->IsLoggedIn(ESocialProvider::k_eFacebook)) << "in the next run";
    EXPECT_EQ(LoginManager::ServerLoginMethod(), LoginManager::LoginMethod::Facebook);
    EXPECT_EQ(LoginManager::UserId(), player);
}

TEST_F(GameRoot, WhatAdvertNetworksMayNotDoOutlastsARestart) {
    using enum PrivacyConsent::ConsentTypes;
    // The answers are stored and the consent states wiped before each boot, so the states found
    // afterwards can only have been rebuilt from the stored answers.
    for (const auto& [isSaleForbidden, isTargetingDeclined] :
         {std::pair(false, false), {true, false}, {false, true}}) {
        VantorPlayerPrefs::SetBool(AdPrivacy::k_sCcpaEnabledKey, isSaleForbidden);
        // Stored the other way round: 0 for declined, 1 for accepted.
        VantorPlayerPrefs::SetInt(Game::kTargetedAdsDecisionPrefsKey, !isTargetingDeclined);
        PrivacyConsent::Clear();
        Boot();
        for (const std::string& network : AdsDataProcessors::GetDPSNames()) {
            SCOPED_TRACE(network);
            const auto isOn = [&](PrivacyConsent::ConsentTypes mode) {
                // Allow here says that the mode is in force. For CCPA and NoTracking a true value
                // therefore restricts the network.
                return std::ranges::any_of(
                    PrivacyConsent::GetStatusesForDps(network),
                    [&](const auto& state) { return state.Consent == mode && state.Allow; });
            };
            EXPECT_EQ(isOn(CCPA), isSaleForbidden);
            EXPECT_EQ(isOn(NoTracking), isTargetingDeclined);
        }
        EndGame();
    }
    PrivacyConsent::Clear();
}

TEST_F(GameRoot, ConsentDecidesOnTargetedAdverts) {
    using enum PrivacyConsent::ConsentTypes;
    Boot();
    // CCPA and COPPA do not decline targeted adverts by themselves; GDPR and NoTracking do, and
    // one network in that state is enough. The stored decision is deleted and the state withdrawn
    // in each pass, so no case colours the next.
    for (const auto& [type, isInForce, isDeclined] : {std::tuple{CCPA, true, false},
                                                      {COPPA, true, false},
                                                      {GDPR, false, false},
                                                      {GDPR, true, true},
                                                      {NoTracking, true, true}}) {
        VantorPlayerPrefs::DeleteKey(Game::kTargetedAdsDecisionPrefsKey);
        PrivacyConsent::SetConsentStateFor(AdsDataProcessors::Fyber, type, isInForce);
        Game::CheckAdConsent();
        EXPECT_EQ(Game::TargetedAdsDeclined(), isDeclined) << NameOf(type);
        PrivacyConsent::SetConsentStateFor(AdsDataProcessors::Fyber, type, false);
    }
    m_analytics.Clear();
    // The last case above left the adverts declined, so the first call changes something and sends
    // the event. The second changes nothing and stays silent.
    Game::AcceptTargetedAds();
    Game::AcceptTargetedAds();
    EXPECT_EQ(Sent("Ad.AcceptedTargetedAds"), 1);

    VantorPlayerPrefs::SetString(Game::kTermsOfServiceAcceptanceDateTimePrefsKey, "2021-03-01T10:00:00.000Z");
    // Acceptance lapses only when the terms are newer than it and already in force: those of 2
    // March 2021 end an acceptance of 1 March, those of 2099 do not yet. That case comes last,
    // because nothing would be left to keep after it.
    for (const auto& [terms, stays] : {std::pair{"", true},
                                       {"2021-02-01T00:00:00.000Z", true},
                                       {"2099-01-01T00:00:00.000Z", true},
                                       {"2021-03-02T00:00:00.000Z", false}}) {
        Game::CheckTermsOfServiceAcceptance(terms);
        EXPECT_EQ(Game::TermsOfServiceAccepted(), stays) << terms;
    }
}

TEST_F(GameRoot, RevealsWaitInTheirOrderUntilAReset) {
    using Kind = PendingCarsToReveal;
    Boot();
    const Ref<Game> game = Game::Get();
    const Guid first = Guid::Random(), second = Guid::Random();
    // Cars added under None are dropped, so only PrizeCars has a queue afterwards.
    for (const Kind kind : {Kind::PrizeCars, Kind::None})
        for (const Guid& car : {first, second}) game->AddPendingCar(kind, car);
    // Cash is passed over silently. The car is not one the player owns, so it is logged once and
    // not queued, and dequeuing LevelUpCars gives an empty Guid.
    game->AddPendingCarsFromRewards(Kind::LevelUpCars, {Make<RewardItemData>(RewardType::Cash, Guid()),
                                                        Make<RewardItemData>(RewardType::Car, first)});
    EXPECT_EQ(LinesWith("did not find the UserCar"), 1);
    EXPECT_EQ(game->DequeuePendingCar(Kind::PrizeCars), first);
    EXPECT_EQ(game->DequeuePendingCar(Kind::LevelUpCars), Guid());
    EXPECT_FALSE(game->HasPendingCarToReveal(Kind::None));

    game->SetPendingBossRaceResult(CarClass::Road, 1, 2, true, false, RaceEventType::Boss);
    Game::ResetGame();
    // The second prize car was still waiting, so it is the reset that empties the queue.
    EXPECT_FALSE(game->HasPendingCarToReveal(Kind::PrizeCars));
    EXPECT_EQ(game->PendingBossTier(), -1);
}

TEST_F(GameRoot, RefundsOfTwoLevelsAreToldTogether) {
    Boot();
    const Guid part = Guid::Random(), other = Guid::Random();
    // Amounts for the same part add up over the level-ups: 2 and 3 make 5, while the other part
    // appears only once and stays at 1. A later level-up without refunds leaves the sums alone.
    for (const Dictionary<Guid, int32_t>& refunded :
         {Dictionary<Guid, int32_t>{{part, 2}}, {{part, 3}, {other, 1}}}) {
        const auto refunds = Make<Refunds>();
        refunds->userResources = refunded;
        QueueLevelUpRewards(Make<Prizes>(), refunds);
    }
    QueueLevelUpRewards(Make<Prizes>(), nullptr);
    EXPECT_EQ(Game::Get()->PendingLevelUpRefunds()->userResources[part], 5);
    EXPECT_EQ(Game::Get()->PendingLevelUpRefunds()->userResources[other], 1);
}

TEST_F(GameRoot, QualityDecidesScalesAndDetail) {
    using Quality = DeviceQuality::Quality;
    // A higher level of detail number means a coarser car, and the opponent's is never finer than
    // the player's. The order jumps up and down, so each setting has to replace the one before it
    // completely.
    for (const auto& [quality, scale, player, opponent] : {std::tuple{Quality::Low, 0.5f, 2, 2},
                                                           {Quality::VeryHigh, 1.0f, 0, 0},
                                                           {Quality::High, 1.0f, 0, 1},
                                                           {Quality::Medium, 0.75f, 1, 2}}) {
        SCOPED_TRACE(NameOf(quality));
        DeviceQuality::SetQuality(quality);
        EXPECT_EQ(DeviceQuality::ResolutionScaleToFloat(DeviceQuality::MainRenderTextureResolutionScale),
                  scale);
        EXPECT_EQ(DeviceQuality::PlayerCarInRaceLod(), player);
        EXPECT_EQ(DeviceQuality::OpponentCarInRaceLod(), opponent);
    }
}

}  // namespace
}  // namespace torvex::game
