/*
 * Serves small HTML pages, filled from sheet rows, in English or German. ServePage has FindPage
 * look a name up among the rows of "Pages" and then among the promoted games, whose page StorePage
 * puts together. The chosen language's title and text then go into one layout.
 */
#include "backend/pages.h"

#include "backend/call.h"
#include "backend/promotions.h"

namespace torvex::backend {
namespace {

struct PageRow {
    REGISTERED_VALUE(PageRow)
    std::string page;
    std::string title, text, titleDe, textDe;
};
DESCRIBE_VALUE(PageRow) { MEMBER_KEYS(page, title, text, titleDe, textDe); }

// {0} is the language code, {1} the title, used for both the tab and the heading, and {2} the
// text, which may hold markup such as the picture from StorePage.
constexpr const char* kLayout =
    "<!doctype html><html lang=\"{0}\"><meta name=\"viewport\" content=\"width=device-width\">"
    "<title>{1}</title>"
    "<body style=\"font:18px/1.5 sans-serif;max-width:34em;margin:3em auto;padding:0 1em\"><h1>{1}</h1>"
    "<p>{2}</p></body></html>";

// Of another game of the publisher.
PageRow StorePage(const PromotedGame& game) {
    const std::string picture = "<img src=\"/promotions/v1/pictures/" + game.key +
                                "_icon\" alt=\"\" width=\"128\" style=\"border-radius:16px\"><br>";
    return {
        game.key, game.name,
        picture + game.text + " On a phone, the app store opens here; this copy of Torvex Racing has none.",
        game.name,
        picture + game.textDe +
            " Auf dem Telefon öffnet sich hier der App-Store; diese Kopie von Torvex Racing hat keinen."};
}

PageRow FindPage(const Tables& tables, const std::string& name) {
    const std::vector<PageRow>& pages = tables.Rows<PageRow>("Pages");
    // A row of "Pages" wins over a promoted game whose key is the same.
    if (const auto page = std::ranges::find(pages, name, &PageRow::page); page != pages.end()) return *page;
    const std::vector<PromotedGame>& games = PromotedGames(tables);
    if (const auto game = std::ranges::find(games, name, &PromotedGame::key); game != games.end())
        return StorePage(*game);
    Refuse(404, "There is no such page");
}

}  // namespace

HttpReply ServePage(const Tables& tables, const std::string& name, const std::string& languages) {
    const PageRow page = FindPage(tables, name);
    // Only the start counts: "de-AT,en" gives German, while "en,de" and an empty header give
    // English.
    const bool isGerman = languages.starts_with("de");
    return {200,
            Format(kLayout, isGerman ? "de" : "en", isGerman ? page.titleDe : page.title,
                   isGerman ? page.textDe : page.text),
            "text/html; charset=utf-8"};
}

}  // namespace torvex::backend
