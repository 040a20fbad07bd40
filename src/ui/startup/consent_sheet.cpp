/*
 * Shows the consent form, with one switch for each data processing service, and turns the choices
 * into tracking limits. Ask either answers at once or opens the sheet and returns an answer that
 * stays pending until Finish gives it. OnSave writes the allowed ids to the preferences, and
 * ApplyChoices reads them back, so stored and fresh choices take the same path. Rows, names and
 * services are matched by index alone.
 */
#include "ui/startup/consent_sheet.h"

#include "core/list.h"
#include "core/text.h"
#include "engine/input/keys.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/privacy.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// What the services are called in the world of this game, in their order: nine show adverts, two count.
constexpr const char* kPartners[] = {"Seagull Ads",   "Lantern Street",  "Big Poster Co.",   "Wayside Signs",
                                     "Tidewater Ads", "Blue Door Media", "Copper Billboard", "Tramline Ads",
                                     "Ferry Landing", "Two Clipboards",  "Bean Counters"};

// The ids of the services that he allows, joined by ","; absent until he has chosen.
std::vector<std::string> AllowedServices() {
    return Split(VantorPlayerPrefs::GetString(ConsentSheet::kChoicesKey), ',');
}

void ApplyChoices() {
    const std::vector<std::string> allowed = AllowedServices();
    const std::vector<DataProcessor> services = DataProcessors::GetDataProcessingServices();
    // A service is limited unless its id is in the list, so before any choice all of them are.
    for (const DataProcessor& service : services)
        Privacy::SetLimitTrackingEnabled(service.name, std::ranges::count(allowed, service.templateId) == 0);
    // Stored ids can outlive their service; those are only reported. An empty piece from splitting
    // the list isn't worth a warning.
    for (const std::string& id : allowed)
        if (!id.empty() && !std::ranges::count(services, id, &DataProcessor::templateId))
            Debug::LogWarning("VP Consent :: Unhandled DPS -- Template id {0}", id);
}

}  // namespace

DESCRIBE(ConsentSheet, Component) {
    FIELDS(m_rows, m_closeButton);
    OPERATIONS(OnAcceptAll, OnDenyAll, OnSave, OnClose);
}

Answer<ConsentSheet::Outcome> ConsentSheet::Ask(bool isForced, bool canBeClosed) {
    // Given before it is returned, so whoever awaits it goes on without a form.
    const Answer<Outcome> none;
    if (failsToOpen) {
        Debug::LogError("The consent form can't be opened.");
        none.Give({.hasFailed = true});
        return none;
    }
    // An unforced call opens the form only if no choices were ever stored.
    if (!isForced && VantorPlayerPrefs::HasKey(kChoicesKey)) {
        ApplyChoices();
        none.Give({});
        return none;
    }

    s_open = InstantiateAs<ConsentSheet>("ConsentSheet");
    s_open->m_canBeClosed = canBeClosed;
    SetActive(s_open->m_closeButton, canBeClosed);
    const auto services = DataProcessors::GetDataProcessingServices();
    const std::vector<std::string> allowed = AllowedServices();
    EnsureChildren(s_open->m_rows, "SwitchRow", static_cast<int>(services.size()));
    // Names go by position, so a service added without one would shift or overrun them. At the
    // start of the game, Run catches this error and sets the strict modes.
    if (services.size() != std::size(kPartners)) throw Error("each service needs a name for the player");
    for (size_t i = 0; i < services.size(); ++i) {
        SetText(s_open->m_rows->Children()[i]->FindInChildren<Label>(), kPartners[i]);
        s_open->Switches()[i]->SetOnQuietly(std::ranges::count(allowed, services[i].templateId) > 0);
    }
    return s_open->m_outcome;
}

std::vector<Ref<Toggle>> ConsentSheet::Switches() const {
    std::vector<Ref<Toggle>> switches;
    for (const Ref<Node>& row : m_rows->Children()) switches.push_back(row->FindInChildren<Toggle>());
    return switches;
}

void ConsentSheet::Decide(bool isAllowed) {
    // The switches are set first because OnSave reads the choices from them.
    for (const Ref<Toggle>& one : Switches()) one->SetOnQuietly(isAllowed);
    OnSave();
}

void ConsentSheet::OnSave() {
    std::vector<std::string> allowed;
    const auto services = DataProcessors::GetDataProcessingServices();
    const auto switches = Switches();
    for (size_t i = 0; i < services.size(); ++i)
        if (switches[i]->IsOn()) allowed.push_back(services[i].templateId);
    // With only the services "a" and "c" switched on, this stores "a,c".
    VantorPlayerPrefs::SetString(kChoicesKey, Join(allowed, ","));
    Finish(true);
}

void ConsentSheet::OnClose() {
    // At the start of the game the form can't be closed, so Escape does nothing there either.
    if (m_canBeClosed) Finish(false);
}

void ConsentSheet::OnUpdate() {
    if (Keys::IsPressed("Escape")) OnClose();
}

void ConsentSheet::Finish(bool hasChanged) {
    // The answer may be given only once, though a button and Escape can both arrive before the
    // sheet is gone.
    if (m_outcome.IsReady()) return;
    s_open = nullptr;
    // Applied before the answer is given, so that whoever waits for it finds the limits already
    // set. After a mere close, the stored choices are applied again.
    ApplyChoices();
    m_outcome.Give({.hasChanged = hasChanged, .wasSeen = true});
    Destroy(GetNode());
}

}  // namespace torvex::game
