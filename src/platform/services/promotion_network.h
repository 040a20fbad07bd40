// Takes the place of a phone's promotion library. The local backend says which games there are; their pages open in the
// browser.
#pragma once

#include "engine/net/http.h"
#include "platform/service.h"
#include "platform/zevo/game_data.h"

namespace torvex::game {

class PromotionNetwork : public VantorSingleton<PromotionNetwork> {
    REGISTERED(PromotionNetwork)
public:
    static constexpr const char* kGames = "promotions/v1/games";  // on the backend

    void OnCreate() override;
    void OnDestroy() override;

    // As if the player had done in that game what the promotion asks for. Its reward can then be claimed, once.
    void Complete(int32_t gameId, const std::string& placement);

private:
    using Status = quillmark::zevo::ZevoGameData::Status;

    void Call(const std::string& method, const std::vector<Value>& arguments);
    Routine FetchGames();
    void OnGames(const HttpResponse& response);
    void OpenPageOf(const quillmark::zevo::ZevoGameData& game) const;
    const quillmark::zevo::ZevoGameData* FindGame(int32_t gameId) const;
    void SetStatus(int32_t gameId, Status status);
    static void Answer(const char* operation, const Record& message);

    Shared<quillmark::zevo::ZevoFeaturesData> m_games;
    Http::Ticket m_request = 0;
};

}  // namespace torvex::game
