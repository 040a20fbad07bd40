/*
 * Runs the game's backend client against the real backend behind a local port, and checks how it
 * logs in, sends again, renews its tokens and builds its requests. StartGame turns the backend's
 * events into words in m_told, and Ask adds the outcome of a single request. Told runs frames
 * until there are such words and takes them, while Paths takes the list of what the server has
 * seen. Scripted answers are used up in order before the real backend answers that path again,
 * which is how a second send can succeed.
 */
#include "core/files.h"
#include "core/list.h"
#include "engine/app/other_day.h"
#include "game/data/wire/profile.h"
#include "platform/backend/rest_api.h"
#include "platform/scripted_server.h"

namespace torvex::game {
namespace {

constexpr const char* kPath = "api/user/timesync";
constexpr const char* kWholeLogin = "reg/factory api/game/register api/game/login_v2";
constexpr double kDay = 86'400;

class RestClient : public ScriptedServer {
protected:
    using Client = VantorBackend_RESTAPI<TorvexRacingUserAppProfile>;

    // Ends the running game first, so a test can call it again to play a restart. What was stored
    // on the device outlives that, and later logins build on it.
    void StartGame(VantorBackend::HostType host = VantorBackend::HostType::Prod) {
        EndGame();
        VantorCore::Create();
        m_backend = VantorBackend::Create();
        m_backend->Init(std::make_unique<Client>(host, Address()));
        m_backend->ServerLogInSuccess.Add([this](bool) { m_told += "in "; });
        m_backend->ServerLogInFail.Add([this](auto) { m_told += "failed "; });
        m_backend->UserBanned.Add([this] { m_told += "banned "; });
        m_backend->AccountDeleted.Add([this] { m_told += "deleted "; });
        m_backend->UpgradeRequired.Add([this] { m_told += "upgrade "; });
        m_backend->RegionUnsupported.Add([this] { m_told += "region "; });
        m_backend->AssociateFail.Add([this](auto, auto error) { m_told += NameOf(error) + " "; });
    }
    // Takes everything told so far, not one word. Where two results are expected, a test first
    // waits for the full text with RunUntil, or the first might be taken alone.
    std::string Told() {  // waits for the next news
        RunUntil([&] { return !m_told.empty(); });
        return std::exchange(m_told, "");
    }
    // Returns the paths since they were last taken and clears m_seen with them, so a test that
    // logs in first can count its own requests from zero.
    std::string LogIn() {
        m_backend->LogInWithDeviceId();
        EXPECT_EQ(Told(), "in ");
        return Paths();
    }
    // Success adds "ok " and failure the status, which is 0 when no usable answer came, for
    // example "0 " for a broken body.
    void Ask(const std::string& path = kPath, const JsonObject& data = nullptr) {
        const TableCallback success = [this](const JsonObject& answer) {
            m_answer = answer;
            m_told += "ok ";
        };
        m_backend->Client().Execute(path, data, success, [this](int status, const std::string&) {
            m_told += Format("{0} ", status);
        });
    }
    // Has the backend issue a token for this social id. It goes through Ask, so it replaces
    // m_answer and needs a login before it.
    std::string SocialToken(const std::string& id) {
        Ask("signin/token", {{"socialType", Value("facebook")}, {"socialId", Value(id)}});
        EXPECT_EQ(Told(), "ok ");
        return m_answer["accessToken"].As<std::string>();
    }

    Ref<VantorBackend> m_backend;
    std::string m_told;
    JsonObject m_answer;
};

TEST_F(RestClient, TokensNeverTakeAProxyOnTheirWayToThisMachine) {
    // A client that obeyed this variable would get no connection and LogIn would fail. It is
    // removed at the end, since it would hold for the whole process.
    setenv("http_proxy", "http://127.0.0.1:9", 1);  // nobody listens there
    StartGame();
    LogIn();
    unsetenv("http_proxy");
}

TEST_F(RestClient, AReaderThatFailsStopsNothing) {
    StartGame();
    LogIn();
    // The exception comes up while the answer is being read. It has to end as an ordinary failure
    // with status 0, and the next request must still go out.
    const RecordReader reader = [](const std::string&) -> std::function<void()> { throw std::bad_alloc(); };
    m_backend->Client().Execute(kPath, nullptr, reader, [this](int, const std::string&) { m_told += "0 "; });
    EXPECT_EQ(Told(), "0 ");
    Ask();
    EXPECT_EQ(Told(), "ok ");
}

TEST_F(RestClient, AnEndlessAnswerIsRefusedAtOnce) {
    StartGame();
    LogIn();
    // Leading blanks are valid JSON, so the 17 MiB before the braces make a readable answer that
    // can be refused for nothing but its size.
    Script(kPath, 200, std::string(17 << 20, ' ') + "{}");
    Ask();
    EXPECT_EQ(Told(), "0 ");
}

TEST_F(RestClient, EachStatusHasItsStory) {
    struct Case {
        int status;
        const char *body, *told;
        double pause = 0;  // until it is sent again; 0 when it isn't
        bool keepsNonce = false;
    };
    // Bodies that aren't a JSON object fail with 0 even under status 200. The five cases with a
    // pause are sent twice: the script answers the first time and the real backend the second,
    // hence "ok ".
    const Case cases[] = {
        {200, "{}", "ok "},
        {200, "[1]", "0 "},
        {200, "{broken", "0 "},
        {204, "", "204 "},
        {401, R"({"message":"Incorrect scope"})", "401 "},
        {403, "{}", "banned 403 "},
        {406, "{}", "406 "},
        {410, "{}", "deleted 410 "},
        {426, "{}", "upgrade 426 "},
        {451, "{}", "region 451 "},
        {kHangUp, "", "ok ", 1, true},
        {408, "{}", "ok ", 1, true},
        {504, "{}", "ok ", 1, true},
        {429, "{}", "ok ", 1, false},
        {503, "{}", "ok ", 1, false},
    };
    StartGame();
    LogIn();
    for (const Case& c : cases) {
        SCOPED_TRACE(Format("{0} {1}", c.status, c.body));
        Script(kPath, c.status, c.body);
        Ask();
        EXPECT_EQ(Told(), c.told);
        // Two sends where a pause is given, otherwise one. It is an ASSERT because the lines below
        // read m_seen[1].
        ASSERT_EQ(m_seen.size(), c.pause > 0 ? 2u : 1u);
        if (c.pause > 0) {
            EXPECT_GE(m_seen[1].time - m_seen[0].time, c.pause);
            // After a hang-up, 408 or 504 the server may have carried out the request, so the same
            // nonce marks the second send as a repeat. 429 and 503 turn it away, and it gets a new
            // one.
            EXPECT_EQ(m_seen[0].Header("vantor-nonce") == m_seen[1].Header("vantor-nonce"), c.keepsNonce);
        }
        // Called to empty m_seen, so the next case counts from zero.
        Paths();
    }
}

TEST_F(RestClient, WhatMayBeDoneAlreadyKeepsItsNonceUntilItIsAnswered) {
    StartGame();
    LogIn();
    // The hang-up leaves it open whether the request was carried out. From then on the nonce has
    // to stay, even through the 503, which on its own would bring a new one, and through the
    // change of token after the 401.
    Script(kPath, kHangUp);
    Script(kPath, 503, R"({"message":"Server busy"})");
    Script(kPath, 401, R"({"message":"Expired token"})");
    Ask();
    EXPECT_EQ(Told(), "ok ");
    // Drops the requests that fetch a new token in between. Three scripted answers and the real
    // one leave four sends.
    std::erase_if(m_seen, [](const Seen& request) { return request.path != kPath; });
    ASSERT_EQ(m_seen.size(), 4u);
    for (const Seen& request : m_seen)
        EXPECT_EQ(request.Header("vantor-nonce"), m_seen[0].Header("vantor-nonce"));
}

TEST_F(RestClient, ALoginInAnOutageFailsAfterTwoSendsAndGoesOnAfterIt) {
    StartGame();
    // Applies to every path and goes before the scripts, so no step of the login can get through.
    m_outage = 503;
    m_backend->SetMinimumRequestRequeues(true);
    m_backend->LogInWithDeviceId();
    EXPECT_EQ(Told(), "failed ");
    // Compares just the beginning, because further tries may have been sent by the time the paths
    // are taken.
    EXPECT_TRUE(Paths().starts_with("reg/factory reg/factory"));
    m_outage.reset();
    // Nobody asks for a login again: the client goes on by itself once the server answers.
    EXPECT_EQ(Told(), "in ");
    // Runs on for a while, so that a surplus request would show up in the paths below.
    Run(40);
    EXPECT_EQ(Paths(), kWholeLogin);
}

TEST_F(RestClient, AnOldTokenIsRefreshedWithoutAWord) {
    StartGame();
    EXPECT_EQ(LogIn(), kWholeLogin);
    const std::string player = m_backend->UserId();

    // Moves the server's clock, which makes the token the client holds too old.
    m_pipeline->SetClock(OtherDay::SecondsAhead() + 2 * kDay);
    Ask();
    Ask();
    // Waits for both results, as Told would return with the first. The paths show that a single
    // refresh serves both requests: the first is sent, refused and sent again, the second goes out
    // once.
    RunUntil([&] { return m_told == "ok ok "; });
    EXPECT_EQ(Told(), "ok ok ");
    EXPECT_EQ(Paths(), "api/user/timesync api/refresh api/user/timesync api/user/timesync");

    m_pipeline->SetClock(OtherDay::SecondsAhead() + 4 * kDay);
    StartGame();
    // After a restart the device is known and isn't registered again. Its stored login token is
    // too old, so the login is refused, refreshed and repeated.
    EXPECT_EQ(LogIn(), "api/game/login_v2 api/refresh api/game/login_v2")
        << "the player comes back after days";

    m_pipeline->SetClock(OtherDay::SecondsAhead() + 90 * kDay);
    Ask();
    // The refresh is refused as well, so the client goes through a whole login and then sends the
    // waiting request again. That is why "in " comes before "ok ".
    RunUntil([&] { return m_told == "in ok "; });
    EXPECT_EQ(Paths(), Format("{0} api/refresh {1} {0}", kPath, kWholeLogin)) << "too old to be refreshed";
    EXPECT_EQ(m_backend->UserId(), player);
    EXPECT_EQ(LinesWith(m_backend->UserToken()), 0);
}

TEST_F(RestClient, AStepWithoutATokenIsAFailure) {
    StartGame();
    // It has three parts like a real token, but the middle one can't be decoded. Status 200 alone
    // must not carry the login on to its next step.
    Script("api/game/register", 200, R"({"loginToken":"a.!!.c"})");
    m_backend->LogInWithDeviceId();
    EXPECT_EQ(Told(), "failed ");
    // The next try starts by itself and repeats only the failed step: reg/factory stands once in
    // the paths, register twice.
    EXPECT_EQ(Told(), "in ");
    EXPECT_EQ(Paths(), "reg/factory api/game/register api/game/register api/game/login_v2");
}

TEST_F(RestClient, ADeletedAccountGivesWayToANewPlayer) {
    StartGame();
    LogIn();
    const std::string first = m_backend->UserId();
    // Puts the bare id in place of the text, so Told gives it back without a space behind it.
    m_backend->DeleteAccount([&](const std::string& id) { m_told = id; }, nullptr);
    EXPECT_EQ(Told(), first);

    Ask();
    RunUntil([] { return Clock::IsHeld(); });
    m_backend->Client().NewPlayer();  // its answer is nobody's any more
    // LogIn expects exactly "in ", so a late "ok " or status from the dropped request would fail
    // here. That request's path stands before the login's, hence ends_with.
    EXPECT_TRUE(LogIn().ends_with(kWholeLogin));
    EXPECT_NE(m_backend->UserId(), first);
}

TEST_F(RestClient, OnlyAnAccessTokenOfItsHostIsTakenFromTheDisk) {
    StartGame();
    LogIn();
    const std::string token = m_backend->UserToken(), player = m_backend->UserId();
    // Writes a token and its type as if an earlier run had left them, restarts, and tells whether
    // the client counts as logged in before it has sent anything.
    const auto store = [&](const std::string& text, int type) {
        Prefs file("backend", true);
        file.SetString("RESTAPITokenProd", text);
        file.SetInt("RESTAPITokenTypeProd", type);
        StartGame();
        return m_backend->IsLoggedIn();
    };
    // The token was stored for Prod, so a game for another host must not pick it up.
    StartGame(VantorBackend::HostType::Test);
    EXPECT_FALSE(m_backend->IsLoggedIn());
    EXPECT_TRUE(store(token, 5)) << "a plain one still loads";
    EXPECT_FALSE(store(token, 3));
    // This word stands for no token and is passed over quietly. A sealed text that can't be opened
    // is refused too, but leaves a line, which the two counts tell apart.
    EXPECT_FALSE(store("Empty", 5));
    EXPECT_EQ(LinesWith("ParseToken=false"), 0);
    EXPECT_FALSE(store("sealed AAAA", 5));
    EXPECT_GT(LinesWith("ParseToken=false"), 0);
    EXPECT_EQ(LogIn(), kWholeLogin);
    EXPECT_EQ(m_backend->UserId(), player) << "the device finds him again";
}

TEST_F(RestClient, BodiesAndHeaders) {
    StartGame();
    LogIn();
    IBackend& client = m_backend->Client();
    client.SetDefaultHeader("Vantor-OS", "other");
    // Runs on the headers of each request and can add to them. The default header above replaces
    // the client's own value of that name.
    m_backend->ProcessRequestHeaders.Add([](auto& headers) { headers["Game"] = "own"; });
    Ask("json", {{"a", Value(1)}});
    // Without data the request becomes a GET with no content type.
    Ask("get");
    client.Execute("bytes", nullptr, "abc", Client::TableReader(nullptr), nullptr);
    client.Execute("form", {{"lap", Value(2)}}, "abc", Client::TableReader(nullptr), nullptr);
    // The answers don't matter here; it is enough that the server has seen all four, in the order
    // they were sent.
    ASSERT_TRUE(RunUntil([&] { return m_seen.size() == 4; }));

    EXPECT_EQ(m_seen[0].body + m_seen[0].Header("content-type"), R"({"a":1}application/json)");
    EXPECT_EQ(m_seen[0].Header("authorization"), "Bearer " + m_backend->UserToken());
    EXPECT_EQ(m_seen[0].Header("vantor-os") + m_seen[0].Header("game"), "otherown");
    EXPECT_EQ(m_seen[1].method + m_seen[1].Header("content-type"), "GET");
    EXPECT_EQ(m_seen[2].body + m_seen[2].Header("content-type"), "abcapplication/octet-stream");
    EXPECT_TRUE(m_seen[3].Header("content-type").starts_with("multipart/form-data; boundary="));
    EXPECT_NE(m_seen[3].body.find("A9-99-3E-36-47-06-81-6A-BA-3E-25-71-78-50-C2-6C-9C-D0-D8-9D"),
              std::string::npos);
    EXPECT_THROW(client.Reconnect(), NotImplementedError);
}

TEST_F(RestClient, ARequestObjectKnowsHowItWent) {
    // The smallest request object: Prepare fills in what is sent, and ParseResponse runs on the
    // answer and may fail.
    struct Echo : VantorBackend::Request {
        std::string Name() const override { return "echo"; }
        void Prepare(const JsonObject& args) override { args.Set("a", 1); }
        void ParseResponse(const JsonObject& response) override { got = response["b"].As<int32_t>(); }
        int got = 0;
    };
    StartGame();
    LogIn();
    // In the last case the status is 200, but "b" is missing and can't be read as a number. The
    // request then counts as failed, just as with 409.
    for (const auto& [status, body, got] :
         {std::tuple{200, R"({"b":7})", 7}, {409, "{}", 0}, {200, "{}", 0}}) {
        Script("echo", status, body);
        const auto request = Make<Echo>();
        m_backend->Execute(request);
        // The server answers between frames, so nothing can be complete right after Execute.
        EXPECT_FALSE(request->Complete());
        ASSERT_TRUE(RunUntil([&] { return request->Complete(); }));
        EXPECT_EQ(request->got, got);
        EXPECT_EQ(request->Succeeded(), got != 0);
    }
}

TEST_F(RestClient, ALinkedAccountFindsItsPlayerOnAnotherDevice) {
    StartGame();
    LogIn();
    const std::string first = m_backend->UserId(), token = SocialToken("ann");
    // A made-up token must be refused without linking anything, so the real one can still be
    // linked afterwards.
    m_backend->AssociateFacebook("ann.forged", true);
    EXPECT_EQ(Told(), "Unknown ");
    m_backend->AssociateFacebook(token, true);
    EXPECT_EQ(Told(), "in ");
    EXPECT_EQ(m_backend->GetAssociationSocialId(ESocialProvider::k_eFacebook), "ann");
    EXPECT_FALSE(m_backend->CheckAssociation(ESocialProvider::k_eApple));

    // Without these files the next start is a new device to the backend, which gives it another
    // player.
    for (const char* file : {"/machine.id", "/deviceid.dat", "/backend.dat"})
        std::filesystem::remove(DataFolder() + file);
    StartGame();
    LogIn();
    ASSERT_NE(m_backend->UserId(), first);
    // The social account already belongs to the first player, so it can't be linked to this one,
    // but logging in with it leads back to him.
    m_backend->AssociateFacebook(token, true);
    EXPECT_EQ(Told(), "SameAccount ");
    m_backend->LogInWithFacebook(token);
    EXPECT_EQ(Told(), "in ");
    EXPECT_EQ(m_backend->UserId(), first);
}

TEST(AppVersion, HasTwoPartsAndZeros) {
    using Helpers = VantorBackend_RESTAPI_Helpers;
    // The first two parts that aren't empty are kept and ".00" takes the place of the rest: "3..1"
    // gives 3 and 1, so "3.1.00". A single part is an error.
    EXPECT_EQ(Helpers::GetSafeAppVersion("1.42.3"), "1.42.00");
    EXPECT_EQ(Helpers::GetSafeAppVersion("3..1"), "3.1.00");
    EXPECT_THROW(Helpers::GetSafeAppVersion("3"), Error);
}

}  // namespace
}  // namespace torvex::game
