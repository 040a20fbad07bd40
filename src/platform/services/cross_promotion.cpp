/*
 * Collects the games of a promotion network for its placements and tells whether they changed
 * since the player last looked. OnStart initialises the network, and OnInitialized then builds
 * m_zevoGames, a list without pictures that HasUpdate compares with the stored history.
 * FetchAllGames works apart from that: one Fetch routine per place waits for the network and fills
 * the list of that place with pictures or default games. The download callbacks report to the
 * waiting routines through m_pendingDownloads and m_downloadImageCount.
 */
#include "platform/services/cross_promotion.h"

#include "core/stored_json.h"
#include "engine/devgui/gui.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/promotion_network.h"
#include "platform/services/remote_picture.h"

namespace torvex::game {

using quillmark::zevo::ZevoGameData;
using quillmark::zevo::ZevoManager;

namespace {

// What the player saw last, as it is stored.
struct NSList : Record {
    REGISTERED(NSList)
public:
    GameList m_dataList;
};

// No value means that no history can be read, which HasUpdate takes as new. An empty list is
// different: the player looked and there were no games.
std::optional<GameList> ReadHistory() {
    const std::string text = VantorPlayerPrefs::GetString(GameCrossPromoManager::k_historyPrefsKey);
    try {
        const auto stored = text.empty() ? nullptr : ParseStoredJson<NSList>(text);
        return stored ? std::optional(stored->m_dataList) : std::nullopt;
    } catch (const JsonError&) {
        return std::nullopt;  // then all games are new
    }
}

}  // namespace

DESCRIBE_VALUE(GameData) {
    FIELDS(m_gameIdentifier, m_texture);
    KEYS("m_gameName", m_gameName, "m_url", m_url, "m_placement", m_placement);
}
DESCRIBE(NSList, Record) { KEYS("m_dataList", m_dataList); }
DESCRIBE(GameCrossPromoManager, Component) {
    FIELDS(m_showCrossPromo, m_defaultRecommendedGames, m_defaultOtherGames, m_defaultCarouselGames);
    DEVELOPER_PAGE("More games");
}

// Ties a placement to the two member lists that serve it, so Fetch and the developer page need no
// case for each place.
struct GameCrossPromoManager::Place {
    const char *placement, *creative;  // what the network calls them
    GameList GameCrossPromoManager::*games, GameCrossPromoManager::*defaultGames;
};

const std::vector<GameCrossPromoManager::Place>& GameCrossPromoManager::Places() {
    using Manager = GameCrossPromoManager;
    // The position in this table is also the index into m_pendingDownloads, so a new place needs a
    // counter there.
    static const std::vector<Place> places{
        {kCarousel, "carousel_ph", &Manager::m_carouselGames, &Manager::m_defaultCarouselGames},
        {kRecommended, "icon", &Manager::m_recommendedGames, &Manager::m_defaultRecommendedGames},
        {kMore, "icon", &Manager::m_otherGames, &Manager::m_defaultOtherGames}};
    return places;
}

// ---------------------------------------------------------------- the network

void GameCrossPromoManager::OnCreate() {
    SetInstance();
    m_seenGames = ReadHistory();
}

void GameCrossPromoManager::OnStart() {
    m_promoManager = Find<ZevoManager>();
    if (!m_promoManager)
        return VantorCore::LogError("[GameCrossPromoManager] its template has no ZevoManager");
    m_promoManager->clientId = ZevoManager::Clients::android;
    m_promoManager->environment = ZevoManager::Environments::production;
    // Connected before Initialize, or a network that is ready at once would not be heard.
    m_promoManager->OnInitialized.Add(this, &GameCrossPromoManager::OnInitialized);
    m_promoManager->Initialize();
}

void GameCrossPromoManager::OnInitialized() {
    m_isInitialized = true;
    // The network's list is new, so an earlier look at the games no longer counts.
    m_isUpdateSeen = false;
    m_downloadImageCount = 0;
    m_zevoGames.clear();
    // A game offered at two placements is listed twice. Pictures are counted per placement too, so
    // the two numbers can meet in DownloadAll.
    for (const Place& place : Places())
        for (const ZevoGameData& game : m_promoManager->GetCrossPromoInfo(place.placement))
            m_zevoGames.push_back({game.gameIdentifier, game.gameName, "", place.placement, {}});
    // HasUpdate compares position by position, so without a fixed order the same games in another
    // sequence would look new.
    std::ranges::stable_sort(m_zevoGames, {}, &GameData::m_gameIdentifier);
}

// ---------------------------------------------------------------- lists with their pictures

void GameCrossPromoManager::FetchAllGames() { Start("DownloadAll", DownloadAll()); }

Routine GameCrossPromoManager::DownloadAll() {
    for (size_t i = 0; i < Places().size(); ++i) Start(Format("Fetch {0}", i), Fetch(i));
    Start("Timeout", FinishAfterTimeout());
    // Ends when each game has its picture or the time is up. Both counts are 0 before the network
    // is ready, hence the check for 0. A failed picture isn't counted: with 4 of 5 loaded, the
    // timer ends the wait.
    co_await Until([self = Ref(this)] {
        return self->m_isDownloadImageFinished ||
               (self->m_downloadImageCount != 0 &&
                self->m_downloadImageCount == std::ssize(self->m_zevoGames));
    });
    m_isDownloadImageFinished = true;
}

// Ends the wait but not the downloads; a picture that comes later is still added to its list.
Routine GameCrossPromoManager::FinishAfterTimeout() {
    co_await Seconds(10);
    m_isDownloadImageFinished = true;
}

Routine GameCrossPromoManager::Fetch(size_t index) {
    // Waiting for open downloads keeps a second call from asking for the same pictures. It then
    // finds the filled list and stops, or tries again if all of them failed.
    co_await Until(
        [self = Ref(this), index] { return self->m_isInitialized && self->m_pendingDownloads[index] == 0; });
    const Place& place = Places()[index];
    GameList& list = this->*place.games;
    if (!list.empty()) co_return;  // once in a run
    if (!VantorCore::IsInternetAvailable()) {
        VantorCore::LogError("[GameCrossPromoManager] Network not reachable.");
        list = this->*place.defaultGames;
        co_return;
    }
    const std::vector<ZevoGameData> games = m_promoManager->GetCrossPromoInfo(place.placement);
    // With no games on offer the loop below does nothing, and the default games stay in the list.
    if (games.empty()) list = this->*place.defaultGames;
    for (const ZevoGameData& game : games) DownloadPictureOf(game, index);
}

void GameCrossPromoManager::DownloadPictureOf(const ZevoGameData& game, size_t index) {
    // Counted before the request, so the callback never lowers a counter that wasn't raised.
    ++m_pendingDownloads[index];
    DownloadPicture(
        quillmark::zevo::DecodeUrl(game.getCreative(Places()[index].creative), true),
        [self = Ref(this), index, id = game.gameIdentifier, name = game.gameName](
            const Shared<Texture>& picture, const std::string& error) {
            if (!self) return;
            // Lowered before the picture is checked, so a failed download doesn't block the next
            // Fetch of this place.
            --self->m_pendingDownloads[index];
            if (!picture)
                return VantorCore::LogError("[GameCrossPromoManager] Download Image Error: " + error);
            ((*self).*Places()[index].games).push_back({id, name, "", "", picture});
            ++self->m_downloadImageCount;
        });
}

// ---------------------------------------------------------------- what is new

bool GameCrossPromoManager::HasUpdate() const {
    if (m_isUpdateSeen) return false;
    // Only names count: "A, B" against "A, C" is new, while a changed address or picture is not.
    return !m_seenGames ||
           !std::ranges::equal(*m_seenGames, m_zevoGames, {}, &GameData::m_gameName, &GameData::m_gameName);
}

void GameCrossPromoManager::UpdateZevoGameHistory() {
    const auto history = Make<NSList>();
    history->m_dataList = m_zevoGames;
    VantorPlayerPrefs::SetString(k_historyPrefsKey, ToStoredJson(*history));
    // Memory follows the stored history, so HasUpdate needn't read it again.
    m_seenGames = m_zevoGames;
    m_isUpdateSeen = true;
}

// ---------------------------------------------------------------- for developers

void GameCrossPromoManager::OnDeveloperPage() {
    Gui::Label(Format("Initialised: {0}, pictures finished: {1}, something new: {2}", m_isInitialized,
                      m_isDownloadImageFinished, HasUpdate()));
    if (!m_promoManager) return;
    for (const Place& place : Places()) {
        Gui::Space(10);
        Gui::Label(Format("{0}: {1} with a picture", place.placement, (this->*place.games).size()));
        for (const ZevoGameData& game : m_promoManager->GetCrossPromoInfo(place.placement)) {
            // Lives until the end of this pass, so the label and both buttons fall within its row.
            const GuiHorizontal row;
            Gui::Label(Format("{0} {1}, {2}", game.gameIdentifier, game.gameName, game.crossPromoStatus));
            if (Gui::Button("Complete", Width(100)))
                PromotionNetwork::Get()->Complete(game.gameIdentifier, place.placement);
            if (Gui::Button("Claim", Width(100)))
                m_promoManager->AcknowledgeCrossPromoComplete(game.gameIdentifier, place.placement);
        }
    }
    Gui::Space(10);
    if (Gui::Button("Forget what was seen")) {
        VantorPlayerPrefs::DeleteKey(k_historyPrefsKey);
        // The copy in memory and the flag must go as well, or HasUpdate would go on answering from
        // them in this run.
        m_seenGames.reset();
        m_isUpdateSeen = false;
    }
}

}  // namespace torvex::game
