/*
 * Plays the native side of the promotion library: it takes calls by method name, keeps the games'
 * statuses, and sends answers as JSON to the ZevoNativeHandler node. The shared state is m_games.
 * Until OnGames fills it, FindGame finds nothing, so reports about games have no effect. After
 * that a click moves a game from notStarted to started, Complete moves it on to completed, and a
 * claim to claimed. Each change goes through SetStatus, which sends the whole list out again.
 */
#include "platform/services/promotion_network.h"

#include "platform/backend/vantor_backend.h"
#include "platform/device/vantor_core.h"
#include "platform/zevo/zevo_native_handler.h"

namespace torvex::game {

using namespace quillmark::zevo;

DESCRIBE(PromotionNetwork, Component) {}

void PromotionNetwork::OnCreate() {
    SetInstance();
    ZevoNativeHandler::SetNativeClass(
        [self = Ref(this)](const std::string& method, const std::vector<Value>& arguments) {
            if (self) self->Call(method, arguments);
        });
}

void PromotionNetwork::OnDestroy() { Http::Cancel(m_request); }

void PromotionNetwork::Call(const std::string& method, const std::vector<Value>& arguments) {
    if (method == ZevoNativeHandler::NATIVE_INITIALIZE_METHOD_NAME) {
        // A repeated initialize is answered from the list in hand. The first one gets its answer
        // later, from OnGames.
        if (m_games)
            Answer("HandleOnInitializeComplete", *m_games);
        else
            Start("FetchGames", FetchGames());
        return;
    }
    if (arguments.size() != 2) return;  // nothing here rests while the game does
    const ZevoGameData* game = FindGame(arguments[0].As<int32_t>());  // the placement is for statistics
    if (!game) return VantorCore::LogWarning("PromotionNetwork: an unknown game was reported");
    if (method == ZevoNativeHandler::NATIVE_CLICK_METHOD_NAME) {
        OpenPageOf(*game);
        // A further click opens the page again but can't set a completed or claimed game back to
        // started.
        if (game->crossPromoStatus == Status::notStarted) SetStatus(game->gameIdentifier, Status::started);
    } else if (method == ZevoNativeHandler::NATIVE_CLAIM_METHOD_NAME) {
        // A second claim finds claimed and changes nothing; completedBeforeStart can't be claimed
        // either.
        if (game->crossPromoStatus == Status::completed) SetStatus(game->gameIdentifier, Status::claimed);
    }
}

// Until the backend gives them.
Routine PromotionNetwork::FetchGames() {
    constexpr double kSecondsBetweenTries = 30;
    while (!m_games) {
        if (VantorBackend::Get()->HasClient()) {
            // Drops the try of 30 seconds ago. Otherwise its ticket would be overwritten and
            // OnDestroy could no longer cancel it.
            Http::Cancel(m_request);
            m_request = Http::Send({VantorBackend::Get()->Client().Host() + kGames},
                                   [self = Ref(this)](const HttpResponse& response) {
                                       if (self) self->OnGames(response);
                                   });
        }
        co_await RealSeconds(kSecondsBetweenTries);
    }
}

void PromotionNetwork::OnGames(const HttpResponse& response) {
    if (!response.IsGood())
        return VantorCore::LogWarning(
            Format("PromotionNetwork: no games: status {0} {1}", response.status, response.error));
    m_games = ZevoUtils::DecodeMessage<ZevoFeaturesData>(response.body);
    Answer("HandleOnInitializeComplete", *m_games);
}

void PromotionNetwork::OpenPageOf(const ZevoGameData& game) const {
    VantorCore::ShowWebPage(VantorBackend::Get()->Client().Host() + game.getCustom("page"));
}

void PromotionNetwork::Complete(int32_t gameId, const std::string& placement) {
    const ZevoGameData* game = FindGame(gameId);
    if (!game || game->crossPromoStatus >= Status::completed) return;
    // Read before SetStatus, because game points into the list that SetStatus changes.
    const bool wasStarted = game->crossPromoStatus == Status::started;
    SetStatus(game->gameIdentifier, wasStarted ? Status::completed : Status::completedBeforeStart);
    if (!wasStarted) return;
    const auto completion = Make<ZevoCompletionData>();
    completion->gameIdentifier = gameId;
    completion->placementName = placement;
    Answer("HandleOnComplete", *completion);
}

const ZevoGameData* PromotionNetwork::FindGame(int32_t gameId) const {
    if (!m_games) return nullptr;
    // A game can stand under several placements. The first match is enough, since SetStatus gives
    // all its entries the same status.
    for (const auto& [placement, games] : m_games->features)
        for (const ZevoGameData& game : games)
            if (game.gameIdentifier == gameId) return &game;
    return nullptr;
}

// Wherever the game is shown.
void PromotionNetwork::SetStatus(int32_t gameId, Status status) {
    // Needs m_games. The callers have it, as they come here with a game from FindGame.
    for (auto& [placement, games] : m_games->features)
        for (ZevoGameData& game : games)
            if (game.gameIdentifier == gameId) game.crossPromoStatus = status;
    Answer("HandleOnDataUpdated", *m_games);
}

void PromotionNetwork::Answer(const char* operation, const Record& message) {
    if (const Ref<Node> handler = Node::FindFromRoot("ZevoNativeHandler"))
        handler->Send(operation, ToJson(message));
}

}  // namespace torvex::game
