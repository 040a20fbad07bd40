#include "backend/news.h"

#include "backend/call.h"
#include "core/json.h"

namespace torvex::backend {
namespace {

struct News {
    std::string id;
    int version;
    double activated;  // seconds since 1970
    const char *title, *titleGerman, *message, *messageGerman;
    const char *article = "", *button = "", *buttonGerman = "";  // of the help desk
};

const News kNews[] = {
    {"welcome", 1, 1'764'547'200, "Welcome to the coast", "Willkommen an der Küste",
     "The harbour is open, the dealer has polished the Coupe, and the fuel is on us today. Go and find out "
     "who "
     "is fast here.",
     "Der Hafen ist offen, der Händler hat das Coupe poliert, und der Sprit geht heute auf uns. Finde "
     "heraus, "
     "wer hier schnell ist."},
    {"ladders", 1, 1'765'152'000, "Ladders go up", "Leitern gehen nach oben",
     "Every win on a ladder is a rung, and the last rung has a boss on it. Bring a car with good brakes.",
     "Jeder Sieg auf einer Leiter ist eine Sprosse, und auf der letzten sitzt ein Boss. Nimm ein Auto mit "
     "guten "
     "Bremsen.",
     "ladders", "Read on", "Lesen"},
};

JsonObject ToRecord(const News& news, const std::string& host) {
    constexpr int64_t kMilliseconds = 1000;
    const std::string pictures = "http://" + host + "/campaigns/v1/pictures/";
    return {{"id", news.id},
            {"name", news.id},
            {"campaignVersion", news.version},
            {"assetUrl", pictures + news.id},
            {"thumbnailUrl", pictures + news.id + "_small"},
            {"intent", "InboxMessage"},
            {"scheduleType", "Continuous"},
            {"ctaType", *news.article ? "Helpshift" : "None"},
            {"helpshiftID", news.article},
            {"timeActivated", static_cast<int64_t>(news.activated) * kMilliseconds},
            {"messageLocales", JsonObject{{"titleen", news.title},
                                          {"titlede", news.titleGerman},
                                          {"en", news.message},
                                          {"de", news.messageGerman},
                                          {"buttonen", news.button},
                                          {"buttonde", news.buttonGerman}}}};
}

}  // namespace

HttpReply ServeCampaigns(const std::string& request, const std::string& host) {
    std::vector<Value> found;
    try {
        const auto ids = ParseAnyJson(request).As<JsonObject>()["campaignIds"].As<List<Value>>();
        for (const News& news : kNews)  // each once, however often it is asked for
            if (std::ranges::any_of(ids, [&](const Value& id) { return id.If<std::string>() == news.id; }))
                found.push_back(ToRecord(news, host));
    } catch (const Error&) {
        Refuse(400, "Expected a list of campaign ids");
    }
    return {200, ToJson(List<Value>(std::move(found))), "application/json"};
}

HttpReply ServeNewsPicture(const Tables& tables, const std::string& name) {
    const bool isKnown = std::ranges::any_of(
        kNews, [&](const News& news) { return name == news.id || name == news.id + "_small"; });
    const auto picture = isKnown ? tables.NewsPicture(name) : std::nullopt;
    if (!picture) Refuse(404, "There is no such picture");
    return {200, *picture, "image/png"};
}

}  // namespace torvex::backend
