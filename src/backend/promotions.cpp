/*
 * Answers two requests from the PromotedGames table: the list of advertised games, grouped by
 * where they are shown, and their pictures. The list names each picture by the game's key, with
 * "_icon" added for the small one, and ServeGamePicture accepts just these names.
 */
#include "backend/promotions.h"

#include "backend/call.h"
#include "core/json.h"

namespace torvex::backend {

DESCRIBE_VALUE(PromotedGame) { MEMBER_KEYS(id, key, name, placements, text, textDe); }

const std::vector<PromotedGame>& PromotedGames(const Tables& tables) {
    return tables.Rows<PromotedGame>("PromotedGames");
}

namespace {

std::string PercentEncoded(const std::string& address) {
    std::string text;
    for (const char c : address)
        text += std::isalnum(static_cast<unsigned char>(c))
                    ? std::string(1, c)
                    : Format("%{0:X2}", static_cast<unsigned char>(c));
    return text;
}

}  // namespace

HttpReply ServePromotedGames(const Tables& tables, const std::string& host) {
    JsonObject features = JsonObject::New();
    // A game appears under each placement that it names. A placement without games still gets its
    // empty list.
    for (const char* placement : {"carousel", "recommended", "more"}) {
        const List<Value> promoted = List<Value>::New();
        for (const PromotedGame& game : PromotedGames(tables)) {
            if (std::ranges::find(game.placements, placement) == game.placements.end()) continue;
            // Built on the request's own host, so the client asks for pictures where it has just
            // reached the server.
            const std::string picture = "http://" + host + "/promotions/v1/pictures/" + game.key;
            promoted.Add(JsonObject{{"d", game.name},
                                    {"gh", game.id},
                                    {"creatives", JsonObject{{"icon", PercentEncoded(picture + "_icon")},
                                                             {"carousel_ph", PercentEncoded(picture)}}},
                                    {"custom", JsonObject{{"page", "pages/" + game.key}}}});
        }
        features.Set(placement, promoted);
    }
    return {200, ToJson(JsonObject{{"featureMap", features}, {"xpromoId", "local"}}), "application/json"};
}

HttpReply ServeGamePicture(const Tables& tables, const std::string& name) {
    // The name is compared with the table before it is used to look up a picture. A known name
    // without a picture ends in the same 404.
    const bool isKnown = std::ranges::any_of(PromotedGames(tables), [&](const PromotedGame& game) {
        return name == game.key || name == game.key + "_icon";
    });
    const auto picture = isKnown ? tables.GamePicture(name) : std::nullopt;
    if (!picture) Refuse(404, "There is no such picture");
    return {200, *picture, "image/png"};
}

}  // namespace torvex::backend
