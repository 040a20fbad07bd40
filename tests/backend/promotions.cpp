// What the backend says of the publisher's other games.
#include "backend/client.h"
#include "core/png.h"

namespace torvex::backend {
namespace {

TEST(PromotedGames, HaveAPageAndPictures) {
    Client client;
    const std::string games = client.Send("promotions/v1/games", "").body;
    // The picture's address stands in the list percent-encoded, as a query value would, so the
    // search text has %3A and %2F where the address has a colon and slashes.
    EXPECT_NE(games.find("http%3A%2F%2Fbackend%2Fpromotions%2Fv1%2Fpictures%2Fgullwick"), games.npos)
        << games;
    const struct {
        const char *path, *type;  // no type: refused
    } cases[] = {{"pages/gullwick", "text/html; charset=utf-8"},
                 {"pages/bristlebury", "text/html; charset=utf-8"},
                 {"promotions/v1/pictures/gullwick", "image/png"},
                 {"promotions/v1/pictures/bristlebury_icon", "image/png"},
                 {"promotions/v1/pictures/bristlebury", ""},  // it has only a small one
                 {"promotions/v1/pictures/../../cars/Pip_City_Thumb", ""}};
    for (const auto& c : cases) {
        const HttpReply reply = client.Send(c.path, "");
        // An empty type begins with its terminating zero, so *c.type is false and the path must
        // get 404.
        EXPECT_EQ(reply.status, *c.type ? 200 : 404) << c.path;
        if (*c.type) EXPECT_EQ(reply.contentType, c.type) << c.path;
        // The test goes by the type that was sent, so a refusal's body is never read as a PNG.
        if (reply.contentType == "image/png") EXPECT_GE(ReadPng(reply.body).width, 256) << c.path;
    }
}

}  // namespace
}  // namespace torvex::backend
