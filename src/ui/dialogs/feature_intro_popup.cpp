/*
 * Leads the player through pages of pictures and texts, and holds the popup open until the last
 * page was reached. RefreshContent checks the pages, sets whether closing is allowed and gives the
 * pages to SimpleImagePanel. The panel keeps the current step and announces each turn;
 * OnStepChanged allows closing once it gets the last index. What was seen is noted when the popup
 * is fully in, and its pictures leave the cache when it is fully out.
 */
#include "ui/dialogs/feature_intro_popup.h"

#include "platform/preferences/vantor_player_prefs.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

DESCRIBE(SimpleImagePanel, Component) {
    FIELDS(m_image, m_text, m_prevStepButton, m_nextStepButton, m_dots, m_dotsOnColor, m_dotsOffColor,
           m_stepChangedEvent);
    OPERATIONS(PrevStep, NextStep);
}
DESCRIBE(FeatureIntroPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_simpleImagePanel, m_closeButton, m_helpLocalisationKeys, m_helpImageNames,
           m_isUpdatePopup, m_isHelp);
    OPERATIONS(OnStepChanged);
}

// The preference holds a single name. Once a second update popup was seen, the first counts as
// unseen again.
bool FeatureIntroPopup::HasSeenUpdatePopup(PopupNames name) {
    return VantorPlayerPrefs::GetString(kLastSeenUpdatePopupPrefsKey) == NameOf(name);
}

void FeatureIntroPopup::ResetHasSeenUpdatePref() {
    VantorPlayerPrefs::DeleteKey(kLastSeenUpdatePopupPrefsKey);
}

bool FeatureIntroPopup::HasSoundPages() const {
    return m_helpImageNames.size() >= 2 && m_helpImageNames.size() == m_helpLocalisationKeys.size();
}

// Without pages there is no last one to wait for.
void FeatureIntroPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    const bool hasPages = HasSoundPages() && m_simpleImagePanel;
    // Each refresh starts again on the first page, so closing is locked again as well. Help popups
    // and those without sound pages can be closed at once.
    AllowClosing(m_isHelp || !hasPages);
    if (!hasPages)
        return Debug::LogError(
            "{0} has {1} pictures and {2} texts, expected as many of each and at least two. It shows no "
            "page.",
            GetNode()->Name(), m_helpImageNames.size(), m_helpLocalisationKeys.size());

    std::vector<LocalisationKeys> keys;
    for (const LocalisationKeysClass& key : m_helpLocalisationKeys) keys.push_back(key.Value());
    m_simpleImagePanel->RefreshData({std::move(keys), m_helpImageNames});
}

void FeatureIntroPopup::OnHasTransitionedIn() {
    BlurredPopupBase::OnHasTransitionedIn();
    // Noted only after the popup is fully in, so one that was called off on its way doesn't count
    // as seen. Help opened by the player isn't noted here.
    if (!m_isHelp) m_lastSeenFeatureIntro = PopupName();
    if (m_isUpdatePopup) VantorPlayerPrefs::SetString(kLastSeenUpdatePopupPrefsKey, NameOf(PopupName()));
}

void FeatureIntroPopup::OnStepChanged(int step) {
    // With three pictures, step 2 allows closing. Turning back later doesn't lock it again.
    if (step >= std::ssize(m_helpImageNames) - 1) AllowClosing(true);
}

// Sets the flag and the button together: Close goes by the flag, so hiding the button alone
// wouldn't keep the popup open.
void FeatureIntroPopup::AllowClosing(bool isAllowed) {
    m_showCloseButton = isAllowed;
    SetActive(m_closeButton, isAllowed);
}

void FeatureIntroPopup::Close() {
    if (m_showCloseButton) BlurredPopupBase::Close();
}

void FeatureIntroPopup::OnHasTransitionedOut() {
    BlurredPopupBase::OnHasTransitionedOut();
    if (ScreenImages::Exists())
        for (const std::string& name : m_helpImageNames) ScreenImages::Get()->ClearCachedImage(name);
    Resources::UnloadUnused();
}

// ---------------------------------------------------------------- the pages

void SimpleImagePanel::RefreshData(Data data) {
    // No step event is sent for the first page. With at least two pages it is never the last one.
    m_data = std::move(data);
    m_currentStep = 0;
    Redraw();
}

void SimpleImagePanel::PrevStep() { TurnTo(m_currentStep - 1); }
void SimpleImagePanel::NextStep() { TurnTo(m_currentStep + 1); }

void SimpleImagePanel::TurnTo(int step) {
    // Stays within the pages: with three, step 3 becomes 2 and step -1 becomes 0. The lower bound
    // comes last, so an empty list gives 0 and not -1.
    m_currentStep = std::max(std::min(step, static_cast<int>(m_data.HelpImageNames.size()) - 1), 0);
    Redraw();
    InvokeAll(m_stepChangedEvent, m_currentStep);
}

void SimpleImagePanel::Redraw() {
    const size_t pages = std::min(m_data.HelpImageNames.size(), m_data.HelpLocalisationKeys.size());
    const auto page = static_cast<size_t>(m_currentStep);
    // Without pages even step 0 ends here, before either list is read.
    if (page >= pages) return;
    SetText(m_text, Localise(m_data.HelpLocalisationKeys[page]));
    LoadPicture(m_image, m_data.HelpImageNames[page]);
    SetActive(m_prevStepButton, page > 0);
    SetActive(m_nextStepButton, page + 1 < pages);
    for (size_t i = 0; i < m_dots.size(); ++i) {
        // Dots beyond the number of pages are hidden, so a template may have more dots than pages.
        SetActive(m_dots[i], i < pages);
        SetTint(m_dots[i], i == page ? m_dotsOnColor : m_dotsOffColor);
    }
}

namespace {

void TurnToLastPage() {
    const Ref<SimpleImagePanel> panel =
        ScreenManager::Get()->CurrentPopup()->FindInChildren<SimpleImagePanel>();
    // Five steps from the first page reach index 5, the sixth page. With fewer pages TurnTo holds
    // at the last one, so the extra steps do no harm.
    for (int page = 0; page < 5; ++page) panel->NextStep();
}

const ScreenSample kLastPageSample({.name = PopupNames::FusionHelpPopup,
                                    .variant = "last",
                                    .then = TurnToLastPage});

}  // namespace

}  // namespace torvex::game
