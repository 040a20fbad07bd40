/*
 * Runs at the start of the scene and settles the age band, the region's rules and the player's
 * consent before it switches on the rest of the game. Run leads through the steps in a fixed
 * order: picture, region, age, restrictions, consent form. Each step leaves its result where the
 * next one looks, in m_ageGroup, in ConsentManager or in the Privacy modes. The settings can open
 * the form again through DisplayCMPDialog, which shares NoteOutcome with the first start. The
 * developer page reads what was settled from the globals below.
 */
#include "ui/startup/consent_flow.h"

#include "engine/devgui/gui.h"
#include "engine/devgui/pages.h"
#include "engine/render/renderer.h"
#include "engine/uikit/group.h"
#include "game/audio/audio_manager.h"
#include "game/base/ad_privacy.h"
#include "game/base/game.h"
#include "game/popups/splash_screen_data.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/privacy.h"
#include "platform/services/region_restrictions.h"
#include "platform/store/vantor_store.h"
#include "ui/startup/consent_sheet.h"

namespace torvex::game {
namespace {

// Points into the constant tables of AgeRestrictions::Of, so it stays valid for the whole run.
// Null tells Run that a failure came before the age was settled.
const AgeRestrictions* g_restrictions = nullptr;  // of the player, once the flow has settled them
const char* g_ageGate = "";                       // how the flow asked for the age, and where it is kept
const char* g_ageStorage = "";

// Where the region is unknown, its law may ask for both.
bool NeedsAgeGate(const Shared<CMPRestrictionsDTO>& region) { return !region || region->IsAgeGateRequired; }
bool NeedsForm(const Shared<CMPRestrictionsDTO>& region) { return !region || region->IsCMPRequired; }

// Must come after ApplyAgeRestrictions, which sets the first two modes by age band and would
// switch them off again for an adult.
void ApplyStrictModes() {
    Privacy::EnableCoppa(true);
    Privacy::EnableFullPrivacy(true);
    Privacy::EnableLimitTracking(true);
}

void ApplyAgeRestrictions(const AgeRestrictions& restrictions) {
    ConsentManager& consent = *ConsentManager::Get();
    Debug::Log("Age group: {0}, should show CMP: {1}, should show ATT: {2}", consent.AgeGroup,
               restrictions.CanConsentToCmp, restrictions.CanConsentToAtt);
    g_restrictions = &restrictions;
    consent.CanConsentToCmp = restrictions.CanConsentToCmp;
    consent.IsAgeRestricted = restrictions.IsAgeRestricted;
    Privacy::EnableCoppa(restrictions.IsAgeRestricted);
    Privacy::EnableFullPrivacy(restrictions.IsAgeRestricted);
    // Limited tracking is only ever switched on here. The band of 16 to 17 may be tracked but gets
    // no personalised adverts, so it is limited too; for 18 or older the mode is left as it was.
    if (!restrictions.CanConsentToAnyTracking || !restrictions.CanConsentToPersonalizedAds)
        Privacy::EnableLimitTracking(true);
}

// What the form has told counts for the settings and for the next start.
void NoteOutcome(const ConsentSheet::Outcome& outcome) {
    ConsentManager::Get()->CMPRequestedThisSession = true;
    if (outcome.hasFailed) {
        ConsentManager::Get()->CMPFailedToInitialise = true;  // for the rest of the run, in the settings too
        return;
    }
    Debug::Log("CMP flow complete");
    // The count makes AskForConsent stop forcing the form: the first showing takes it from 0 to 1.
    // A failure has returned above and isn't counted.
    const int seen = VantorPlayerPrefs::GetInt(ConsentFlow::k_CMPSeenCountKey);
    if (outcome.wasSeen) VantorPlayerPrefs::SetInt(ConsentFlow::k_CMPSeenCountKey, seen + 1);
    // Written only until it is true, so a later outcome in which the form wasn't shown can't take
    // it back.
    if (!ConsentManager::HasSeenCMP()) ConsentManager::SetHasSeenCMP(outcome.wasSeen);
    // The next boot would hold on to what followed from his first answer.
    if (outcome.hasChanged && Game::HasMadeTargetedAdsDecision())
        VantorPlayerPrefs::SetInt(Game::kTargetedAdsDecisionPrefsKey, !AdPrivacy::IsTargetingRuledOut());
}

Routine AskAgain(std::function<void(bool)> completion) {
    Debug::Log("Consent Flow StartCMPFlow");
    // Forced, so the form opens although choices are stored, and closable, so the player may leave
    // them as they are. The completion then hears false.
    const Answer<ConsentSheet::Outcome> answer = ConsentSheet::Ask(true, true);
    co_await answer;
    NoteOutcome(answer.Get());
    completion(answer.Get().hasChanged);
}

}  // namespace

DESCRIBE(ConsentFlow, Component) {
    FIELDS(m_picture, m_ageGateObject, m_main, m_applyRegionRestrictions, m_alwaysDisplayAgeGate);
}
DESCRIBE(ConsentDebugMenu, Component) { DEVELOPER_PAGE("Consent"); }

const AgeRestrictions& AgeRestrictions::Of(AgeGroup ageGroup) {
    // Indexed by the value of AgeGroup, so the rows must keep the order of the enum. The flags
    // follow the order of the fields: ATT, CMP, any tracking, personalised adverts,
    // age-restricted.
    static constexpr AgeRestrictions kBands[] = {
        {"ZeroToTwelveStrategy", false, false, false, false, true},
        {"ThirteenToFifteenStrategy", false, false, false, false, false},
        {"SixteenToSeventeenStrategy", false, true, true, false, false},
        {"EighteenAndAboveStrategy", true, true, true, true, false}};
    static constexpr AgeRestrictions kUnknown{"AgeGroupDefaultStrategy", false, false, false, false, true};
    // AgeGroup::None is -1, which becomes the largest size_t; it fails the range check and gets
    // kUnknown, as does any value above 3.
    const auto band = static_cast<size_t>(ageGroup);
    return band < std::size(kBands) ? kBands[band] : kUnknown;
}

AgeGroup ConsentFlow::StoredAgeGroup() {
    // With nothing stored the default of -1 reads as AgeGroup::None, which makes AskForAge show
    // the gate.
    return static_cast<AgeGroup>(VantorPlayerPrefs::GetInt(k_ageGroupKey, -1, false));
}

// All at once: its images are read before, and until the driver has compiled what draws them it can't be seen.
Routine ConsentFlow::ShowPicture() {
    constexpr float kUnseen = 0.002f;  // of the opacity; at 0 it wouldn't be drawn
    co_await Start(Preload("StartPicture", m_held));
    // The picture is still switched off, so the search has to take in inactive nodes.
    const Ref<CanvasGroup> cover = m_picture->FindInChildren<CanvasGroup>(Inactive::Too);
    // Set before the picture is switched on, or a frame could show it at its full opacity too
    // early.
    cover->SetAlpha(kUnseen);
    m_picture->SetActive(true);
    co_await Renderer::FrameShown();
    cover->SetAlpha(1);
}

// The game starts whatever goes wrong; then with the strictest modes.
Routine ConsentFlow::Run() {
    co_await ShowPicture();
    const bool isFirstVisit = !Game::Exists();  // the scene comes again after an account was deleted
    AudioManager::Create();
    if (!AudioManager::MusicStarted) AudioManager::StartMusic();
    if (isFirstVisit) ConsentManager::Create()->GetNode()->Add<ConsentDebugMenu>();
    // On a return to the scene, what the first visit settled in ConsentManager still stands, so
    // nothing is asked again.
    if (isFirstVisit && !SplashScreenData::skipsBootPopups) {
        bool hasFailed = false;
        // Has its own handler because a failed request needn't end the flow. It goes on with what
        // Latest() holds, and with no record both the age gate and the form are required.
        try {
            if (m_applyRegionRestrictions)
                co_await RegionRestrictions::Fetch(RegionRestrictions::DefaultAddress());
        } catch (const std::exception& error) {
            Debug::LogException(error, "while asking for the region's rules");
        }
        try {
            const Shared<CMPRestrictionsDTO> region =
                m_applyRegionRestrictions ? RegionRestrictions::Latest() : nullptr;
            // GatherBootPopups reads this later to choose between the two targeted adverts popups.
            // An unknown region counts as outside CCPA.
            ConsentManager::Get()->MustHaveCcpa = region && region->IsInCCPARegion;
            // The order matters: this fills m_ageGroup, the next line turns it into
            // CanConsentToCmp, and the condition after that reads it.
            co_await AskForAge(NeedsAgeGate(region));
            ApplyAgeRestrictions(AgeRestrictions::Of(m_ageGroup));
            if (ConsentManager::Get()->CanConsentToCmp && NeedsForm(region) && !VantorCore::IsDeviceEditor())
                co_await AskForConsent();
        } catch (const std::exception& error) {
            Debug::LogException(error, "while asking for consent");
            hasFailed = true;
        }
        if (hasFailed) {
            // A failure in the age step leaves no restrictions, so the unknown band's are used. If
            // the form failed, those of the player's own band stay, and the strict modes go on
            // top.
            if (!g_restrictions) ApplyAgeRestrictions(AgeRestrictions::Of(AgeGroup::None));
            ApplyStrictModes();
        }
    }
    Debug::Log("Consent Flow Done. Continuing on to the game.");
    m_main->SetActive(true);
}

Routine ConsentFlow::AskForAge(bool isRequired) {
    Debug::Log("Consent Flow StartAgeGateFlow");
    g_ageGate = isRequired ? "BasicAgeGateStrategy" : "NoAgeGateStrategy";
    g_ageStorage = m_alwaysDisplayAgeGate ? "AgeGateAlwaysStrategy" : "AgeLocalStorageStrategy";
    // Where no gate is required the player counts as 18 or older, and the stored band isn't read
    // for the restrictions.
    m_ageGroup = AgeGroup::AgeGroup3;
    if (isRequired) {
        // None is what calls for the gate, so the developers' switch simply ignores the stored
        // answer. If the scene has no gate, the band stays None and gets the unknown band's
        // restrictions.
        m_ageGroup = m_alwaysDisplayAgeGate ? AgeGroup::None : StoredAgeGroup();
        const Ref<BasicAgeGateStrategy> gate =
            m_ageGateObject ? m_ageGateObject->Find<BasicAgeGateStrategy>() : nullptr;
        if (m_ageGroup == AgeGroup::None && !gate)
            Debug::LogError("The scene has no age gate. The player counts as a child.");
        if (m_ageGroup == AgeGroup::None && gate) {
            co_await Preload("AgeGate", m_held);
            // The gate hides itself once a band is chosen; the loop notices on a later frame.
            gate->Show();
            while (!gate->HasSelectedAge()) co_await NextFrame();
            m_ageGroup = gate->GetAgeGroup();
            if (!m_alwaysDisplayAgeGate)
                VantorPlayerPrefs::SetInt(k_ageGroupKey, static_cast<int32_t>(m_ageGroup), false);
        }
    }
    ConsentManager::Get()->AgeGroup = NameOf(StoredAgeGroup());
}

Routine ConsentFlow::AskForConsent() {
    Debug::Log("Consent Flow StartCMPFlow");
    // Forced until the form has been seen once. After that, Ask opens it only if no choices are
    // stored, and otherwise applies those.
    const bool isForced = VantorPlayerPrefs::GetInt(k_CMPSeenCountKey) < 1;
    if (isForced) co_await Preload("ConsentSheet", m_held);
    const Answer<ConsentSheet::Outcome> answer = ConsentSheet::Ask(isForced, false);
    co_await answer;
    NoteOutcome(answer.Get());
    // Ask reports this failure as an outcome rather than an exception, so the handler in Run
    // doesn't see it and the strict modes must be set here.
    if (answer.Get().hasFailed) ApplyStrictModes();
}

void ConsentFlow::DisplayCMPDialog(std::function<void(bool)> completion) {
    // While a form is open, a further request is dropped and its completion isn't called.
    // ConsentManager runs the routine because this method is static and has no component of its
    // own.
    if (!ConsentSheet::IsOpen()) ConsentManager::Get()->Start(AskAgain(std::move(completion)));
}

// ---------------------------------------------------------------- developers

void ConsentDebugMenu::RenderDebugPanel() {
    GuiHorizontal row;
    {
        GuiVertical left(GuiAlign::Left);
        Gui::Label("Strategies");
        // Null until the age is settled, and also when Run skipped the questions.
        if (const AgeRestrictions* age = g_restrictions) {
            Gui::Label(std::string("Age Restriction Strategy: ") + age->name);
            Gui::Label(std::string("AgeGate impl: ") + g_ageGate);
            Gui::Label(std::string("Age storage impl: ") + g_ageStorage);
            Gui::Label("Age Restrictions:");
            Gui::Label(Format("Can Consent To Att: {0}", age->CanConsentToAtt));
            // Read from ConsentManager, not from the band's record, so the page shows the value
            // that the popups go by.
            Gui::Label(Format("Can Consent To Cmp: {0}", ConsentManager::Get()->CanConsentToCmp));
            Gui::Label(Format("Can Consent To Personalized Ads: {0}", age->CanConsentToPersonalizedAds));
            Gui::Label(Format("Is Age Restricted: {0}", age->IsAgeRestricted));
        }
        Gui::Space(20);
        Gui::Label("Region Restrictions:");
        const Shared<CMPRestrictionsDTO> region = RegionRestrictions::Latest();
        // The same tests that Run uses, so without a region record this and the age gate show as
        // required.
        Gui::Label(Format("Must Have CMP: {0}", NeedsForm(region)));
        Gui::Label(Format("Must Have CCPA: {0}", region && region->IsInCCPARegion));
        Gui::Label(Format("Must Have Age Gate: {0}", NeedsAgeGate(region)));
        Gui::Label("Region");
        Gui::Label("Country (ISO): " + VantorCore::GetSystemCountry());
        if (VantorStore::Exists()) Gui::Label("Currency (ISO): " + VantorStore::Get()->CurrencyCode());
        if (Gui::Button("Reset Consent settings", Width(250))) ConsentManager::Get()->Reset();
        if (Gui::Button("Max Ads Debugger", Width(250))) DeveloperPanel::Open("House adverts");
    }
    GuiVertical right(GuiAlign::Right);
    Gui::Label("Data Processors:");
    for (const DataProcessor& service : DataProcessors::GetDataProcessingServices()) {
        Gui::Label(service.name + " (" + service.templateId + ")");
        // A service can have several consent states, each listed below it.
        for (const PrivacyConsent::DPSState& state : PrivacyConsent::GetStatusesForDps(service.name))
            Gui::Label(Format("      *{0} -- Enabled {1}", state.Consent, state.Allow));
    }
}

}  // namespace torvex::game
