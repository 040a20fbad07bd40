// The daily popup's page about the publisher's other games: large pictures to swipe through, a list, and small icons.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/layout.h"
#include "engine/uikit/lists/scroll_rect.h"
#include "engine/uikit/widgets/spinner_element.h"
#include "platform/services/cross_promotion.h"
#include "ui/daily/daily_popup.h"

namespace torvex::game {

bool HasNewGames();  // that the player hasn't looked at

class CrossPromoScrollRectItem : public VantorScrollerItem {
    REGISTERED(CrossPromoScrollRectItem)
public:
    void OnPress();

protected:
    void OnIndexChanged(int index) override;

private:
    Ref<RawImage> m_thumbnailImage;
    std::optional<GameData> m_targetPromo;
};

// The games that the network recommends, the last one first.
class CrossPromoScrollRect : public VantorScrollRect {
    REGISTERED(CrossPromoScrollRect)
public:
    void Init(GameList games);
    const GameList& Games() const { return m_promoList; }

private:
    int32_t m_maxRecommendedGames = 5;
    GameList m_promoList;
};

class PromoCarouselItem : public Component {
    REGISTERED(PromoCarouselItem)
public:
    void Init(const GameData& game);
    void OnClick();

private:
    Ref<RawImage> m_image;
    GameData m_promo;
};

// One large picture at a time, with a dot for each. It turns by itself, or follows a swipe.
class PromoCarousel : public Component, public DragTarget {
    REGISTERED(PromoCarousel)
public:
    NESTED_ENUM(LayoutType, int32_t, Vertical, Horizontal)

    void RefreshContent(const GameList& games);
    void MoveToNextPage() { SetSnapTarget(PageBeside(1)); }
    void MoveToPreviousPage() { SetSnapTarget(PageBeside(-1)); }
    void SetSnapTarget(int page);
    int CurrentPage() const { return m_currentIndex; }
    int TotalPages() const { return m_totalPages; }

    void OnUpdate() override;
    bool OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;

private:
    void Init();
    void MakeDots();
    int PageBeside(int step) const;
    void MoveContent(float step);
    void BlendDots(float step);
    void TurnPages(float step);

    LayoutType m_layoutType = LayoutType::Horizontal;
    float m_pageSize = 600;
    float m_swipeThreshold = 0.2f;  // of a page, or pixels in a second of the last movement
    float m_snapSpeed = 8;  // this and the other speeds: the share of the way left that goes in a second
    bool m_carouselMode = false;  // with dots and swiping
    bool m_autoMove = false;
    float m_autoMoveTimer = 5;  // seconds
    Ref<Node> m_dotTemplate, m_dotsContainer;
    Colour m_activeDotColor{1, 0.92156863f, 0.015686275f}, m_inactiveDotColor{0.5f, 0.5f, 0.5f};
    float m_dotColorTransitionSpeed = 5;
    Vector2 m_activeDotSize{20, 10}, m_inactiveDotSize{10, 10};
    float m_dotScalingSpeed = 5;
    float m_maxRotationAngle = 45;  // degrees by which the farthest page is tilted
    float m_rotationSpeed = 5;
    bool m_infiniteLooping = true;
    int32_t m_maxPages = 8;
    Ref<Grid> m_pageGrid;

    GameList m_promos;
    int m_totalPages = 0, m_currentIndex = 0;
    float m_targetPosition = 0;
    float m_autoMoveTimerCountdown = 0;
    std::vector<int> m_displayedItemIndex;  // pages that were reported as seen

    bool m_isDragging = false;
    Vector2 m_dragStartPos{0};
    double m_lastDragTime = 0;  // when it began
    double m_lastMovementTime = 0;
    float m_lastMovement = 0;  // pixels
};

class PromoIconButton : public Component {
    REGISTERED(PromoIconButton)
public:
    void Show(const GameData& game);
    void Hide();
    void OnClick();

private:
    Ref<RawImage> m_gameIcon;
    std::optional<GameData> m_promo;
};

class CrossPromoOverlay : public DailyOverlayBase {
    REGISTERED(CrossPromoOverlay)
public:
    void RefreshContent(const Value& payload) override;

private:
    Routine SetupZevoGameData();
    void SetLoading(bool isLoading);
    void RefreshRecommendGames(const GameList& games);
    void RefreshOtherGames(const GameList& games);
    void RefreshCarousel(const GameList& games);
    static void DebugError(const std::string& message);

    Ref<CrossPromoScrollRect> m_promoEventInfoScrollRect;
    Ref<PromoCarousel> m_promoCarousel;
    std::vector<Ref<PromoIconButton>> m_otherGames;
    Ref<Node> m_loadingOverlay, m_content;  // one of them shows
    Ref<SpinnerElement> m_spinnerElement;
    Ref<GameCrossPromoManager> m_xPromoManager;
};

}  // namespace torvex::game
