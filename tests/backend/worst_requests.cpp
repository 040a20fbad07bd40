// The rules run on one thread, so a request that takes long holds up everybody. These are the worst that a changed client
// can send.
#include "backend/client.h"
#include "game/data/api/account.h"
#include "game/data/api/clubs.h"
#include "game/data/api/garage.h"
#include "game/data/api/inventory.h"
#include "game/data/api/sync.h"

namespace torvex::backend {
namespace {

using namespace game;

// The 100 bytes held back leave room for what a case wraps around a text that is already full. The
// search for many words adds 82 bytes to its query and still stays under 65,536.
constexpr size_t kLongest = 64 * 1024 - 100;  // the network thread refuses more

// Adds whole copies while another one and the end still leave the body shorter than kLongest, so
// the closing brackets are never cut off.
std::string Repeated(const std::string& text, const std::string& begin, const std::string& end) {
    std::string body = begin;
    while (body.size() + text.size() + end.size() < kLongest) body += text;
    // JSON allows no comma before a closing bracket, so the last copy loses its own. Texts that
    // end otherwise, such as "a ", stay whole.
    if (body.ends_with(',')) body.pop_back();
    return body + end;
}

TEST(BackendBenchmark, NoRequestHoldsUpTheOthers) {
    // Times depend on the machine and its load, so this runs only where TORVEX_BENCH is set.
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    constexpr double kMost = 0.05;  // seconds
    Client client;
    client.LogIn();
    client.Ask(Api::DebugMakeSamplePlayer, {"veteran"});
    // Asked once before the clock starts, or the first case would be charged for the loading as
    // well.
    client.Ask(Api::Sync);  // reads the tables
    const std::string id = "\"" + Guid::Random().ToString() + "\",";
    const auto search = [](const std::string& clause) {
        return Repeated(clause + ",", R"({"locale":"en","fromIndex":0,"maxResults":100,"shouldInclude":[)",
                        R"(],"mustInclude":[]})");
    };
    // One clause of about 32,700 words, while the searches built by the function above repeat a
    // short clause many times.
    const std::string query = Repeated("a ", R"({"match":{"description":{"query":")", R"("}}})");
    struct Case {
        const char *name, *path;
        std::string body;
    };
    // Only the time counts here: the status is printed, but a refusal is as good as an answer if
    // it comes quickly. The deep nest is 65,436 opening brackets of which none is closed.
    const Case cases[] = {
        {"the state of a rich player", "api/game/sync", ""},
        {"a search for many words", "api/game/clubs/search",
         R"({"locale":"en","fromIndex":0,"maxResults":100,"mustInclude":[],"shouldInclude":[)" + query +
             "]}"},
        {"many searches in one", "api/game/clubs/search",
         search(R"({"match":{"description":{"query":"the and of a"}}})")},
        {"an allowed search", "api/game/clubs/search",
         R"({"locale":"en","fromIndex":0,"maxResults":100,"mustInclude":[],"shouldInclude":[)"
         R"({"match":{"description":{"query":"the and of a with for on"}}},{"wildcard":{"name":{"value":"a"}}}]})"},
        {"thousands of resources", "api/game/garage/buyresources",
         R"({"resourceIds":[)" + Repeated(id, "", "") + R"(],"amounts":[]})"},
        {"thousands of augments", "api/game/garage/sellaugments",
         Repeated(id, R"({"userAugmentIds":[)", "]}")},
        {"thousands of events", "api/game/ladder/complete", Repeated(id, R"({"eventIds":[)", "]}")},
        {"thousands of news", "campaigns/v1/getCampaignsById",
         Repeated(R"("welcome",)", R"({"campaignIds":[)", "]}")},
        {"a deep nest", "api/game/topupfuel", std::string(kLongest, '[')},
        {"doubled keys", "api/game/topupfuel", Repeated(R"("a":1,)", "{", "}")},
    };
    for (const Case& c : cases) {
        client.Later(5);  // fuel and boards are worked out again
        // Started after Later, so that only the request itself is measured.
        const Stopwatch watch;
        const HttpReply reply = client.Send(c.path, c.body);
        const double seconds = watch.Seconds();
        std::printf("  %-28s %6.1f ms, %d\n", c.name, seconds * 1e3, reply.status);
        EXPECT_LT(seconds, kMost) << c.name;
    }
}

}  // namespace
}  // namespace torvex::backend
