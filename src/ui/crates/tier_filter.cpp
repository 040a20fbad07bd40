/*
 * Builds a column of tier buttons and keeps one of them selected, with an arrow beside it. The
 * filter's Init makes the buttons and gives them a callback; a tap on a reached tier comes back
 * through it, moves the selection and is announced as TierSelected. Tiers count from 1 while the
 * button list counts from 0.
 */
#include "ui/crates/tier_filter.h"

#include "game/base/game.h"
#include "game/data/races/race_database.h"
#include "game/player/user_tier_manager.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

bool HasReached(int32_t tier) { return Game::UserTierManager()->CurrentCampaignTier() >= tier; }

}  // namespace

DESCRIBE(CrateTierFilterButton, Component) {
    FIELDS(m_tierImage, m_selectedImage, m_lockedImage);
    OPERATIONS(OnButtonClicked);
}
DESCRIBE(CrateFilterElement, Component) { FIELDS(m_tiersParent, m_tierArrow, m_tierButtonPrefab); }

void CrateTierFilterButton::Init(int32_t tier, int32_t selectedTier,
                                 std::function<void(int32_t)> clickCallback) {
    m_tier = tier;
    m_clickCallback = std::move(clickCallback);
    SetSprite(m_tierImage, SpritesPalette::GetTierButtonSprite(tier));
    SetActive(m_lockedImage, !HasReached(tier));
    Select(tier == selectedTier);
}

void CrateTierFilterButton::Select(bool isSelected) { SetActive(m_selectedImage, isSelected); }

// Whether the tier is reached is asked at the tap, so a locked button stays silent without having
// to be disabled.
void CrateTierFilterButton::OnButtonClicked() {
    if (m_clickCallback && HasReached(m_tier)) m_clickCallback(m_tier);
}

void CrateFilterElement::Init(int32_t selectedTier) {
    // Stored before the early return, so the choice is remembered even when no buttons are made.
    m_selectedTier = selectedTier;
    if (!m_tiersParent || !HasReached(selectedTier)) return;
    const int32_t tiers = TierDatabase::InClassTierCount(CarClass::Road);
    EnsureChildren(m_tiersParent, m_tierButtonPrefab, tiers);
    m_tierButtons = m_tiersParent->FindAllInChildren<CrateTierFilterButton>();
    for (int32_t tier = 1; tier <= std::ssize(m_tierButtons); ++tier)
        m_tierButtons[tier - 1]->Init(tier, selectedTier,
                                      [this](int32_t chosen) { OnButtonClicked(chosen); });
    // The arrow copies a button's height, which is settled once layout has run, so it is placed at
    // the end of the frame.
    if (IsActiveAndEnabled()) Start(PlaceArrowAfterLayout());
}

Routine CrateFilterElement::PlaceArrowAfterLayout() {
    co_await EndOfFrame();
    SetTierArrow();
}

// Gives null outside the buttons made: with 5 of them, tiers 0 and 6 have none. Callers must
// check.
Ref<CrateTierFilterButton> CrateFilterElement::ButtonOf(int32_t tier) const {
    return tier >= 1 && tier <= std::ssize(m_tierButtons) ? m_tierButtons[tier - 1] : nullptr;
}

void CrateFilterElement::OnButtonClicked(int32_t tier) {
    // A tap on the tier already chosen sends no event.
    if (tier == m_selectedTier) return;
    if (const auto before = ButtonOf(m_selectedTier)) before->Select(false);
    if (const auto now = ButtonOf(tier)) now->Select(true);
    // Must come before SetTierArrow, which looks up the button of the stored tier.
    m_selectedTier = tier;
    SetTierArrow();
    EventRouter::Route(GameUIEventCode::TierSelected, tier);
}

void CrateFilterElement::SetTierArrow() {
    const Ref<CrateTierFilterButton> button = ButtonOf(m_selectedTier);
    if (!m_tierArrow || !button) return;
    // The arrow slides along y; its x and z stay as they are.
    Vector3 place = m_tierArrow->Position();
    place.y = button->GetNode()->Position().y;
    m_tierArrow->SetPosition(place);
}

}  // namespace torvex::game
