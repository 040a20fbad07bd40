/*
 * Fills the small widgets that describe a crate: its icon, number of draws, drop rates, single
 * rewards and the info button. The display widgets take their data through a refresh call and
 * write it straight to their labels and images. The info button instead stores what it is given
 * and decides at the tap: a crate opens the contents popup, and without one it goes to a help
 * article.
 */
#include "ui/crates/crate_widgets.h"

#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/navigation.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/garage/user_car_manager.h"
#include "game/shop/loot_crates_manager.h"
#include "platform/services/support.h"
#include "ui/cars/car_card.h"
#include "ui/crates/crate_popups.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(LootBoxInfoButtonElement, Component) {
    FIELDS(m_helpshiftUrl);
    OPERATIONS(OnLootBoxInfoClicked);
}
DESCRIBE(LootCrateIcon, Component) { FIELDS(m_lootType, m_crateIcon); }
DESCRIBE(LootCrateInfoDropRateContainer, Component) { FIELDS(m_numRollsLabel); }
DESCRIBE(LootCrateInfoDropRateElement, Component) { FIELDS(m_dropRateText, m_tierImage); }
DESCRIBE(LootCrateInfoRewardItem, Component) {
    FIELDS(m_panel, m_carPanel, m_itemPanel, m_typeText, m_itemAmountText, m_itemImage, m_itemTierImage,
           m_sprites);
}

// A stored crate takes precedence at the tap, so an article set earlier can stay in place without
// effect.
void LootBoxInfoButtonElement::RefreshElement(const Shared<LootCrateData>& crate, const Guid& pityCar) {
    m_lootCrateData = crate;
    m_pityCarGUID = pityCar;
}

void LootBoxInfoButtonElement::RefreshElement(const std::string& article) {
    // Without this a crate from an earlier refresh would still win at the tap, and the article
    // would not open.
    m_lootCrateData = nullptr;
    m_helpshiftUrl = article;
}

// Goes through the article overload, so it drops a stored crate too.
void LootBoxInfoButtonElement::RefreshElement(LootType type) {
    RefreshElement(Game::LootCratesManager()->GetLootCrateHelpshiftQuestion(type));
}

void LootBoxInfoButtonElement::OnLootBoxInfoClicked() {
    if (m_lootCrateData)
        return Navigation::OpenPopup(PopupNames::LootCrateContentsPopup,
                                     Make<LootCratePopupData>(m_lootCrateData, m_pityCarGUID));
    // Without the support service the tap ends here, and no opening is reported to analytics.
    if (!VantorSupport::Exists()) return;
    VantorSupport::Get()->ShowFAQQuestion(m_helpshiftUrl.empty() ? VantorSupport::kAllQuestions
                                                                 : m_helpshiftUrl);
    Analytics::UI::SocialOpen("HelpshiftLootBoxes");
}

void LootCrateIcon::Refresh() { Refresh(m_lootType); }

void LootCrateIcon::Refresh(LootType type) {
    m_lootType = type;
    // The tint is read on the first refresh and reused, so later pictures are loaded with the same
    // colour whatever the image's tint has become since.
    if (!m_iconColor) m_iconColor = m_crateIcon->Tint();
    std::string name = NameOf(type);
    name[0] = static_cast<char>(std::tolower(name[0]));
    LoadPicture(m_crateIcon, "V4_lootcrate_" + name, ScreenImageFlags::Shop, *m_iconColor);
}

void LootCrateInfoDropRateContainer::Refresh(const Shared<LootCrateData>& crate) {
    // A null crate leaves the label as it was.
    if (!crate) return;
    // One draw has a text of its own; other counts, 0 included, go through the format with the
    // number.
    const auto draws = std::ssize(crate->m_rolls);
    SetText(m_numRollsLabel, draws == 1
                                 ? Localise(Parse<LocalisationKeys>("CRATE_INFO_ONE_ROLL_LABEL"))
                                 : LocaliseFormat(LocalisationKeys::CRATE_INFO_NUM_ROLLS_LABEL, draws));
}

void LootCrateInfoDropRateElement::RefreshData(int32_t tier, float dropRate) {
    // Rounds to whole percents: 0.256 gives "26%" and 0.004 gives "0%". Rounded shares needn't add
    // up to 100, as three of 0.333 show 99 together.
    SetText(m_dropRateText, Format("{0}%", std::llrint(dropRate * 100)));
    SetSprite(m_tierImage, SpritesPalette::GetTierLetterSprite(tier));
}

void LootCrateInfoRewardItem::RefreshData(const std::optional<Data>& data) {
    SetActive(m_panel, data.has_value());
    if (!data) return;
    const bool isCar = data->type == RewardType::Car;
    SetActive(m_carPanel, isCar);
    SetActive(m_itemPanel, !isCar);
    if (!isCar) return RefreshItem(*data);

    // The id may name an owned car or a model, so the player's cars are asked first and the car
    // database second.
    if (const Shared<UserCar> owned = Game::UserCarManager()->GetUserCar(data->id))
        m_carPanel->RefreshData(owned);
    else if (const Shared<CarData> model = CarDatabase::GetByGUID(data->id))
        m_carPanel->RefreshData(model);
    // Read back from the panel, so that one line serves owned cars and models alike; it has to
    // follow the refresh above.
    SetText(m_typeText, m_carPanel->CarData() ? m_carPanel->CarData()->DisplayName : "");
}

void LootCrateInfoRewardItem::RefreshItem(const Data& data) {
    // Parts carry a tier and are counted, so 5 of them read "x5" with a tier picture. For other
    // rewards the amount stands alone and the tier picture is hidden.
    const bool isPart = data.type == RewardType::Resource || data.type == RewardType::Augment;
    SetText(m_typeText, NameOf(data.type));
    SetText(m_itemAmountText, Format(isPart ? "x{0}" : "{0}", data.amount));
    SetSprite(m_itemImage, m_sprites[data.type].Get());
    SetActive(m_itemTierImage, isPart);
    if (isPart) SetSprite(m_itemTierImage, SpritesPalette::GetTierSprite(data.tier));
}

}  // namespace torvex::game
