/*
 * Fills the page of other games from the cross promotion manager and handles taps and swipes on
 * it. The overlay's coroutine waits for the pictures, then hands one list each to the scroll rect,
 * the icon buttons and the carousel, with the manager's defaults in place of an empty list. Each
 * of these keeps copies of its games, and taps on all three end in OpenGame(). The carousel is
 * driven by state: turning a page only sets a target and an index, and OnUpdate() moves position,
 * dots and tilt towards them frame by frame.
 */
#include "ui/daily/more_games.h"

#include "core/events/game_event_codes.h"
#include "engine/object/clone.h"
#include "game/base/analytics.h"
#include "platform/device/vantor_core.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

using Report = Analytics::ZevoCrossPromo;

// A promoted game is the network's affair, another one has an address of its own.
void OpenGame(const GameData& game, const std::string& networkPlacement, const std::string& placement) {
    // The two placements serve different receivers: networkPlacement goes to the promotion
    // network, placement to the analytics. The click is reported even if a promoted game finds no
    // network to open it.
    if (!game.IsPromoted())
        OpenWebPage(game.m_url);
    else if (const auto network = GameCrossPromoManager::Get()->PromoManager())
        network->OnCrossPromoClick(game.m_gameIdentifier, networkPlacement);
    Report::PromoButtonClickThrough(game.m_gameName, placement);
}

}  // namespace

DESCRIBE(CrossPromoScrollRectItem, VantorScrollerItem) {
    FIELDS(m_thumbnailImage);
    OPERATIONS(OnPress);
}
DESCRIBE(CrossPromoScrollRect, VantorScrollRect) { FIELDS(m_maxRecommendedGames); }
DESCRIBE(PromoCarouselItem, Component) {
    FIELDS(m_image);
    OPERATIONS(OnClick);
}
DESCRIBE(PromoCarousel, Component) {
    FIELDS(m_layoutType, m_pageSize, m_swipeThreshold, m_snapSpeed, m_carouselMode, m_autoMove,
           m_autoMoveTimer, m_dotTemplate, m_dotsContainer, m_activeDotColor, m_inactiveDotColor,
           m_dotColorTransitionSpeed);
    FIELDS(m_activeDotSize, m_inactiveDotSize, m_dotScalingSpeed, m_maxRotationAngle, m_rotationSpeed,
           m_infiniteLooping, m_maxPages, m_pageGrid);
    OPERATIONS(MoveToNextPage, MoveToPreviousPage);
}
DESCRIBE(PromoIconButton, Component) {
    FIELDS(m_gameIcon);
    OPERATIONS(OnClick);
}
DESCRIBE(CrossPromoOverlay, DailyOverlayBase) {
    FIELDS(m_promoEventInfoScrollRect, m_promoCarousel, m_otherGames, m_loadingOverlay, m_content,
           m_spinnerElement);
}

bool HasNewGames() {
    // Asks whether the manager exists before getting it, so that a mere check for news doesn't
    // depend on the page having been opened.
    if (!GameCrossPromoManager::Exists()) return false;
    const GameCrossPromoManager& games = *GameCrossPromoManager::Get();
    return games.ShowCrossPromo() && games.HasUpdate();
}

// ---------------------------------------------------------------- the page

void CrossPromoOverlay::RefreshContent(const Value& payload) {
    DailyOverlayBase::RefreshContent(payload);
    // The coroutine reads this member, so it must be set before the start.
    m_xPromoManager = GameCrossPromoManager::Create();
    Start("SetupZevoGameData", SetupZevoGameData());
}

Routine CrossPromoOverlay::SetupZevoGameData() {
    if (!m_xPromoManager) {
        DebugError("Zevo Manager not found.");
        co_return;
    }
    if (!m_xPromoManager->IsDownloadImageFinished()) {
        m_xPromoManager->FetchAllGames();
        SetLoading(true);
        // The condition holds its own reference to the manager and doesn't read the overlay's
        // members.
        co_await Until([manager = m_xPromoManager] { return manager->IsDownloadImageFinished(); });
        // Only logged: the page is still filled, and empty lists fall back to the defaults.
        if (!m_xPromoManager->IsInitialized()) DebugError("Zevo Manager not initialized");
    }
    SetLoading(false);
    RefreshRecommendGames(m_xPromoManager->RecommendedGames());
    RefreshOtherGames(m_xPromoManager->OtherGames());
    RefreshCarousel(m_xPromoManager->CarouselGames());
    // Done after the lists are filled. HasNewGames() asks the same HasUpdate().
    if (m_xPromoManager->HasUpdate()) m_xPromoManager->UpdateZevoGameHistory();
    // The wait for the pictures can outlast the overlay, so its opening is announced only if it is
    // still open.
    if (ScreenManager::Get()->IsOverlayOpen(OverlayNames::CrossPromoOverlay))
        EventRouter::Route(GameEventCode::MoreGamesPanelOpened);
}

void CrossPromoOverlay::SetLoading(bool isLoading) {
    SetActive(m_loadingOverlay, isLoading);
    SetActive(m_content, !isLoading);
    if (!m_spinnerElement) return;
    if (isLoading)
        m_spinnerElement->StartSpinner();
    else
        m_spinnerElement->StopSpinner();
}

void CrossPromoOverlay::RefreshRecommendGames(const GameList& games) {
    if (!m_promoEventInfoScrollRect) return DebugError("the recommended list is missing");
    m_promoEventInfoScrollRect->Init(games.empty() ? m_xPromoManager->DefaultRecommendedGames() : games);
}

void CrossPromoOverlay::RefreshOtherGames(const GameList& games) {
    const GameList& shown = games.empty() ? m_xPromoManager->DefaultOtherGames() : games;
    // Goes by the buttons, not the games: surplus games are dropped and surplus buttons hidden.
    // With 4 buttons and 3 games, the last button disappears.
    for (size_t i = 0; i < m_otherGames.size(); ++i) {
        if (!m_otherGames[i])
            DebugError(Format("the button {0} of the other games is missing", i));
        else if (i < shown.size())
            m_otherGames[i]->Show(shown[i]);
        else
            m_otherGames[i]->Hide();
    }
}

void CrossPromoOverlay::RefreshCarousel(const GameList& games) {
    if (!m_promoCarousel) return DebugError("the carousel is missing");
    m_promoCarousel->RefreshContent(games.empty() ? m_xPromoManager->DefaultCarouselGames() : games);
}

void CrossPromoOverlay::DebugError(const std::string& message) {
    VantorCore::LogError("[ZEVO] - CrossPromoOverlay - " + message);
}

// ---------------------------------------------------------------- recommended games

void CrossPromoScrollRect::Init(GameList games) {
    // Cut first, then reversed, so the games at the front of the list survive. With a maximum of
    // 5, A to F become E, D, C, B, A. The inner max() keeps a negative setting from turning into a
    // huge size_t.
    games.resize(std::min(games.size(), static_cast<size_t>(std::max(m_maxRecommendedGames, 0))));
    std::ranges::reverse(games);
    // Has to precede SetItemCount() and RefreshContent(), since rows read Games() when their index
    // changes.
    m_promoList = std::move(games);
    for (const GameData& game : m_promoList) Report::PromoTriggered(game.m_gameName, "recommended");
    SetItemCount(static_cast<int>(m_promoList.size()));
    RefreshContent();
}

void CrossPromoScrollRectItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    const auto list = FindInParents<CrossPromoScrollRect>(Inactive::Too);
    // An index outside the list leaves the row with its previous game.
    if (!list || index < 0 || index >= std::ssize(list->Games())) return;
    m_targetPromo = list->Games()[static_cast<size_t>(index)];
    if (m_thumbnailImage) m_thumbnailImage->SetTexture(m_targetPromo->m_texture.Get());
    SetText(m_itemText, m_targetPromo->m_gameName);
}

void CrossPromoScrollRectItem::OnPress() {
    if (!m_targetPromo) return;
    Report::PromoTriggered(m_targetPromo->m_gameName, "recommended");
    OpenGame(*m_targetPromo, "recommended", "recommended");
}

// ---------------------------------------------------------------- other games

void PromoIconButton::Show(const GameData& game) {
    m_promo = game;
    m_gameIcon->SetTexture(game.m_texture.Get());
    GetNode()->SetActive(true);
}

void PromoIconButton::Hide() {
    // Without a game OnClick() does nothing, so a hidden button can't open the one it showed
    // before.
    m_promo.reset();
    GetNode()->SetActive(false);
}

void PromoIconButton::OnClick() {
    if (m_promo) OpenGame(*m_promo, "more", "more");
}

// ---------------------------------------------------------------- the carousel's pages

void PromoCarouselItem::Init(const GameData& game) {
    m_promo = game;
    GetNode()->SetName(game.m_gameName);
    m_image->SetTexture(game.m_texture.Get());
}

// Here the two placements differ: the network knows this spot by another name than the analytics.
void PromoCarouselItem::OnClick() { OpenGame(m_promo, "carousel_ph", "carousel"); }

void PromoCarousel::RefreshContent(const GameList& games) {
    // An empty list leaves the present pages as they are.
    if (games.empty()) return;
    if (!m_dotsContainer || !m_pageGrid)
        return VantorCore::LogError("[ZEVO] - PromoCarousel - its dots or its grid are missing");
    m_promos = games;
    // Cut before the pages are made, so that pages, dots and m_totalPages agree: 11 games with a
    // maximum of 8 give 8 of each.
    if (std::ssize(m_promos) > m_maxPages) m_promos.resize(static_cast<size_t>(m_maxPages));
    FillRows<PromoCarouselItem>(m_pageGrid->GetNode(), "PromoCarouselPage", m_promos,
                                [](PromoCarouselItem& page, const GameData& game) { page.Init(game); });
    Init();
}

void PromoCarousel::Init() {
    m_totalPages = static_cast<int>(m_promos.size());
    // As many columns as pages puts them all in one row; a single column stacks them.
    m_pageGrid->m_columns = m_layoutType == LayoutType::Horizontal ? m_totalPages : 1;
    m_autoMoveTimerCountdown = m_autoMoveTimer;
    // Needs m_totalPages, without which it returns at once, and must come before MakeDots(), which
    // reads the current index to pick the active dot.
    SetSnapTarget(0);
    if (m_carouselMode) MakeDots();
}

void PromoCarousel::MakeDots() {
    if (!m_dotTemplate)
        return VantorCore::LogError("[ZEVO] - PromoCarousel - it has no template for its dots");
    // Dots from an earlier filling go first, or they would add up.
    for (const Ref<Node>& dot : m_dotsContainer->Children()) Destroy(dot);
    for (int i = 0; i < m_totalPages; ++i) {
        const Ref<Node> dot = Clone(*m_dotTemplate, m_dotsContainer);
        // New dots start at their final size and colour, so nothing blends when the page opens.
        dot->Find<Rectangle>()->size = i == m_currentIndex ? m_activeDotSize : m_inactiveDotSize;
        dot->Find<Graphic>()->SetTint(i == m_currentIndex ? m_activeDotColor : m_inactiveDotColor);
    }
}

// ---------------------------------------------------------------- turning

int PromoCarousel::PageBeside(int step) const {
    // Guards the remainder below against a division by zero.
    if (m_totalPages == 0) return 0;
    const int page = m_currentIndex + step;
    // The total is added because % keeps the sign in C++: one step back from page 0 of 4 gives (-1
    // + 4) % 4 = 3. Without looping, the same step stays at 0.
    return m_infiniteLooping ? (page + m_totalPages) % m_totalPages : std::clamp(page, 0, m_totalPages - 1);
}

void PromoCarousel::SetSnapTarget(int page) {
    if (m_totalPages == 0) return;
    // Accepts pages down to two full rounds below zero: -5 of 4 pages gives (-5 + 8) % 4 = 3.
    // Without looping the page is taken as it is, so callers have to pass a valid one, as
    // PageBeside() does.
    if (m_infiniteLooping) page = (page + 2 * m_totalPages) % m_totalPages;
    // Negative, because the grid moves left to bring later pages into view: page 2 at a size of
    // 600 means -1200.
    m_targetPosition = -m_pageSize * static_cast<float>(page);
    m_currentIndex = page;
    // A page is reported when it first becomes the target; coming back to it doesn't count again.
    if (page >= std::ssize(m_promos) ||
        std::ranges::find(m_displayedItemIndex, page) != m_displayedItemIndex.end())
        return;
    m_displayedItemIndex.push_back(page);
    Report::PromoTriggered(m_promos[static_cast<size_t>(page)].m_gameName, "carousel");
}

void PromoCarousel::OnUpdate() {
    if (m_promos.empty()) return;
    const float step = Clock::Step();
    // The countdown is lowered inside the condition, after the check of m_autoMove, so it stands
    // still when automatic turning is off.
    if (m_autoMove && (m_autoMoveTimerCountdown -= step) <= 0) {
        MoveToNextPage();
        m_autoMoveTimerCountdown = m_autoMoveTimer;
    }
    // While a finger is down, the grid, the dots and the tilt hold still.
    if (m_isDragging) return;
    MoveContent(step);
    BlendDots(step);
    TurnPages(step);
}

void PromoCarousel::MoveContent(float step) {
    float& x = m_pageGrid->Find<Rectangle>()->position.x;
    // Covers a share of the remaining way, so the movement slows towards the end. At a speed of 8,
    // a frame of 0.016 s takes 12.8 % of it: from 0 towards -600, x becomes -76.8. The cap of 1
    // keeps a long frame from overshooting.
    x = Lerp(x, m_targetPosition, std::min(1.0f, step * m_snapSpeed));
}

void PromoCarousel::BlendDots(float step) {
    if (!m_carouselMode) return;
    const float growth = std::min(1.0f, step * m_dotScalingSpeed);
    const float change = std::min(1.0f, step * m_dotColorTransitionSpeed);
    int i = 0;
    for (const Ref<Node>& dot : m_dotsContainer->Children()) {
        // Dots are matched to pages by their order among the children, so the container must hold
        // nothing but dots.
        const bool isCurrent = i++ == m_currentIndex;
        Vector2& size = dot->Find<Rectangle>()->size;
        size += ((isCurrent ? m_activeDotSize : m_inactiveDotSize) - size) * growth;
        const Ref<Graphic> face = dot->Find<Graphic>();
        face->SetTint(Lerp(face->Tint(), isCurrent ? m_activeDotColor : m_inactiveDotColor, change));
    }
}

void PromoCarousel::TurnPages(float step) {
    int i = 0;
    for (const Ref<Node>& page : m_pageGrid->GetNode()->Children()) {
        const float distance = static_cast<float>(std::abs(m_currentIndex - i++));
        // The tilt grows with the distance from the current page, which itself heads for 0. With 4
        // pages and page 0 current, page 3 heads for 45 * 3 / 4 = 33.75 degrees. Pages on both
        // sides tilt the same way, as the distance has no sign.
        const float angle = m_maxRotationAngle * std::min(1.0f, distance / static_cast<float>(m_totalPages));
        page->SetLocalRotation(glm::slerp(page->LocalRotation(), FromEuler({0, 0, angle}),
                                          std::min(1.0f, step * m_rotationSpeed)));
    }
}

// ---------------------------------------------------------------- swiping

bool PromoCarousel::OnDragBegin(const PointerEvent& event) {
    m_isDragging = true;
    m_dragStartPos = event.position;
    m_lastDragTime = Clock::RealTime();
    // Cleared so that the previous swipe's movement can't count for this one.
    m_lastMovement = 0;
    return true;
}

// A finger that rests before it lets go hasn't swiped.
void PromoCarousel::OnDrag(const PointerEvent& event) {
    constexpr double kRest = 0.1;  // seconds
    const double now = Clock::RealTime();
    if (event.delta.x != 0) {
        m_lastMovement = event.delta.x;
        // Only sideways movement counts. After a last step of 12 pixels, an event without any 0.05
        // s later keeps the 12, while one 0.15 s later sets it to 0.
        m_lastMovementTime = now;
    } else if (now - m_lastMovementTime > kRest) {
        m_lastMovement = 0;
    }
}

void PromoCarousel::OnDragEnd(const PointerEvent& event) {
    m_isDragging = false;
    // A full wait starts again, so the page doesn't turn by itself right after the finger lets go.
    if (m_autoMove) m_autoMoveTimerCountdown = m_autoMoveTimer;
    if (!m_carouselMode) return;
    const float way = event.position.x - m_dragStartPos.x;
    // The lower limit avoids a division by zero when a drag ends in the instant it began.
    const auto seconds = static_cast<float>(std::max(Clock::RealTime() - m_lastDragTime, 0.001));
    // Either test is enough to turn the page. By default the way has to exceed 600 * 0.2 = 120
    // pixels; a shorter and slower drag leaves the target unchanged.
    if (std::abs(way) <= m_pageSize * m_swipeThreshold &&
        std::abs(m_lastMovement) / seconds <= m_swipeThreshold)
        return;
    // Dragging to the right pulls the previous page into view, so a positive way goes back.
    if (way > 0)
        MoveToPreviousPage();
    else
        MoveToNextPage();
}

namespace {
const ScreenSample kMoreGamesSample({.name = PopupNames::DailyPopup, .variant = "games", .data = [] {
                                         return Make<DailyPopupData>(OverlayNames::CrossPromoOverlay);
                                     }});
}

}  // namespace torvex::game
