#include "backend/pages.h"

#include "backend/call.h"

namespace torvex::backend {
namespace {

struct Text {
    std::string title, body;
};
struct Page {
    std::string name;
    Text english, german;
};

// Of another game of the publisher.
Page StorePage(const std::string& key, const std::string& name, const std::string& english,
               const std::string& german) {
    const std::string picture = "<img src=\"/promotions/v1/pictures/" + key +
                                "_icon\" alt=\"\" width=\"128\" style=\"border-radius:16px\"><br>";
    return {key,
            {name, picture + english +
                       " On a phone, the app store opens here; this copy of Torvex Racing has none."},
            {name, picture + german +
                       " Auf dem Telefon öffnet sich hier der App-Store; diese Kopie von Torvex Racing hat "
                       "keinen."}};
}

const Page kPages[] = {
    {"terms",
     {"Terms of service",
      "This copy of Torvex Racing runs on your own computer. Cars, cash and gold have no value outside the "
      "game."},
     {"Nutzungsbedingungen",
      "Diese Kopie von Torvex Racing läuft auf deinem eigenen Computer. Autos, Geld und Gold haben außerhalb "
      "des Spiels keinen Wert."}},
    {"privacy",
     {"Privacy policy", "Your progress and settings are stored in the game's data folder on this computer."},
     {"Datenschutz",
      "Dein Spielstand und deine Einstellungen liegen im Datenordner des Spiels auf diesem Computer."}},
    {"support",
     {"Help and support",
      "If the game can't connect, close it and start it again. When you report a fault, quote the player id "
      "from the settings and attach the file support.txt from the game's data folder."},
     {"Hilfe",
      "Wenn das Spiel keine Verbindung bekommt, schließ es und starte es neu. Wenn du einen Fehler meldest, "
      "nenne die Spielernummer aus den Einstellungen und häng die Datei support.txt aus dem Datenordner des "
      "Spiels an."}},
    {"crates-bronze",
     {"Bronze crates",
      "Bronze keys open them; races and goals bring some. The list in the shop shows every prize with its "
      "chance."},
     {"Bronzekisten",
      "Bronzeschlüssel öffnen sie; Rennen und Ziele bringen welche. Die Liste im Laden zeigt jeden Preis mit "
      "seiner Chance."}},
    {"crates-silver",
     {"Silver crates",
      "Silver keys open them. They hold more than bronze crates and, now and then, a car. The list in the "
      "shop shows every prize with its chance."},
     {"Silberkisten",
      "Silberschlüssel öffnen sie. Sie enthalten mehr als Bronzekisten und ab und zu ein Auto. Die Liste im "
      "Laden zeigt jeden Preis mit seiner Chance."}},
    {"crates-gold",
     {"Gold crates",
      "Gold keys open them. They hold the rarest cars and parts. The list in the shop shows every prize with "
      "its chance."},
     {"Goldkisten",
      "Goldschlüssel öffnen sie. Sie enthalten die seltensten Autos und Teile. Die Liste im Laden zeigt "
      "jeden Preis mit seiner Chance."}},
    {"crates-parts",
     {"Part crates", "They hold parts for upgrades. Their keys are won in races and can't be bought."},
     {"Teilekisten",
      "Sie enthalten Teile zum Aufrüsten. Ihre Schlüssel gewinnt man in Rennen, kaufen kann man sie nicht."}},
    {"crates-fusion",
     {"Fusion crates", "They hold what fusions need. Their keys are won in events and can't be bought."},
     {"Fusionskisten",
      "Sie enthalten, was man zum Fusionieren braucht. Ihre Schlüssel gewinnt man in Events, kaufen kann man "
      "sie nicht."}},
    {"ladders",
     {"Ladders",
      "Enter a ladder with a car that fits, then race rung by rung. Each race costs a ticket, and tickets "
      "come back with time. Every rung has its own prize, which stays yours when the ladder ends."},
     {"Leitern",
      "Melde dich mit einem passenden Auto an und fahr Sprosse für Sprosse hinauf. Jedes Rennen kostet ein "
      "Ticket, und Tickets kommen mit der Zeit zurück. Jede Sprosse hat ihren eigenen Preis, und der gehört "
      "dir auch, wenn die Leiter endet."}},
    {"region",
     {"The game in your region", "When the service ends in a region, the game says so fourteen days ahead."},
     {"Das Spiel in deiner Region",
      "Wenn der Dienst in einer Region endet, sagt das Spiel vierzehn Tage vorher Bescheid."}},
    {"delete-data",
     {"Deleting your data",
      "Deleting the account has removed your progress. To remove the logs too, delete the game's data "
      "folder."},
     {"Deine Daten löschen",
      "Mit dem Konto ist dein Spielstand gelöscht. Wenn auch die Protokolle weg sollen, lösch den "
      "Datenordner des Spiels."}},
    {"credits",
     {"Credits",
      "Torvex Racing is built with free libraries and fonts. Their licences come with their packages."},
     {"Mitwirkende",
      "Torvex Racing ist mit freien Bibliotheken und Schriften gebaut. Ihre Lizenzen liegen ihren Paketen "
      "bei."}},
    {"community",
     {"Community",
      "This copy of the game has no community site. Other drivers wait in clubs and live events."},
     {"Community",
      "Diese Kopie des Spiels hat keine Community-Seite. Andere Fahrer warten in Clubs und Live-Events."}},
    StorePage("gullwick", "Gullwick Tugs", "Push freighters into a harbour that was never built for them.",
              "Schieb Frachter in einen Hafen, der nie für sie gedacht war."),
    StorePage(
        "marrowby", "Marrowby Kites",
        "Build a kite from what the wind has left on the hill, and fly it higher than the mill.",
        "Bau einen Drachen aus dem, was der Wind am Hügel liegen ließ, und lass ihn höher steigen als die "
        "Mühle."),
    StorePage("tramvelda", "Tramvelda",
              "Lay the tracks of a town that lies on seven hills, and be at the top by the last bell.",
              "Leg die Gleise einer Stadt auf sieben Hügeln und sei beim letzten Läuten oben."),
    StorePage("pebblehop", "Pebblehop Post", "A frog, a river and forty letters that must stay dry.",
              "Ein Frosch, ein Fluss und vierzig Briefe, die trocken bleiben müssen."),
    StorePage("orla", "Orla's Lanterns", "Light the way across the lake, one lantern after the other.",
              "Leuchte den Weg über den See aus, Laterne für Laterne."),
    StorePage("bristlebury", "Bristlebury", "Plant a garden with a hedgehog who knows better.",
              "Leg einen Garten an, mit einem Igel, der es besser weiß."),
    {"update",
     {"A newer game", "Fetch the newest version from where you got this one. Your progress stays."},
     {"Ein neueres Spiel",
      "Hol dir die neueste Version dort, wo du diese her hast. Dein Spielstand bleibt."}},
};

constexpr const char* kLayout =
    "<!doctype html><html lang=\"{0}\"><meta name=\"viewport\" content=\"width=device-width\">"
    "<title>{1}</title>"
    "<body style=\"font:18px/1.5 sans-serif;max-width:34em;margin:3em auto;padding:0 1em\"><h1>{1}</h1>"
    "<p>{2}</p></body></html>";

}  // namespace

HttpReply ServePage(const std::string& name, const std::string& languages) {
    const auto page = std::ranges::find(kPages, name, &Page::name);
    if (page == std::end(kPages)) Refuse(404, "There is no such page");
    const bool isGerman = languages.starts_with("de");
    const Text& text = isGerman ? page->german : page->english;
    return {200, Format(kLayout, isGerman ? "de" : "en", text.title, text.body), "text/html; charset=utf-8"};
}

}  // namespace torvex::backend
