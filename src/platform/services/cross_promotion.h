// The publisher's other games, as the more-games page shows them.
#pragma once

#include "engine/render/texture.h"
#include "platform/service.h"
#include "platform/zevo/zevo_manager.h"

namespace torvex::game {

struct GameData {
    REGISTERED_VALUE(GameData)
    static constexpr int32_t kNotPromoted = -1;

    int32_t m_gameIdentifier = kNotPromoted;  // in the promotion network
    std::string m_gameName;
    std::string m_url;        // of a game that isn't promoted
    std::string m_placement;  // only in the history
    Asset<Texture> m_texture;

    bool IsPromoted() const { return m_gameIdentifier > 0; }
};
using GameList = std::vector<GameData>;

class GameCrossPromoManager : public VantorSingleton<GameCrossPromoManager> {
    REGISTERED(GameCrossPromoManager)
public:
    static constexpr const char *kRecommended = "recommended", *kMore = "more", *kCarousel = "carousel",
                                *k_historyPrefsKey = "ZevoGameHistory";

    // Asks for the pictures that are missing. The lists are complete once IsDownloadImageFinished.
    void FetchAllGames();
    bool IsInitialized() const { return m_isInitialized; }
    bool IsDownloadImageFinished() const { return m_isDownloadImageFinished; }
    bool ShowCrossPromo() const { return m_showCrossPromo; }

    // In the order in which the pictures came. The default ones are known without a connection.
    const GameList& RecommendedGames() const { return m_recommendedGames; }
    const GameList& OtherGames() const { return m_otherGames; }
    const GameList& CarouselGames() const { return m_carouselGames; }
    const GameList& DefaultRecommendedGames() const { return m_defaultRecommendedGames; }
    const GameList& DefaultOtherGames() const { return m_defaultOtherGames; }
    const GameList& DefaultCarouselGames() const { return m_defaultCarouselGames; }

    // Whether the promoted games are others than when the player last looked at them.
    bool HasUpdate() const;
    void UpdateZevoGameHistory();  // the player looks

    const Ref<quillmark::zevo::ZevoManager>& PromoManager() const { return m_promoManager; }

    void OnCreate() override;
    void OnStart() override;
    void OnDeveloperPage() override;

private:
    struct Place;  // of the page
    static const std::vector<Place>& Places();

    void OnInitialized();
    Routine DownloadAll();
    Routine FinishAfterTimeout();
    Routine Fetch(size_t place);
    void DownloadPictureOf(const quillmark::zevo::ZevoGameData& game, size_t place);

    Ref<quillmark::zevo::ZevoManager> m_promoManager;
    bool m_isInitialized = false, m_isDownloadImageFinished = false;
    GameList m_recommendedGames, m_otherGames, m_carouselGames;
    int m_downloadImageCount = 0;             // that succeeded
    std::array<int, 3> m_pendingDownloads{};  // by place
    bool m_showCrossPromo = true;
    GameList m_defaultRecommendedGames, m_defaultOtherGames, m_defaultCarouselGames;
    GameList m_zevoGames;                 // all promoted ones, by their ids
    std::optional<GameList> m_seenGames;  // by the player, the last time; only their names count
    bool m_isUpdateSeen = false;          // in this run
};

}  // namespace torvex::game
