// Pictures of offers: the popup with each kind of contents, and a sheet with the shop's tile of every offer that the
// backend publishes.
#include "game/base/game.h"
#include "game/shop/offers_manager.h"
#include "ui/kit/screen_sample.h"
#include "ui/main/screen_manager.h"
#include "ui/offers/offers_tab.h"

namespace torvex::game {
namespace {

// Running, whatever day it is.
Shared<Offer> Running(const Offer& published) {
    // A copy, so that the manager's own offer keeps its published dates.
    const auto offer = Make<Offer>(published);
    offer->startDate = Game::ServerUtcDateTime();
    // 2.4 days are 207,360 seconds: the countdown starts at 2 days, 9 hours and 36 minutes.
    offer->expiryDate = offer->startDate.AddSeconds(2.4 * 86'400);
    return offer;
}

// By its name in English or German: the backend has translated it.
Value SampleOffer(const std::string& english, const std::string& german) {
    // The first match wins; if neither name is found, the popup's data stays an empty Value.
    for (const auto& [id, offer] : Game::OffersManager()->AllOffers())
        if (offer->name == english || offer->name == german)
            return Make<OfferPopupData>(Running(*offer), Analytics::Offer::Location::Shop);
    return {};
}

Routine DestroyWithScreen(Ref<Node> sheet) {
    // The sheet is instantiated without a parent, so it has to be removed by hand once the screen
    // has closed.
    co_await Until([] { return !ScreenManager::Get()->IsScreenOpen(ScreenNames::EmptyScreen); });
    Destroy(sheet);
}

void ShowEveryTile() {
    constexpr int kColumns = 4;
    constexpr float kScale = 0.3f;
    const Ref<Node> sheet = Instantiate("OfferSheet");
    ScreenManager::Get()->Start(DestroyWithScreen(sheet));
    int index = 0;
    for (const auto& [id, offer] : Game::OffersManager()->AllOffers()) {
        const Ref<Node> tile = Instantiate("OfferTile", sheet);
        tile->SetLocalScale(Vector3(kScale));
        // The columns are centred on zero: 0 to 3 give -405, -135, 135 and 405. The integer
        // division yields the row, each 78 lower, so index 5 lies at (-135, 186).
        tile->Find<Rectangle>()->position =
            Vector2((2 * (index % kColumns) - kColumns + 1) * 135, 264 - index / kColumns * 78);
        // Through Running, so that the tiles of offers outside their published dates count down as
        // well.
        tile->Find<OfferItem>()->Init(Running(*offer), Analytics::Offer::Location::Shop);
        ++index;
    }
}

ScreenSample Popup(const std::string& variant, const std::string& english, const std::string& german) {
    // The names are captured by copy, since the arguments are gone by the time the data is asked
    // for. The offer is looked up only then, not while the static samples are being built.
    return ScreenSample({.name = PopupNames::OfferPopup, .variant = variant, .data = [=] {
                             return SampleOffer(english, german);
                         }});
}

const ScreenSample kPopups[] = {
    Popup("", "Front Row Package", "Startreihen-Paket"),
    Popup("two", "Ninety Minutes to Closing Time", "Noch neunzig Minuten bis Ladenschluss"),
    Popup("odds", "The Crate With Nothing to Hide", "Die Kiste, die nichts verbirgt"),
    Popup("pair", "The Arcobaleno Might Be in There", "Vielleicht ist der Arcobaleno drin"),
    Popup("gift", "Ten Levels, One Parcel", "Zehn Level, ein Paket"),
    Popup("keys", "Weekend Key Ring", "Schlüsselbund fürs Wochenende"),
    Popup("lockbox", "A Present From the Pits", "Gruß vom Boxenteam")};
Routine ScrollToGift() {
    const auto list = [] { return ScreenManager::Get()->GetNode()->FindInChildren<OffersScrollRect>(); };
    // Looks for the list anew on each check, as it may not exist yet. A list that exists still
    // starts with an empty vector, hence the second condition.
    co_await Until([=] { return list() && !list()->Entries().empty(); });
    const auto& entries = list()->Entries();
    // CreateScrollerData puts a gift into every list, so the search finds one.
    const auto gift = std::ranges::find(entries, OffersScrollerItem::ItemType::DailyReward,
                                        &OffersScrollerItem::Data::ItemType);
    list()->Snap(static_cast<float>(gift - entries.begin()));
}

const ScreenSample kGift({.name = ScreenNames::ShopScreen,
                          .variant = "gift",
                          .data = [] { return OverlayNames::ShopOffersOverlay; },
                          .then = [] { ScreenManager::Get()->Start(ScrollToGift()); }});
// The empty screen also sets how long the sheet lives: DestroyWithScreen waits for it to close.
const ScreenSample kSheet({.name = ScreenNames::EmptyScreen, .variant = "offers", .then = ShowEveryTile});

}  // namespace
}  // namespace torvex::game
