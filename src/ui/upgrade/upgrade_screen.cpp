/*
 * Draws the selected car and one chosen part of it, and redraws them as the garage changes. A
 * toggle sets m_upgradeType, from which the stage panel, stat bars, pictures and augment slots are
 * filled. The events subscribed to on the way in redraw either everything or just the part and the
 * toggles, and the part's state is fetched anew for each drawing rather than kept. While the
 * tutorial upgrade is pending, opening the screen sets the type to the free one, the other toggles
 * are locked, and the back button does nothing as long as a car is selected.
 */
#include "ui/upgrade/upgrade_screen.h"

#include "core/events/game_event_codes.h"
#include "engine/animation/animator.h"
#include "engine/uikit/screens/navigation.h"
#include "engine/uikit/widgets/animated_value_text.h"
#include "game/base/game.h"
#include "game/data/tutorial.h"
#include "game/data/wire/economy.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/user_augments_manager.h"
#include "game/garage/user_car_manager.h"
#include "game/popups/ftue_step_data.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/cars/car_card.h"
#include "ui/cars/car_stat_bars.h"
#include "ui/kit/elements.h"
#include "ui/kit/frame.h"
#include "ui/kit/palette.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/upgrade/augment_slot.h"
#include "ui/upgrade/upgrade_stage_panel.h"

namespace torvex::game {
namespace {

// Preferences that hold whether an introduction is still due. One that was never written counts as
// true, so a new player sees both.
constexpr const char *kAugmentsIntroduction = "Augments_ShowIntroduction",
                     *kResourcesIntroduction = "Resources_ShowIntroduction";

Shared<UserCar> SelectedCar() { return Game::UserCarManager()->SelectedUserCar(); }

// Two steps of the main story, numbered 0 and 1. Only the first is tied to the claiming step; the
// second follows with the message about leaving.
List<Shared<FTUEStepData>> FreeUpgradeLesson() {
    using Messages = std::vector<FTUEStepMessageData>;
    const auto claim = Make<FTUEStepData>(0, 0.5f, Messages{LocalisationKeys::FTUE_CLAIM_FREE_UPGRADE_2});
    const auto leave = Make<FTUEStepData>(1, 2.0f, Messages{LocalisationKeys::FTUE_CLAIM_FREE_UPGRADE_3});
    claim->m_story = leave->m_story = FTUEStory::MainFTUE;
    claim->m_step = FTUEStep::ClaimFreeUpgrade;
    return {claim, leave};
}

// Opens the topic's popup unless it has been shown before, and tells whether it did, so that the
// caller can hold back another one. The preference is cleared before the popup opens, so a second
// call cannot open it again.
bool IntroduceOnce(const char* preference, FTUEInfo topic) {
    if (!VantorPlayerPrefs::GetBool(preference, true)) return false;
    VantorPlayerPrefs::SetBool(preference, false);
    Navigation::OpenPopup(PopupNames::FTUEInfoPopup, Make<FTUEInfoPopupData>(topic));
    return true;
}

}  // namespace

DESCRIBE(UpgradeScreen, BlurredScreenBase) {
    FIELDS(m_carSelectElement, m_carPPLabel, m_upgradeProgressText, m_upgradeProgressBar, m_frames,
           m_toggles);
    FIELDS(m_stagePanel, m_stat_bars, m_upgradeTypeImage, m_upgradeTypeMask, m_partAnimator, m_augmentSlots);
}

// ---------------------------------------------------------------- opening and closing

void UpgradeScreen::RefreshContent(const Value& payload) {
    BlurredScreenBase::RefreshContent(payload);
    // A payload without a type keeps the part that was shown last, which is the intake at first.
    m_upgradeType = Navigation::DataOf(payload).If<CarUpgradeType>().value_or(m_upgradeType);
    // Overrides the payload too: the lesson only works on the part that is given away.
    if (PartUpgrade::IsTutorialUpgradePending()) m_upgradeType = kFreeUpgradeType;

    // Set before Choose below, so that a choice can reach OnToggle. It is OnToggle that draws the
    // part; this method itself only draws the car and its PP.
    for (const Ref<UpgradeToggle>& toggle : m_toggles)
        toggle->ClickedAction = [this](CarUpgradeType type) { OnToggle(type); };
    // The type serves as an index, so m_toggles must follow the order of CarUpgradeType; at()
    // throws if a toggle is missing at that place.
    m_toggles.at(static_cast<size_t>(m_upgradeType))->Choose();
    RefreshCar();
    ShowPP(false);
}

void UpgradeScreen::OnWillTransitionIn() {
    BlurredScreenBase::OnWillTransitionIn();
    // Paired with OnWillTransitionOut, which turns the controls on again.
    SetHubControlsEnabled(false);

    using Event = GameEventCode;
    SubscribeTo(Event::UserCar_CarUpgradeStarted, &UpgradeScreen::OnCarUpgradeStarted);
    SubscribeTo(Event::UserCar_CarUpgradeFinished, &UpgradeScreen::OnCarUpgradeFinished);
    // These redraw the whole screen, yet set the PP without counting up; the count is kept for a
    // finished upgrade.
    for (const Event event : {Event::UserAugment_AugmentEquipped, Event::UserAugment_AugmentUnequipped,
                              Event::UserCar_CarFusionSkipped})
        SubscribeTo(event, [this] {
            RefreshData();
            ShowPP(false);
        });
    // Balances and tutorial steps bear on prices, needs and locked toggles, not on the car, so its
    // header is left as it is.
    for (const Event event : {Event::UserResource_ResourceChanged, Event::UserProfile_CashChanged,
                              Event::UserProfile_GoldChanged, Event::FTUE_StepCompleted})
        SubscribeTo(event, [this] {
            RefreshPart();
            RefreshTogglesData();
        });
    // A second subscription to the same event, because the handler above also serves unequipping,
    // which should not play this sound.
    SubscribeTo(Event::UserAugment_AugmentEquipped, [] { PlaySound(SoundClipNames::ApplyAugment); });
    SubscribeTo(Event::UserAugment_RequestAugmentTransfer, &UpgradeScreen::OnRequestAugmentTransfer);
    SubscribeTo(Event::UserAugment_EmptyUpgradeSlotOpened, [this](const Value& slot) {
        // Remembered for OnRequestAugmentTransfer, whose payload does not name a slot. A payload
        // of another type leaves the former slot in place.
        if (slot.Is<int32_t>()) m_currentOpenedAugmentSlot = slot.As<int32_t>();
    });
}

void UpgradeScreen::OnWillTransitionOut() {
    BlurredScreenBase::OnWillTransitionOut();
    SetHubControlsEnabled(true);
}

void UpgradeScreen::OnOverlaysRefreshed() {
    if (PartUpgrade::IsTutorialUpgradePending())
        Navigation::OpenOverlay(OverlayNames::FTUEUpgradeScreenOverlay, FreeUpgradeLesson());
}

// Without a car there is nothing to claim, and no reason to hold the player here.
void UpgradeScreen::OnBackButton() {
    if (!PartUpgrade::IsTutorialUpgradePending() || !SelectedCar())
        Navigation::GoToScreen(ScreenNames::CarScreen);
}

void UpgradeScreen::OnUpdate() {
    // Called on each update, but the panel holds itself to one redraw a second.
    if (IsOpen()) m_stagePanel->UpdateTimers();
}

// ---------------------------------------------------------------- drawing

void UpgradeScreen::OnToggle(CarUpgradeType type) {
    // Must come first, since the calls below read the type from the member.
    m_upgradeType = type;
    RefreshPart();
    RefreshTogglesData();
    ShowFTUEInfoPopups();
}

void UpgradeScreen::RefreshData() {
    RefreshCar();
    RefreshPart();
    RefreshTogglesData();
}

void UpgradeScreen::RefreshCar() {
    const Shared<CarData> car = Game::UserCarManager()->SelectedUserCarData();
    m_carSelectElement->RefreshData(SelectedCar());
    // The car element is refreshed even without a car; the progress and the frames need its data
    // and otherwise keep their last state.
    if (!car) return;
    const float progress = CarDataUtils::CalculateNormalisedUpgradeProgress(car, SelectedCar());
    // The cast cuts off the fraction, so 0.999 reads 99% and 100% waits for a progress of 1.
    SetText(m_upgradeProgressText, Format("{0}%", static_cast<int>(progress * 100)));
    m_upgradeProgressBar->SetValue(progress);
    for (const Ref<FrameColour>& frame : m_frames)
        frame->SetColour(Palette::GetColour(Palette::TierToMainTierKey(car->Tier)));
}

// With countsUp the label runs from the PP before the last upgrade to the present one. Otherwise
// start and end are the same number, so nothing appears to move.
void UpgradeScreen::ShowPP(bool countsUp) {
    const int32_t points = CarDataUtils::CalculatePP(SelectedCar());
    m_carPPLabel->SetFormat("#,##0");
    m_carPPLabel->ResetAnim();
    m_carPPLabel->SetTarget(countsUp ? CarDataUtils::CalculatePreviousUpgradePP(SelectedCar()) : points,
                            points);
}

void UpgradeScreen::RefreshPart() {
    const std::optional<PartUpgrade> part = PartUpgrade::OfSelectedCar(m_upgradeType);
    SetActive(m_stagePanel, part.has_value());
    // Without a part only the stage panel is hidden; the bars, pictures and slots below are not
    // touched.
    if (!part) return;
    m_stagePanel->RefreshData(*part);
    m_stat_bars->UpdateBars(part->userCar, m_upgradeType);
    LoadPicture(m_upgradeTypeImage, PictureOfPart(m_upgradeType), ScreenImageFlags::Upgrades);
    // The mask goes by the picture's name with a suffix, so each part's picture needs a partner of
    // that name.
    LoadPicture(m_upgradeTypeMask, PictureOfPart(m_upgradeType) + "_mask", ScreenImageFlags::Upgrades);
    FillRows(m_augmentSlots, part->Slots(),
             [&](UpgradeAugmentItem& view, const PartUpgrade::Slot& slot) { view.RefreshData(*part, slot); });
}

// The tutorial gives one certain part, so the others wait.
void UpgradeScreen::RefreshTogglesData() {
    const auto cheapest = UserCarManager::GetUserCarCheapestUpgrade(SelectedCar());
    for (const Ref<UpgradeToggle>& toggle : m_toggles) {
        // Marks the cheapest upgrade alone, and only if the player can afford it; other affordable
        // parts stay unmarked.
        toggle->RefreshData(cheapest.isAffordable && cheapest.type == toggle->UpgradeType());
        toggle->SetInteractable(!PartUpgrade::IsTutorialUpgradePending() ||
                                toggle->UpgradeType() == m_upgradeType);
    }
}

// Both use the same popup, so the second waits for the next occasion.
void UpgradeScreen::ShowFTUEInfoPopups() {
    const std::optional<PartUpgrade> part = PartUpgrade::OfSelectedCar(m_upgradeType);
    if (!part) return;
    // all_of is true for an empty list, so a part without slots counts as having none open and
    // does not introduce augments.
    const bool hasOpenSlot = !std::ranges::all_of(part->Slots(), &PartUpgrade::Slot::isLocked);
    if (hasOpenSlot && IntroduceOnce(kAugmentsIntroduction, FTUEInfo::Augments)) return;
    // Resources are introduced only where the next stage asks for some; at the maximum there is no
    // next stage to ask.
    if (!part->IsAtMaximum() && !part->Needs().empty())
        IntroduceOnce(kResourcesIntroduction, FTUEInfo::Resources);
}

// ---------------------------------------------------------------- events

void UpgradeScreen::OnCarUpgradeStarted(const Value& payload) {
    RefreshData();
    const auto type = payload.If<CarUpgradeType>();
    const std::optional<PartUpgrade> part = type ? PartUpgrade::OfSelectedCar(*type) : std::nullopt;
    // Checked after the redraw against the part's present state, so an upgrade that does not leave
    // the part installing makes no timer sound here.
    if (part && part->IsInstalling()) PlaySound(SoundClipNames::StartUpgradeTimer);
}

void UpgradeScreen::OnCarUpgradeFinished(const Value& payload) {
    const List<Value> parts = payload.If<List<Value>>().value_or(nullptr);
    const auto car = parts.Count() == 2 ? parts[0].If<Shared<UserCar>>().value_or(nullptr) : nullptr;
    if (!car)
        return Debug::LogError(
            "UpgradeScreen:OnCarUpgradeFinished expected to receive a two object array containing a UserCar "
            "and an "
            "CarUpgradeType.");
    // An upgrade can finish on a car other than the one on show. The ids are compared, not the
    // pointers, so another object for the same car still matches.
    if (!SelectedCar() || car->userCarId != SelectedCar()->userCarId) return;
    RefreshData();
    // Follows RefreshData, so the count starts when the new level is already on the screen.
    ShowPP(true);
    m_partAnimator->SetTrigger("UpgradeFinished");
    ShowFTUEInfoPopups();
    PlaySound(SoundClipNames::FitUpgrade);
}

// The payload is the inventory's row, then the copy to move.
void UpgradeScreen::OnRequestAugmentTransfer(const Value& payload) {
    const List<Value> parts = payload.If<List<Value>>().value_or(nullptr);
    if (parts.Count() != 2)
        return Debug::LogError(
            "Upgrade Screen: OnRequestAugmentTransfer: was expecting 2 objects in parameter array");
    // Only the second entry is used here. The slot comes from the last empty one that was opened,
    // so a transfer without such a slot is refused along with a missing augment or car.
    const auto augment = parts[1].If<Shared<UserAugment>>().value_or(nullptr);
    if (!augment || !m_currentOpenedAugmentSlot || !SelectedCar())
        return Debug::LogError(
            "Upgrade Screen: OnRequestAugmentTransfer: was expecting an InventoryAugment and UserAugment");
    Game::UserAugmentsManager()->TransferAugment(SelectedCar()->userCarId, augment,
                                                 *m_currentOpenedAugmentSlot);
}

namespace {

// Marks both introductions as shown, so that no popup covers the sample, and returns the type as
// the payload that RefreshContent reads. This writes the stored preferences, not a copy.
Value WithoutIntroductions(CarUpgradeType type) {
    for (const char* preference : {kAugmentsIntroduction, kResourcesIntroduction})
        VantorPlayerPrefs::SetBool(preference, false);
    return type;
}

const ScreenSample kReady({.name = ScreenNames::UpgradeScreen,
                           .data = [] { return WithoutIntroductions(CarUpgradeType::Intake); }});
// Differs from the first sample only in the part it passes; that the part is being installed has
// to come from the garage's data. The maximum below works the same way.
const ScreenSample kInstalling({.name = ScreenNames::UpgradeScreen, .variant = "installing", .data = [] {
                                    return WithoutIntroductions(CarUpgradeType::Engine);
                                }});
// Uses the very steps that OnOverlaysRefreshed opens, so a change to the lesson shows here too.
const ScreenSample kTutorial({.name = OverlayNames::FTUEUpgradeScreenOverlay,
                              .over = ScreenNames::UpgradeScreen,
                              .data = [] { return FreeUpgradeLesson(); }});
const ScreenSample kMaximum({.name = ScreenNames::UpgradeScreen, .variant = "maximum", .data = [] {
                                 return WithoutIntroductions(CarUpgradeType::Gearbox);
                             }});

}  // namespace

}  // namespace torvex::game
