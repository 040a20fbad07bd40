/*
 * Answers requests for news from the News table, whose rows are read as NewsRow. ServeCampaigns
 * takes the wanted ids from a JSON request, picks the rows that match and turns each into a record
 * through ToRecord and AddTarget. The picture addresses in a record lead back to the host it was
 * given, and ServeNewsPicture answers to the names that ToRecord puts into them.
 */
#include "backend/news.h"

#include "backend/call.h"
#include "core/json.h"
#include "core/time_text.h"

namespace torvex::backend {
namespace {

struct NewsRow {
    REGISTERED_VALUE(NewsRow)
    std::string id;
    int32_t version = 0;  // a higher one is news again
    std::string activated, intent, ctaType, target;
    std::string title, text, button, titleDe, textDe, buttonDe;
};
DESCRIBE_VALUE(NewsRow) {
    MEMBER_KEYS(id, version, activated, intent, ctaType, target, title, text, button, titleDe, textDe,
                buttonDe);
}

const std::vector<NewsRow>& AllNews(const Tables& tables) { return tables.Rows<NewsRow>("News"); }

// What its button opens: a page of this server, or an article of the help desk.
void AddTarget(JsonObject& record, const NewsRow& news, const std::string& host) {
    record.Set("ctaType", news.ctaType);
    if (news.ctaType == "Helpshift") record.Set("helpshiftID", news.target);
    if (news.ctaType == "External") record.Set("externalUrl", "http://" + host + "/" + news.target);
}

JsonObject ToRecord(const NewsRow& news, const std::string& host) {
    const std::string pictures = "http://" + host + "/campaigns/v1/pictures/";
    // The id doubles as the name of the big picture, and with _small behind it as that of the
    // small one. ServeNewsPicture expects the same suffix, so both have to change together. The
    // activation date must be one that ParseIso can read, since its value is taken without a
    // check.
    JsonObject record{{"id", news.id},
                      {"name", news.id},
                      {"campaignVersion", news.version},
                      {"assetUrl", pictures + news.id},
                      {"thumbnailUrl", pictures + news.id + "_small"},
                      {"intent", news.intent},
                      {"scheduleType", "Continuous"},
                      {"timeActivated", ToJavaTimestamp(DateTime::ParseIso(news.activated).value())},
                      {"messageLocales", JsonObject{{"titleen", news.title},
                                                    {"titlede", news.titleDe},
                                                    {"en", news.text},
                                                    {"de", news.textDe},
                                                    {"buttonen", news.button},
                                                    {"buttonde", news.buttonDe}}}};
    AddTarget(record, news, host);
    return record;
}

List<Value> WantedIds(const std::string& request) {
    try {
        return ParseAnyJson(request).As<JsonObject>()["campaignIds"].As<List<Value>>();
    } catch (const Error&) {
        Refuse(400, "Expected a list of campaign ids");
    }
}

}  // namespace

HttpReply ServeCampaigns(const Tables& tables, const std::string& request, const std::string& host) {
    const List<Value> ids = WantedIds(request);
    std::vector<Value> found;
    // Goes through the table and not through the request, so the answer has the table's order: the
    // ids c, a, a and x with rows a, b and c give a and then c. An unknown id adds nothing and is
    // no error.
    for (const NewsRow& news : AllNews(tables))  // each once, however often it is asked for
        if (std::ranges::any_of(ids, [&](const Value& id) { return id.If<std::string>() == news.id; }))
            found.push_back(ToRecord(news, host));
    return {200, ToJson(List<Value>(std::move(found))), "application/json"};
}

HttpReply ServeNewsPicture(const Tables& tables, const std::string& name) {
    const bool isKnown = std::ranges::any_of(
        AllNews(tables), [&](const NewsRow& news) { return name == news.id || name == news.id + "_small"; });
    // A name gets to NewsPicture only when it belongs to a row. An unknown name and a row without
    // a picture end in the same 404.
    const auto picture = isKnown ? tables.NewsPicture(name) : std::nullopt;
    if (!picture) Refuse(404, "There is no such picture");
    return {200, *picture, "image/png"};
}

}  // namespace torvex::backend
