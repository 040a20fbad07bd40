/*
 * Fills the popup that shows one smash crate: its title and pictures, its drop rates and its
 * contents. The crate comes with the popup's data, a small table turns its type into a title and a
 * picture name, and the crate widgets then fill themselves from the same record. The sample at the
 * end takes a crate from the database.
 */
#include "ui/smash_events/crate_info_popup.h"

#include "engine/uikit/localisation/texts.h"
#include "ui/crates/crate_lists.h"
#include "ui/crates/crate_tab.h"
#include "ui/crates/crate_widgets.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(SmashCrateInfoPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_backgroundImage, m_crateImage, m_crateTitle, m_dropRateContainer,
           m_lootCrateContentScroll, m_lootBoxInfoButtonElement);
}

void SmashCrateInfoPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    const Shared<LootCrateData> crate = m_popupData ? m_popupData->m_lootCrate : nullptr;
    // Without a crate nothing below runs, so the widgets keep what they showed before.
    if (!crate) return;

    using Key = LocalisationKeys;
    struct Look {
        LootType type;
        const char* name;
        Key title;
    };
    constexpr Look kLooks[] = {{LootType::Gold, "gold", Key::SMASH_GOLD_CRATE},
                               {LootType::Silver, "silver", Key::SMASH_SILVER_CRATE},
                               {LootType::Bronze, "bronze", Key::SMASH_BRONZE_CRATE}};
    // A type that is not in the table yields its end, which must not be dereferenced, hence
    // isKnown. The title then reads N/A and both pictures stay as they are, but rates and contents
    // are still filled. Gold finds the first row and loads small_crate_gold.
    const auto look = std::ranges::find(kLooks, crate->m_type, &Look::type);
    const bool isKnown = look != std::end(kLooks);
    SetText(m_crateTitle, isKnown ? Localise(look->title) : "N/A");
    if (isKnown) LoadPicture(m_backgroundImage, CrateBackingOf(crate->m_type), ScreenImageFlags::Shop);
    if (isKnown) LoadPicture(m_crateImage, Format("small_crate_{0}", look->name), ScreenImageFlags::Shop);
    if (m_lootBoxInfoButtonElement) m_lootBoxInfoButtonElement->RefreshElement(crate, {});
    if (m_dropRateContainer) m_dropRateContainer->Refresh(crate);
    if (m_lootCrateContentScroll) m_lootCrateContentScroll->Init(crate, {});
}

namespace {

const ScreenSample kSample({.name = PopupNames::SmashCrateInfoPopup, .data = [] {
                                return Value(Make<LootCratePopupData>(
                                    LootCratesDatabase::GetLootCrateByName("Smash Gold Crate")));
                            }});

}  // namespace

}  // namespace torvex::game
