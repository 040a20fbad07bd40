// The route table, and what every request goes through before and after its handler.
#include <set>

#include "backend/client.h"
#include "caught_log.h"
#include "core/crypto.h"
#include "core/text.h"
#include "game/data/api/inventory.h"
#include "game/data/api/ladders.h"
#include "game/data/api/milestones.h"
#include "game/data/api/offers.h"
#include "game/data/api/pvg.h"
#include "game/data/api/seasons.h"
#include "game/data/api/smash.h"
#include "game/data/api/sync.h"
#include "game/data/api/tutorial.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {
namespace {

using namespace game;

// Puts the status and the reply's "message" into one string, so that a single comparison covers
// both, as in "409 This car isn't yours". A message that isn't a string leaves the status and a
// space.
std::string MessageOf(const HttpReply& reply) {
    return Format("{0} {1}", reply.status,
                  ParseAnyJson(reply.body).As<JsonObject>()["message"].If<std::string>().value_or(""));
}

// ---------------------------------------------------------------- records

TEST(Endpoints, KeysThatDifferFromTheirNeighbours) {
    // One JSON text, the record type that reads it, and what must become of one member. Filled
    // means that the member was set, Empty that the text was read but the member stayed unset, and
    // Unreadable that parsing throws a JsonError.
    struct Case {
        TypeGetter type;
        const char* json;
        const char* member;
        enum { Filled, Empty, Unreadable } expected;
    };
    // Most rows stand beside one that differs in a single point. An ended race takes
    // lootCratePrizes as an object and an ended smash run takes it as an array, and each must
    // throw on the other's form. A key in another spelling, such as ghostURL for ghostUrl, is no
    // error but leaves the member empty.
    const Case cases[] = {
        {&EndRaceResponse::StaticType, R"({"lootCratePrizes":{}})", "lootCratePrizes", Case::Filled},
        {&EndRaceResponse::StaticType, R"({"lootCratePrizes":[]})", "lootCratePrizes", Case::Unreadable},
        {&EndSmashRaceResponse::StaticType, R"({"lootCratePrizes":[]})", "lootCratePrizes", Case::Filled},
        {&EndSmashRaceResponse::StaticType, R"({"lootCratePrizes":{}})", "lootCratePrizes", Case::Unreadable},
        {&FTUEProgressResponse::StaticType, R"({"ftueProgress":[]})", "ftueProgress", Case::Unreadable},
        {&CompleteFTUEProgressResponse::StaticType, R"({"ftueProgress":[{}]})", "ftueProgress", Case::Filled},
        {&AdPvGTicketResponse::StaticType, R"({"eventPlayerData":{}})", "eventPlayerData", Case::Filled},
        {&AdPvGTicketResponse::StaticType, R"({"pvgEventPlayerData":{}})", "eventPlayerData", Case::Empty},
        {&MilestoneAdRematchResponse::StaticType, R"({"milestonePlayerData":{}})", "milestonePlayerData",
         Case::Filled},
        {&MilestoneAdRematchResponse::StaticType, R"({"milestoneOpponent":{}})", "milestoneOpponent",
         Case::Filled},
        {&MilestoneAdRematchResponse::StaticType, R"({"opponent":{}})", "milestoneOpponent", Case::Empty},
        {&MilestoneEventRetryRaceResponse::StaticType, R"({"ghostUrl":"a"})", "ghostUrl", Case::Filled},
        {&MilestoneEventRetryRaceResponse::StaticType, R"({"ghostURL":"a"})", "ghostUrl", Case::Empty},
        {&AdCashResponse::StaticType, R"({"cash":1,"rewardedAd":{}})", "rewardedAd", Case::Filled},
        {&TXBattlePassClaimPrizesResponse::StaticType, R"({"currentContentVersion":3,"user":{}})", "user",
         Case::Filled},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.type().name + c.json);
        // There is no record to look into after a throw, so such a row is done here.
        if (c.expected == Case::Unreadable) {
            EXPECT_THROW(ParseRecord(c.type, c.json), JsonError);
            continue;
        }
        const Shared<Record> record = ParseRecord(c.type, c.json);
        // The cast to void* gives the start of the whole object, whatever base the pointer is
        // typed as. FindField gets the address of this pointer, so it can move it to the part that
        // holds the member, and the field must then be read from the moved pointer.
        void* owner = dynamic_cast<void*>(record.Get());
        const Field* field = c.type().FindField(c.member, &owner);
        EXPECT_EQ(field->shape->exists(field->In(owner)), c.expected == Case::Filled);
    }
    const auto claim =
        ParseJson<TXBattlePassClaimPrizesResponse>(R"({"battlePassData":{"currentPoints":70}})");
    EXPECT_EQ(claim->battlePassData->currentPoints, 70);
}

TEST(Endpoints, AStartAndARematchAreTakenAlike) {
    const std::string body = R"({"raceToken":"0f8fad5b-d9cb-469f-a165-70867728950e","fuel":{"remaining":4},
                                 "userTier":{"tierIndex":2},"rewardedAd":{}})";
    // Takes the interface and not a concrete response, so the same code reads both types. For the
    // body above it gives the token followed by "4 2".
    const auto describe = [](const IStartRaceResponse& start) {
        return Format("{0} {1} {2}", start.raceToken, start.fuel->remaining, start.userTier->tierIndex);
    };
    EXPECT_EQ(describe(*ParseJson<StartRaceResponse>(body)), "0f8fad5b-d9cb-469f-a165-70867728950e 4 2");
    EXPECT_EQ(describe(*ParseJson<RematchAdResponse>(body)), describe(*ParseJson<StartRaceResponse>(body)));
    EXPECT_TRUE(ParseJson<RematchAdResponse>(body)->rewardedAd);
}

TEST(Endpoints, RequestsTravelAsDeclared) {
    // Joins the path and the JSON body as they would be sent. The text of an empty Guid is
    // shortened to "0", which keeps the expected strings readable.
    const auto encode = []<class Q, class T>(const Endpoint<Q, T>& endpoint, const Q& request) {
        const EncodedRequest encoded = EncodeRequest(endpoint, &request);
        return Replace(encoded.path + " " + ToJson(encoded.payload), {Guid().ToString()}, "0");
    };
    EXPECT_EQ(encode(Api::StartFTUEStep, FTUEStepRequest{FTUEStory::Fuel, FTUEStep::FuelReminder}),
              R"(api/progress/startftuestep {"ftueStory":"Fuel","ftueStep":"FuelReminder"})");
    // Fields that aren't set still travel with their defaults: the empty offerId and the false
    // flag are both in the body.
    EXPECT_EQ(encode(Api::ClaimOffer, ClaimOfferRequest{.eventType = LiveEventType::Ladder}),
              R"(api/game/claimoffer {"offerId":"0","eventType":"Ladder","haveGoalsProgressed":false})");
    // The adverts share one path, so adType goes into the body ahead of the request's own fields
    // and tells them apart.
    EXPECT_EQ(encode(Api::LadderRematchForAd, EventCarRequest{}),
              R"(api/game/rewardedad {"adType":"ladderrematch","eventId":"0","userCarId":"0"})");
    // Both ids are used up by the path, which leaves null as the body.
    EXPECT_EQ(encode(Api::PvGLeaderboard, PvGBucketRequest{}), "api/game/pvg/leaderboard/0/0 null");
    // The inner braces fill the base part, which holds the seal. Although it is given first here,
    // raceEndId must come last in the JSON. The empty list of hits is written as [] and not left
    // out.
    EXPECT_EQ(encode(Api::SmashEndRace, EndSmashRaceRequest{{{}, "seal"}, {}, {1, 2}, {}, 30}),
              R"(api/game/smash/endrace {"eventId":"0","raceToken":"0","lowValueObjectsHit":[1,2],)"
              R"("highValueObjectsHit":[],"points":30,"raceEndId":"seal"})");
}

// ---------------------------------------------------------------- routes

TEST(Endpoints, TheRoutesListEveryPathOfTheGame) {
    const Routes routes;
    // Sets, because routes can share a path, as the adverts do, and a path should count once.
    std::set<std::string> players, developers;
    for (const Route& route : routes.All()) {
        if (route.path.starts_with("api/")) players.insert(route.path);
        if (route.path.starts_with("debug/api/")) developers.insert(route.path);
    }
    // Each erase must remove exactly one entry, so a missing login path fails here by itself. The
    // five are gone before the count below, which therefore asks for at least 94 different paths
    // under api/.
    for (const char* login : {"api/game/register", "api/game/login_v2", "api/refresh", "api/game/associate",
                              "api/game/deleteuser"})
        EXPECT_EQ(players.erase(login), 1u);
    EXPECT_GE(players.size(), 89u);
    EXPECT_GE(developers.size(), 46u);
}

// SetUp gives this one no handler. Its declaration alone must make the path known, so the answer
// is "isn't available yet" and not "no such request".
const Endpoint<NoRequest, BaseResponse> kUnhandled{Method::Post, "test/unhandled"};
// Its request has required fields, so it also serves the cases in which a field is missing or
// wrong and the handler isn't reached.
const Endpoint<UpgradeCarRequest, BaseResponse> kPayAndThrow{Method::Post, "test/throw"};
// The path names the bucket before the event, while the request's braces take the event first. The
// echo therefore shows that placeholders are matched by name and not by order.
const Endpoint<PvGBucketRequest, DebugEventRaceResponse> kEcho{Method::Get, "test/{bucketId}/echo/{eventId}"};
const Endpoint<NoRequest, BaseResponse> kFileOnly{Method::Form, "test/file"};

class BackendRequests : public testing::Test {
protected:
    void SetUp() override {
        // The handlers go into the table of the running backend before the login, so every test of
        // this fixture finds them there.
        Routes& routes = m_client.Backend().GetRoutes();
        routes.Add(
            kPayAndThrow, +[](Call& call, const UpgradeCarRequest&) -> Shared<BaseResponse> {
                // Pays and saves before it throws. The payment has then already reached the store,
                // and only undoing the whole request can bring the gold back.
                call.Pay(Currency::Gold, 5, "test");
                call.player.Save(call.store);
                throw Error("a secret of the server");
            });
        routes.Add(
            kEcho, +[](Call&, const PvGBucketRequest& request) {
                const auto response = Make<DebugEventRaceResponse>();
                response->eventId = request.eventId;
                return response;
            });
        // A refusal carries its text in the reply's message, which lets a test read back the file
        // that the handler received.
        routes.Add(
            kFileOnly, +[](Call& call) -> Shared<BaseResponse> { Refuse(409, "got " + call.body.file); });
        m_player = m_client.LogIn();
    }
    // Straight into the database.
    Guid GiveCar(int32_t slot) {
        // The car goes to m_player, so a test that changes the player must update m_player before
        // it gives the next car. The id is random, and the slot is taken as it is, without a check
        // that it is free.
        UserCar car;
        car.userCarId = Guid::Random();
        car.garageSlot = slot;
        Store(m_client.Folder() + "/torvex.db")
            .Do("INSERT INTO item VALUES (?, 'car', ?, ?)", m_player, car.userCarId, ToJson(car));
        return car.userCarId;
    }
    // Asks the backend anew instead of trusting an earlier answer. The car has to belong to the
    // player who is logged in, since the search result is used without a check.
    int32_t SlotOf(const Guid& car) {
        const auto cars = m_client.Ask(Api::Sync)->userCars;
        return (*std::ranges::find(cars, car, [](const auto& one) { return one->userCarId; }))->garageSlot;
    }

    Client m_client;
    std::string m_player;
};

TEST_F(BackendRequests, TwoCarsChangePlacesOnceForEachNonce) {
    const Guid first = GiveCar(0), second = GiveCar(7), nonce = Guid::Random();
    // Both calls send the same nonce, so the second one is a repeat of the first request and not a
    // new one.
    const auto swap = [&] {
        const auto cars = ParseJson<ChangeGarageSlotResponse>(
                              m_client.Send(Api::ChangeGarageSlot, {first, second}, nonce).body)
                              ->updatedUserCars;
        return std::tuple(cars[0]->userCarId, cars[0]->garageSlot, cars[1]->userCarId, cars[1]->garageSlot);
    };
    EXPECT_EQ(swap(), std::tuple(first, 7, second, 0));
    // The remembered answer has to survive a restart. If the repeat were carried out as a new
    // request, the cars would change back and it would report slots 0 and 7.
    m_client.Restart();
    EXPECT_EQ(swap(), std::tuple(first, 7, second, 0));
    EXPECT_EQ(std::pair(SlotOf(first), SlotOf(second)), std::pair(7, 0));
}

TEST_F(BackendRequests, AnotherPlayersCarStaysWhereItIs) {
    const Guid foreign = GiveCar(3);
    // From here on m_player is the second player, so the next car is his, while the first one
    // stays with the player of the default device.
    m_player = m_client.LogIn("another device with a long id");
    const Guid own = GiveCar(0);
    EXPECT_EQ(MessageOf(m_client.Send(Api::ChangeGarageSlot, {own, foreign})), "409 This car isn't yours");
    EXPECT_EQ(SlotOf(own), 0);
    // Back to the first player, whose sync is the one that shows the foreign car.
    m_client.LogIn();
    EXPECT_EQ(SlotOf(foreign), 3);
    // The car is this player's own, so the missing token is what the 401 is about.
    m_client.token.clear();
    EXPECT_EQ(m_client.Send(Api::ChangeGarageSlot, {foreign, foreign}).status, 401);
}

TEST_F(BackendRequests, AnExceptionUndoesTheRequestAndIsOnlyLogged) {
    const CaughtLog log;
    EXPECT_EQ(MessageOf(m_client.Send(kPayAndThrow)), "500 The server has a fault");
    // The exception's text must be in the log, while the reply above has a general sentence in its
    // place.
    EXPECT_NE(testing::PrintToString(CaughtLog::lines).find("a secret of the server"), std::string::npos);
    // A new player has 30 gold. Had the handler's payment of 5 stayed, this would be 25.
    EXPECT_EQ(m_client.Ask(Api::TimeSync)->user->gold(), 30);
}

TEST_F(BackendRequests, ARefusalSaysWhatIsWrong) {
    // The object in car is left open on purpose, so that each case can add its own ending.
    const std::string id = Guid::Random().ToString(), car = R"({"userCarId":")" + id + "\"";
    // A missing key and a null both count as lacking, while a value of the wrong type or outside
    // the enum, like the 6, counts as wrong. The body with userCarId 7 lacks upgradeType as well,
    // but the earlier field is reported. Ids in the path are checked like those in the body.
    const std::array<std::string, 3> cases[] = {
        {"test/unhandled", "{}", "404 This feature isn't available yet"},
        {"test/throw", car + "}", "400 The request lacks upgradeType"},
        {"test/throw", car + R"(,"upgradeType":null})", "400 The request lacks upgradeType"},
        {"test/throw", car + R"(,"upgradeType":6})", "400 The request has a wrong upgradeType"},
        {"test/throw", R"({"userCarId":7})", "400 The request has a wrong userCarId"},
        {"api/game/rewardedad", "{}", "400 The request lacks adType"},
        {"api/game/rewardedad", R"({"adType":"jackpot"})", "400 The request has a wrong adType"},
        {"test/" + id + "/echo/7", "", "400 The request has a wrong eventId"},
        {"test/" + id + "/echo/" + id + "/more", "", "404 There is no such request"},
        {"api/game/club/x", "", "400 The request has a wrong clubId"},
    };
    for (const auto& [path, body, expected] : cases)
        EXPECT_EQ(MessageOf(m_client.Send(path, body)), expected) << path << body;

    const Guid event = Guid::Random();
    EXPECT_EQ(m_client.Ask(kEcho, {event, Guid::Random()})->eventId, event);
}

TEST_F(BackendRequests, AFileComesWithFieldsOrAlone) {
    // One part of a multipart body: the boundary line, a header, an empty line and the text. The
    // closing "--b--" is left to the cases, because one of them has to do without it.
    const auto part = [](const std::string& name, const std::string& text) {
        return "--b\r\nContent-Disposition: form-data; name=\"" + name + "\"\r\n\r\n" + text + "\r\n";
    };
    const std::string form = "multipart/form-data; boundary=\"b\"", hash = part("hash", Sha1Pairs("ghost"));
    // In a form the file needs its hash beside it, and without the closing boundary nothing of the
    // form is accepted. As an octet-stream the whole body is the file, and no hash is asked for.
    // JSON is refused, since this endpoint is declared as a form.
    const std::array<std::string, 3> cases[] = {
        {form, hash + part("file", "ghost") + "--b--\r\n", "409 got ghost"},
        {"application/octet-stream", "ghost", "409 got ghost"},
        {form, part("file", "ghost") + "--b--\r\n", "400 The request lacks hash"},
        {form, hash + part("file", "ghost"), "400 The request can't be read"},
        {"application/json", "{}", "400 The request is no form"},
    };
    for (const auto& [type, body, expected] : cases) {
        HttpRequest request = m_client.MakeRequest(kFileOnly.path, body);
        // Replaces the type that MakeRequest has chosen, because the type decides how the body is
        // taken apart.
        request.headers["content-type"] = type;
        EXPECT_EQ(MessageOf(m_client.Send(request)), expected) << body;
    }
}

TEST_F(BackendRequests, DeveloperPathsAreClosedToPlayers) {
    // Starts the backend again without the developer paths. The table still lists them, so the
    // loop can try each one, and the answer must be the same as for a path that doesn't exist.
    m_client.Restart(false);
    for (const Route& route : m_client.Backend().GetRoutes().All())
        if (route.IsForDevelopers()) {
            EXPECT_EQ(MessageOf(m_client.Send(route.path, "{}")), "404 There is no such request")
                << route.path;
        }
}

// Every route with a handler gets its own keys, with odd values for one or all of them.
TEST_F(BackendRequests, BrokenInputNeverFaultsTheServer) {
    // Wrong types, the limits of int32_t, a number far beyond them, a fraction, quotes inside a
    // text, lists with odd content, and JSON that is never closed.
    const std::string odd[] = {"null",          "true",  "0",    "-1",     "2147483647",
                               "-2147483648",   "1e300", "0.5",  "\"\"",   "\"hardCurrency1\"",
                               "\"' OR 1 --\"", "[]",    "[-1]", "[null]", "{}",
                               "[[[["};
    // A real model and a car that the player owns let requests pass the first checks, so that the
    // odd value in another field is reached.
    const Guid model = CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid;
    const Guid car = m_client.Ask(Api::ClaimFreeStarterCar, {model})->userCar->userCarId;
    // The default value of the field's type as JSON, except where an id of something that exists
    // is needed: keys that begin with userCarId get the car, and carId gets the model.
    const auto plausible = [&](const Field& field) {
        std::string json;
        WriteJson(json, *field.shape, field.shape->make().get());
        if (field.key.starts_with("userCarId")) return "\"" + car.ToString() + "\"";
        return field.key == "carId" ? "\"" + model.ToString() + "\"" : json;
    };
    const CaughtLog log;
    for (const Route& route : m_client.Backend().GetRoutes().All()) {
        // Left out are routes without a handler, those of this fixture, the backend's own debug
        // paths, and the deletion of the user, whose player the later requests still need.
        if (!route.handler || route.path.starts_with("test/") || route.path.starts_with("debug/backend/") ||
            route.path == "api/game/deleteuser")
            continue;
        const std::vector<Field>& fields = route.endpoint->request().fields;
        std::vector<Waiting> batch;
        // Runs one step past the last field. In that extra round no field is broken and the body
        // as a whole is replaced. A request with 2 fields is thus sent 3 times 16, or 48 times.
        for (size_t broken = 0; broken <= fields.size(); ++broken)
            for (const std::string& value : odd) {
                // With adType in front, each field can be added with a leading comma, and the
                // adverts on the shared path reach their own handlers.
                std::string body = R"({"adType":")" + route.adType + "\"";
                for (size_t i = 0; i < fields.size(); ++i)
                    body += ",\"" + fields[i].key + "\":" + (i == broken ? value : plausible(fields[i]));
                // A GET has no body. In the extra round the odd value is the whole body, except
                // for "{}", which stands for the round's one well-formed request with all fields
                // plausible.
                body = route.method == Method::Get                ? ""
                       : broken == fields.size() && value != "{}" ? value
                                                                  : body + "}";
                // The check runs later, inside Run, when this body is gone, so the lambda keeps a
                // copy of it. The route lives in the table and can be held by reference.
                batch.push_back(
                    {m_client.MakeRequest(route.path, body), [&route, body](const HttpReply& reply) {
                         // Refusals are fine here, as they stay below 500. A status of 500 or more
                         // means that the input got through to a fault.
                         EXPECT_LT(reply.status, 500) << route.Name() << " " << body;
                     }});
            }
        m_client.Backend().Run(batch);
    }
}

// ---------------------------------------------------------------- tables and queries

struct KeyRow {
    REGISTERED_VALUE(KeyRow)
    std::string key;
};
DESCRIBE_VALUE(KeyRow) { MEMBER_KEYS(key); }

TEST(BackendTables, TwoSheetsOfOneRowTypeKeepTheirOwnRows) {
    const Tables tables(TORVEX_SOURCE "/content/tables");
    // Both sheets are read as KeyRow. If the rows were kept by type alone, the second call would
    // return the first sheet's.
    EXPECT_NE(tables.Rows<KeyRow>("Fuel")[0].key, tables.Rows<KeyRow>("NewPlayer")[0].key);
    EXPECT_THROW(Tables("nowhere").Rows<KeyRow>("Fuel"), ContentError);
}

TEST(BackendStore, AQueryWithoutAnIndexFails) {
    // The ledger and the items can be searched by player, but not by reason or by kind alone, and
    // those queries must throw instead of reading the whole table.
    Store store(":memory:", true);
    EXPECT_THROW(store.Do("SELECT * FROM ledger WHERE reason = 'race'"), Error);
    EXPECT_THROW(store.Do("SELECT max(number) FROM answered WHERE path = 'a'"), Error);
    EXPECT_THROW(store.Do("DELETE FROM item WHERE kind = 'car'"), Error);
    EXPECT_NO_THROW(store.Do("SELECT * FROM ledger WHERE player = 'a'"));
    // The words in the SQL comment are what lets a full read through. Other tests add them to
    // their own queries for the same reason.
    EXPECT_NO_THROW(store.Do("SELECT * FROM ledger /* full scan */"));
}

}  // namespace
}  // namespace torvex::backend
