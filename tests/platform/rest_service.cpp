// Requests to servers other than the game's backend.
#include "platform/services/rest_service.h"

#include "platform/scripted_server.h"
#include "platform/services/vantor_server.h"

namespace torvex::game {
namespace {

// Serves as both question and answer. An untouched one is sent as miles 0.
struct Mileage : Record {
    REGISTERED(Mileage)
public:
    int32_t miles = 0;
};
DESCRIBE(Mileage, Record) { KEYS("miles", miles); }

// Takes its address and login from fields, so a test can point it at the local port and change the
// login between two requests.
class MileageServer : public VantorServer<MileageServer> {
    REGISTERED(MileageServer)
public:
    std::string GetProductionServerBaseAddress() const override { return address; }
    std::string GetAuthUser() const override { return login; }
    using VantorServer::GetRequest;
    using VantorServer::Post;

    std::string address, login;
};
DESCRIBE(MileageServer, Component) {}

class Rest : public ScriptedServer {
protected:
    Rest() {
        m_server->address = Address();
        // Address ends with a slash, and the service puts one before the path itself. With both,
        // the path would arrive as "/miles" and miss the script for "miles".
        m_server->address.pop_back();
    }
    // Sends and waits for the callback, then gives its outcome as text. A missing answer is
    // written as -1, which keeps it apart from an answer with 0 miles.
    std::string Post(const Shared<Record>& request) {
        std::string result;
        m_server->Post<Shared<Mileage>>(
            request, "miles", [&](bool hasSucceeded, const Shared<Mileage>& answer) {
                result = Format("{0} {1}", hasSucceeded, answer ? answer->miles : -1);
            });
        EXPECT_TRUE(RunUntil([&] { return !result.empty(); }));
        return result;
    }
    const Ref<MileageServer> m_server = MileageServer::Create();
};

TEST_F(Rest, TellsAFailureFromAnEmptyAnswer) {
    // The status alone decides on success, so an empty or unreadable body under 200 is True
    // without an answer. With 500 the 7 could be read but isn't handed on. An unknown key does no
    // harm.
    const struct {
        const char* name;
        int status;
        const char *body, *expected;
    } cases[] = {
        {"an answer", 200, R"({"miles": 7, "unknown": []})", "True 7"},
        {"an empty one", 200, "", "True -1"},
        {"one that can't be read", 200, "<html>", "True -1"},
        {"an error with an answer", 500, R"({"miles": 7})", "False -1"},
    };
    for (const auto& c : cases) {
        Script("miles", c.status, c.body);
        EXPECT_EQ(Post(Make<Mileage>()), c.expected) << c.name;
    }
}

TEST_F(Rest, SendsJsonAndItsLogin) {
    Script("miles", 200);
    // Without a record there is no body, and Post sends a GET. No login is set yet, so the joined
    // text would show any stray header.
    Post(nullptr);
    EXPECT_EQ(
        m_seen.back().method + m_seen.back().Header("content-type") + m_seen.back().Header("authorization"),
        "GET");
    // Basic authentication sends the user and password, joined by a colon, in Base64.
    m_server->login = "Aladdin:open sesame";
    Script("miles", 200);
    Post(Make<Mileage>());
    EXPECT_EQ(m_seen.back().body, R"({"miles":0})");
    EXPECT_EQ(m_seen.back().Header("content-type"), "application/json");
    EXPECT_NE(m_seen.back().Header("authorization").find("Basic QWxhZGRpbjpvcGVuIHNlc2FtZQ=="),
              std::string::npos);
}

TEST_F(Rest, ParametersStandBehindTheAddress) {
    // The server looks its scripts up by the whole path with the query, so the order and the form
    // of the parameters are checked too. A different spelling would miss the script.
    Script("miles?a=1&b=x", 200, R"({"miles": 3})");
    int32_t miles = 0;
    m_server->GetRequest<Shared<Mileage>>({{"a", 1}, {"b", "x"}}, "miles",
                                          [&](const Shared<Mileage>& answer) { miles = answer->miles; });
    // The callback reads the answer without a check for null, so it relies on the scripted body
    // being readable.
    EXPECT_TRUE(RunUntil([&] { return miles == 3; }));
    // No parameters give no question mark either.
    EXPECT_EQ(RestService::FormatQueryParametersString({}), "");
}

}  // namespace
}  // namespace torvex::game
