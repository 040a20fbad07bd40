#include "backend/pages.h"

#include "backend/call.h"

namespace torvex::backend {
namespace {

struct Page {
    std::string name, title, text;
};

const Page kPages[] = {
    {"terms", "Terms of service",
     "This copy of Torvex Racing runs on your own computer. Cars, cash and gold have no value outside the "
     "game."},
    {"privacy", "Privacy policy",
     "Your progress and settings are stored in the game's data folder on this computer."},
    {"support", "Help and support",
     "If the game can't connect, close it and start it again. When you report a fault, quote the player id "
     "from the settings and attach the file support.txt from the game's data folder."},
    {"crates-bronze", "Bronze crates",
     "Bronze keys open them; races and goals bring some. The list in the shop shows every prize with its "
     "chance."},
    {"crates-silver", "Silver crates",
     "Silver keys open them. They hold more than bronze crates and, now and then, a car. The list in the "
     "shop "
     "shows every prize with its chance."},
    {"crates-gold", "Gold crates",
     "Gold keys open them. They hold the rarest cars and parts. The list in the shop shows every prize with "
     "its chance."},
    {"crates-parts", "Part crates",
     "They hold parts for upgrades. Their keys are won in races and can't be bought."},
    {"crates-fusion", "Fusion crates",
     "They hold what fusions need. Their keys are won in events and can't be bought."},
    {"ladders", "Ladders",
     "Enter a ladder with a car that fits, then race rung by rung. Each race costs a ticket, and tickets come "
     "back with time. Every rung has its own prize, which stays yours when the ladder ends."},
    {"region", "The game in your region",
     "When the service ends in a region, the game says so fourteen days ahead."},
    {"delete-data", "Deleting your data",
     "Deleting the account has removed your progress. To remove the logs too, delete the game's data "
     "folder."},
    {"credits", "Credits",
     "Torvex Racing is built with free libraries and fonts. Their licences come with their packages."},
    {"community", "Community",
     "This copy of the game has no community site. Clubs are the place to meet other drivers."},
    {"update", "A newer game", "Fetch the newest version from where you got this one. Your progress stays."},
};

}  // namespace

HttpReply ServePage(const std::string& name) {
    const auto page = std::ranges::find(kPages, name, &Page::name);
    if (page == std::end(kPages)) Refuse(404, "There is no such page");
    return {200,
            "<!doctype html><html lang=\"en\"><title>" + page->title + "</title><h1>" + page->title +
                "</h1><p>" + page->text + "</p></html>",
            "text/html; charset=utf-8"};
}

}  // namespace torvex::backend
