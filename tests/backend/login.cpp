/*
 * Drives the backend through a test client, from device login, account linking and deletion to
 * tutorial progress, refused requests and the public pages. The login and tutorial tests each
 * start a Client of their own, and most log in first, because the later requests speak for the
 * player of the last login. Ask hands back the parsed answer, while Send gives the reply with its
 * status and raw body, which the tests of refusals need. A nonce passed to Send marks a request as
 * a repeat of an earlier one.
 */
#include "backend/client.h"
#include "backend/pages.h"
#include "engine/app/clock.h"
#include "game/data/api/tutorial.h"

namespace torvex::backend {
namespace {

TEST(BackendLogin, ADeviceFindsItsPlayerAgain) {
    Client client;
    const std::string player = client.LogIn();
    // The tie between device and player has to outlast the restart, or the next login would make a
    // new player.
    client.Restart();
    EXPECT_EQ(client.LogIn(), player);
    EXPECT_NE(client.LogIn("another device with a long id"), player);

    // The last login was the other device's, so these are the balances of a player who has only
    // just been made.
    const JsonObject user = client.Ask("api/user/timesync", "")["user"].As<JsonObject>();
    EXPECT_EQ(user["hardCurrency2"].As<int32_t>(), 3000);
    EXPECT_EQ(user["hardCurrency1"].As<int32_t>(), 30);
}

TEST(BackendLogin, OthersReadTheNameOfALinkedAccountUntilItIsHidden) {
    Client client;
    client.LogIn();
    // Asks afresh at each call, so that every check sees the name as it is now.
    const auto name = [&] {
        return client.Ask("api/user/timesync", "")["user"].As<JsonObject>()["socialName"].As<std::string>();
    };
    const std::string given = name();
    EXPECT_FALSE(given.empty());

    const std::string token =
        client
            .Ask("signin/token", R"({"socialType":"facebook","socialId":"ann","name":"Ann"})")["accessToken"]
            .As<std::string>();
    const auto associate = [&](const std::string& type) {
        return client
            .Send("api/game/associate",
                  R"({"socialType":")" + type + R"(","socialAccessToken":")" + token + "\"}")
            .status;
    };
    // The token was made for facebook, so naming another network with it is refused, and the
    // refusal leaves the name alone.
    EXPECT_EQ(associate("googleplay"), 400);
    EXPECT_EQ(name(), given);
    EXPECT_EQ(associate("facebook"), 200);
    EXPECT_EQ(name(), "Ann");
    // Hiding brings back the very name from before the link, so linking must not overwrite it.
    client.Ask("api/game/socialname/toggle", R"({"hide":true})");
    EXPECT_EQ(name(), given);
}

// Others see it, so a bad one gives way to the name that the backend has made up.
TEST(BackendLogin, AnAccountsNameIsShownOnlyWhenItIsOne) {
    Client client;
    const std::string given = [&] {
        client.LogIn();
        return client.Ask("api/user/timesync", "")["user"].As<JsonObject>()["socialName"].As<std::string>();
    }();
    // The doubled backslashes send JSON escapes, so the backend itself decodes a direction
    // override, a zero-width space and a letter under four combining marks.
    for (const char* name :
         {"<size=999>Ann", "\\u202eAnn", "\\u200b", "   ", "Z\\u0300\\u0301\\u0302\\u0303algo", "shit"}) {
        const HttpReply reply =
            client.Send("signin/token",
                        std::string(R"({"socialType":"facebook","socialId":"ann","name":")") + name + "\"}");
        // Signing in works even with a bad name; the name is only passed over when it would be
        // shown. The token is read from this body, so the test can't go on without it.
        ASSERT_EQ(reply.status, 200) << reply.body;
        const std::string token = ParseAnyJson(reply.body).As<JsonObject>()["accessToken"].As<std::string>();
        client.Ask("api/game/associate", R"({"socialType":"facebook","socialAccessToken":")" + token + "\"}");
        EXPECT_EQ(
            client.Ask("api/user/timesync", "")["user"].As<JsonObject>()["socialName"].As<std::string>(),
            given)
            << name;
    }
    // These are raw bytes, not escapes, and make the request itself unreadable. For example, C1 A1
    // decodes to 0x61, which has a one-byte form, and ED A0 80 decodes to U+D800, which can't
    // stand alone.
    const char* broken[] = {"\xff\xfe", "\xc1\xa1nn",
                            "\xed\xa0\x80"};  // no UTF-8, an overlong a, half a pair
    for (const char* name : broken)
        EXPECT_EQ(
            client
                .Send("signin/token",
                      std::string(R"({"socialType":"facebook","socialId":"ann","name":")") + name + "\"}")
                .status,
            400);
}

// The device's login token still names the player that it had before.
TEST(BackendLogin, ARepeatedLoginNamesThePlayerOfItsToken) {
    Client client;
    const std::string linked = client.LogIn("the first device of somebody");
    const auto token = [&] {
        return client
            .Ask("signin/token", R"({"socialType":"facebook","socialId":"ann","name":"Ann"})")["accessToken"]
            .As<std::string>();
    }();
    client.Ask("api/game/associate", R"({"socialType":"facebook","socialAccessToken":")" + token + "\"}");
    // The second device now has a player of its own, so the login by account below has to switch
    // from that one to the linked player.
    EXPECT_NE(client.LogIn("the second device of somebody"), linked);
    const Guid nonce = Guid::Random();
    // Both rounds send the same nonce, so the second is a repeat, and it must name the linked
    // player just as the first did.
    for (int i = 0; i < 2; ++i) {
        const HttpReply reply = client.Send(
            "api/game/login_v2",
            R"({"locale":"EN","socialType":"facebook","socialAccessToken":")" + token + "\"}", nonce);
        const JsonObject login = ParseAnyJson(reply.body).As<JsonObject>();
        EXPECT_EQ(login["user"].As<JsonObject>()["vantorId"].As<std::string>(), linked) << i;
    }
}

TEST(BackendLogin, ARepeatedRequestGetsItsFirstAnswer) {
    Client client;
    client.LogIn();
    const Guid nonce = Guid::Random();
    const HttpReply first = client.Send("api/game/deleteuser", "{}", nonce);
    EXPECT_EQ(first.status, 200);
    // The first answer has to be kept across the restart, since the player it speaks of is already
    // deleted.
    client.Restart();
    const HttpReply second = client.Send("api/game/deleteuser", "{}", nonce);
    EXPECT_EQ(second.status, 200);  // also for a player who is gone by now
    EXPECT_EQ(ParseAnyJson(second.body).As<JsonObject>()["userId"].As<std::string>(),
              ParseAnyJson(first.body).As<JsonObject>()["userId"].As<std::string>());
    // A nonce belongs to the request that first used it, so another path under it is a conflict
    // and doesn't get the old answer.
    EXPECT_EQ(client.Send("api/game/login_v2", R"({"locale":"EN"})", nonce).status, 409);
    // Without the old nonce this counts as a new request, and it fails because the player is gone.
    EXPECT_EQ(client.Send("api/game/deleteuser", "{}").status, 410);
}

TEST(BackendLogin, ADeletedPlayersDeviceIsFree) {
    Client client;
    const std::string player = client.LogIn();
    client.Ask("api/game/deleteuser", "{}");
    EXPECT_NE(client.LogIn(), player);
}

TEST(BackendLogin, TheServiceOfARegionEndsAfterAWarning) {
    Client client;
    // The end is one hour ahead, so the first login only carries the warning. Two hours later it
    // has passed, and login is refused.
    client.Backend().GetSettings().regionEnds = Clock::UtcNow().AddSeconds(3600);
    EXPECT_NE(client.TryLogIn().body.find("regionWillSunsetAt"), std::string::npos);
    client.Later(7200);
    EXPECT_EQ(client.TryLogIn().status, 451);
}

TEST(BackendTutorial, StoriesOnlyGoOn) {
    Client client;
    client.LogIn();
    struct Case {
        const char *path, *story, *step;
        int status;
        std::vector<std::string> progress;  // started, completed
    };
    // The rows run in order on one player, so each starts from the progress that the last one
    // left. Completing a step also counts as starting it, and completing the earlier BoostTutorial
    // afterwards moves nothing back.
    const Case cases[] = {
        {"start", "MainFTUE", "BoostTutorial", 200, {"BoostTutorial", "None"}},
        {"complete", "MainFTUE", "FixerIntroduction", 200, {"FixerIntroduction", "FixerIntroduction"}},
        {"complete", "MainFTUE", "BoostTutorial", 200, {"FixerIntroduction", "FixerIntroduction"}},
        {"start", "Fuel", "BoostTutorial", 409, {}},
        {"start", "None", "None", 409, {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(c.path) + " " + c.story + " " + c.step);
        const HttpReply reply =
            client.Send(std::string("api/progress/") + c.path + "ftuestep",
                        std::string(R"({"ftueStory":")") + c.story + R"(","ftueStep":")" + c.step + "\"}");
        EXPECT_EQ(reply.status, c.status) << reply.body;
        // A refusal has no progress to parse.
        if (reply.status != 200) continue;
        const auto progress = ParseJson<game::FTUEProgressResponse>(reply.body)->ftueProgress;
        EXPECT_EQ(
            (std::vector<std::string>{NameOf(progress->lastStepStarted), NameOf(progress->lastStepComplete)}),
            c.progress);
    }
}

TEST(BackendLogin, WhatDoesntFitIsRefused) {
    Client client;
    client.LogIn();
    const std::string access = client.token;
    std::string forged = access;
    // Flips one bit in the third character after the first dot, so the token keeps its length and
    // form but no longer holds what was issued.
    forged[forged.find('.') + 3] ^= 1;

    struct Case {
        const char* name;
        std::string token, path, body;
        int status;
        const char* message;
    };
    // Each row is wrong in one respect, so the message shows which check refused it. The last row
    // sends no token and is still told about its device, so that path doesn't ask for one.
    const Case cases[] = {
        {"unknown path", access, "api/game/fly", "{}", 404, "There is no such request"},
        {"a path asked without a body", access, "api/game/login_v2", "", 404, "There is no such request"},
        {"no token", "", "api/game/login_v2", R"({"locale":"EN"})", 401, "Expired token"},
        {"a changed token", forged, "api/game/login_v2", R"({"locale":"EN"})", 401, "Expired token"},
        {"a token for another step", access, "api/game/register", R"({"locale":"EN"})", 401,
         "Incorrect scope"},
        {"broken body", access, "api/game/login_v2", "{", 400, "The request can't be read"},
        {"missing member", access, "api/game/login_v2", "{}", 400, "The request lacks locale"},
        {"wrong kind", access, "api/game/login_v2", R"({"locale":1})", 400, "The request has a wrong locale"},
        {"a device of three letters", "", "reg/factory", R"({"appId":"a","appVersion":"1","deviceId":"abc"})",
         400, "This is no device"},
    };
    for (const Case& c : cases) {
        client.token = c.token;
        const HttpReply reply = client.Send(c.path, c.body);
        EXPECT_EQ(reply.status, c.status) << c.name;
        // The whole body is compared, so a refusal can't carry any further detail.
        EXPECT_EQ(reply.body, std::string(R"({"message":")") + c.message + R"(","serverId":"local"})")
            << c.name;
    }
}

TEST(BackendPages, SpeakTheBrowsersLanguage) {
    const Tables tables(TORVEX_SOURCE "/content/tables");
    EXPECT_NE(ServePage(tables, "privacy", "de-AT,de;q=0.9,en;q=0.5").body.find("Datenschutz"),
              std::string::npos);
    // German is accepted here too, but only as the last choice, and the English page is expected.
    EXPECT_NE(ServePage(tables, "privacy", "fr-FR,fr;q=0.9,de;q=0.5").body.find("Privacy"),
              std::string::npos);
    // A name that climbs out of its folder throws and gives no page.
    EXPECT_ANY_THROW(ServePage(tables, "../terms"));
}

}  // namespace
}  // namespace torvex::backend
