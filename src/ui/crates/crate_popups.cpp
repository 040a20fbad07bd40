/*
 * Takes a crate from offer to reveal. The info popup shows the odds and, on a press, either offers
 * the missing keys or asks the manager to buy; the prizes come back later as an event, which opens
 * a reveal on top. When the reveal's animation ends, refunds are shown if there are some, and then
 * both the reveal and the info popup close. The contents popup stands apart and only lists what a
 * crate holds.
 */
#include "ui/crates/crate_popups.h"

#include "core/events/game_event_codes.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/data/wire/prizes.h"
#include "game/popups/shortfall_data.h"
#include "game/shop/loot_crates_manager.h"
#include "ui/crates/crate_lists.h"
#include "ui/crates/crate_tab.h"
#include "ui/crates/crate_widgets.h"
#include "ui/crates/key_chips.h"
#include "ui/kit/elements.h"
#include "ui/kit/frame.h"
#include "ui/kit/palette.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/rewards_panel.h"
#include "ui/rewards/rewards_popups.h"

namespace torvex::game {
namespace {

LocalisationKeys DescriptionOf(LootType type) {
    using enum LocalisationKeys;
    // The default covers bronze and any type without a case of its own.
    switch (type) {
        case LootType::Gold: return LOOT_CRATE_GOLD_LONG_DESCRIPTON;
        case LootType::Silver: return LOOT_CRATE_SILVER_LONG_DESCRIPTON;
        case LootType::Resource: return LOOT_CRATE_RESOURCE_LONG_DESCRIPTON;
        case LootType::Fusion: return LOOT_CRATE_FUSION_LONG_DESCRIPTON;
        default: return LOOT_CRATE_BRONZE_LONG_DESCRIPTON;
    }
}

// With how its keys are won, where they aren't sold.
std::string FullDescriptionOf(LootType type) {
    const std::string& description = Localise(DescriptionOf(type));
    const Currency::Type key = LootCratesManager::KeyOf(type);
    // A key that can be bought needs no hint, so the text ends with the description.
    if (MiniShopPopupData::IsSold(key)) return description;
    return description + "\n" + Localise(MiniShopPopupData::HowToWin(key));
}

Colour ColourOf(LootType type) { return Palette::GetColour(Palette::LootTypeToLootKey(type)); }

}  // namespace

DESCRIBE(LootCratePopupData, VantorPopupData) {}
DESCRIBE(LootCrateInfoPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_frameColour, m_backgroundImage, m_crateImage, m_carImage, m_cashAndGold,
           m_crateIcon, m_description, m_dropRateContainer, m_infoButton, m_lootKeyItem, m_price, m_odds);
    OPERATIONS(OnBuyButtonClicked);
}
DESCRIBE(LootCrateContentsPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_frameColour, m_lootCrateContentsScrollRect);
}
DESCRIBE(LootCrateRewardPopup, VantorScreenBase) { FIELDS(m_rewardsPanel, m_crateImage, m_openCrateImage); }

// ---------------------------------------------------------------- before

void LootCrateInfoPopup::RefreshContent(const Value& payload) {
    // A payload of another kind changes nothing, and the popup keeps what it shows.
    if (!payload.Is<List<Value>>()) return;
    BlurredPopupBase::RefreshContent(payload);
    // Becomes null when the data is missing, which is why the handlers below test it before use.
    m_crate = m_popupData ? m_popupData->m_lootCrate : nullptr;
    if (!m_crate) return;

    m_frameColour->SetColour(ColourOf(m_crate->m_type));
    LoadPicture(m_backgroundImage, CrateBackingOf(m_crate->m_type), ScreenImageFlags::Shop);
    LoadPicture(m_crateImage, CratePictureOf(m_crate->m_type), ScreenImageFlags::Shop);
    ShowTopPrizeOf(*m_crate, m_carImage, m_cashAndGold);
    SetText(m_description, FullDescriptionOf(m_crate->m_type));
    m_crateIcon->Refresh(m_crate->m_type);
    m_dropRateContainer->Refresh(m_crate);
    m_infoButton->RefreshElement(m_crate, Guid());
    m_price->Show(LootCratesManager::KeyOf(m_crate->m_type), m_crate->m_keyPrice);
    // No pity car is passed, so no row is marked as one here; the contents popup does pass it.
    m_odds->Init(m_crate, Guid());
    m_lootKeyItem->Init(m_crate->m_type);
    UpdateKeys();
}

void LootCrateInfoPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    // Owned keys can change while the popup is open, and only their count is redrawn then.
    for (const GameEventCode code : kKeysChangedEvents) SubscribeTo(code, [this] { UpdateKeys(); });
    SubscribeTo(GameEventCode::LootCrates_ReceivedLootCratePrizes, &LootCrateInfoPopup::OnReceivedPrizes);
}

void LootCrateInfoPopup::UpdateKeys() {
    if (m_crate) m_lootKeyItem->RefreshData(LootCratesManager::KeysOwned(m_crate->m_type));
}

void LootCrateInfoPopup::OnBuyButtonClicked() {
    if (!m_crate || RewardsPopup::WasJustOpen()) return;
    // At a price of 10 with 7 keys owned, 3 are missing and get offered. With 10 or more the
    // result is zero or less, and the crate is bought.
    const int32_t missing = m_crate->m_keyPrice - LootCratesManager::KeysOwned(m_crate->m_type);
    if (missing > 0) return OfferKeys(m_crate->m_type, missing);
    Game::LootCratesManager()->BuyLootCrate(m_crate->m_ID, "keys");
}

void LootCrateInfoPopup::OnReceivedPrizes(const Value& payload) {
    // The event carries the prizes first and the refunds second. Refunds may be null and are
    // passed on as such, but without prizes there is nothing to reveal.
    const auto both = payload.If<List<Value>>();
    if (!m_crate || !both || both->Count() < 2) return;
    const Shared<Prizes> prizes = (*both)[0].If<Shared<Prizes>>().value_or(nullptr);
    const Shared<Refunds> refunds = (*both)[1].If<Shared<Refunds>>().value_or(nullptr);
    if (!prizes) return;

    const RewardItemData::Items rewards = LootCratesManager::PrepareReveal(prizes, refunds);
    // These two types use the general rewards popup; the rest get the reveal with the picture of
    // the crate opening.
    if (m_crate->m_type == LootType::Resource || m_crate->m_type == LootType::Fusion)
        RewardsPopupData::Show(rewards, refunds);
    else
        LootCrateRewardPopupData::Show(m_crate->m_type, rewards, refunds);
}

void LootCrateContentsPopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;
    BlurredPopupBase::RefreshContent(payload);
    // The log names what is missing: the popup's data, or the crate inside it.
    if (!m_popupData || !m_popupData->m_lootCrate)
        return Debug::LogError("LootCrateContentsPopup:RefreshContent did not receive a valid {0} object.",
                               m_popupData ? "LootCrateData" : "LootCrateContentsPopup.Data");
    m_frameColour->SetColour(ColourOf(m_popupData->m_lootCrate->m_type));
    m_lootCrateContentsScrollRect->Init(m_popupData->m_lootCrate, m_popupData->m_pityCarGUID);
    // Reported on each refresh with a valid crate, so refreshing an open popup reports again.
    Analytics::CrateContentsViewed(m_popupData->m_lootCrate);
}

// ---------------------------------------------------------------- the reveal

void LootCrateRewardPopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;
    VantorPopupBase::RefreshContent(payload);
    SetActive(m_rewardsPanel, HasRewards());
    // Nothing is closed here; OnHasTransitionedIn deals with a reveal without rewards once the
    // popup is in.
    if (!HasRewards()) return;
    const std::string crate = CratePictureOf(m_popupData->m_lootType);
    LoadPicture(m_crateImage, crate, ScreenImageFlags::Shop);
    // The open picture is found by name, so each crate picture used here needs a counterpart
    // ending in "_open".
    LoadPicture(m_openCrateImage, crate + "_open", ScreenImageFlags::Shop);
    PlaySound(SoundClipNames::CrateAppear);
    m_rewardsPanel->RefreshData(m_popupData->m_rewards);
}

void LootCrateRewardPopup::OnWillTransitionIn() {
    VantorPopupBase::OnWillTransitionIn();
    // Subscribed before OnHasTransitionedIn enables taps, so the end of the animation can't be
    // missed.
    SubscribeTo(GameUIEventCode::LootCrateRewardsAnimationFinished, [this] { ShowRefundsOrClose(); });
}

void LootCrateRewardPopup::OnHasTransitionedIn() {
    VantorPopupBase::OnHasTransitionedIn();
    if (HasRewards())
        m_rewardsPanel->EnableTap();
    else
        ShowRefundsOrClose();
}

void LootCrateRewardPopup::OnBackButton() {
    // Back acts as a tap on the panel and doesn't close the popup, so the refunds can't be skipped
    // this way.
    if (HasRewards()) m_rewardsPanel->OnTapButton();
}

void LootCrateRewardPopup::ShowRefundsOrClose() {
    // The refunds popup takes this as its callback, so it can run later; self is tested in case
    // the reveal is gone by then. The info popup is closed either way.
    const auto close = [self = Ref(this)] {
        if (self) self->Close();
        Navigation::ClosePopup(PopupNames::LootCrateInfoPopup);
    };
    if (m_popupData && HasRefunds(m_popupData->m_refunds))
        RefundedResourcesPopupData::Show(m_popupData->m_refunds, close);
    else
        close();
}

namespace {

Value Sample(const char* crate) {
    return Make<LootCratePopupData>(LootCratesDatabase::GetLootCrateByName(crate));
}

Value SampleReveal() {
    const auto data = Make<LootCrateRewardPopupData>();
    // Needs the crate to be in the database with at least one epic car.
    const Guid car = LootCratesDatabase::GetLootCrateByName("Gold Crate")->m_carEpicData.front().carid;
    data->m_rewards = RewardItemData::Items{Make<RewardItemData>(RewardType::Car, car),
                                            Make<RewardItemData>(RewardType::Gold, 40)};
    return data;
}

// The data are given as functions, so these entries don't read the crate database themselves while
// the array is built.
const ScreenSample kSamples[] = {
    ScreenSample({.name = PopupNames::LootCrateInfoPopup, .data = [] { return Sample("Silver Crate"); }}),
    ScreenSample({.name = PopupNames::LootCrateInfoPopup,
                  .variant = "parts",
                  .data = [] { return Sample("Resource Crate"); }}),
    ScreenSample({.name = PopupNames::LootCrateInfoPopup,
                  .variant = "fusion",
                  .data = [] { return Sample("Fusion Crate"); }}),
    ScreenSample({.name = PopupNames::LootCrateContentsPopup, .data = [] { return Sample("Silver Crate"); }}),
    ScreenSample({.name = PopupNames::LootCrateRewardPopup, .data = SampleReveal}),
};

}  // namespace

}  // namespace torvex::game
