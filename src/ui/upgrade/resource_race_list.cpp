/*
 * Turns a flat list of resource drops into scroll rows and fills the cells from them. Init lays
 * out the rows: a heading without drops for each group, then the group's drops two at a time. A
 * scroll item looks up its row by index in the enclosing scroll rect and hands each drop to an
 * element. The element keeps the race it was last given, and its tap closes the popups before
 * going to that race's screen.
 */
#include "ui/upgrade/resource_race_list.h"

#include "engine/uikit/control.h"
#include "engine/uikit/group.h"
#include "engine/uikit/screens/navigation.h"
#include "engine/uikit/styles.h"
#include "game/base/game.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/splash_screen_data.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/map/race_texts.h"

namespace torvex::game {

DESCRIBE(ResourceRaceEventItem, Component) {
    FIELDS(m_kindImage, m_nameText, m_dropChanceText, m_face, m_padLock, m_eventButton, m_lockedAlphaValue);
    OPERATIONS(OnEventPress);
}
DESCRIBE(ResourceRaceEventScrollRect, VantorScrollRect) {}
DESCRIBE(ResourceRaceEventScrollRectItem, HeadedScrollItem) { FIELDS(m_tierImage, m_elements); }

// The chances are fractions and may come in either order. The finished texts are compared, not the
// floats, so 0.125 and 0.12501 give the single "12.50%", while 0.5 and 0.25 give "25.00%-50.00%".
std::string FormatDropChance(float one, float other) {
    const std::string low = FormatNumber("{0:F2}%", std::min(one, other) * 100),
                      high = FormatNumber("{0:F2}%", std::max(one, other) * 100);
    return low == high ? low : low + "-" + high;
}

void ResourceRaceEventItem::RefreshData(const ResourceDrop& drop) {
    m_race = drop.race;
    const bool isUnlocked = drop.IsUnlocked();
    SetSprite(m_kindImage, SpritesPalette::GetRaceTypeSprite(m_race->RaceEventType()));
    const std::string kind = RaceKindTitle(*m_race);
    // A race whose kind has no title goes by its own name.
    SetText(m_nameText, kind.empty() ? RaceName(*m_race) : kind);
    SetText(m_dropChanceText, drop.chance > 0 ? FormatDropChance(drop.firstChance, drop.chance)
                                              : Localise(Parse<LocalisationKeys>("RESOURCE_DROP_LATER")));
    m_face->SetAlpha(isUnlocked ? 1 : m_lockedAlphaValue);
    SetActive(m_padLock, !isUnlocked);
    SetInteractable(m_eventButton, isUnlocked);
}

void ResourceRaceEventItem::OnEventPress() {
    if (!m_race || AskToSkipFusion()) return;
    const RaceEventPayload& race = *m_race;
    Navigation::CloseAllPopups();
    SplashScreenData::GoToScreen(race.GetSourceScreen(), SplashScreenData::RevealImageType::Daytime,
                                 Make<RaceEventOpenPayload>(race));
}

void ResourceRaceEventScrollRect::Init(const std::vector<ResourceDrop>& drops) {
    m_rows.clear();
    m_startingIndex = -1;
    for (const auto& [carClass, tier, members] : GroupDrops(drops)) {
        // Read before the heading is pushed, so the index is that of the heading itself. Later
        // unlocked groups leave it alone; with none unlocked it stays -1.
        if (m_startingIndex == -1 && Game::UserTierManager()->IsUserTierUnlocked(carClass, tier))
            m_startingIndex = static_cast<int>(m_rows.size());
        m_rows.push_back({carClass, tier});
        for (size_t i = 0; i < members.size(); ++i) {
            // An even index opens a new row: three members give the heading, a row with 0 and 1,
            // and a row with 2.
            if (i % kEventPerDataItem == 0) m_rows.push_back({carClass, tier});
            m_rows.back().drops.push_back(members[i]);
        }
    }
    SetItemCount(static_cast<int>(m_rows.size()));
    RefreshContent();
    if (!m_rows.empty()) Snap(static_cast<float>(m_startingIndex));
}

void ResourceRaceEventScrollRectItem::OnIndexChanged(int index) {
    HeadedScrollItem::OnIndexChanged(index);
    const auto& rows = FindInParents<ResourceRaceEventScrollRect>(Inactive::Too)->Rows();
    // The rows may be fewer than the index asks for; the cell then keeps what it showed.
    if (index < 0 || index >= std::ssize(rows)) return;

    const ResourceDropGroup& row = rows[index];
    const bool isRoad = row.carClass == CarClass::Road;
    ShowAsHeading(row.drops.empty());
    SetSprite(m_tierImage, isRoad ? SpritesPalette::GetTierSprite(row.tier)
                                  : SpritesPalette::GetCarClassIconSprite(row.carClass));
    SetTint(m_tierImage, Styles::GetColour(isRoad ? "white" : "ink"));
    FillRows(m_elements, row.drops,
             [](ResourceRaceEventItem& item, const ResourceDrop& drop) { item.RefreshData(drop); });
}

}  // namespace torvex::game
