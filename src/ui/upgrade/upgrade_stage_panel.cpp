/*
 * Shows one part's stage as ready to start, installing or at its maximum, and carries out the
 * buttons of each state. RefreshData notes the type and draws everything; UpdateTimers then
 * redraws only what passing time changes. The timer and the purchase handlers fetch the part again
 * through Part() instead of relying on what was drawn. A purchase that asks first fetches it once
 * more after the answer, since the state may have moved on meanwhile.
 */
#include "ui/upgrade/upgrade_stage_panel.h"

#include "core/time_text.h"
#include "engine/uikit/control.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/navigation.h"
#include "game/base/game.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/user_car_manager.h"
#include "game/player/ftue_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "ui/kit/elements.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/upgrade/part_toggles.h"
#include "ui/upgrade/purchases.h"
#include "ui/upgrade/resource_popups.h"

namespace torvex::game {

using Key = LocalisationKeys;

DESCRIBE(UpgradeStagePanel, Component) {
    FIELDS(m_typeLabel, m_levelLabel, m_stageLevelIndicators, m_gain, m_currentPPLabel, m_nextLevelPPLabel,
           m_timeLabel);
    FIELDS(m_upgradingPanel, m_noResourcesNeeded, m_resources, m_startPrice, m_installingPanel,
           m_finishPrice);
    FIELDS(m_maxLevelPanel, m_maxLevelFusePanel, m_maxLevelSkipFusePanel, m_fuseDescription, m_fuseButton);
    OPERATIONS(OnStartUpgradeButtonClicked, OnFinishUpgradeButtonClicked, OnTransitionToFusionScreenClicked,
               OnSkipFusionClicked);
}

// ---------------------------------------------------------------- drawing

void UpgradeStagePanel::RefreshData(const PartUpgrade& part) {
    m_upgradeType = part.type;
    // The maximum rules out installing, so at most one of the two panels set below is active.
    const bool isAtMaximum = part.IsAtMaximum(), isInstalling = !isAtMaximum && part.IsInstalling();
    SetText(m_typeLabel, NameOfPart(part.type));
    // Levels count from zero, so level 0 reads "1".
    SetText(m_levelLabel,
            isAtMaximum ? Localise(Key::CAR_UPGRADE_STAGE_MAX) : std::to_string(part.level + 1));
    SetActive(m_gain, !isAtMaximum);
    SetText(m_currentPPLabel, FormatAmount(CarDataUtils::CalculatePP(part.userCar)));
    SetText(m_nextLevelPPLabel, FormatAmount(CarDataUtils::CalculateNextUpgradePP(part.userCar)) + " PP");
    SetActive(m_upgradingPanel, !isAtMaximum && !isInstalling);
    SetActive(m_installingPanel, isInstalling);
    ShowMaximum(part);
    ShowPips(part);

    // The generator exists only while an installation is on show. It has to be set before
    // ShowInstalling, which dereferences it, and the finish button and the timer take its absence
    // to mean there is nothing to skip.
    m_costToSkipGenerator.reset();
    if (isInstalling) {
        m_costToSkipGenerator.emplace(static_cast<float>(part.TimeLeft().TotalSeconds()));
        ShowInstalling(part);
    } else if (!isAtMaximum) {
        ShowReady(part);
    }
}

// Fills the pips up to the present level, and the next one by the share already installed. At
// level 2 of 5 with an installation running, pips 0 to 2 are full, 3 is partly filled, 4 is empty
// and further ones are hidden with their parents.
void UpgradeStagePanel::ShowPips(const PartUpgrade& part) {
    for (int32_t level = 0; const Ref<Image>& pip : m_stageLevelIndicators) {
        const bool isInWork = part.IsInstalling() && level == part.level + 1;
        pip->GetNode()->Parent()->SetActive(level < part.numLevels);
        pip->SetFill(level <= part.level ? 1 : isInWork ? part.InstalledShare() : 0);
        ++level;
    }
}

void UpgradeStagePanel::ShowReady(const PartUpgrade& part) {
    // Dereferenced unchecked, so this may only be called below the maximum, as RefreshData does.
    const UpgradeStage& stage = *part.NextStage();
    if (PartUpgrade::IsTutorialUpgradePending())
        m_startPrice->ShowPrice(Localise(Key::PRODUCT_FREE));
    else
        m_startPrice->Show(Currency::Type::Cash, stage.StartUpgradeCash);
    // The delivery time is in minutes: 90 becomes 5400 seconds, and anything under one minute
    // reads as instant.
    SetText(m_timeLabel, stage.DeliveryTime < 1
                             ? Localise(Key::INSTANT)
                             : ToLongString(Duration::FromSeconds(stage.DeliveryTime * 60.0)));

    const std::vector<ResourceNeed> needs = part.Needs();
    SetActive(m_noResourcesNeeded, needs.empty());
    FillRows(m_resources, needs, [](UpgradeScreenResourceItem& view, const ResourceNeed& need) {
        view.RefreshData(need.resource->id, need.needed);
    });
}

void UpgradeStagePanel::ShowInstalling(const PartUpgrade& part) {
    SetText(m_timeLabel, ToLongString(part.TimeLeft()));
    m_finishPrice->Show(Currency::Type::Gold, part.SkipPrice(*m_costToSkipGenerator));
    // Drawn again here because the pip in work grows with the time, and the timer comes through
    // this method alone.
    ShowPips(part);
}

// At the maximum exactly one of the three panels shows: a running fusion goes first, then the
// offer to fuse, then the plain maximum for a car that has no next one. Below the maximum all
// three are off, so it can be called for any part.
void UpgradeStagePanel::ShowMaximum(const PartUpgrade& part) {
    const bool isFusing = part.userCar->isWaitingForFusionTimer(Game::ServerUtcDateTime());
    const bool canFuse = part.car->FuseNextCarId.IsValid(),
               isInWorkshop = part.userCar->anyUpgradeTimerActive();
    SetActive(m_maxLevelSkipFusePanel, part.IsAtMaximum() && isFusing);
    SetActive(m_maxLevelFusePanel, part.IsAtMaximum() && !isFusing && canFuse);
    SetActive(m_maxLevelPanel, part.IsAtMaximum() && !isFusing && !canFuse);
    SetText(m_fuseDescription, Localise(isInWorkshop ? Key::CAR_UPGRADE_FINISH_INSTALLING_UPGRADES_TO_FUSE
                                                     : Key::CAR_UPGRADE_FUSE_TO_INCREASE_PP));
    // Any running upgrade timer on the car holds back the fusion, not just one on this part.
    SetInteractable(m_fuseButton, !isInWorkshop);
}

// The end of an installation is the garage's to find; that of a fusion is noticed here.
void UpgradeStagePanel::UpdateTimers() {
    // Lets one redraw through each second of real time, however often it is called.
    if (Clock::RealTime() < m_nextUpdateTime) return;
    m_nextUpdateTime = Clock::RealTime() + 1;
    const std::optional<PartUpgrade> part = Part();
    if (!part) return;
    // A fusion that runs out changes which panel applies, so the choice is made again. A part that
    // is ready to start has nothing that runs with time and is left alone.
    if (part->IsAtMaximum())
        ShowMaximum(*part);
    else if (part->IsInstalling() && m_costToSkipGenerator)
        ShowInstalling(*part);
}

// ---------------------------------------------------------------- buttons

void UpgradeStagePanel::OnStartUpgradeButtonClicked() {
    const std::optional<PartUpgrade> part = Part();
    if (!part || part->IsAtMaximum()) return;
    using enum PartUpgrade::StartCheck;
    switch (part->CheckStart()) {
        case Free:
            // The free claim goes to the tutorial's manager and passes by both the price and
            // UpgradeCar.
            return Game::FTUEManager()->ClaimFreeCarUpgrade(part->userCar->userCarId, part->type,
                                                            part->NextStage());
        case Fusing: return OnSkipFusionClicked();
        case ResourcesShort:
            return Navigation::OpenPopup(PopupNames::GetAllRequiredResourcesPopup,
                                         Make<RequiredResourcesPopupData>(part->Needs()));
        case CashShort:
            // Called for its offer alone. The result is dropped, so after getting more cash the
            // player has to press start again.
            return void(HasEnoughOrOfferMore(Currency::Type::Cash, part->NextStage()->StartUpgradeCash));
        case UsesRareResources:
            return AskToConfirm(Key::CONFIRM_PURCHASE_TITLE, Key::CONFIRM_UPGRADE_USE_CAT5_RESOURCES,
                                [panel = Ref(this)] {
                                    // The panel may be gone by the time the player answers, so the
                                    // reference is tested first.
                                    if (panel) panel->StartUpgrade();
                                });
        case Ready: return StartUpgrade();
    }
}

void UpgradeStagePanel::StartUpgrade() {
    // Passes the level to reach, counted from zero: a part at level 2 asks for 3.
    if (const std::optional<PartUpgrade> part = Part())
        Game::UserCarManager()->UpgradeCar(part->userCar->userCarId, part->type, part->level + 1);
}

void UpgradeStagePanel::OnFinishUpgradeButtonClicked() {
    const std::optional<PartUpgrade> part = Part();
    if (!part || !m_costToSkipGenerator) return;
    // The gold is checked before the question, so a player who is short gets the offer and is not
    // asked to confirm.
    if (HasEnoughOrOfferMore(Currency::Type::Gold, part->SkipPrice(*m_costToSkipGenerator)))
        AskToConfirm(Key::CONFIRM_PURCHASE_TITLE, Key::CONFIRM_PURCHASE_UPGRADE, [panel = Ref(this)] {
            if (panel) panel->FinishUpgrade();
        });
}

// Time has passed while the player thought about it.
void UpgradeStagePanel::FinishUpgrade() {
    const std::optional<PartUpgrade> part = Part();
    // The installation may have ended while the question was open; then there is nothing left to
    // skip and nothing is charged.
    if (!part || !part->IsInstalling() || !m_costToSkipGenerator) return;
    // Worked out again from the time now left, and the balance is tested against this figure. The
    // same figure goes to the garage, so it may differ from the one on the button when it was
    // pressed.
    const int32_t price = part->SkipPrice(*m_costToSkipGenerator);
    if (HasEnoughOrOfferMore(Currency::Type::Gold, price))
        Game::UserCarManager()->SkipUpgradeTime(part->userCar->userCarId, part->type, part->NextStage(),
                                                part->level + 1, price);
}

void UpgradeStagePanel::OnTransitionToFusionScreenClicked() {
    Navigation::GoToScreen(ScreenNames::FusionScreen, Game::UserCarManager()->SelectedUserCar());
}

void UpgradeStagePanel::OnSkipFusionClicked() { AskToSkipFusion(); }

}  // namespace torvex::game
