/*
 * Lists the upgrade resources of one part with the chance that the chosen race drops each.
 * RefreshContent looks up the race's reward, fills the heading and readies the toggles; choosing a
 * toggle runs ShowPart, which rebuilds the rows from the database and the stored reward. Each row
 * can open a popup about its resource.
 */
#include "ui/entry/race_reward_popup.h"

#include "engine/uikit/group.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/races/race_database.h"
#include "ui/entry/race_looks.h"
#include "ui/entry/race_panels.h"
#include "ui/entry/sample_races.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/item_icons.h"
#include "ui/upgrade/resource_popups.h"

namespace torvex::game {

DESCRIBE(RaceRewardResourceItemElement, Component) {
    FIELDS(m_resource, m_dropChanceText, m_canvasGroup, m_resourceImageAlpha);
    OPERATIONS(OnClickedResource);
}
DESCRIBE(RaceRewardPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_toggles, m_resourceItem, m_eventTitle, m_eventTier, m_stage6OnlyInEventsText);
}

void RaceRewardResourceItemElement::RefreshData(const Shared<UpgradeResourcesData>& resource,
                                                float dropChance) {
    m_resourceData = resource;
    if (m_resource) m_resource->RefreshData(resource);
    // The chance is a fraction, so 0.125 reads "12.50%".
    SetText(m_dropChanceText, FormatNumber("{0:F2}%", dropChance * 100));
    // Dimming goes by the chance itself, not by the rounded text: 0.00004 reads "0.00%" yet stays
    // at full strength.
    if (m_canvasGroup) m_canvasGroup->SetAlpha(dropChance > 0 ? 1 : m_resourceImageAlpha);
}

void RaceRewardResourceItemElement::OnClickedResource() {
    if (m_resourceData)
        Navigation::OpenPopup(PopupNames::ResourceInfoPopup, Make<ResourcePopupData>(m_resourceData));
}

void RaceRewardPopup::RefreshContent(const Value& payload) {
    // Other payloads are dropped before the base sees them, so the chosen part and its rows stay.
    if (!payload.Is<List<Value>>()) return;
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData || !m_popupData->m_raceEventPayload) return;

    const RaceEventPayload& race = *m_popupData->m_raceEventPayload;
    // Without an event or a known reward this is null, and ShowPart then gives every resource a
    // chance of 0.
    m_reward = race.RaceEvent() ? RaceEventsDatabase::GetRewardByGUID(race.RaceEvent()->RewardID) : nullptr;
    SetText(m_eventTitle, RaceTitle(race));
    const bool isRoad = race.CarClass() == CarClass::Road;
    SetSprite(m_eventTier, isRoad ? SpritesPalette::GetTierSprite(race.Tier())
                                  : SpritesPalette::GetCarClassIconSprite(race.CarClass()));
    // White leaves the tier picture in its own colours.
    SetTint(m_eventTier, isRoad ? Colour::kWhite : Palette::CarClassIconColor(race.CarClass(), true));

    for (const Ref<UpgradeTypeInventoryToggle>& toggle : m_toggles) {
        // The handlers are set, and m_reward is known, before a toggle is chosen below, because
        // ShowPart needs both.
        toggle->ClickedAction = [this](CarUpgradeType type) { ShowPart(type); };
        toggle->RefreshAmount();
    }
    if (!m_toggles.empty()) m_toggles.front()->Choose();
}

// The best ones of each maker come first.
void RaceRewardPopup::ShowPart(CarUpgradeType type) {
    std::vector<std::pair<Shared<UpgradeResourcesData>, float>> drops;
    for (const auto& [maker, resources] :
         CarUpgradesDatabase::GetResources(type, 0, CarClass::None, Manufacturer::None)) {
        // Marks where this maker's resources begin, so that the sort below leaves the earlier
        // makers alone.
        const auto first = std::ssize(drops);
        for (const Shared<UpgradeResourcesData>& resource : resources)
            drops.emplace_back(resource,
                               m_reward ? m_reward->GetResourceRewardDropChance(resource->id) : 0.0f);
        // Sorts by falling category within the maker: 2, 6, 4 becomes 6, 4, 2. Being stable, it
        // keeps the database's order among equals.
        std::stable_sort(drops.begin() + first, drops.end(),
                         [](const auto& a, const auto& b) { return a.first->category > b.first->category; });
    }
    FillRows<RaceRewardResourceItemElement>(m_resourceItem, "RaceRewardResource", drops,
                                            [](RaceRewardResourceItemElement& cell, const auto& drop) {
                                                cell.RefreshData(drop.first, drop.second);
                                            });

    // The first row holds the highest category of the first maker, and that one is the measure for
    // all makers.
    const int32_t best = drops.empty() ? 0 : drops.front().first->category;
    // If best is 6, one resource of category 6 with a chance above 0 hides the text, whoever its
    // maker is; a likely one of category 5 does not. With no rows at all none_of is true, and the
    // text shows.
    SetActive(m_stage6OnlyInEventsText, std::ranges::none_of(drops, [best](const auto& drop) {
                  return drop.first->category == best && drop.second > 0;
              }));
}

namespace {

const ScreenSample kSample({.name = PopupNames::RaceRewardPopup,
                            .data = [] { return Make<RacePopupData>(SampleRace(RaceEventType::Ladder)); }});

}  // namespace

}  // namespace torvex::game
