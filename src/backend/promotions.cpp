#include "backend/promotions.h"

#include "backend/call.h"
#include "core/json.h"

namespace torvex::backend {
namespace {

struct Game {
    int id;
    const char *name, *key;  // the key names its pictures and its page
    std::vector<std::string> placements;
};

const std::vector<Game>& Games() {
    static const std::vector<Game> games{
        {11, "Gullwick Tugs", "gullwick", {"carousel", "recommended"}},
        {12, "Marrowby Kites", "marrowby", {"carousel", "recommended"}},
        {13, "Tramvelda", "tramvelda", {"carousel", "recommended"}},
        {14, "Pebblehop Post", "pebblehop", {"more"}},
        {15, "Orla's Lanterns", "orla", {"more"}},
        {16, "Bristlebury", "bristlebury", {"more"}},
    };
    return games;
}

std::string PercentEncoded(const std::string& address) {
    std::string text;
    for (const char c : address)
        text += std::isalnum(static_cast<unsigned char>(c))
                    ? std::string(1, c)
                    : Format("%{0:X2}", static_cast<unsigned char>(c));
    return text;
}

}  // namespace

HttpReply ServePromotedGames(const std::string& host) {
    JsonObject features = JsonObject::New();
    for (const char* placement : {"carousel", "recommended", "more"}) {
        const List<Value> promoted = List<Value>::New();
        for (const Game& game : Games()) {
            if (std::ranges::find(game.placements, placement) == game.placements.end()) continue;
            const std::string picture = "http://" + host + "/promotions/v1/pictures/" + game.key;
            promoted.Add(JsonObject{{"d", game.name},
                                    {"gh", game.id},
                                    {"creatives", JsonObject{{"icon", PercentEncoded(picture + "_icon")},
                                                             {"carousel_ph", PercentEncoded(picture)}}},
                                    {"custom", JsonObject{{"page", std::string("pages/") + game.key}}}});
        }
        features.Set(placement, promoted);
    }
    return {200, ToJson(JsonObject{{"featureMap", features}, {"xpromoId", "local"}}), "application/json"};
}

HttpReply ServeGamePicture(const Tables& tables, const std::string& name) {
    const bool isKnown = std::ranges::any_of(Games(), [&](const Game& game) {
        return name == game.key || name == std::string(game.key) + "_icon";
    });
    const auto picture = isKnown ? tables.GamePicture(name) : std::nullopt;
    if (!picture) Refuse(404, "There is no such picture");
    return {200, *picture, "image/png"};
}

}  // namespace torvex::backend
